/*
 * Collects samples, counts them by range and computes summary values from the full list on
 * request.
 */
#include "game/battle/queue/ConnectionStatistics.h"

#include "base/DescribeWire.h"

#include <algorithm>
#include <numeric>

namespace ZR_Core {

DESCRIBE_WIRE(PingInfo, Ping, NetworkReachability)

void SampleStatistics::Update(int32_t value) {
    Samples.Add(value);
    // Finds the first bound that isn't below the value, so bounds are inclusive: with bounds 50,
    // 100 and 200, a value of 100 counts under 100 and 101 under 200.
    const auto range = std::ranges::lower_bound(m_ranges, value);
    UpdateRange(range == m_ranges.end() ? -1 : *range);
}

int32_t SampleStatistics::Average() const {
    if (Samples.empty()) return -1;
    // The 64-bit sum keeps many large samples from overflowing.
    return static_cast<int32_t>(std::accumulate(Samples.begin(), Samples.end(), int64_t{}) / Samples.Count());
}

int32_t SampleStatistics::Median() {
    if (Samples.empty()) return -1;
    std::ranges::sort(Samples);
    const int32_t middle = Samples.Count() / 2;
    return Samples.Count() % 2 == 1 ? Samples[middle] : std::midpoint(Samples[middle - 1], Samples[middle]);
}

int32_t SampleStatistics::Min() const { return Samples.empty() ? -1 : *std::ranges::min_element(Samples); }
int32_t SampleStatistics::Max() const { return Samples.empty() ? -1 : *std::ranges::max_element(Samples); }

}
