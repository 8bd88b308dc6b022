#pragma once

#include "TempFolder.h"
#include "app/launch/ZRApplication.h"
#include "app/profile/Profile.h"
#include "base/ThreadPool.h"
#include "client/IClientWorkflow.h"
#include "client/connection/BattleHost.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/connection/OnlineVillage.h"
#include "core/utils/DefaultCrypter.h"
#include "engine/device/DeviceStore.h"
#include "engine/device/Folders.h"
#include "net/connections/Line.h"
#include "net/core/NetworkThread.h"
#include "protocol/metagame/ChatCommands.h"
#include "protocol/metagame/RatingCommands.h"
#include "standin/Gateway.h"
#include "standin/village/VillageServer.h"
#include "ui/boards/BoardTest.h"
#include "village/TestVillage.h"

/// The village host, with everything that can go wrong with it.
class TrickyHost final : public StandIn::IService {
public:
    explicit TrickyHost(base::Ref<StandIn::Accounts> accounts, base::Ref<StandIn::StoredVillages> villages)
        : Host(base::Make<StandIn::VillageServer>(std::move(accounts), std::move(villages))) {
        using namespace BX::Network;
        using namespace ZR_MultiplayerCore;
        Host->Connection->UseMiddleware([this](const base::Ref<CmdDesc>& message, const HandleNetMessage& next) {
            NetMessageHandleResult result = NetMessageHandleResult::Handled;
            if (const auto event = base::As<CmdLogEventDesc>(message)) {
                LogEvents.push_back(event->LogEventData.EventName);
                Reply<CmdResponseDesc>(*message);
            } else if (!base::As<CmdLoadChannelChatDesc>(message)) {
                result = next(message).GetResult();
                if (!result.IsFailed()) result = NetMessageHandleResult::Handled; // other messages don't matter here
            } else if (!IsSlow)
                Reply<CmdLoadChannelChatAnswerDesc>(*message);
            return Duskel::Async::Task<NetMessageHandleResult>(std::move(result));
        });
    }

    const base::Ref<StandIn::VillageServer> Host;
    int64_t Status = 0;  ///< if set, it rejects all connections with this status
    bool IsDeaf = false; ///< it accepts connections and never answers
    bool IsSlow = false; ///< it never sends the chats
    std::vector<std::string> LogEvents;

    BX::Network::INetTransport& Client() { return *m_clients.back(); }
    bool HasClient() const { return !m_clients.empty(); }

    Duskel::Async::Task<std::optional<base::HttpResponse>> Refuse(const base::HttpRequest& request) override {
        if (Status) return std::optional(base::HttpResponse{.Code = Status});
        return Host->Refuse(request);
    }
    void Accept(base::Ref<BX::Network::INetTransport> client) override {
        m_clients.push_back(client);
        if (!IsDeaf) Host->Accept(std::move(client));
    }
    Duskel::Async::Task<> StopAsync() override {
        for (const auto& client : m_clients) co_await client->DisposeAsync();
        co_await Host->StopAsync();
    }

private:
    template <class T> static void Reply(BX::Network::CmdDesc& question) {
        const auto answer = BX::Network::CmdDesc::Get<T>();
        answer->SetRequestID(question.AsRequest()->RequestID());
        if (const auto client = question.ReceiveInfo().Connection.Lock()) client->Send(answer);
    }
    std::vector<base::Ref<BX::Network::INetTransport>> m_clients;
};

struct StoredSettings {
    ~StoredSettings() { engine::Folders::PersistentData = m_dataBefore; }
    TempFolder Folder;
    engine::DeviceStore Store{Folder.Path};

private:
    const std::filesystem::path m_dataBefore = std::exchange(engine::Folders::PersistentData, Folder.Path);
};

