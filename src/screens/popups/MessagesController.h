#pragma once

#include "async/Task.h"
#include "base/Cancellation.h"
#include "client/village/Forward.h"
#include "core/utils/ITickable.h"
#include "game/data/records/BattleRecords.h"
#include "ui/manager/UIServices.h"
#include "ui/panels/IPanelContainer.h"

struct IBattleResultsPanel;

/// Decides which message the village shows next, such as a gift, a battle result, a new level or news. Shows one
/// message at a time, and only while the player isn't doing anything else.
///
/// All triggers call TryShowAnyMessage, which can be called at any time. The message is shown in the next frame.
class MessagesController final : public base::Object,
                                 public ZR_Client::UI::IMessagesController,
                                 public BX::Core::ITickable {
public:
    void Init() override;
    void DeInit() override;
    void TryShowAnyMessage() override { m_isCheckPending = true; }
    void Tick() override;

    /// Shows the player's next new level, even while they are doing something else. Returns false if there is none.
    static bool ShowLevelUp();

    struct Attempts; ///< the list of messages in order of priority, in the source file

private:
    using Container = PanelContainerRegistrator::Container;

    void OnContainerRegistered(Container container);
    void OnContainerDeregistered(Container container);
    bool IsPlayerIdle() const;

    // Each returns true if it has shown a message or started a lesson.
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
    bool TryBeginNewLesson(); // a lesson that the player has just earned
    bool TryBeginLesson();    // any lesson that is waiting

    void UpdateLeagueChangeNotification(bool skip);
    void ShowBattleReward(IBattleResultsPanel& panel);
    Duskel::Async::FireAndForget ClaimDailyReward();

    /// Messages that are pending for the current login.
    struct Pending {
        bool LeagueChanged = false;
        std::deque<ZR_Core::LeagueRewardDesc> LeagueRewards; // for victories; unclaimed ones are paid at the next login
        bool NeedUpdateVIPPoints = false;                    // the host hasn't been notified of the points yet
    };

    bool m_isCheckPending = false;
    base::Weak<OnlineVillage> m_session; // the session that m_pending belongs to
    Pending m_pending;
    bool m_isClaiming = false; // the daily reward
    BXList<Container> m_containers;
    Subscriptions m_subscriptions;
    BX::Core::Registered<ZR_Client::UI::IMessagesController> m_registered{*this};
};
