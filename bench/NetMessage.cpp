/*
 * Measures the way of a small network message from object to bytes and back, with protobuf as the
 * peer. Trip takes the buffer and the sent message from pools, and returns the message that was
 * read from the bytes. MessageTrip also checks that this works without allocating once the pools
 * are filled.
 */
#include "AllocationTracker.h"
#include "Player.pb.h"
#include "base/Describe.h"
#include "base/Wire.h"
#include "core/math/Vector3f.h"
#include "net/core/NetMessageFraming.h"

#include <benchmark/benchmark.h>

namespace {

using namespace BX::Network;

/// Like the most frequent message of battles.
struct CmdMoveBenchDesc : CmdDesc {
    uint32_t Uid = 0;
    Vector3f Position;
    float Rotation = 0;
    int32_t Speed = 0;
    WIRE_RECORD(CmdMoveBenchDesc)
};
DESCRIBE(CmdMoveBenchDesc, Base<CmdDesc>, Uid, Position, Rotation, Speed)
WIRE(CmdMoveBenchDesc, Uid, Position, Rotation, Speed)
MESSAGE(CmdMoveBenchDesc, 100)

/// Serialises a message from the pool and deserialises it into another one.
base::Ref<CmdDesc> Trip() {
    const auto raw = NetMessageRaw::Rent(DeliveryMethod::ReliableOrdered, 0);
    const auto sent = CmdDesc::Get<CmdMoveBenchDesc>();
    sent->Uid = 70'000;
    sent->Position = {1, 2, 3};
    sent->Rotation = 0.5f;
    sent->Speed = 12;
    NetMessageFailure failure;
    NetMessageModule::TrySerialize(*sent, {}, raw->Bytes, failure);
    return NetMessageModule::TryDeserializeNetMessage(*raw, failure);
}

void MessageTrip(benchmark::State& state) {
    Trip(); // fills the pools
    // The count is taken after the first trip, since that one may allocate. A single later
    // allocation on this thread turns the result into an error.
    const uint64_t allocations = ThreadAllocations();
    for (auto _ : state) benchmark::DoNotOptimize(Trip());
    if (ThreadAllocations() != allocations) state.SkipWithError("Messages allocate.");
}
/// Uses fields of the same types, and also reuses objects and buffer.
void MessageTrip_vs_protobuf(benchmark::State& state) {
    peer::Player sent, received;
    std::string buffer;
    for (auto _ : state) {
        sent.Clear();
        sent.set_uid(70'000);
        sent.mutable_position()->set_x(1);
        sent.mutable_position()->set_y(2);
        sent.mutable_position()->set_z(3);
        // Share and metascore stand for Rotation and Speed here, with the same values.
        sent.set_share(0.5f);
        sent.set_metascore(12);
        // Replaces the content of the buffer but keeps its capacity for the next iteration.
        sent.SerializeToString(&buffer);
        received.ParseFromString(buffer);
        benchmark::DoNotOptimize(received);
    }
}
BENCHMARK(MessageTrip);
BENCHMARK(MessageTrip_vs_protobuf);

}
