#pragma once

#include "base/Enum.h"
#include "base/Record.h"
#include "core/collections/BXDictionary.h"

#include <array>
#include <span>

namespace ZR_Core {

ENUM(NetworkReachability, int32_t, Undefined, CarrierDataNetwork, LocalAreaNetwork)

struct PingInfo {
    int32_t Ping = -1; // milliseconds
    ZR_Core::NetworkReachability NetworkReachability{};
    WIRE_RECORD(PingInfo)
};

/// Samples of one metric, counted in ranges.
class SampleStatistics {
public:
    /// `ranges` are upper bounds in ascending order.
    explicit SampleStatistics(std::span<const int32_t> ranges) : m_ranges(ranges) {}

    BXList<int32_t> Samples;
    BXDictionary<int32_t, int32_t> Ranges; ///< by upper bound; -1 for samples above all bounds
    void Update(int32_t value);
    void UpdateRange(int32_t range) { Ranges.GetOrAdd(range)++; }

    // These return -1 if there are no samples.
    int32_t Average() const;
    /// Sorts the samples in ascending order.
    int32_t Median();
    int32_t Min() const;
    int32_t Max() const;

private:
    const std::span<const int32_t> m_ranges;
};

/// The latency of a player's messages, in milliseconds.
struct PlayerConnectionInfoBase : SampleStatistics {
    static constexpr std::array<int32_t, 7> DefaultPingRanges{50, 100, 200, 400, 1000, 5000, 20000};
    PlayerConnectionInfoBase() : SampleStatistics(DefaultPingRanges) {}
};

/// Frames per second.
struct FramerateInfoBase : SampleStatistics {
    using SampleStatistics::SampleStatistics;
};

}
