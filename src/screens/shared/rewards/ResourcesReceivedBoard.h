#pragma once

#include "game/data/records/Rewards.h"
#include "protocol/metagame/CardCommands.h"
#include "screens/shared/rewards/UIRewardItem.h"
#include "ui/boards/ZRMessageBoardPanel.h"

struct ZRResourcesReceivedMessageBoardSettings final : ZRMessageBoardPanelSettings {
    using Reward = ZR_Core::IBonusTransmitterOrRewardDesc;

    std::vector<Reward> Rewards; ///< also contains the cards that arrive before the board is shown
    /// Reads one list of rewards or bonuses, or two lists: materials and runes. Throws Exception for rewards that this
    /// board can't show.
    void ReadArguments(MessageBoardArgs& arguments) override;
    RECORD(ZRResourcesReceivedMessageBoardSettings)

private:
    Subscriptions m_subscriptions;
};

/// Shows everything that the player has received, grouped by type, and cards that arrive until it closes.
class ZRResourcesReceivedMessageBoard final : public ZRMessageBoardPanel {
public:
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    void Show() override;
    void Hide() override;
    void HideFinish() override;
    RECORD(ZRResourcesReceivedMessageBoard)

private:
    void OnAddCardToPlayer(const base::Ref<ZR_MultiplayerCore::CmdAddCardToPlayerDesc>& message);
    void Add(const std::vector<ZR_Core::IBonusTransmitterOrRewardDesc>& rewards);
    void FitRewards() const;

    BXList<RewardItemDesc> m_rewardsItems;
    engine::Handle<engine::SceneObject> m_rootObject; // contains the grid of rewards

    Subscriptions m_cardSubscriptions; // for cards that arrive while the board is open
};
