#pragma once

#include "screens/arsenal/dice/Dice.h"
#include "screens/shared/items/HeroStats.h"
#include "ui/context/ContextMenuOpener.h"
#include "ui/lists/ZRScrollList.h"
#include "ui/lists/ZRScrollListItem.h"
#include "village/heroes/Arsenal.h"

namespace ZR_Client::UI::Village {

/// The result of a die at one of the character's levels.
class DiceHistoryItem final : public ZRScrollListItem {
public:
    struct Throw {
        ZR_Core::CharacterLevelUpDesc Level;
        SlotStatsInfoType Slot{};
        float ValuePerPip = 0; ///< the value that each pip adds
        std::string Unit;      ///< the text ID of the format
        bool IsOwnHero = false;
        std::optional<RethrowDiceResult> Rethrown; ///< the result of a card that has just been used
    };

    void OnInit() override;
    /// If the die was thrown again, it starts to roll when no message board covers it any more.
    void SetFields(Throw thrown);
    RECORD(DiceHistoryItem)

private:
    void Fill();
    /// Returns the options for throwing the die again with a card.
    ContextMenuOpener::Options SetContextItem();

    engine::Handle<ZRText> m_level, m_valuePerUnit, m_totalAddedValue;
    engine::Handle<ContextMenuOpener> m_contextMenuOpener;
    engine::Handle<UIDiceHistoryBehaviour> m_diceHistoryBehaviour;

    Throw m_throw;
    bool m_rethrowing = false; // the player has used a card on this die
    Subscriptions m_boardSubscriptions;
};

/// Shows how lucky the player was with one of a character's four dice at each level.
class CharacterSkillLuckInfo final : public UIBehaviourBase {
public:
    using LevelUps = BXList<ZR_Core::CharacterLevelUpDesc>;

    /// Shows the newest level first. `rethrown` is the result of a card that has just been used, if any.
    void Show(const HeroStats& stats, SlotStatsInfoType slot, LevelUps levels, bool isMine,
              const RethrowDiceResult* rethrown);
    void ScrollToStart() {
        m_container->SetScrollItemToTag(0, /*isSmooth*/ false, /*isBorderChecked*/ true, ItemAnchor::Top);
    }
    RECORD(CharacterSkillLuckInfo)

private:
    engine::Handle<ZRScrollList> m_container;
    base::Ref<engine::SceneObject> m_contentItem;
    engine::Handle<ZRText> m_lblBaseSkill, m_lblTotalSkill, m_txtBaseSkill, m_txtTotalSkill, m_txtLuckSkill;
};

}
