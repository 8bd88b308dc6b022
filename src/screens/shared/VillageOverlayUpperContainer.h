#pragma once

#include "game/battle/queue/QueueClient.h"
#include "game/data/metagame/Containers.h"
#include "ui/screens/ZRPanelContainer.h"

namespace ZR_Core {
struct ClientBattleInfo;
struct ILeagueSettings;
}

/// The container for village screens that cover everything else. When the lobby has found a battle, asks the player to
/// accept it (BattleQueuePanel), and decides whether to search again if it doesn't start.
class VillageOverlayUpperContainer final : public ZRPanelContainer<VillageOverlayUpperContainer> {
public:
    using QueueClient = ZR_Core::QueueClient;
    INNER_ENUM(PlayerState, int32_t, NotReady, Ready, Cancel)
    struct BanPlayerPanelParameters {
        int32_t AccountID = 0;
        std::string PlayerName;
    };

    /// Invoked whenever a switch between panels ends. The current panel may be null.
    ActionNative<engine::Handle<Panel>> EventPanelShown;

    /// Returns null if there is no village.
    static VillageOverlayUpperContainer* Current();

    void Init(engine::Handle<engine::Camera> camera) override;
    void DeInit() override;
    using ZRPanelContainer::ReleaseBlock;

    /// Closes the current panel, then calls `then`.
    static void Clear(std::function<void()> then);
    /// Opens the battle pass from any screen.
    static void OpenBattlePass();
    /// Shows the bonuses of a league.
    static void OpenLeagueBonuses(const base::Ref<const ZR_Core::ILeagueSettings>& league);

    void ShowBanPlayerPanel(int32_t accountID, std::string playerName);
    BanPlayerPanelParameters BanPlayerParameters; ///< read by the BanPlayerPanel

    // ---- Battle offers

    /// Ends the current battle offer. Returns false if there is none, so that the player is notified only once: both
    /// the lobby and the group report that a battle won't start.
    static bool CancelBattleOffer();
    /// If true, the search for a battle restarts when the next switch between panels ends.
    bool NeedStartBattleLobby = false;
    PlayerState LocalPlayerState{};
    std::optional<QueueClient> LeaveQueueClient; ///< the last player who declined
    BXList<QueueClient> ReadyPlayers;
    RECORD(VillageOverlayUpperContainer)

private:
    void ShowStartPanel() override {}
    void OnFinishShowPanelAsync(bool isAborted) override;

    void OnBattleQueueTeamsCreated(bool teamsReady);
    void OnPlayerReadyForBattle(const QueueClient& client, bool isReady);
    void OnChangeLobbyState(ZR::MetagameService::LobbyState state);
    void OnBattleStarted(const ZR_Core::ClientBattleInfo&) { NeedStartBattleLobby = false; }
    void OnFailedStartBattle() { CloseQueue(); }
    void OnLobbyServerAvailable(bool isAvailable);
    void CloseQueue();
    bool ShouldResumeSearch(ZR::MetagameService::LobbyState state) const;

    bool m_isBattleOffered = false; // a battle that hasn't started yet
    bool m_isHostMissing = false;   // no host was found for the last offered battle
    Subscriptions m_subscriptions;
};
