/*
 * Measures how fast base::FromJson turns a JSON text into a list of records, with simdjson as the
 * peer. Items builds the text on its first call, and both benchmarks read that same text. Ours
 * creates a complete BXList<Item> in each iteration, while Walk only visits the values and adds
 * them up.
 */
#include "JsonWalk.h"
#include "base/DateTime.h"
#include "base/Describe.h"
#include "base/RecordJson.h"
#include "core/collections/BXList.h"

#include <benchmark/benchmark.h>

namespace {

ENUM(Quality, int32_t, Trash, Ordinary, Brilliant)

struct Item {
    int32_t DBID = 0;
    std::string Name;
    ::Quality Quality{};
    float Weight = 0;
    bool IsUnique = false;
    base::DateTime Found;
    BXList<int32_t> Glyphs;
    std::optional<int32_t> Owner;
    RECORD(Item)
};
DESCRIBE(Item, DBID, Name, Quality, Weight, IsUnique, Found, Glyphs, Owner)

/// 5 MB of records.
const std::string& Items() {
    static const std::string text = [] {
        BXList<Item> items;
        for (int32_t i = 0; i < 34'000; ++i)
            items.Add({.DBID = i * 1000,
                       .Name = "Sword of Ulf " + std::to_string(i),
                       .Quality = Quality(i % 3),
                       .Weight = static_cast<float>(i) / 8,
                       .Found = base::DateTime::UnixEpoch.AddDays(i),
                       .Glyphs = {i, i + 1, i + 2},
                       .Owner = 7});
        return base::ToJson(items, base::CompactJson);
    }();
    return text;
}

void JsonRead(benchmark::State& state) {
    for (auto _ : state) benchmark::DoNotOptimize(base::FromJson<BXList<Item>>(Items()));
    state.SetBytesProcessed(state.iterations() * Items().size());
}

void JsonRead_vs_simdjson(benchmark::State& state) {
    // simdjson may read a few bytes beyond the end of its input, so the text is copied into a
    // padded buffer. This happens once, before the timed loop.
    const simdjson::padded_string text(Items());
    simdjson::ondemand::parser parser;
    for (auto _ : state) {
        auto document = parser.iterate(text);
        benchmark::DoNotOptimize(Walk(document.get_value()));
    }
}
BENCHMARK(JsonRead);
BENCHMARK(JsonRead_vs_simdjson);

}
