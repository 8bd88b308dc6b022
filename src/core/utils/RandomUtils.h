#pragma once

#include <cstdint>
#include <iterator>
#include <span>
#include <vector>

namespace BX::Core {

template <class K, class V> class BXDictionary;

/// The random choices of the game. Each thread has its own generator, so any thread may ask. For passwords and keys,
/// see base/SecureRandom.h.
class RandomUtils {
public:
    /// The choices of this thread are the same after the same seed.
    static void Seed(uint32_t seed);
    /// From 0 to below 1.
    static double GetRandomNumber();
    static double GetRandomNumber(double minimum, double maximum);
    /// May reach `maximum` by rounding.
    static float GetRandomNumber(float minimum, float maximum);
    /// Below `maximum`, or `minimum` when both are equal. Throws ArgumentOutOfRangeException when they are crossed.
    static int32_t GetRandomNumber(int32_t minimum, int32_t maximum);

    /// The collection must not be empty.
    template <class Collection> static auto GetRandomElement(const Collection& collection) {
        return *std::next(std::begin(collection), RandomIndex(std::size(collection)));
    }

    /// A key, each with the chance that its weight has in their sum. Keys with a weight below 1 are never drawn; if
    /// there are no others, it is M's default.
    template <class M> static M GetRandomElementWeighted(const BXDictionary<M, int32_t>& dict) {
        const size_t index = WeightedIndex(WeightsOf(dict));
        return index < dict.size() ? std::next(dict.begin(), index)->Key : M{};
    }

    /// Shares a total among all keys by their weights; chance decides only over what can't be shared evenly. Without a
    /// positive weight nobody gets anything.
    template <class M>
    static BXDictionary<M, int32_t> GetRandomDistributionElementWeighted(const BXDictionary<M, int32_t>& dict,
                                                                         int32_t totalCount) {
        const std::vector<int32_t> shares = Share(WeightsOf(dict), totalCount);
        auto share = shares.begin();
        BXDictionary<M, int32_t> counts;
        for (const auto& [key, weight] : dict) counts.Add(key, *share++);
        return counts;
    }

    /// Adds 1 to an element by chance, `totalCount` times over.
    static std::vector<int32_t> GetRandomDistribution(int32_t elementsCount, int32_t totalCount);
    /// Flags with exactly `selectedElementsCount` set; each choice has the same chance. Throws ArgumentException when
    /// more are to be set than there are.
    static std::vector<bool> GetRandomSelectDistribution(int32_t elementsCount, int32_t selectedElementsCount);

private:
    template <class M> static std::vector<int32_t> WeightsOf(const BXDictionary<M, int32_t>& dict) {
        std::vector<int32_t> weights;
        for (const auto& [key, weight] : dict) weights.push_back(weight);
        return weights;
    }
    static size_t RandomIndex(size_t count);
    /// One behind the last for none.
    static size_t WeightedIndex(std::span<const int32_t> weights);
    static std::vector<int32_t> Share(std::span<const int32_t> weights, int32_t totalCount);
};

}
