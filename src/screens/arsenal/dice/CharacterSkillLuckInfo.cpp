/*
 * Lists the results of one die for a character's levels, under a header with the stat's base
 * value, total and luck. Show sorts the level-ups and hands each row its data through SetFields.
 * When a card is used on a row, the row marks itself, and the next SetFields makes it roll the new
 * result instead of just showing it. The mark has to be set before that result arrives.
 */
#include "screens/arsenal/dice/CharacterSkillLuckInfo.h"

#include "app/texts/StringExt.h"
#include "app/texts/StringUtils.h"
#include "base/Describe.h"
#include "client/village/PlayersVillage.h"
#include "screens/arsenal/dice/HeroCardOptions.h"
#include "screens/shared/ListRows.h"
#include "ui/boards/UIMessageBoard.h"
#include "village/session/TutorialController.h"

namespace ZR_Client::UI::Village {

DESCRIBE(DiceHistoryItem, Base<ZRScrollListItem>, m_level, m_valuePerUnit, m_totalAddedValue, m_contextMenuOpener,
         m_diceHistoryBehaviour)
DESCRIBE(CharacterSkillLuckInfo, Base<UIBehaviourBase>, m_container, m_contentItem, m_lblBaseSkill, m_lblTotalSkill,
         m_txtBaseSkill, m_txtTotalSkill, m_txtLuckSkill)

// ---- Level

void DiceHistoryItem::OnInit() {
    ZRScrollListItem::OnInit();
    m_contextMenuOpener->SetButtonSettingsesProvider([this] { return SetContextItem(); });
}

void DiceHistoryItem::SetFields(Throw thrown) {
    m_throw = std::move(thrown);
    // Cancels an earlier wait, so that data set twice while a board is open is filled in once.
    m_boardSubscriptions.Clear();
    auto& boards = UIMessageBoard::Instance();
    // Only a row whose die was thrown again has a roll to show, so the others don't wait for the
    // board.
    if (!m_rethrowing || !boards.MessageBoardVisible()) return Fill();
    m_boardSubscriptions.Add(boards.EventMessageBoardAppearFinish, [this] { // raised when the board is hidden
        m_boardSubscriptions.Clear();
        Fill();
    });
}

void DiceHistoryItem::Fill() {
    const auto& [level, slot, pipValue, unit, isMine, rethrown] = m_throw;
    const int32_t result = LuckHelper::GetValueBySlotType(level, slot);
    // The mark is cleared on each fill, so a roll plays once. The level is compared because the
    // same result is given to all rows: a card used at level 3 makes only that row roll.
    const bool isJustRethrown =
        std::exchange(m_rethrowing, false) && rethrown && rethrown->RethrowLevelUp.Level == level.Level;
    const auto format = [&](float value) {
        return StringExt::SetMessageArgs(StringExt::Translate(unit),
                                         Utils::StringUtils::FormatNumberByDigitNumber3(value, 2));
    };
    m_level->SetText(StringExt::SetMessageArgs(StringExt::Translate("lbl_level"), level.Level));
    m_valuePerUnit->SetText("x" + format(pipValue));
    // With 2.5 per pip and a result of 4, the texts contain 2.5 and 10.
    m_totalAddedValue->SetText("+" + format(pipValue * float(result)));
    m_contextMenuOpener->GetObject().SetActive(isMine && result < 6 && PlayerTutorial().IsCardsAvailable());
    // A new throw is shown even if it is worse, but then the previous result stays.
    const int32_t thrown = isJustRethrown ? LuckHelper::GetValueBySlotType(rethrown->RethrowLevelUp, slot) : result;
    // If the result was 5 and the new throw gives a worse 2, the die receives 2 as thrown and 5 as
    // the result. Without a new throw both are the same.
    m_diceHistoryBehaviour->SetStatsValue(thrown, result, rethrown && rethrown->SuccessfulRethrow, isJustRethrown);
}

ContextMenuOpener::Options DiceHistoryItem::SetContextItem() {
    const engine::Handle<DiceHistoryItem> row(*this);
    // The list may remove the row before the card is used, hence the handle.
    return HeroCardOptions::ForDie(m_throw.Level.CharacterID, m_throw.Level.Level, m_throw.Slot, [row] {
        if (row) row->m_rethrowing = true;
    });
}

// ---- List

void CharacterSkillLuckInfo::Show(const HeroStats& stats, SlotStatsInfoType slot, LevelUps levels, bool isMine,
                                  const RethrowDiceResult* rethrown) {
    const bool isHealth = slot == SlotStatsInfoType::Health, isDamage = slot == SlotStatsInfoType::Damage;
    const HeroStats::StatValue value = stats.GetValue(slot);
    m_lblBaseSkill->SetText(stats.GetName(slot));
    m_lblTotalSkill->SetText(StringExt::Translate(isHealth   ? "lbl_total_health"
                                                  : isDamage ? "lbl_total_damage"
                                                             : "lbl_total_ability"));
    m_txtBaseSkill->SetText(stats.FormatValue(slot, value.Base));
    m_txtTotalSkill->SetText(stats.FormatValue(slot, value.Total));
    m_txtLuckSkill->SetText(base::Format("{0}%", int32_t(LuckHelper::GetLuckForStatsSlot(levels, slot))));

    // The list was passed by value, so sorting it doesn't disturb the caller's order.
    std::ranges::sort(levels, std::greater(), &ZR_Core::CharacterLevelUpDesc::Level);
    // Copied because the row callback can run after the event's data is gone; it captures
    // everything by value for the same reason.
    const auto result = rethrown ? std::optional(*rethrown) : std::nullopt;
    const float pipValue = stats.GetPipValue(slot);
    const std::string unit = stats.GetUnit(slot);
    ShowRows<DiceHistoryItem>(*m_container, *m_contentItem, levels.Count(), [=](DiceHistoryItem& row, int32_t i) {
        row.SetFields({levels[i], slot, pipValue, unit, isMine, result});
    });
}

}
