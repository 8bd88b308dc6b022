#pragma once

#include "game/data/records/CharacterRecords.h"
#include "screens/shared/items/Choosable.h"
#include "screens/shared/items/Dragging.h"
#include "screens/shared/items/HeroCard.h"
#include "ui/feedback/AnimatedParameterChangeBehaviour.h"
#include "ui/lists/ZRScrollListItem.h"

class ArsenalCharactersSubpanel;

/// A slot in a list, with or without a character. Items and other characters can be dropped on it.
class ArsenalCharacterScrollItem final : public Choosable<ZRScrollListItemOf<ArsenalCharacterScrollItem>, ItemView>,
                                         public IDragObject,
                                         public IDragTarget {
public:
    using HeroRef = base::Ref<ZR_Core::CharacterDesc>;

    void OnInit() override;
    void OnDown() override;
    void PerformClick() override;

    /// `hero` is null for an empty slot. `typeToHire` is the character that the player should hire for it, if any.
    void SetCharacter(const HeroRef& hero, CharacterType typeToHire);
    /// Shows another player's character, with the metascore from its record.
    void SetOtherCharacter(const HeroRef& hero);
    const HeroRef& Character() const noexcept { return m_character; }
    /// Shows how much new equipment has changed the character's attack, if `isDamage`, or defence.
    void ShowChange(int32_t value, bool isDamage) const { m_change->SetValue(value, isDamage); }

    // Dragging this character, and dropping items and other characters on this slot.

    void ReplaceTo(const engine::Handle<IReplaceableTarget>&) override {}
    ReplaceState GetReplaceState(const engine::Handle<IReplaceableTarget>& target) const override {
        return target ? ReplaceState::CanBePlaced : ReplaceState::CanNotBePlaced;
    }
    void OnDragStarted() override {}
    void OnDragFinished() override {}
    const engine::Handle<BX::Core::Engine::UILegacy::Control>& Control() const override {
        return UIBehaviourBase::Control();
    }
    void Place(const engine::Handle<IReplaceableObject>& object) override;
    ReplaceState GetReplaceState(const engine::Handle<IReplaceableObject>& object) const override;
    RECORD(ArsenalCharacterScrollItem)

private:
    void OpenHiring() const;

    engine::Handle<HeroCard> m_card;
    engine::Handle<ZR_Client::UI::Common::AnimatedParameterChangeBehaviour> m_change;
    engine::Handle<DragPrimitiveSettings> m_dragSettings;

    engine::Handle<ArsenalCharactersSubpanel> m_list;
    HeroRef m_character;
    CharacterType m_typeToHire{};
};

/// The last row, where the player can buy another character slot.
class ArsenalAddCharacterScrollItem final : public ZRScrollListItemOf<ArsenalAddCharacterScrollItem> {
public:
    INNER_ENUM(HintPosition, int32_t, Center, Left, Right)
    struct PositionOffset {
        HintPosition Position{};
        Vector3f LocalOffset;
        RECORD(PositionOffset)
    };

    /// Used when a task requires another character, but there is no free slot.
    void ShowHireHint(HintPosition position) const;
    void HideHireHint() const { SetHintShown(false); }
    RECORD(ArsenalAddCharacterScrollItem)

private:
    void SetHintShown(bool isShown) const;

    engine::Handle<engine::SceneObject> _hireHint, _hireHintAnchor; // both are optional
    BXList<PositionOffset> _hintOffsets;
};
