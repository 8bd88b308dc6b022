#pragma once

#include "Allocations.h"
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

private:
    const base::Ref<Duskel::Async::ThreadSyncContext> m_context = base::Make<Duskel::Async::ThreadSyncContext>();
    const base::SyncContextScope m_scope{m_context};
    const base::Ref<BX::Network::ClientNetworkConnection> m_connection;
    const base::Ref<Duskel::Async::EmptyLightweightTask> m_answer = Duskel::Async::EmptyLightweightTask::Completed();
};

enum class Measure { Time, CpuTime };

/// What a clock has counted, such as a thread's CPU time.
inline std::chrono::nanoseconds TimeOf(clockid_t clock) {
    timespec time{};
    clock_gettime(clock, &time);
    return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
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
