/*
 * Registers players directly in a database, starts the servers on its folder and connects the
 * players one by one until each is in its village. Waiting is done by Step, which ticks m_thread
 * so that work queued there can go on. IdlePlayers then relates the CPU time of the server process
 * to the time passed, and samples response times in between.
 */
#include "Clocks.h"
#include "Row.h"
#include "TempFolder.h"
#include "async/ThreadSyncContext.h"
#include "base/ChildProcess.h"
#include "net/websockets/WebSocketClient.h"
#include "protocol/metagame/VillageData.h"
#include "protocol/services/ReportCommands.h"
#include "servers/accounts/Accounts.h"
#include "servers/village/VillageServer.h"

#include <benchmark/benchmark.h>
#include <signal.h>

// Measures what idle players in their villages cost the servers. The server program is the one next to
// this program, unless the environment variable SERVERS names another, such as an older build.

namespace {
using namespace BX::Network;
using namespace ZR_MultiplayerCore;
using base::Ref;

class Crowd {
public:
    explicit Crowd(int32_t count) {
        std::vector<GameServers::Accounts::Login> players;
        {
            // Lives only in this block, so the store is released before the servers start on the
            // same folder. A single hash iteration keeps registering a thousand players quick.
            const auto accounts =
                base::Make<GameServers::Accounts>(base::Make<GameServers::Store>(m_folder / "servers.db", m_thread),
                                                  GameServers::Accounts::Settings{.HashIterations = 1});
            // The players share name and password; Enter tells them apart by the ID and token in
            // Info.
            for (int32_t i = 0; i < count; ++i)
                players.push_back(accounts->Register({.Name = "Ann", .Password = "longship"}));
        }
        const char* const other = std::getenv("SERVERS");
        m_servers = base::Make<base::ChildProcess>(other ? other : "rimehold-servers",
                                                   std::vector<std::string>{m_folder.Path, "--content", "content"});
        // The first line that the servers print is their address, and Enter appends the path to
        // it. No player can connect before it has arrived.
        m_url = Await(m_servers->ReadLineAsync(std::chrono::seconds(60)));
        for (const auto& player : players) Enter(player.Info);
    }
    ~Crowd() {
        // The connections end while the servers still run; only then are the servers asked to
        // stop.
        for (const auto& player : m_players) player->Dispose();
        m_servers->End(SIGTERM);
    }

    /// The CPU time of the servers so far.
    std::chrono::nanoseconds CpuTime() const {
        // This clock covers all threads of the server process, and its readings only grow, so a
        // difference of two is the work in between.
        clockid_t clock = 0;
        clock_getcpuclockid(m_servers->Id(), &clock);
        return ReadClock(clock);
    }
    /// Measures the response time of the servers for one of the players.
    std::chrono::nanoseconds MeasureResponseTime() {
        const auto start = std::chrono::steady_clock::now();
        // Goes round the players, so that no single connection gets all the requests. The answer
        // is noticed only between two steps, so the result can include a sleep of about 200 µs.
        Await(m_players[++m_next % m_players.size()]->RequestAsync(CmdDesc::Get<PingRequest>()));
        return std::chrono::steady_clock::now() - start;
    }
    void RunFor(std::chrono::milliseconds time) {
        for (const auto end = std::chrono::steady_clock::now() + time; std::chrono::steady_clock::now() < end;) Step();
    }

private:
    void Step() {
        m_thread->Tick();
        // Without a pause, waiting would keep a core busy that the servers could use.
        std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
    // Steps until the task is complete, because blocking in GetResult would stop the ticks that
    // the task may depend on.
    template <class T> T Await(const Duskel::Async::Task<T>& task) {
        while (!task.IsCompleted()) Step();
        return task.GetResult();
    }
    // Connects a player and asks to join. From there the middleware drives the login: the connect
    // answer triggers the time request, its answer the village request, and the village's arrival
    // ends the wait at the end of this method.
    void Enter(const ZR_Core::AccountDesc& account) {
        WebSockets::WebSocketClientConfiguration configuration{.Url = m_url + GameServers::VillageServer::Path};
        WebSockets::HttpHeadersFunctions::AddBearerAuthorization(configuration.RequestHeaders, account.Token);
        const auto player = m_players.emplace_back(WebSockets::CreateWebSocketClientConnection(configuration));
        // Shared, since the middleware stays with the connection after this method has returned
        // and can still write to it.
        const auto isInVillage = std::make_shared<bool>(false);
        // The connection is captured as a plain pointer, so its own middleware doesn't hold a
        // reference to it.
        player->UseMiddleware(
            [isInVillage, connection = player.Get()](const Ref<CmdDesc>& message, const HandleNetMessage& next) {
                const std::string_view name = message->TypeInfo().Name();
                if (name == "CmdConnectHostAnswerDesc") connection->Send(CmdDesc::Get<CmdSyncGameTimeDesc>());
                if (name == "CmdSyncGameTimeHostDesc") connection->Send(CmdDesc::Get<CmdGetVillageDesc>());
                if (name == "CmdGetVillageAnswerDesc") *isInVillage = true;
                next(message).GetResult();
                return Duskel::Async::Task<NetMessageHandleResult>(NetMessageHandleResult::Handled);
            });
        const auto connecting = player->ConnectAsync();
        while (!connecting.IsCompleted()) Step();
        connecting.GetResult();
        auto request = CmdDesc::Get<CmdCanConnectHostDesc>();
        request->ProtocolVersion = CmdDesc::Version;
        request->AccountID = account.ID;
        request->Token = account.Token;
        player->Send(std::move(request));
        while (!*isInVillage) Step();
    }

    // The order matters: m_scope is built from m_thread, and destruction runs backwards, so
    // connections and process go before the thread context, and the folder goes last.
    const TempFolder m_folder;
    const Ref<Duskel::Async::ThreadSyncContext> m_thread = base::Make<Duskel::Async::ThreadSyncContext>();
    const base::SyncContextScope m_scope{m_thread};
    Ref<base::ChildProcess> m_servers;
    std::string m_url;
    std::vector<Ref<ClientNetworkConnection>> m_players;
    size_t m_next = 0;
};

/// The limits are 3 % of a core and a response time of 20 ms.
void IdlePlayers(benchmark::State& state) {
    Crowd crowd(int32_t(state.range(0)));
    // Lets the work caused by the logins fade, so that it doesn't count as the cost of idling.
    crowd.RunFor(std::chrono::seconds(5));
    for (auto _ : state) {
        const auto cpuTimeBefore = crowd.CpuTime();
        const auto start = std::chrono::steady_clock::now();
        std::vector<double> responseTimes;
        // The 200 rounds take at least 19 s, with about ten requests per second from the whole
        // crowd.
        for (int i = 0; i < 200; ++i) {
            crowd.RunFor(std::chrono::milliseconds(95));
            responseTimes.push_back(std::chrono::duration<double, std::milli>(crowd.MeasureResponseTime()).count());
        }
        const double time = std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
        const double work = std::chrono::duration<double>(crowd.CpuTime() - cpuTimeBefore).count();
        std::ranges::sort(responseTimes);
        // For example, 0.57 s of CPU time within 19 s is 3 %.
        Row::Add(state, "% of a core", work / time * 100, 3);
        Row::Add(state, "ms until an answer", responseTimes[responseTimes.size() / 2], 20);
        Row::Add(state, "ms until the slowest answer", responseTimes.back());
        // The reported time is really a share: 0.03 stands for 3 % of a core.
        state.SetIterationTime(work / time);
    }
}
BENCHMARK(IdlePlayers)->Arg(1000)->Iterations(1)->Repetitions(1)->UseManualTime();

}
