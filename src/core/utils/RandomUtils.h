#pragma once

#include <cstdint>
#include <iterator>
#include <span>
#include <vector>

namespace BX::Core {

template <class K, class V> class BXDictionary;

/// Random numbers for the game. Each thread has its own generator, so any thread may call this. For passwords and keys,
/// use base/SecureRandom.h.
class RandomUtils {
public:
    /// Makes the random numbers of this thread reproducible.
    static void Seed(uint32_t seed);
    /// Returns a number from 0 to below 1.
    static double GetRandomNumber();
    static double GetRandomNumber(double minimum, double maximum);
    /// May return `maximum` due to rounding.
    static float GetRandomNumber(float minimum, float maximum);
    /// Returns a number below `maximum`, or `minimum` if both are equal. Throws ArgumentOutOfRangeException if
    /// `minimum` is greater than `maximum`.
    static int32_t GetRandomNumber(int32_t minimum, int32_t maximum);

    /// The collection must not be empty.
    template <class Collection> static auto GetRandomElement(const Collection& collection) {
        return *std::next(std::begin(collection), RandomIndex(std::size(collection)));
    }

    /// Returns a random key; its weight relative to the sum of weights is its probability. Keys with a weight below 1
    /// are never chosen. If there are no others, returns a default M.
    template <class M> static M GetRandomElementWeighted(const BXDictionary<M, int32_t>& dict) {
        const size_t index = WeightedIndex(WeightsOf(dict));
        return index < dict.size() ? std::next(dict.begin(), index)->Key : M{};
    }

    /// Distributes a total among all keys in proportion to their weights. Only the remainder is distributed randomly.
    /// If no weight is positive, all shares are 0.
    template <class M>
    static BXDictionary<M, int32_t> GetRandomDistributionElementWeighted(const BXDictionary<M, int32_t>& dict,
                                                                         int32_t totalCount) {
        const std::vector<int32_t> shares = Distribute(WeightsOf(dict), totalCount);
        auto share = shares.begin();
        BXDictionary<M, int32_t> counts;
        for (const auto& [key, weight] : dict) counts.Add(key, *share++);
        return counts;
    }

    /// Adds 1 to a random element, `totalCount` times.
    static std::vector<int32_t> GetRandomDistribution(int32_t elementsCount, int32_t totalCount);
    /// Returns flags of which exactly `selectedElementsCount` are set; all combinations are equally likely. Throws
    /// ArgumentException if there are fewer elements than that.
    static std::vector<bool> GetRandomSelectDistribution(int32_t elementsCount, int32_t selectedElementsCount);

private:
    template <class M> static std::vector<int32_t> WeightsOf(const BXDictionary<M, int32_t>& dict) {
        std::vector<int32_t> weights;
        for (const auto& [key, weight] : dict) weights.push_back(weight);
        return weights;
    }
    static size_t RandomIndex(size_t count);
    /// Returns the number of weights if none can be chosen.
    static size_t WeightedIndex(std::span<const int32_t> weights);
    static std::vector<int32_t> Distribute(std::span<const int32_t> weights, int32_t totalCount);
};

}
