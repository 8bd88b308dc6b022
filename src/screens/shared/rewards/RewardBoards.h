#pragma once

#include "screens/shared/rewards/UIRewardItem.h"
#include "ui/boards/ZRMessageBoardPanel.h"

// Boards where the player claims a reward of a league or a season. They close when a new season starts, because the
// reward expires.

class SeasonRewardBoard : public ZRMessageBoardPanel {
public:
    void Show() override;
    void Hide() override;
    RECORD(SeasonRewardBoard)

private:
    Subscriptions m_seasonSubscriptions;
};

/// A single reward.
class BattlePassRewardMessageBoard final : public SeasonRewardBoard {
public:
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    RECORD(BattlePassRewardMessageBoard)

private:
    engine::Handle<UIRewardItem> _rewardItem;
};

/// One of the rewards that the player can choose from.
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

/// Lets the player choose one of several rewards and claim it.
class BattlePassRewardChoiceMessageBoard final : public SeasonRewardBoard {
public:
    void OnInit() override;
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    RECORD(BattlePassRewardChoiceMessageBoard)

private:
    void Choose(int32_t index);

    BXList<engine::Handle<BattlePassRewardChoiceBehaviour>> _choiceBehaviours;
};
