#pragma once

#include "screens/shared/Prices.h"
#include "screens/shared/UIRewardItem.h"
#include "ui/boards/ZRMessageBoardPanel.h"
#include "ui/touch/Control.h"

/// Belongs to the present season, and goes with it.
class SeasonMessageBoard : public ZRMessageBoardPanel {
public:
    void Show() override;
    void Hide() override;
    RECORD(SeasonMessageBoard)

private:
    Subscriptions m_season; // while it is shown
};

/// What the player is about to take. It is asked with a RewardDesc.
class BattlePassRewardMessageBoard final : public SeasonMessageBoard {
public:
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    RECORD(BattlePassRewardMessageBoard)

private:
    engine::Handle<UIRewardItem> _rewardItem;
};

/// One of several rewards.
class BattlePassRewardChoiceBehaviour final : public UIBehaviourBase {
public:
    ActionNative<int32_t> EventOnClick;

    void OnInit() override;
    void SetDesc(const ZR_Core::RewardDesc& reward, int32_t index);
    int32_t Index() const noexcept { return m_index; }
    void SetSelection(bool isSelected) { _checkDummy->SetActive(isSelected); }
    void OnClick() { EventOnClick.SafeInvoke(m_index); }
    RECORD(BattlePassRewardChoiceBehaviour)

private:
    engine::Handle<engine::SceneObject> _checkDummy;
    engine::Handle<UIRewardItem> _rewardItem; // any kind of reward may be among them

    int32_t m_index = 0;
};

/// The player chooses one. Its buttons take one each, and only that of his choice is shown. It is asked with a
/// ChoiceRewardDesc.
class BattlePassRewardChoiceMessageBoard final : public SeasonMessageBoard {
public:
    void OnInit() override;
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    int32_t SelectedIndex() const noexcept { return m_selectedIndex; } ///< or -1
    RECORD(BattlePassRewardChoiceMessageBoard)

private:
    void Select(int32_t index);

    BXList<engine::Handle<BattlePassRewardChoiceBehaviour>> _choiceBehaviours;

    int32_t m_selectedIndex = -1;
};

/// The next level at once, for a price. It is asked with that, and its ResourceType.
class BattlePassSkipMessageBoard final : public ZRMessageBoardPanel {
public:
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    RECORD(BattlePassSkipMessageBoard)

private:
    engine::Handle<PriceBehaviour> _price;
};

/// What the last season has left for the player.
class BattlePassStashRewardMessageBoard final : public ZRMessageBoardPanel {
public:
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    RECORD(BattlePassStashRewardMessageBoard)

private:
    engine::Handle<ZRText> _resourcesInStashCount;
};
