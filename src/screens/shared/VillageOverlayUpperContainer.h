#pragma once

#include "game/battle/queue/QueueClient.h"
#include "game/data/metagame/Containers.h"
#include "ui/screens/ZRPanelContainer.h"

namespace ZR_Core {
struct ClientBattleInfo;
struct ILeagueSettings;
}

/// The village's screens of types 600 to 699, over everything else. It brings the player to the queue when the lobby
/// has found a battle for him, and knows whether he goes on searching when that comes to nothing.
class VillageOverlayUpperContainer final : public ZRPanelContainer<VillageOverlayUpperContainer> {
public:
    using QueueClient = ZR_Core::QueueClient;
    INNER_ENUM(PlayerState, int32_t, NotReady, Ready, Cancel)
    struct BanPlayerPanelParameters {
        int32_t AccountID = 0;
        std::string PlayerName;
    };

    /// The end of a switch: what is shown now, or none.
    ActionNative<engine::Handle<Panel>> EventPanelShown;

    /// None where there is no village.
    static VillageOverlayUpperContainer* Current();

    void Init(engine::Handle<engine::Camera> camera) override;
    void DeInit() override;
    using ZRPanelContainer::ReleaseBlock;

    /// Calls back when nothing lies over everything else any more.
    static void Clear(std::function<void()> then);
    /// Leads the player to the battle pass from wherever he is.
    static void OpenBattlePass();
    /// Shows what this league gives.
    static void OpenLeagueBonuses(const base::Ref<const ZR_Core::ILeagueSettings>& league);

    void ShowBanPlayerPanel(int32_t accountID, std::string playerName);
    BanPlayerPanelParameters BanPlayerParameters; ///< for that screen

    // ---- The battle that the player is offered

    /// The battle that the player was offered won't begin. The lobby says so, and so does his group: false when he has
    /// read why already, or was offered none.
    static bool EndOffer();
    /// The player searches for a battle again at the end of the next switch.
    bool NeedStartBattleLobby = false;
    PlayerState LocalPlayerState{};
    std::optional<QueueClient> LeaveQueueClient; ///< who refused last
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
    bool GoesOnSearching(ZR::MetagameService::LobbyState state) const;

    bool m_isOffered = false;     // a battle that hasn't begun
    bool m_isHostMissing = false; // for the last battle that he was offered
    Subscriptions m_subscriptions;
};
