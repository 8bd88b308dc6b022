#pragma once

#include "screens/shared/rewards/UIRewardItem.h"
#include "ui/boards/ZRMessageBoardPanel.h"

// Boards on which the player takes what a league or a season owes him. With the next season it is gone.

class SeasonRewardBoard : public ZRMessageBoardPanel {
public:
    void Show() override;
    void Hide() override;
    RECORD(SeasonRewardBoard)

private:
    Subscriptions m_season;
};

/// One reward.
class BattlePassRewardMessageBoard final : public SeasonRewardBoard {
public:
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    RECORD(BattlePassRewardMessageBoard)

private:
    engine::Handle<UIRewardItem> _rewardItem;
};

/// One of the cards among which he chooses.
class BattlePassRewardChoiceBehaviour final : public UIBehaviourBase {
public:
    ActionNative<int32_t> EventOnClick;

    void OnInit() override;
    void SetDesc(const ZR_Core::RewardDesc& reward, int32_t index);
    void SetChosen(bool isChosen) { _checkDummy->SetActive(isChosen); }
    RECORD(BattlePassRewardChoiceBehaviour)

private:
    engine::Handle<engine::SceneObject> _checkDummy;
    engine::Handle<UIRewardItem> _cardItem;

    int32_t m_index = 0;
};

/// The player chooses a reward, and then has the button that takes it.
class BattlePassRewardChoiceMessageBoard final : public SeasonRewardBoard {
public:
    void OnInit() override;
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    RECORD(BattlePassRewardChoiceMessageBoard)

private:
    void Choose(int32_t index);

    BXList<engine::Handle<BattlePassRewardChoiceBehaviour>> _choiceBehaviours;
};
