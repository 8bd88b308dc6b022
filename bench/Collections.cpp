/*
 * Compares BXDictionary and BXList with their standard counterparts doing the same work. A
 * benchmark and its _vs_ rival share a template or repeat the same loop, and the overloads of Add
 * and Find hide the different interfaces. KeysInAnyOrder shuffles with a fixed seed, so both
 * rivals get the same keys in the same order.
 */
#include "core/collections/BXDictionary.h"

#include <benchmark/benchmark.h>

namespace {

// Has no general definition: a new key type needs its own specialization.
template <class K> K KeyOf(int64_t id);
// Leaves gaps between the keys: 0, 1, 2 become 0, 37, 74. The largest size, 10000, ends at 369963,
// far within int32_t.
template <> int32_t KeyOf<int32_t>(int64_t id) { return static_cast<int32_t>(id * 37); }
// The keys share their first 17 characters, so a comparison of two different ones has to read past
// these.
template <> std::string KeyOf<std::string>(int64_t id) { return "ui/windows/title_" + std::to_string(id); }

template <class K> std::vector<K> KeysInAnyOrder(int64_t count) {
    std::vector<K> keys;
    for (int64_t id = 0; id < count; ++id) keys.push_back(KeyOf<K>(id));
    std::shuffle(keys.begin(), keys.end(), std::mt19937(1));
    return keys;
}

using IntDictionary = BXDictionary<int32_t, int64_t>;
using IntMap = std::unordered_map<int32_t, int64_t>;
using TextDictionary = BXDictionary<std::string, int64_t>;
using TextMap = std::unordered_map<std::string, int64_t>;

template <class K> void Add(BXDictionary<K, int64_t>& map, const K& key) { map.Add(key, 1); }
template <class K> void Add(std::unordered_map<K, int64_t>& map, const K& key) { map.emplace(key, 1); }
// The key must be present, since the result is dereferenced unchecked. FindEach asks only for keys
// that it has added.
template <class K> int64_t Find(const BXDictionary<K, int64_t>& map, const K& key) { return *map.Find(key); }
template <class K> int64_t Find(const std::unordered_map<K, int64_t>& map, const K& key) {
    return map.find(key)->second;
}

template <class Map, class K> void FindEach(benchmark::State& state) {
    const std::vector<K> keys = KeysInAnyOrder<K>(state.range(0));
    Map map;
    for (const K& key : keys) Add(map, key);
    // Gives the lookups a result that is used after the loop; otherwise the optimizer could remove
    // them.
    int64_t sum = 0;
    // One iteration looks up each key once, so the reported time is that of range(0) lookups, not
    // of one.
    for (auto _ : state)
        for (const K& key : keys) sum += Find(map, key);
    benchmark::DoNotOptimize(sum);
}
void DictionaryFindInt(benchmark::State& state) { FindEach<IntDictionary, int32_t>(state); }
void DictionaryFindInt_vs_unordered_map(benchmark::State& state) { FindEach<IntMap, int32_t>(state); }
void DictionaryFindText(benchmark::State& state) { FindEach<TextDictionary, std::string>(state); }
void DictionaryFindText_vs_unordered_map(benchmark::State& state) { FindEach<TextMap, std::string>(state); }

template <class Map> void Fill(benchmark::State& state) {
    const std::vector<int32_t> keys = KeysInAnyOrder<int32_t>(state.range(0));
    for (auto _ : state) {
        // Created and destroyed in each iteration, so growing from empty and freeing are measured,
        // too.
        Map map;
        for (int32_t key : keys) Add(map, key);
        benchmark::DoNotOptimize(map);
    }
}
void DictionaryFill(benchmark::State& state) { Fill<IntDictionary>(state); }
void DictionaryFill_vs_unordered_map(benchmark::State& state) { Fill<IntMap>(state); }

struct Item {
    std::string Name;
    int32_t Count;
};
void ListAdd(benchmark::State& state) {
    for (auto _ : state) {
        BXList<Item> list;
        for (int32_t i = 0; i < state.range(0); ++i) list.Add({"axe", i});
        benchmark::DoNotOptimize(list);
    }
}
void ListAdd_vs_vector(benchmark::State& state) {
    for (auto _ : state) {
        std::vector<Item> list;
        for (int32_t i = 0; i < state.range(0); ++i) list.push_back({"axe", i});
        benchmark::DoNotOptimize(list);
    }
}

void Sizes(benchmark::internal::Benchmark* benchmark) { benchmark->Arg(6)->Arg(100)->Arg(10000); }
BENCHMARK(DictionaryFindInt)->Apply(Sizes);
BENCHMARK(DictionaryFindInt_vs_unordered_map)->Apply(Sizes);
BENCHMARK(DictionaryFindText)->Apply(Sizes);
BENCHMARK(DictionaryFindText_vs_unordered_map)->Apply(Sizes);
BENCHMARK(DictionaryFill)->Apply(Sizes);
BENCHMARK(DictionaryFill_vs_unordered_map)->Apply(Sizes);
BENCHMARK(ListAdd)->Arg(100);
BENCHMARK(ListAdd_vs_vector)->Arg(100);

}
