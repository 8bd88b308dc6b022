/*
 * Compares writing and reading our records with protobuf, in binary form for a small card and a
 * large village, and as JSON for the village. MakeCard and MakeVillage build the content, and
 * PeerOf carries it over to a protobuf message by way of JSON, so that it is defined only once.
 * The templates Write, Read, WritePeer and ReadPeer contain the binary loops. Content is prepared
 * before the loops, so its cost isn't measured.
 */
#include "Village.pb.h"
#include "base/RecordJson.h"
#include "base/Wire.h"
#include "game/data/kinds/PlayerLooks.h"
#include "game/data/records/CardRecords.h"
#include "game/data/records/VillageRecords.h"

#include <benchmark/benchmark.h>
#include <google/protobuf/util/json_util.h>

// Our records, compared with a peer: protobuf messages with the same content.

namespace {

using namespace ZR_Core;

// A fixed time instead of the current one, so that the content is the same in each run.
const base::DateTime Noon(2024, 3, 5, 12, 0, 0, base::DateTimeKind::Utc);

StoreCard MakeCard() { return {.SettingsID = 17, .Quality = CardQuality::Special, .Count = 3}; }

/// The village of a player who has played for some months.
VillageDesc MakeVillage() {
    VillageDesc village;
    village.AccountID = 1'234'567;
    village.Silver = 812'345;
    village.Gold = 1'250;
    village.Valor = 81'000;
    for (auto type : base::EnumValues<MaterialType>())
        for (auto quality : {MaterialQuality::Trash, MaterialQuality::Ordinary, MaterialQuality::Brilliant})
            village.Materials.Add({.Type = type, .Quality = quality, .Count = 240});
    for (auto type : base::EnumValues<RuneType>()) village.Runes.Add({.Type = type, .Count = 31});
    // Both ends are included, which makes 12 glyphs.
    for (int32_t glyph = 101; glyph <= 112; ++glyph) village.Glyphs.Add({.Count = 6, .BalanceID = glyph});
    for (int32_t slot = 0; slot < 2; ++slot) {
        // Add returns a reference to the new entry, and the lines below fill it in place. Slots 0
        // and 1 get the recipes 41 and 42.
        SmithingProcessDesc& process = village.SmithyDesc.Processes.Add(slot, {});
        process.StartTime = Noon;
        process.FinishTime = Noon.AddHours(6);
        process.RecipeDescID = 41 + slot;
    }
    village.DrakkarDesc.IsUpgrading = true;
    village.DrakkarDesc.UpgradeProcessDesc.FinishTime = Noon.AddDays(2);
    village.KnorrDesc.OwnedRingTypes = {VIPRingType::JarlDefault, VIPRingType::Yule, VIPRingType::Raven};
    for (int32_t level = 1; level <= 4; ++level) village.VidezevudDesc.AllChests.Add({.Silver = 500, .Level = level});
    village.OpenedComicEpisodes = {1, 2, 3, 4, 5, 6, 7, 8};
    for (int32_t raid = 0; raid < 3; ++raid) {
        // The reference is fetched anew for each raid and isn't used after the next Add. Three
        // raids with 5 opponents each make 15 nested records.
        auto& opponents = village.RaidProgressListDesc.RaidProgressDescs.Add({.DescID = raid}).RaidCharacters;
        for (int32_t i = 0; i < 5; ++i) opponents.Add({.Level = 20, .EquipmentMetascore = 800, .Metascore = 1'900});
    }
    for (int32_t slot = 0; slot < 6; ++slot)
        village.KnorrStoreDesc.KnorrEquipment.Assortment.Add(
            {.ID = 900 + slot, .SlotIndex = slot, .DiscountPercent = 10, .EquipmentBalanceID = 70 + slot});
    for (int32_t level = 1; level <= 40; ++level) {
        // True for levels 1 to 21 and false for 22 to 40. Level 1 comes first in the list, so a
        // level's index is one less than its number.
        village.BattlePassDesc.FreeLevelsRewardTaken.Add(level < 22);
        village.BattlePassDesc.PremiumLevelsRewardTaken.Add(false);
    }
    village.SmileyDesc.AllPlayerSmileys = {SmileyType::Laugh, SmileyType::Cry, SmileyType::Beer, SmileyType::Raven};
    return village;
}

// Enum values are written as numbers, which protobuf's JSON parser accepts for enum fields. So the
// two sides needn't agree on the names of the values.
constexpr base::JsonStyle NumbersOnly{.Layout = base::JsonWriter::Layout::OneLine, .HasEnumNames = false};

template <class Peer> void PeerFromJson(const std::string& json, Peer& peer) {
    google::protobuf::util::JsonParseOptions options;
    options.ignore_unknown_fields = true; // members that our binary format doesn't have either
    // The message may still hold the content of the previous iteration. Clear removes it, but
    // protobuf keeps memory for reuse.
    peer.Clear();
    const auto status = google::protobuf::util::JsonStringToMessage(json, &peer, options);
    // A message that was filled only in part would make the comparison meaningless, so a failed
    // conversion must not go unnoticed.
    if (!status.ok()) throw base::FormatException(status.ToString());
}
/// Returns the peer's message with the same content.
template <class Peer, class Record> Peer PeerOf(const Record& record) {
    Peer peer;
    // The JSON uses our member names, so a field of the peer is filled only if protobuf matches
    // its name to one of them. Other members are skipped silently.
    PeerFromJson(base::ToJson(record, NumbersOnly), peer);
    return peer;
}

// Objects and buffers are reused, as for pooled messages.

template <class Record> void Write(benchmark::State& state, const Record& record) {
    base::BinaryWriter writer;
    for (auto _ : state) {
        // Without this, each iteration would append another copy of the record.
        writer.Clear();
        writer.Write(record);
        // Makes the compiler assume that the result is used, so that it can't drop the writing.
        benchmark::DoNotOptimize(writer.Written().data());
    }
}
template <class Peer> void WritePeer(benchmark::State& state, const Peer& peer) {
    std::string buffer;
    for (auto _ : state) {
        // Replaces the content of the string, so unlike the writer above, the buffer needs no
        // explicit clearing.
        peer.SerializeToString(&buffer);
        benchmark::DoNotOptimize(buffer.data());
    }
}

template <class Record> void Read(benchmark::State& state, const Record& record) {
    base::BinaryWriter writer;
    writer.Write(record);
    Record read;
    for (auto _ : state) {
        // A new reader starts at the first byte again, while the record that it fills stays the
        // same object.
        base::BinaryReader(writer.Written()).Read(read);
        benchmark::DoNotOptimize(read);
    }
}
template <class Peer> void ReadPeer(benchmark::State& state, const Peer& peer) {
    const std::string bytes = peer.SerializeAsString();
    Peer read;
    for (auto _ : state) {
        // Clears the message before parsing, so that lists don't grow from one iteration to the
        // next.
        read.ParseFromString(bytes);
        benchmark::DoNotOptimize(read);
    }
}

void CardWrite(benchmark::State& state) { Write(state, MakeCard()); }
// The temporary message lives until WritePeer returns, so a reference to it suffices there.
void CardWrite_vs_protobuf(benchmark::State& state) { WritePeer(state, PeerOf<peer::Card>(MakeCard())); }
BENCHMARK(CardWrite);
BENCHMARK(CardWrite_vs_protobuf);

void CardRead(benchmark::State& state) { Read(state, MakeCard()); }
void CardRead_vs_protobuf(benchmark::State& state) { ReadPeer(state, PeerOf<peer::Card>(MakeCard())); }
BENCHMARK(CardRead);
BENCHMARK(CardRead_vs_protobuf);

// In our format, a village contains more than 30 records as JSON text. In the peer's format, all of them are binary.

void VillageWrite(benchmark::State& state) { Write(state, MakeVillage()); }
void VillageWrite_vs_protobuf(benchmark::State& state) { WritePeer(state, PeerOf<peer::Village>(MakeVillage())); }
BENCHMARK(VillageWrite);
BENCHMARK(VillageWrite_vs_protobuf);

void VillageRead(benchmark::State& state) { Read(state, MakeVillage()); }
void VillageRead_vs_protobuf(benchmark::State& state) { ReadPeer(state, PeerOf<peer::Village>(MakeVillage())); }
BENCHMARK(VillageRead);
BENCHMARK(VillageRead_vs_protobuf);

// Both use JSON.

void VillageToJson(benchmark::State& state) {
    const VillageDesc village = MakeVillage();
    for (auto _ : state) benchmark::DoNotOptimize(base::ToJson(village, NumbersOnly));
}
void VillageToJson_vs_protobuf(benchmark::State& state) {
    const auto village = PeerOf<peer::Village>(MakeVillage());
    std::string json;
    for (auto _ : state) {
        // Empties the text but in practice keeps its capacity, so that later iterations can write
        // into the same memory.
        json.clear();
        (void)google::protobuf::util::MessageToJsonString(village, &json);
        benchmark::DoNotOptimize(json);
    }
}
BENCHMARK(VillageToJson);
BENCHMARK(VillageToJson_vs_protobuf);

void VillageFromJson(benchmark::State& state) {
    const std::string json = base::ToJson(MakeVillage(), NumbersOnly);
    VillageDesc village;
    // From the second iteration on, the village already has content when the text is read into it.
    for (auto _ : state) benchmark::DoNotOptimize(base::Populate(village, json));
}
void VillageFromJson_vs_protobuf(benchmark::State& state) {
    // The text comes from our record here too, so both parsers get the same input, including
    // members that the peer has to skip.
    const std::string json = base::ToJson(MakeVillage(), NumbersOnly);
    peer::Village village;
    for (auto _ : state) {
        // The measured time includes clearing the message and checking the status.
        PeerFromJson(json, village);
        benchmark::DoNotOptimize(village);
    }
}
BENCHMARK(VillageFromJson);
BENCHMARK(VillageFromJson_vs_protobuf);

}
