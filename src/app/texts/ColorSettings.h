/*
 * Holds a palette of interface colours and answers which one fits a given state. Colours for
 * tasks, runes, materials, cards and dragging are looked up in dictionaries by an enum value, with
 * black for a missing key. The others are single fields, which a getter returns directly or
 * selects by a condition. The getters change nothing, so they can be called in any order.
 */
#pragma once

#include "base/Enum.h"
#include "core/collections/BXDictionary.h"
#include "engine/animation/Curve.h"
#include "game/data/kinds/CardTypes.h"
#include "game/data/kinds/EffectGroups.h"
#include "game/data/kinds/Items.h"

namespace ZR_Core {
// This header uses the record only by reference, so a declaration is enough. The functions that
// read its fields are in the .cpp file, which includes the full type.
struct EquipmentItemDesc;
}

namespace ZR_Client::UI::Common {

/// The types of tasks that have their own colours.
ENUM(TaskColoredType, int32_t, General, Tutorial, Bonus, Premium)
/// Whether a dragged item can be dropped.
ENUM(ReplaceState, int32_t, CanBePlaced, Neutral, CanNotBePlaced)

/// Colours that mean the same on all screens. Designers set them in the template of the UIManager.
class ColorSettings {
public:
    using Color = engine::Color;

    // These return black for values without a colour.
    Color GetTaskColor(TaskColoredType type) const { return Find(m_taskColors, type); }
    Color GetRuneNameColor(RuneType type) const { return Find(m_runeColors, type); }
    // Looks at the quality alone; the overload for an item checks first whether the item is
    // unique.
    Color GetMaterialColor(MaterialQuality quality) const { return Find(m_materialColors, quality); }
    Color GetCardColor(CardQuality quality) const { return Find(m_cardColors, quality); }
    Color GetDragColor(ReplaceState state) const { return Find(m_replaceStateColors, state); }

    Color GetMaterialColor(const ZR_Core::EquipmentItemDesc& item) const;
    Color GetBackgroundEquipmentColor(const ZR_Core::EquipmentItemDesc& item) const;
    /// The colour shows whether a character of that level needs a better ship to advance.
    Color GetCharacterLevel(int32_t characterLevel, int32_t drakkarLevel) const;
    // A change of 0 counts as a decrease: 5 gives m_healthIncreased, while 0 and -5 give
    // m_healthDecreased.
    Color GetHealthChangedColor(float change) const { return change > 0 ? m_healthIncreased : m_healthDecreased; }
    Color GetGlyphActivityColor(GlyphActivity activity) const {
        // Every value except Active gets the passive colour.
        return activity == GlyphActivity::Active ? m_activeGlyph : m_passiveGlyph;
    }

    Color GetBlinkingColorFrom() const { return m_blinkingColorFrom; }
    Color GetBlinkingColorTo() const { return m_blinkingColorTo; }
    Color GetEnoughMoney() const { return m_enoughMoney; }
    Color GetNoEnoughMoney() const { return m_noEnoughMoney; }
    Color GetErrorField() const { return m_errorField; }
    Color GetCharacterEffect() const { return m_characterEffect; }
    Color GetCharacterEffectTrigger() const { return m_characterEffectTrigger; }
    Color GetBlockedEffect() const { return m_blockedEffect; }
    Color GetAbsorbedEffect() const { return m_absorbedEffect; }
    Color GetOfferCostRealColor() const { return m_offerCostRealColor; }
    Color GetOfferCostDecreasedColor() const { return m_offerCostDecreasedColor; }
    Color GetContextMenuButtonActive() const { return m_contextMenuButtonActive; }
    Color GetContextMenuButtonInactive() const { return m_contextMenuButtonInactive; }
    // Returns a reference, which must not outlive these settings; the colours are returned by
    // value.
    const engine::Gradient& GetBattleAbilityPulsationColor() const { return m_battleAbilityPulsationColor; }
    Color GetCanJoinToChallengeDescriptionColor() const { return m_canJoinToChallengeDescriptionColor; }
    Color GetCannotJoinToChallengeDescriptionColor() const { return m_cannotJoinToChallengeDescriptionColor; }
    Color PremiumProgressValorColor() const { return _premiumProgressValorColor; }
    Color ProgressValorColor() const { return _progressValorColor; }
    Color ProgressTrophiesColor() const { return _progressValorColor; } ///< the same as for valor
    Color CharacterValorProgressCapColor() const { return _characterValorProgressCapColor; }
    Color LevelUpColor() const { return _levelUpColor; }
    Color ChatModeratorColor() const { return _chatModeratorColor; }
    Color InactiveRewardColor() const { return _inactiveRewardColor; }
    Color ActiveRewardColor() const { return _activeRewardColor; }
    RECORD(ColorSettings)

private:
    // The components are red, green, blue and alpha, from 0 to 1. The green of Yellow is 235 /
    // 255.0f, about 0.92; with an integer 255, the division would give 0. Black is opaque, while
    // Clear has alpha 0 and is fully transparent.
    static constexpr Color Red{1, 0, 0, 1}, Green{0, 1, 0, 1}, Blue{0, 0, 1, 1}, White{1, 1, 1, 1}, Black{0, 0, 0, 1},
        Gray{0.5f, 0.5f, 0.5f, 1}, Yellow{1, 235 / 255.0f, 4 / 255.0f, 1}, Clear{0, 0, 0, 0};

    // K is deduced from both arguments, so a key of another enum doesn't compile. A caller can't
    // tell a missing key from an entry that is black.
    template <class K> static Color Find(const BXDictionary<K, Color>& colors, K key) {
        const Color* found = colors.Find(key);
        return found ? *found : Black;
    }

    // The dictionaries start empty, so until they are filled, each lookup returns black.
    BXDictionary<TaskColoredType, Color> m_taskColors;
    BXDictionary<RuneType, Color> m_runeColors;
    BXDictionary<MaterialQuality, Color> m_materialColors;
    BXDictionary<CardQuality, Color> m_cardColors;
    BXDictionary<ReplaceState, Color> m_replaceStateColors;
    Color m_blinkingColorFrom = Red, m_blinkingColorTo = Yellow;
    Color m_healthIncreased = Green, m_healthDecreased = Red;
    Color m_enoughMoney = White, m_noEnoughMoney = Red;
    Color m_errorField = Red;
    // GetCharacterLevel returns the first colour also at the maximum level.
    Color m_canIncreaseCharacterLevel = White, m_cannotIncreaseCharacterLevel = Red;
    Color m_activeGlyph = Red, m_passiveGlyph = Blue;
    Color m_characterEffect = White, m_characterEffectTrigger = White;
    Color m_blockedEffect = White, m_absorbedEffect = White;
    Color m_offerCostRealColor = White, m_offerCostDecreasedColor = Red;
    Color m_contextMenuButtonActive = White, m_contextMenuButtonInactive = Gray;
    engine::Gradient m_battleAbilityPulsationColor;
    Color m_canJoinToChallengeDescriptionColor = White, m_cannotJoinToChallengeDescriptionColor = Red;
    Color _premiumProgressValorColor = Green, _progressValorColor = Yellow, _characterValorProgressCapColor = Red;
    Color _levelUpColor = Yellow;
    // Transparent by default, unlike the opaque black that a missing dictionary key gives.
    Color _chatModeratorColor = Clear;
    // The second colour is only for backgrounds; the material colour of an item that isn't unique
    // comes from m_materialColors.
    Color _uniqueItemColor = White, _notUniqueItemColor = Black;
    Color _inactiveRewardColor = Clear, _activeRewardColor = Clear;
};

}
