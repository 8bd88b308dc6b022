/*
 * Chooses interface colors from the values that designers set. Colors that depend on a type,
 * quality or state come from lists of entries, which share one lookup. Those for equipment and
 * character levels are chosen by conditions, with the balance deciding whether a level can be
 * gained.
 */
#include "ui/manager/ColorSettings.h"

#include "base/Describe.h"
#include "game/balance/BalanceManager.h"
#include "game/data/records/Equipment.h"

namespace ZR_Client::UI::Common {

DESCRIBE(TaskColor, m_type, m_color)
DESCRIBE(RuneNameColor, m_type, m_color)
DESCRIBE(MaterialNameColor, m_type, m_color)
DESCRIBE(CardNameColor, m_type, m_color)
DESCRIBE(ReplaceStateColor, m_state, m_color)
DESCRIBE(ColorSettings, m_taskColors, m_runeColors, m_materialColors, m_cardColors, m_replaceStateColors,
         m_blinkingColorFrom, m_blinkingColorTo, m_healthIncreased, m_healthDecreased, m_enoughMoney, m_noEnoughMoney,
         m_errorField, m_canIncreaseCharacterLevel, m_cannotIncreaseCharacterLevel, m_activeGlyph, m_passiveGlyph,
         m_characterEffect, m_characterEffectTrigger, m_blockedEffect, m_absorbedEffect, m_offerCostRealColor,
         m_offerCostDecreasedColor, m_contextMenuButtonActive, m_contextMenuButtonInactive,
         m_battleAbilityPulsationColor, m_canJoinToChallengeDescriptionColor, m_cannotJoinToChallengeDescriptionColor,
         _premiumProgressValorColor, _progressValorColor, _characterValorProgressCapColor, _levelUpColor,
         _chatModeratorColor, _uniqueItemColor, _notUniqueItemColor, _inactiveRewardColor, _activeRewardColor)

/// That of the first entry with the key.
template <class T, class K> static engine::Color ColorOf(const BXList<T>& entries, K T::*keyOf, K key) {
    // The pointer to a member tells which field holds the key, so one search serves all entry
    // types. K is deduced from both the field and the argument, so their types must be identical.
    // If a key occurs twice, the later entry has no effect.
    const T* found = entries.Find([&](const T& entry) { return entry.*keyOf == key; });
    // A key without an entry, or an empty list, gives opaque black instead of an error.
    return found ? found->m_color : engine::Color{0, 0, 0, 1};
}

engine::Color ColorSettings::GetTaskColor(TaskColoredType type) const {
    return ColorOf(m_taskColors, &TaskColor::m_type, type);
}
engine::Color ColorSettings::GetRuneNameColor(RuneType type) const {
    return ColorOf(m_runeColors, &RuneNameColor::m_type, type);
}
engine::Color ColorSettings::GetMaterialColor(MaterialQuality quality) const {
    return ColorOf(m_materialColors, &MaterialNameColor::m_type, quality);
}
engine::Color ColorSettings::GetCardColor(CardQuality quality) const {
    return ColorOf(m_cardColors, &CardNameColor::m_type, quality);
}
engine::Color ColorSettings::GetDragColor(ReplaceState state) const {
    return ColorOf(m_replaceStateColors, &ReplaceStateColor::m_state, state);
}

engine::Color ColorSettings::GetMaterialColor(const ZR_Core::EquipmentItemDesc& item) const {
    // Being unique outweighs the material: a unique item gets the same color whatever it is made
    // of, and only other items are looked up by their main material.
    return item.IsUnique ? _uniqueItemColor : GetMaterialColor(item.MainMaterial);
}
engine::Color ColorSettings::GetBackgroundEquipmentColor(const ZR_Core::EquipmentItemDesc& item) const {
    // Unlike GetMaterialColor, this ignores the material, so all items that aren't unique share
    // one color.
    return item.IsUnique ? _uniqueItemColor : _notUniqueItemColor;
}

engine::Color ColorSettings::GetCharacterLevel(int32_t characterLevel, int32_t drakkarLevel) const {
    const auto& balance = ZR_Core::Managers::BalanceManager::Instance();
    // A character at the maximum level gets the same color as one that can advance, although no
    // level is left to gain. The other color is only for characters below the maximum that can't
    // advance now. The maximum is checked first, so the second question is asked only below it.
    return balance.IsCharacterMaxLevel(characterLevel, drakkarLevel) ||
                   balance.CanCharacterIncreaseLevel(characterLevel, drakkarLevel)
               ? m_canIncreaseCharacterLevel
               : m_cannotIncreaseCharacterLevel;
}

}
