#include "game/battle/queue/ConnectionStatistics.h"

#include "base/DescribeWire.h"

#include <algorithm>
#include <numeric>

namespace ZR_Core {

DESCRIBE_WIRE(PingInfo, Ping, NetworkReachability)

void SampleStatistics::Update(int32_t value) {
    Samples.Add(value);
    const auto range = std::ranges::lower_bound(m_ranges, value);
    Ranges.GetOrAdd(range == m_ranges.end() ? -1 : *range)++;
}

int32_t SampleStatistics::Average() const {
    if (Samples.empty()) return -1;
    return static_cast<int32_t>(std::accumulate(Samples.begin(), Samples.end(), int64_t{}) / Samples.Count());
}

int32_t SampleStatistics::Median() const {
    if (Samples.empty()) return -1;
    auto sorted = Samples;
    std::ranges::sort(sorted);
    const int32_t middle = sorted.Count() / 2;
    return sorted.Count() % 2 == 1 ? sorted[middle] : std::midpoint(sorted[middle - 1], sorted[middle]);
}

int32_t SampleStatistics::Min() const { return Samples.empty() ? -1 : *std::ranges::min_element(Samples); }
int32_t SampleStatistics::Max() const { return Samples.empty() ? -1 : *std::ranges::max_element(Samples); }

}
