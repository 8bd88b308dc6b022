#pragma once

#include "async/Task.h"
#include "base/Cancellation.h"
#include "client/village/Forward.h"
#include "core/utils/ITickable.h"
#include "game/data/records/BattleRecords.h"
#include "ui/manager/UIServices.h"
#include "ui/panels/IPanelContainer.h"

struct IBattleResultsPanel;

/// Decides what the village tells the player next: a gift, the results of a battle, a new level, news. He is told one
/// thing at a time, and only when he has nothing else before him. The list in the source says what comes first.
///
/// Whatever happens calls TryShowAnyMessage, also in the middle of something; the player is told in the next frame.
class MessagesController final : public base::Object,
                                 public ZR_Client::UI::IMessagesController,
                                 public BX::Core::ITickable {
public:
    void Init() override;
    void DeInit() override;
    void TryShowAnyMessage() override { m_isDue = true; }
    void Tick() override;

    /// Tells the player of his next new level, whatever else he has before him. False when there is none.
    static bool ShowLevelUp();

    struct Attempts;

private:
    using Container = PanelContainerRegistrator::Container;

    void OnContainerRegistered(Container container);
    void OnContainerDeregistered(Container container);
    bool IsPlayerIdle() const;

    // Each tells the player something, or says that there is nothing to tell.
    bool TryShowLeagueReset();
    bool TryShowLeagueStart();
    bool TryShowDailyRewards();
    bool TryShowLocalNews();
    bool TryShowBattleReward();
    bool TryShowMaintenanceNews();
    bool TryShowLeagueChanged();
    bool TryShowLeagueReward();
    bool TryShowLevelUp() { return ShowLevelUp(); }
    bool TryShowBlessingAction();
    bool TryShowRateUsMessage();
    bool TryShowNews();
    bool TryShowReceivedBonuses();
    bool TryShowVIPStatusChange();
    bool TryShowPersonalOffer();
    bool TryShowCompletedTask();
    bool TryBeginNewLesson();
    bool TryBeginLesson();

    void UpdateLeagueChangeNotification(bool skip);
    void ShowBattleReward(IBattleResultsPanel& panel);
    Duskel::Async::FireAndForget ClaimDailyReward();

    /// What the player of one login has still to be told.
    struct Pending {
        bool LeagueChanged = false;
        std::deque<ZR_Core::LeagueRewardDesc> LeagueRewards; // for victories; the host has noted them too
        bool NeedUpdateVIPPoints = false;                    // they have changed since the host heard of his status
    };

    bool m_isDue = false;
    base::Weak<OnlineVillage> m_session; // whose Pending it is
    Pending m_pending;
    bool m_isClaiming = false; // the reward of a day
    BXList<Container> m_containers;
    Subscriptions m_subscriptions;
    BX::Core::Registered<ZR_Client::UI::IMessagesController> m_registered{*this};
};
