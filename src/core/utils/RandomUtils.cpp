/*
 * Draws random numbers in ranges, picks indices with or without weights, and splits totals into
 * shares. The weighted functions turn the weights into running sums and look up a drawn number in
 * them. Every draw uses the generator of the calling thread, so after Seed the same sequence of
 * calls on that thread gives the same results.
 */
#include "core/utils/RandomUtils.h"

#include "base/Errors.h"
#include "base/Rounding.h"

namespace BX::Core {

namespace {
std::mt19937& Generator() {
    // Seeded from the system at the first use in each thread, unless Seed replaces that state
    // afterwards.
    thread_local std::mt19937 generator{std::random_device()()};
    return generator;
}

/// The cumulative sums of the weights.
std::vector<int32_t> RunningSums(std::span<const int32_t> weights) {
    std::vector<int32_t> sums;
    int32_t sum = 0;
    for (const int32_t weight : weights) {
        // A wrapped sum would falsify the total from which DrawFrom draws, so overflow throws.
        if (__builtin_add_overflow(sum, weight, &sum)) throw base::OverflowException();
        sums.push_back(sum);
    }
    return sums;
}

/// Returns a random index, weighted by the differences between the sums. If all sums are 0, returns sums.size().
size_t DrawFrom(std::span<const int32_t> sums) {
    // Weights 3, 0, 2 give the sums 3, 3, 5 and a draw from 0 to 4: 0 to 2 select index 0, 3 and 4
    // select index 2, and index 1 is never the first greater sum. The sums must not be empty.
    const int32_t drawn = RandomUtils::GetRandomNumber(0, sums.back());
    return std::ranges::find_if(sums, [drawn](int32_t sum) { return sum > drawn; }) - sums.begin();
}
}

void RandomUtils::Seed(uint32_t seed) { Generator().seed(seed); }

double RandomUtils::GetRandomNumber() { return std::uniform_real_distribution<double>()(Generator()); }

double RandomUtils::GetRandomNumber(double minimum, double maximum) {
    return (maximum - minimum) * GetRandomNumber() + minimum;
}

float RandomUtils::GetRandomNumber(float minimum, float maximum) {
    return (maximum - minimum) * static_cast<float>(GetRandomNumber()) + minimum;
}

int32_t RandomUtils::GetRandomNumber(int32_t minimum, int32_t maximum) {
    if (minimum > maximum) throw base::ArgumentOutOfRangeException("minimum", "It can't be greater than the maximum.");
    // The distribution includes its upper bound, hence the - 1. Equal limits need their own case,
    // since 5 and 5 would become the invalid range 5 to 4.
    return minimum == maximum ? minimum : std::uniform_int_distribution<int32_t>(minimum, maximum - 1)(Generator());
}

size_t RandomUtils::RandomIndex(size_t count) {
    if (count == 0) throw base::ArgumentException("There is nothing to choose from.");
    return std::uniform_int_distribution<size_t>(0, count - 1)(Generator());
}

size_t RandomUtils::WeightedIndex(std::span<const int32_t> weights) {
    std::vector<int32_t> positive(weights.begin(), weights.end());
    // A negative weight would lower the sums after it and distort the chances of other elements.
    for (int32_t& weight : positive) weight = std::max(weight, 0);
    const std::vector<int32_t> sums = RunningSums(positive);
    // For an empty list, 0 is also the number of weights, so the caller recognises that nothing
    // was chosen.
    return sums.empty() ? 0 : DrawFrom(sums);
}

std::vector<int32_t> RandomUtils::Distribute(std::span<const int32_t> weights, int32_t totalCount) {
    const std::vector<int32_t> sums = RunningSums(weights);
    std::vector<int32_t> counts(weights.size());
    // Also prevents a division by zero below.
    if (sums.empty() || sums.back() <= 0) return counts;
    // With weights 1 and 2 and a total of 10, this is about 3.33. The shares are cut to 3 and 6,
    // and the remaining 1 goes to a weighted random index.
    const float countPerWeight = static_cast<float>(totalCount) / static_cast<float>(sums.back());
    int64_t remaining = totalCount;
    for (size_t i = 0; i < weights.size(); ++i)
        remaining -= counts[i] = base::TowardZero(countPerWeight * static_cast<float>(weights[i]));
    for (; remaining > 0; --remaining) ++counts[DrawFrom(sums)];
    return counts;
}

std::vector<int32_t> RandomUtils::GetRandomDistribution(int32_t elementsCount, int32_t totalCount) {
    std::vector<int32_t> counts(elementsCount);
    // Without elements, RandomIndex throws ArgumentException as soon as there is something to
    // distribute.
    for (int32_t i = 0; i < totalCount; ++i) ++counts[RandomIndex(counts.size())];
    return counts;
}

std::vector<bool> RandomUtils::GetRandomSelectDistribution(int32_t elementsCount, int32_t selectedElementsCount) {
    if (selectedElementsCount > elementsCount) throw base::ArgumentException("There aren't enough elements.");
    std::vector<bool> flags(elementsCount);
    // Setting the flags first and then shuffling keeps their number exact. A negative count sets
    // none.
    std::fill_n(flags.begin(), std::max(selectedElementsCount, 0), true);
    std::shuffle(flags.begin(), flags.end(), Generator());
    return flags;
}

}
