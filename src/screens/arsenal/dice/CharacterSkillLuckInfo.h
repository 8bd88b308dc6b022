#pragma once

#include "screens/arsenal/dice/Dice.h"
#include "screens/shared/items/HeroFigures.h"
#include "ui/context/ContextMenuOpener.h"
#include "ui/lists/ZRScrollList.h"
#include "ui/lists/ZRScrollListItem.h"
#include "village/heroes/Arsenal.h"

namespace ZR_Client::UI::Village {

/// The die of a level that a hero has had.
class DiceHistoryItem final : public ZRScrollListItem {
public:
    struct Throw {
        ZR_Core::CharacterLevelUpDesc Level;
        SlotStatsInfoType Slot{};
        float Pip = 0;    ///< what each adds
        std::string Unit; ///< the text that formats it
        bool IsMine = false;
        std::optional<RethrowDiceResult> Rethrown; ///< what a card has just thrown
    };

    void OnInit() override;
    /// A die that the player has thrown again rolls, once he sees it.
    void SetFields(Throw thrown);
    RECORD(DiceHistoryItem)

private:
    void Fill();
    ContextMenuOpener::Options SetContextItem();

    engine::Handle<ZRText> m_level, m_valuePerUnit, m_totalAddedValue;
    engine::Handle<ContextMenuOpener> m_contextMenuOpener;
    engine::Handle<UIDiceHistoryBehaviour> m_diceHistoryBehaviour;

    Throw m_throw;
    bool m_rethrowing = false; // the player has used a card here
    Subscriptions m_boardGone;
};

/// How lucky the player was with one of a hero's four dice, level by level.
class CharacterSkillLuckInfo final : public UIBehaviourBase {
public:
    using LevelUps = BXList<ZR_Core::CharacterLevelUpDesc>;

    /// With what a card has just thrown, if it has. The newest level is the first.
    void Show(const HeroFigures& figures, SlotStatsInfoType slot, LevelUps levels, bool isMine,
              const RethrowDiceResult* rethrown);
    void ScrollToStart() { m_container->SetScrollItemToTag(0, false, true, ItemAnchor::Top); }
    RECORD(CharacterSkillLuckInfo)

private:
    engine::Handle<ZRScrollList> m_container;
    base::Ref<engine::SceneObject> m_contentItem;
    engine::Handle<ZRText> m_lblBaseSkill, m_lblTotalSkill, m_txtBaseSkill, m_txtTotalSkill, m_txtLuckSkill;
};

}
