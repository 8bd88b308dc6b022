#pragma once

#include "Allocations.h"
#include "Clocks.h"
#include "async/ThreadSyncContext.h"
#include "net/connections/ClientNetworkConnection.h"

#include <benchmark/benchmark.h>

// Our connection, with all that it does for a message, beside a client of another library that sends the same bytes as
// they are. Both talk to the same server, which sends back one message of so many.

/// The state of a fighter.
struct CmdLoadBenchDesc : BX::Network::CmdDesc {
    uint32_t Uid = 0;
    float X = 0, Y = 0, Z = 0, Angle = 0;
    WIRE_RECORD(CmdLoadBenchDesc)
};
inline constexpr size_t LoadSize = 26; // as we frame it

/// Sends over a connection that isn't open yet.
class ConnectionClient {
public:
    explicit ConnectionClient(base::Ref<BX::Network::ClientNetworkConnection> connection);
    ~ConnectionClient();
    /// Sends so many, of which the last comes back.
    void Exchange(int count);
    /// Handles what has come, and sends one.
    void Frame();

private:
    const base::Ref<Duskel::Async::ThreadSyncContext> m_context = base::Make<Duskel::Async::ThreadSyncContext>();
    const base::SyncContextScope m_scope{m_context};
    const base::Ref<BX::Network::ClientNetworkConnection> m_connection;
    const base::Ref<Duskel::Async::EmptyLightweightTask> m_answer = Duskel::Async::EmptyLightweightTask::Completed();
};

enum class Measure { Time, CpuTime };

/// What the traffic of a battle costs: in each of 30 frames a second, one message goes out and one is handled. The game
/// sleeps and wakes for its frames anyway, so of its own thread only the time in between counts. 2 ms are 0.2 % of a
/// core.
template <class Client> void MeasureBattleSecond(benchmark::State& state, Client& client, clockid_t server) {
    const auto others = [&] {
        return TimeOf(CLOCK_PROCESS_CPUTIME_ID) - TimeOf(server) - TimeOf(CLOCK_THREAD_CPUTIME_ID);
    };
    for (int i = 0; i < 100; ++i) client.Exchange(1);
    for (auto _ : state) {
        const auto start = others();
        const auto begin = std::chrono::steady_clock::now();
        std::chrono::nanoseconds frames{};
        for (int i = 1; i <= 30; ++i) {
            const auto frameStart = TimeOf(CLOCK_THREAD_CPUTIME_ID);
            client.Frame();
            frames += TimeOf(CLOCK_THREAD_CPUTIME_ID) - frameStart;
            std::this_thread::sleep_until(begin + i * std::chrono::microseconds(33'333));
        }
        state.SetIterationTime(std::chrono::duration<double>(others() - start + frames).count());
    }
}

/// The client is ready; the CPU time of the server's thread doesn't count.
template <Measure What, class Client> void MeasureExchange(benchmark::State& state, Client& client, clockid_t server) {
    const int count = static_cast<int>(state.range(0));
    const auto now = [&] {
        return What == Measure::Time ? TimeOf(CLOCK_MONOTONIC) : TimeOf(CLOCK_PROCESS_CPUTIME_ID) - TimeOf(server);
    };
    for (int i = 0; i < 100; ++i) client.Exchange(count); // fills the pools
    const uint64_t allocations = Allocations();
    for (auto _ : state) {
        const auto start = now();
        client.Exchange(count);
        state.SetIterationTime(std::chrono::duration<double>(now() - start).count());
    }
    // The wait for the end takes two, and now and then more are under way than the pools hold.
    const uint64_t allowed = 100 + 2 * state.iterations() + count * state.iterations() / 100;
    if (count <= 30 && Allocations() - allocations > allowed) state.SkipWithError("Messages allocate.");
}
