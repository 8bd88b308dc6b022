/*
 * Measures writing and reading a record with many kinds of fields, with protobuf as the peer.
 * MakePlayer creates the record and MakePeer copies its values into the protobuf message, so both
 * sides handle the same data. Writing and reading are timed separately: the read benchmarks
 * prepare their bytes before the loop.
 */
#include "Player.pb.h"
#include "base/Describe.h"
#include "base/Wire.h"
#include "core/collections/BXList.h"
#include "core/math/Vector3f.h"

#include <benchmark/benchmark.h>

namespace {

ENUM(Avatar, int32_t, Unknown, First, Second)

struct Player {
    int32_t AccountID = 0;
    std::string Name;
    int32_t Valor = 0;
    int32_t BattlePoints = 0;
    ::Avatar Avatar{};
    std::string AvatarUrl;
    bool IsDeveloper = false;
    bool IsModerator = false;
    std::string ChatColor;
    int32_t BattleGroupID = 0;
    int64_t TotalBattles = 0;
    float Share = 0;
    double TimeZone = 0;
    uint32_t Uid = 0;
    Vector3f Position;
    BXList<int32_t> Friends;
    std::optional<std::string> ClanName;
    // MakePlayer leaves this one empty but sets ClanName, so that the benchmarks cover both a
    // missing and a present optional value.
    std::optional<int32_t> TrialID;
    int32_t Metascore = 0;
    bool IsHidden = false;
    WIRE_RECORD(Player)
};
DESCRIBE(Player, AccountID, Name, Valor, BattlePoints, Avatar, AvatarUrl, IsDeveloper, IsModerator, ChatColor,
         BattleGroupID, TotalBattles, Share, TimeZone, Uid, Position, Friends, ClanName, TrialID, Metascore, IsHidden)
WIRE(Player, AccountID, Name, Valor, BattlePoints, Avatar, AvatarUrl, IsDeveloper, IsModerator, ChatColor,
     BattleGroupID, TotalBattles, Share, TimeZone, Uid, Position, Friends, PresentFlag(ClanName), PresentFlag(TrialID),
     Metascore, IsHidden)

Player MakePlayer() {
    // Designated initialisers must follow the order in which Player declares its fields. Those
    // left out, such as IsDeveloper, keep their defaults.
    return {.AccountID = 1'234'567,
            .Name = "Bjorn the Old",
            .Valor = 81'000,
            .BattlePoints = 4'200,
            .Avatar = Avatar::Second,
            .AvatarUrl = "https://rimehold.example/avatars/1234567.png",
            .IsModerator = true,
            .ChatColor = "#a0ffa0",
            .BattleGroupID = -1,
            .TotalBattles = 12'345,
            .Share = 0.25f,
            .TimeZone = 180,
            .Uid = 70'000,
            .Position = {1, 2, 3},
            .Friends = {1'000'001, 1'000'002, 1'000'003, 1'000'004},
            .ClanName = "Ravens",
            .Metascore = 900,
            .IsHidden = true};
}

/// Returns the same player as a protobuf message. A "peer" is a library that we compare our code to: see Main.cpp.
peer::Player MakePeer() {
    // Avatar, position and the flags are repeated below as constants, so a change of these in
    // MakePlayer must be made here, too. IsDeveloper and TrialID aren't copied, because MakePlayer
    // doesn't set them.
    const Player player = MakePlayer();
    peer::Player peer;
    peer.set_account_id(player.AccountID);
    peer.set_name(player.Name);
    peer.set_valor(player.Valor);
    peer.set_battle_points(player.BattlePoints);
    peer.set_avatar(peer::SECOND);
    peer.set_avatar_url(player.AvatarUrl);
    peer.set_is_moderator(true);
    peer.set_chat_color(player.ChatColor);
    peer.set_battle_group_id(player.BattleGroupID);
    peer.set_total_battles(player.TotalBattles);
    peer.set_share(player.Share);
    peer.set_time_zone(player.TimeZone);
    peer.set_uid(player.Uid);
    peer.mutable_position()->set_x(1);
    peer.mutable_position()->set_y(2);
    peer.mutable_position()->set_z(3);
    peer.mutable_friends()->Add(player.Friends.begin(), player.Friends.end());
    // Relies on MakePlayer setting a clan name: an empty optional must not be dereferenced.
    peer.set_clan_name(*player.ClanName);
    peer.set_metascore(player.Metascore);
    peer.set_is_hidden(true);
    return peer;
}

// Objects and buffers are reused, as for pooled messages.

void RecordWrite(benchmark::State& state) {
    const Player player = MakePlayer();
    base::BinaryWriter writer;
    for (auto _ : state) {
        // Without this, each iteration would append another record and the buffer would grow
        // during the measurement.
        writer.Clear();
        writer.Write(player);
        benchmark::DoNotOptimize(writer.Written().data());
    }
}
void RecordWrite_vs_protobuf(benchmark::State& state) {
    const peer::Player player = MakePeer();
    std::string buffer;
    for (auto _ : state) {
        player.SerializeToString(&buffer);
        benchmark::DoNotOptimize(buffer.data());
    }
}
BENCHMARK(RecordWrite);
BENCHMARK(RecordWrite_vs_protobuf);

void RecordRead(benchmark::State& state) {
    base::BinaryWriter writer;
    writer.Write(MakePlayer());
    Player player;
    for (auto _ : state) {
        // A new reader starts at the first byte again, while the bytes and the player remain the
        // same objects.
        base::BinaryReader(writer.Written()).Read(player);
        benchmark::DoNotOptimize(player);
    }
}
void RecordRead_vs_protobuf(benchmark::State& state) {
    const std::string bytes = MakePeer().SerializeAsString();
    peer::Player player;
    for (auto _ : state) {
        // Parsing clears the message first, so the list of friends has four entries after each
        // iteration instead of growing.
        player.ParseFromString(bytes);
        benchmark::DoNotOptimize(player);
    }
}
BENCHMARK(RecordRead);
BENCHMARK(RecordRead_vs_protobuf);

}
