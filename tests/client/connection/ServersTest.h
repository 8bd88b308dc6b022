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
#include "net/connections/TestConnection.h"
#include "net/core/NetworkThread.h"
#include "protocol/metagame/ChatCommands.h"
#include "protocol/metagame/RatingCommands.h"
#include "servers/Gateway.h"
#include "servers/village/VillageServer.h"
#include "ui/boards/BoardTest.h"
#include "village/TestVillage.h"

/// The village host. Tests can make it fail in different ways.
class FaultyHost final : public GameServers::IService {
public:
    explicit FaultyHost(base::Ref<GameServers::Accounts> accounts, base::Ref<GameServers::StoredVillages> villages)
        : Server(base::Make<GameServers::VillageServer>(std::move(accounts), std::move(villages))) {
        using namespace BX::Network;
        using namespace ZR_MultiplayerCore;
        Server->Connection->UseMiddleware([this](const base::Ref<CmdDesc>& message, const HandleNetMessage& next) {
            if (const auto event = base::As<CmdLogEventDesc>(message)) {
                LogEvents.push_back(event->LogEventData.EventName);
                Reply<CmdResponseDesc>(*message);
            } else if (!base::As<CmdLoadChannelChatDesc>(message))
                return next(message);
            else if (!WithholdsChats)
                Reply<CmdLoadChannelChatAnswerDesc>(*message);
            return Duskel::Async::Task<NetMessageHandleResult>(NetMessageHandleResult::Handled);
        });
    }

    const base::Ref<GameServers::VillageServer> Server;
    int64_t Status = 0;          ///< if set, it rejects all connections with this status
    bool IsSilent = false;       ///< it accepts connections and never answers
    bool WithholdsChats = false; ///< it never sends the chats
    std::vector<std::string> LogEvents;

    BX::Network::INetTransport& Client() { return *m_clients.back(); }
    bool HasClient() const { return !m_clients.empty(); }

    Duskel::Async::Task<std::optional<base::HttpResponse>> GetRefusal(const base::HttpRequest& request) override {
        if (Status) return std::optional(base::HttpResponse{.Code = Status});
        return Server->GetRefusal(request);
    }
    void Accept(base::Ref<BX::Network::INetTransport> client) override {
        m_clients.push_back(client);
        if (!IsSilent) Server->Accept(std::move(client));
    }
    Duskel::Async::Task<> StopAsync() override {
        for (const auto& client : m_clients) co_await client->DisposeAsync();
        co_await Server->StopAsync();
    }

private:
    template <class T> static void Reply(BX::Network::CmdDesc& request) {
        const auto answer = BX::Network::CmdDesc::Get<T>();
        answer->SetRequestID(request.AsRequestOrAnswer()->RequestID());
        if (const auto client = request.ReceiveInfo().Connection.Lock()) client->Send(answer);
    }
    std::vector<base::Ref<BX::Network::INetTransport>> m_clients;
};

/// Keeps the files and settings of the game in a temporary folder.
struct TestSettings {
    ~TestSettings() { engine::Folders::PersistentData = m_previousDataFolder; }
    TempFolder Folder;
    engine::DeviceStore Store{Folder.Path};

private:
    const std::filesystem::path m_previousDataFolder = std::exchange(engine::Folders::PersistentData, Folder.Path);
};

/// The client of a player who has an account but hasn't logged in yet, and the host of their village.
struct ServersTest : TestSettings, BoardTest, private Vevozu::Engine::IApplication, private ZR_Client::IClientWorkflow {
    ServersTest();
    ~ServersTest() override;

