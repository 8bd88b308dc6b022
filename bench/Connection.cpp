#include "../tests/net/connections/TestTransport.h"
#include "AllocationTracker.h"
#include "async/ThreadSyncContext.h"
#include "base/Describe.h"
#include "base/Wire.h"
#include "net/connections/ClientNetworkConnection.h"

#include <benchmark/benchmark.h>

namespace {

using namespace BX::Network;

/// Like the small, frequent messages of a battle. Several are in transit at any time, so the pool is large.
struct CmdStateBenchDesc : CmdDesc {
    uint32_t Uid = 0;
    float X = 0;
    WIRE_RECORD(CmdStateBenchDesc)
};
DESCRIBE(CmdStateBenchDesc, Base<CmdDesc>, Uid, X)
WIRE(CmdStateBenchDesc, Uid, X)
MESSAGE(CmdStateBenchDesc, 101, .PoolSize = 32, .EventLevel = Debug)

/// Sends from one connection to the handler of another one, through the threads of both.
void ConnectionTrip(benchmark::State& state) {
    const auto context = base::Make<Duskel::Async::ThreadSyncContext>();
    const base::SyncContextScope scope(context);
    const auto ends = test::TestTransport::MakePair();
    const auto client = base::Make<ClientNetworkConnection>(base::Make<test::TestClient>(ends.first));
    const auto server = base::Make<ClientNetworkConnection>(base::Make<test::TestClient>(ends.second));
    int64_t sent = 0, received = 0;
    server->AddHandler<CmdStateBenchDesc>([&](CmdStateBenchDesc&) { ++received; });
    client->Connect();
    server->Connect();
    context->Tick();

    const auto sendSome = [&] {
        for (int i = 0; i < 8; ++i, ++sent) client->Send(CmdDesc::Get<CmdStateBenchDesc>());
        while (received < sent) context->Tick();
    };
    for (int i = 0; i < 1000; ++i) sendSome(); // fills the pools
    const uint64_t allocations = ProcessAllocations();
    for (auto _ : state) sendSome();
    // Occasionally, more messages are in transit than ever before, and the pools grow.
    if (ProcessAllocations() - allocations > uint64_t(sent) / 100) state.SkipWithError("Messages allocate.");
    state.SetItemsProcessed(8 * state.iterations());
    server->Dispose();
    const auto clientEnd = client->WhenLifetimeCompleted(), serverEnd = server->WhenLifetimeCompleted();
    while (!clientEnd.IsCompleted() || !serverEnd.IsCompleted()) context->Tick();
}
BENCHMARK(ConnectionTrip);

}
