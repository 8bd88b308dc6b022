#pragma once

#include "client/connection/ServersTest.h"
#include "client/lobby/BattleSearch.h"
#include "game/data/kinds/Arenas.h"
#include "village/session/GameTime.h"

/// A player in their village, and a lobby that sends the messages that the test chooses.
struct BattleSearchTest : ServersTest {
    BattleSearchTest() {
        using namespace BX::Network;
        using namespace ZR_MultiplayerCore;
        BattleHost::MakeSession = [](auto&&...) { return nullptr; }; // unless this is set, the client has no BattleHost
        Restart();
        const auto addHandler = [this]<class T>(Handler<T&> answer) {
            Lobby->Connection->AddHandler<T>([this, answer](T& message) {
                ReceivedMessages.push_back(std::string(message.TypeInfo().Name()));
                answer.SafeInvoke(message);
            });
        };
        addHandler(Handler<CmdCanConnectLobbyServerDesc&>([this](auto& request) {
            // Only this message sets the client: others may still come from the previous connection.
            m_client = request.ReceiveInfo().Connection.Lock();
            // Otherwise, the lobby would soon disconnect the client.
            Lobby->PendingConnections.Remove(*base::As<BX::Network::ClientNetworkConnection>(m_client));
            SendToClient<CmdConnectLobbyServerAnswerDesc>([&](auto& answer) { answer.CanConnect = ConnectResult; });
        }));
        addHandler(Handler<CmdStartBattleDesc&>([this](CmdStartBattleDesc& command) {
            Requests.push_back(base::RecordText(command));
            SendToClient<CmdStartBattleAnswerDesc>([&](auto& answer) {
                answer.AnswerType = Answers.front();
                if (answer.AnswerType == StartBattleAnswerType::PunishmentInProcess)
                    answer.PunishmentTime = GameTime().AddSeconds(40);
                answer.BattleHosts.Add("Local", "127.0.0.1");
                answer.ConnectedCount = 1;
                if (Answers.size() > 1) Answers.erase(Answers.begin());
            });
        }));
        addHandler(Handler<CmdLeaveBattleQueueDesc&>([](auto&) {}));
        addHandler(Handler<CmdReadyForBattleDesc&>([](auto&) {}));
        EnterVillage();
        Servers().OnLoadingScreenHided();
        SubscribeToSearch();
    }
    ~BattleSearchTest() override {
        BattleHost::MakeSession = nullptr;
        m_client = nullptr;
    }

    void SubscribeToSearch() {
        auto& servers = Servers();
        const auto record = [&](auto& event, const char* name) {
            event += [this, name](auto...) { Events.push_back(name); };
        };
        record(servers.EventStartedFindBattle, "started");
        record(servers.EventFindBattleWaitingForPings, "pings");
        record(servers.EventTeamsCreated, "teams");
        record(servers.EventPlayerReadyForBattle, "answered");
        record(servers.EventTeamsReady, "ready");
        record(servers.EventFindBattleHost, "battle");
        record(servers.EventFailedFindBattleHost, "failed");
        record(servers.EventNoAvailableClustersInRegion, "no clusters");
        record(servers.EventLeaveBattleQueue, "left");
    }
    /// Waits until the event has occurred, and a moment longer. Returns all events since the last call.
    std::vector<std::string> WaitForEvent(std::string_view name) {
        RunUntil([&] { return std::ranges::count(Events, name) > 0; });
        for (int i = 0; i < 10; ++i) TickServers();
        return std::exchange(Events, {});
    }
    BattleSearch& Search() { return Servers().BattleSearch(); }
    void StartSearch() { Search().StartFindBattle({ArenaType::Nemeton}, BattleMode::Rating); }
    template <class T, class F> void SendToClient(F fill) {
        auto message = BX::Network::CmdDesc::Get<T>();
        fill(*message);
        m_client->Send(std::move(message));
    }
    /// Returns the teams of a queue: the player against a bot.
    ZR_MultiplayerCore::QueueTeams MakeTeams() {
        ZR_Core::PlayerDesc player;
        player.AccountID = Profile::Instance().AuthenticationSettings.PlayerID;
        ZR_Core::QueueClient me(player), bot({}, 0, 0, /*isBot*/ true);
        me.UniqueID = 1;
        bot.UniqueID = 2;
        return {{me}, {bot}};
    }

    ZR_MultiplayerCore::CanConnectResult ConnectResult = ZR_MultiplayerCore::CanConnectResult::Allow;
    /// The answers to the next searches. The last one is repeated.
    std::vector<ZR_MultiplayerCore::StartBattleAnswerType> Answers{ZR_MultiplayerCore::StartBattleAnswerType::Started};
    /// The names of all messages that the lobby has received, the contents of the requests for a battle, and the events
    /// of the client.
    std::vector<std::string> ReceivedMessages, Requests, Events;

private:
    base::Ref<BX::Network::NetworkConnection> m_client;
};