    void StartClient() {
        SessionEnds = BoardsShown = Restarts = VillagesEntered = 0;
        Await(MultiPlayerManager::CreateInstanceAsync());
        Servers().EventDisconnectedFromHost += [this] { ++SessionEnds; };
    }
    static MultiPlayerManager& Servers() { return MultiPlayerManager::Instance(); }
    /// Runs frames as fast as possible. The clock only moves when the test moves it.
    template <class F> void RunUntil(F condition) {
        WaitUntil([&] {
            const bool isDone(condition());
            if (!isDone) TickServers();
            return isDone;
        });
    }
    /// Runs one frame.
    void TickServers() {
        Await(Duskel::Async::Yield());
        Servers().Tick();
    }
    /// Advances the clock, while the servers and the network keep up as they would in that time.
    void AdvanceTime(base::TimeSpan time) {
        for (; time > base::TimeSpan(); time -= std::chrono::seconds(1)) {
            Environment->Clock.Advance(std::chrono::seconds(1));
            for (int i = 0; i < 5; ++i) {
                BX::Network::NetworkThread::Instance()->Send([] {}); // waits until that thread has done its work
                for (int timeout = 1000; !base::ThreadPool::IsIdle() && timeout > 0; --timeout)
                    std::this_thread::yield();
                TickServers();
            }
        }
    }
    /// Starts the login, and ends it immediately with this result.
    void LogIn(MultiPlayerAsync::NetworkConnectionResult result = MultiPlayerAsync::NetworkConnectionResult::Success) {
        Servers().StartNetworking();
        Servers().FindHostController()->GameFound = result;
        Servers().FindHostController()->Complete = true;
        TickServers();
    }
    void EnterVillage() {
        LogIn();
        RunUntil([&] { return VillagesEntered > 0; });
    }
    /// Runs frames until the task has ended, and returns its result.
    template <class T> T WaitForResult(const Duskel::Async::Task<T>& task) {
        RunUntil([&] { return task.IsCompleted(); });
        return task.GetResult();
    }
    /// Checks that the failure has ended the village session exactly once, and that the player sees a single board,
    /// whose first button restarts the game. Without a session, `sessionEnds` is 0.
    void ExpectFailureBoard(UIMessageBoardType board, const std::string& failure, int sessionEnds = 1) {
        RunUntil([&] { return SessionEnds >= sessionEnds && BoardsShown > 0; });
        for (int i = 0; i < 60; ++i) TickServers(); // for late messages
        EXPECT_EQ(SessionEnds, sessionEnds) << failure;
        EXPECT_EQ(BoardsShown, 1) << failure;
        EXPECT_EQ(GetShownTypeName(), base::EnumText(board)) << failure;
        EXPECT_FALSE(UIManager::IsUIBlock()) << failure;
        EXPECT_FALSE(Servers().HostConnection()) << failure;
        EXPECT_EQ(Restarts, 0) << failure;
        Tap(0);
        EXPECT_EQ(Restarts, 1) << failure;
    }
    /// Restarts the game, and checks that nothing in the previous game still receives messages.
    void Restart() {
        Boards().HideAll();
        Await(MultiPlayerManager::DisposeInstanceAsync());
        EXPECT_NO_THROW(ZR_MultiplayerCore::StaticEvents::ValidateStaticEventExecute());
        WaitForBoard(); // one may still be loading
        StartClient();
    }

    const std::shared_ptr<TestEnvironment> Environment = std::make_shared<TestEnvironment>();
    const base::Ref<GameServers::Accounts> Accounts = base::Make<GameServers::Accounts>(
        base::Make<GameServers::Store>(), GameServers::Accounts::Settings{.HashIterations = 1});
    const base::Ref<FaultyHost> Host = base::Make<FaultyHost>(
        Accounts, base::Make<GameServers::StoredVillages>(
                      Accounts, base::Make<GameServers::Friends>(Accounts, base::Make<GameServers::Players>(Accounts)),
                      base::Make<GameServers::Clans>(Accounts->Store, base::Make<GameServers::Players>(Accounts)),
                      TestVillage::LoadStored()));
    /// The lobby server. It accepts connections and never answers.
    struct SilentLobby final : GameServers::GameServer {
        SilentLobby() : GameServer(ZR_MultiplayerCore::NetworkNodeType::LobbyServer) {}
        using GameServer::PendingConnections;
    };
    const base::Ref<SilentLobby> Lobby = base::Make<SilentLobby>();
    /// The web service. It has no clans, but returns their configuration.
    std::function<base::HttpResponse(const base::HttpRequest&)> Web = [](const auto& request) {
        return base::HttpResponse{.Code = request.Url.ends_with("/clans/configuration") ? 200 : 404};
    };
    std::optional<GameServers::Gateway> Gateway{
        std::in_place,
        GameServers::Gateway::Services{{GameServers::VillageServer::Path, Host},
                                       {"/lobby/sessions/client-session", Lobby}},
        GameServers::Gateway::Sites{{"/", [this](const base::HttpRequest& request) { return Web(request); }}}};

    BXList<ArenaType> RequestedArenas;
    int SessionEnds = 0, BoardsShown = 0, Restarts = 0, VillagesEntered = 0, LobbiesEntered = 0, SearchesStarted = 0;
    bool IsInBattle = false;

private:
    void SetHangReportsEnabled(bool) override {}
    bool IsQuitting() const override { return false; }
    bool Launched() const override { return true; }
    void BeginRestart(base::Action) override { ++Restarts; }
    void AppendInfo(std::string&) override {}

    static Duskel::Async::FireAndForget DoNothing() { co_return; }
    bool CanHiddenDisconnectFromHost() const override { return IsInBattle; }
    Duskel::Async::FireAndForget BeginLoadVillage(bool) override {
        ++VillagesEntered;
        return DoNothing();
    }
    void StartBattleLobby() override { ++LobbiesEntered; }
    void StartFindBattle(const BXList<ArenaType>& arenas, BattleMode) override {
        ++SearchesStarted;
        RequestedArenas = arenas;
    }
};