/// A player who has logged in, and the host of their village.
struct ServersTest : StoredSettings,
                     BoardTest,
                     private Vevozu::Engine::IApplication,
                     private ZR_Client::IClientWorkflow {
    ServersTest();
    ~ServersTest() override;

    void Begin() {
        Ends = BoardsShown = Restarts = VillagesEntered = 0;
        Await(MultiPlayerManager::CreateInstanceAsync());
        Servers().EventDisconnectedFromHost += [this] { ++Ends; };
    }
    static MultiPlayerManager& Servers() { return MultiPlayerManager::Instance(); }
    /// Runs frames as fast as possible. The clock only moves when the test moves it.
    template <class F> void RunUntil(F isDone) {
        WaitUntil([&] {
            const bool hasCome(isDone());
            if (!hasCome) Frame();
            return hasCome;
        });
    }
    void Frame() {
        Await(Duskel::Async::Yield());
        Servers().Tick();
    }
    /// Advances the clock, while the servers and the network keep up as they would in that time.
    void Pass(base::TimeSpan time) {
        for (; time > base::TimeSpan(); time -= std::chrono::seconds(1)) {
            World->Clock.Advance(std::chrono::seconds(1));
            for (int i = 0; i < 5; ++i) {
                BX::Network::NetworkThread::Instance()->Send([] {});
                for (int patience = 1000; !base::ThreadPool::IsIdle() && patience > 0; --patience)
                    std::this_thread::yield();
                Frame();
            }
        }
    }
    /// Ends the login with this result.
    void LogIn(MultiPlayerAsync::NetworkConnectionResult result = MultiPlayerAsync::NetworkConnectionResult::Success) {
        Servers().StartNetworking();
        Servers().FindHostController()->GameFound = result;
        Servers().FindHostController()->Complete = true;
        Frame();
    }
    void EnterVillage() {
        LogIn();
        RunUntil([&] { return VillagesEntered > 0; });
    }
    template <class T> T Get(const Duskel::Async::Task<T>& task) {
        RunUntil([&] { return task.IsCompleted(); });
        return task.GetResult();
    }
    /// Whatever has happened, the session must have ended exactly once, the player must know why, and must be able to
    /// continue.
    void ExpectOneEnd(UIMessageBoardType board, const std::string& what, int ends = 1) {
        RunUntil([&] { return Ends >= ends && BoardsShown > 0; });
        for (int i = 0; i < 60; ++i) Frame(); // for late messages
        EXPECT_EQ(Ends, ends) << what;
        EXPECT_EQ(BoardsShown, 1) << what;
        EXPECT_EQ(base::EnumText(Shown()), base::EnumText(board)) << what;
        EXPECT_FALSE(UIManager::IsUIBlock()) << what;
        EXPECT_FALSE(Servers().HostConnection()) << what;
        EXPECT_EQ(Restarts, 0) << what;
        Tap(0);
        EXPECT_EQ(Restarts, 1) << what;
    }
    /// Restarts the game, after which nothing of the previous one receives events.
    void Restart() {
        Boards().HideAll();
        Await(MultiPlayerManager::DisposeInstanceAsync());
        EXPECT_NO_THROW(ZR_MultiplayerCore::StaticEvents::ValidateStaticEventExecute());
        Wait();
        Begin();
    }

    const std::shared_ptr<VillageWorld> World = std::make_shared<VillageWorld>();
    const base::Ref<StandIn::Accounts> Accounts =
        base::Make<StandIn::Accounts>(base::Make<StandIn::Store>(), StandIn::Accounts::Settings{.HashIterations = 1});
    const base::Ref<TrickyHost> Host = base::Make<TrickyHost>(
        Accounts, base::Make<StandIn::StoredVillages>(
                      Accounts, base::Make<StandIn::Friends>(Accounts, base::Make<StandIn::Players>(Accounts)),
                      base::Make<StandIn::Clans>(Accounts->Store, base::Make<StandIn::Players>(Accounts)),
                      TestVillage::Stored()));
    /// The lobby server. It accepts connections and never answers.
    struct QuietLobby final : StandIn::GameServer {
        QuietLobby() : GameServer(ZR_MultiplayerCore::NetworkNodeType::LobbyServer) {}
        using GameServer::Strangers;
    };
    const base::Ref<QuietLobby> Lobby = base::Make<QuietLobby>();
    /// The web service. It has no clans, but returns their configuration.
    std::function<base::HttpResponse(const base::HttpRequest&)> Web = [](const auto& request) {
        return base::HttpResponse{.Code = request.Url.ends_with("/clans/configuration") ? 200 : 404};
    };
    std::optional<StandIn::Gateway> Gateway{
        std::in_place,
        StandIn::Gateway::Services{{StandIn::VillageServer::Path, Host}, {"/lobby/sessions/client-session", Lobby}},
        StandIn::Gateway::Sites{{"/", [this](const base::HttpRequest& request) { return Web(request); }}}};

    BXList<ArenaType> ArenasSought;
    int Ends = 0, BoardsShown = 0, Restarts = 0, VillagesEntered = 0, LobbiesEntered = 0, SearchesStarted = 0;
    bool IsInBattle = false;

private:
    void SetTickingRunModeEnabled(bool) override {}
    bool IsQuitting() const override { return false; }
    bool Launched() const override { return true; }
    void BeginRestart(base::Action) override { ++Restarts; }
    void AppendInfo(std::string&) override {}

    static Duskel::Async::FireAndForget Nothing() { co_return; }
    bool CanHiddenDisconnectFromHost() const override { return IsInBattle; }
    Duskel::Async::FireAndForget BeginLoadVillage(bool) override {
        ++VillagesEntered;
        return Nothing();
    }
    void StartBattleLobby() override { ++LobbiesEntered; }
    void StartFindBattle(const BXList<ArenaType>& arenas, BattleMode) override {
        ++SearchesStarted;
        ArenasSought = arenas;
    }
};
