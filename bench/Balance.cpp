/*
 * Measures how long the game's balance takes to load and whether lookups in it allocate.
 * ScaledBalance reads the files once, multiplies their records and then serves the texts from
 * memory. BalanceLoad passes it to the BalanceManager, while the simdjson version walks the same
 * texts as a baseline. The lookups use the shared BalanceManager instance, so each loads the
 * unscaled balance first.
 */
#include "AllocationTracker.h"
#include "JsonWalk.h"
#include "base/File.h"
#include "game/balance/BalanceManager.h"
#include "game/balance/GameSettingsLoader.h"

#include <benchmark/benchmark.h>

namespace {

using namespace ZR_Core;
using Managers::BalanceManager;

/// Returns the name of the member that identifies records within a file.
std::string_view KeyOf(const base::Json& record) {
    // The first name with a value wins, so the order matters for records that have several of
    // them.
    for (const char* name : {"ID", "Level", "EpisodeID", "GreatHallLevel", "BattleLevel", "BehaviourType", "ArenaType",
                             "CharacterType", "BuildingType", "RobbingEventType", "LootType", "ResourceConversionPair",
                             "OfferType", "VIPStatus", "CraftingType"})
        if (!record[name].IsNull()) return name;
    return "";
}

/// The game's balance, with `times` copies of each record, which have different keys.
class ScaledBalance : public IGameSettingsLoader {
public:
    explicit ScaledBalance(int64_t times) {
        for (const auto& file : std::filesystem::directory_iterator("content/balance")) {
            const base::Json records = base::Json::Parse(base::ReadTextFile(file.path()));
            base::Json::Array scaled;
            for (int64_t i = 0; i < times; ++i)
                for (base::Json record : records.Items()) {
                    const std::string_view key = KeyOf(record);
                    // The new key is the place that the record is about to take: two copies of
                    // three records get the keys 1 to 6. A single copy keeps its keys, and so do
                    // records without a known one.
                    if (times > 1 && !key.empty()) record.Set(key, std::to_string(scaled.size() + 1));
                    scaled.push_back(std::move(record));
                }
            Files[file.path().filename()] = base::Json(std::move(scaled)).ToString();
        }
    }
    // Only the file name counts, whatever folder is asked for. A name that content/balance lacks
    // makes at() throw.
    std::string ReadText(const std::filesystem::path& file) const override { return Files.at(file.filename()); }

    std::map<std::string, std::string> Files;
};

void BalanceLoad(benchmark::State& state) {
    const ScaledBalance balance(state.range());
    for (auto _ : state) BalanceManager::Instance().Load(balance, "");
}
BENCHMARK(BalanceLoad)->Arg(1)->Arg(20);

void BalanceLoad_vs_simdjson(benchmark::State& state) {
    const ScaledBalance balance(state.range());
    // simdjson may read beyond the end of a text and needs padding there. The copies are made
    // before the timing starts.
    std::vector<simdjson::padded_string> files;
    for (const auto& [name, text] : balance.Files) files.emplace_back(text);
    simdjson::ondemand::parser parser;
    for (auto _ : state)
        for (const simdjson::padded_string& text : files) {
            auto document = parser.iterate(text);
            // On-demand parsing is lazy: values that nobody visits are hardly parsed, hence the
            // walk.
            benchmark::DoNotOptimize(Walk(document.get_value()));
        }
}
BENCHMARK(BalanceLoad_vs_simdjson)->Arg(1)->Arg(20);

/// Lookups that battles and screens do all the time must not allocate.
template <class Ask> void BalanceLookup(benchmark::State& state, Ask ask) {
    BalanceManager& balance = BalanceManager::Instance();
    balance.Load(ScaledBalance(1), "");
    benchmark::DoNotOptimize(ask(balance)); // computes cached values
    // The thread's own counter, so that allocations on other threads can't fail the lookup.
    const uint64_t allocations = ThreadAllocations();
    for (auto _ : state) benchmark::DoNotOptimize(ask(balance));
    if (ThreadAllocations() != allocations) state.SkipWithError("The lookup allocates.");
}
// The question is pasted into a lambda whose parameter is called balance, so it can use that name
// itself, as Computed does.
#define LOOKUP(Kind, Question)                                                                                         \
    BENCHMARK_CAPTURE(BalanceLookup, Kind, [](const BalanceManager& balance) { return balance.Question; })
LOOKUP(ByKey, GetCharacterBalance(CharacterViewType::Rurik));
LOOKUP(ByThreshold, GetCharacterLevelByValor(1'000'000));
LOOKUP(InList, GetCardSettings(1));
LOOKUP(PartOfRecord, GetLeagueSettings(100, 3000));
LOOKUP(Computed, GetAbility(balance.GetCharacterBalance(CharacterViewType::Rurik)->Ability1, 7));
LOOKUP(Price, GetAccelerateCost(4000, TimeCostType::Upgrade));

}
