/*
 * Runs the boards on which a player claims a season reward. Both read argument 0: a single reward,
 * or a description with a list of choices. Their common base hides a shown board when the season
 * refreshes. On the choice board a click goes from an option through its event to Choose, which
 * updates check marks and claim buttons together.
 */
#include "screens/shared/rewards/RewardBoards.h"

#include "base/Describe.h"
#include "client/village/BattlePassControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "game/data/records/RewardContents.h"
#include "game/data/records/Rewards.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/touch/Control.h"

DESCRIBE(SeasonRewardBoard, Base<ZRMessageBoardPanel>)
DESCRIBE(BattlePassRewardMessageBoard, Base<SeasonRewardBoard>, _rewardItem)
DESCRIBE(BattlePassRewardChoiceBehaviour, Base<UIBehaviourBase>, _checkDummy, _cardItem)
DESCRIBE(BattlePassRewardChoiceMessageBoard, Base<SeasonRewardBoard>, _choiceBehaviours)

void SeasonRewardBoard::Show() {
    ZRMessageBoardPanel::Show();
    m_seasonSubscriptions.Add(PlayerBattlePass().EventOnSeasonRefresh, [] { UIMessageBoard::Instance().HidePanel(); });
}

void SeasonRewardBoard::Hide() {
    // HidePanel doesn't name this board, so the subscription has to end with its showing.
    // Otherwise a later refresh would still run the handler.
    m_seasonSubscriptions.Clear();
    ZRMessageBoardPanel::Hide();
}

void BattlePassRewardMessageBoard::SetSettings(const MessageBoardPanelSettings& settings,
                                               const MessageBoardArgs& arguments) {
    SeasonRewardBoard::SetSettings(settings, arguments);
    _rewardItem->Clean();
    _rewardItem->SetInfo(arguments.ValueAt(0).As<ZR_Core::RewardDesc>());
}

// ---- Choice

void BattlePassRewardChoiceBehaviour::OnInit() {
    // The handler reads m_index at the moment of the click, so SetDesc can change the index
    // without a new subscription.
    m_subscriptions.Add(Control()->EventClick, [this] { EventOnClick.SafeInvoke(m_index); });
}

void BattlePassRewardChoiceBehaviour::SetDesc(const ZR_Core::RewardDesc& reward, int32_t index) {
    m_index = index;
    _cardItem->SetInfo(reward);
}

void BattlePassRewardChoiceMessageBoard::OnInit() {
    SeasonRewardBoard::OnInit();
    for (const auto& choice : _choiceBehaviours)
        m_subscriptions.Add(choice->EventOnClick, Method<&BattlePassRewardChoiceMessageBoard::Choose>(this));
}

void BattlePassRewardChoiceMessageBoard::SetSettings(const MessageBoardPanelSettings& settings,
                                                     const MessageBoardArgs& arguments) {
    SeasonRewardBoard::SetSettings(settings, arguments);
    const auto& rewards = arguments.ValueAt(0).As<ZR_Core::ChoiceRewardDesc>().ChoiceRewards;
    for (int32_t i = 0; i < _choiceBehaviours.Count(); ++i) {
        // With 4 options and 2 rewards, options 0 and 1 are filled, and options 2 and 3 are
        // hidden.
        _choiceBehaviours[i]->GetObject().SetActive(i < rewards.Count());
        if (i < rewards.Count()) _choiceBehaviours[i]->SetDesc(rewards[i], i);
    }
    // Clears a choice left from an earlier showing, so no claim button is visible until the player
    // clicks an option.
    Choose(-1);
}

/// Each reward has its own button for claiming it. Only the button of the chosen reward is shown; -1 chooses none.
void BattlePassRewardChoiceMessageBoard::Choose(int32_t index) {
    for (int32_t i = 0; i < _choiceBehaviours.Count(); ++i) _choiceBehaviours[i]->SetChosen(i == index);
    for (int32_t i = 0; i < Buttons().Count(); ++i) Buttons()[i]->GetObject().SetActive(i == index);
}
