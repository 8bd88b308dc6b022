#pragma once

#include "AllocationTracker.h"
#include "Clocks.h"
#include "async/ThreadSyncContext.h"
#include "net/connections/ClientNetworkConnection.h"

#include <benchmark/benchmark.h>

// Compares our connection, with everything that it does for a message, to the client of another library that sends the
// same bytes unprocessed. Both use the same server.

/// The state of a character.
struct CmdLoadBenchDesc : BX::Network::CmdDesc {
    uint32_t Uid = 0;
    float X = 0, Y = 0, Z = 0, Angle = 0;
    WIRE_RECORD(CmdLoadBenchDesc)
};
inline constexpr size_t LoadSize = 26; // including our framing

/// Sends messages over a connection, which it opens first.
class ConnectionClient {
public:
    explicit ConnectionClient(base::Ref<BX::Network::ClientNetworkConnection> connection);
    ~ConnectionClient();
    /// Sends `count` messages, of which the server returns only the last one, and waits for it.
    void Exchange(int count);
    /// Handles received messages and sends one.
    void Frame();

private:
    const base::Ref<Duskel::Async::ThreadSyncContext> m_context = base::Make<Duskel::Async::ThreadSyncContext>();
    const base::SyncContextScope m_scope{m_context};
    const base::Ref<BX::Network::ClientNetworkConnection> m_connection;
    const base::Ref<Duskel::Async::EmptyLightweightTask> m_answer = Duskel::Async::EmptyLightweightTask::Completed();
};

enum class Measure { Time, CpuTime };

/// Measures the CPU time for one second of a battle's traffic: 30 frames, each of which sends one message and handles
/// one. The game's main thread wakes up for its frames anyway, so only its time within the frames counts. 2 ms are
/// 0.2% of a core.
template <class Client> void MeasureBattleSecond(benchmark::State& state, Client& client, clockid_t server) {
    const auto backgroundTime = [&] { // of all threads except this one and the server's
        return ReadClock(CLOCK_PROCESS_CPUTIME_ID) - ReadClock(server) - ReadClock(CLOCK_THREAD_CPUTIME_ID);
    };
    for (int i = 0; i < 100; ++i) client.Exchange(1);
    for (auto _ : state) {
        const auto backgroundStart = backgroundTime();
        const auto start = std::chrono::steady_clock::now();
        std::chrono::nanoseconds frames{};
        for (int i = 1; i <= 30; ++i) {
            const auto frameStart = ReadClock(CLOCK_THREAD_CPUTIME_ID);
            client.Frame();
            frames += ReadClock(CLOCK_THREAD_CPUTIME_ID) - frameStart;
            std::this_thread::sleep_until(start + i * std::chrono::microseconds(33'333));
        }
        state.SetIterationTime(std::chrono::duration<double>(backgroundTime() - backgroundStart + frames).count());
    }
}

/// `client` must be connected. The CPU time of the server's thread isn't counted.
template <Measure What, class Client> void MeasureExchange(benchmark::State& state, Client& client, clockid_t server) {
    const int count = static_cast<int>(state.range(0));
    const auto now = [&] {
        return What == Measure::Time ? ReadClock(CLOCK_MONOTONIC)
                                     : ReadClock(CLOCK_PROCESS_CPUTIME_ID) - ReadClock(server);
    };
    for (int i = 0; i < 100; ++i) client.Exchange(count); // fills the pools
    const uint64_t allocations = ProcessAllocations();
    for (auto _ : state) {
        const auto start = now();
        client.Exchange(count);
        state.SetIterationTime(std::chrono::duration<double>(now() - start).count());
    }
    // Each wait allocates twice, and occasionally more messages are in transit than the pools contain. If `count` is
    // large, that is always so.
    const uint64_t allowed = 100 + 2 * state.iterations() + count * state.iterations() / 100;
    if (count <= 30 && ProcessAllocations() - allocations > allowed) state.SkipWithError("Messages allocate.");
}
