/*
 * Checks the compact binary forms of battle messages by writing values into a buffer and reading
 * them back. The helpers at the top do this for whole messages and report a wrong size or unread
 * bytes. The tests go from single values (movements, positions, IDs with flags) to commands that
 * leave out default values, and end with the snapshots. The expected sizes and bytes are part of
 * the format, so a change to them means that writer and reader must change together.
 */
#include "base/BinaryReader.h"
#include "protocol/battle/CmdCompressionUtils.h"
#include "protocol/battle/JoiningCommands.h"
#include "protocol/battle/SteeringCommands.h"

#include <gmock/gmock.h>

// Messages that omit members, or compress them into fewer bytes. Also snapshots: the complete state of a battle, for
// players who join it.

namespace ZR_MultiplayerCore {
namespace {

using testing::ElementsAre;
using Compression = Utils::CmdCompressionUtils;

// Takes a callback instead of a message, so that it also works with the static functions of
// Compression.
template <class F> base::Bytes Serialize(F write) {
    base::BinaryWriter writer;
    write(writer);
    return base::ToBytes(writer.Written());
}
/// Writes and reads a message, and checks the number of bytes.
template <class M> M WriteAndRead(const M& message, size_t size) {
    const base::Bytes bytes = Serialize([&](auto& writer) { message.WriteTo(writer); });
    EXPECT_EQ(bytes.size(), size);
    base::BinaryReader reader(bytes);
    M read;
    read.ReadFrom(reader);
    // Bytes left over would mean that ReadFrom skipped something that WriteTo had written.
    EXPECT_EQ(reader.Remaining(), 0u);
    return read;
}

TEST(CompressedMessages, StoreMovementsInOneByte) {
    struct Row {
        float Move;
        uint8_t Byte;
        float Read;
    };
    // The rows fit a byte of 127.5 + 85 * Move, rounded down: 0.5 gives 170, and 1 gives 212.
    // Reading reverses this, so 212 becomes 84.5 / 85 = 0.9941. Byte 127 is the exception, as it
    // is read as exactly 0. Movements beyond 1.5 in either direction are limited to it.
    for (const Row& row : {Row{0, 127, 0},
                           {0.001f, 127, 0},
                           {0.002f, 129, 0.0176f}, // increased, so that it isn't read as 0
                           {-0.002f, 125, -0.0294f},
                           {0.5f, 170, 0.5f},
                           {1, 212, 0.9941f},
                           {-1, 42, -1.0059f},
                           {2, 255, 1.5f},
                           {-7, 0, -1.5f}}) {
        const base::Bytes bytes = Serialize([&](auto& writer) { Compression::WriteMove(row.Move, writer); });
        EXPECT_THAT(bytes, ElementsAre(row.Byte)) << row.Move;
        base::BinaryReader reader(bytes);
        EXPECT_NEAR(Compression::ReadMove(reader), row.Read, 0.0001f) << row.Move;
    }
}

TEST(CompressedMessages, StorePositionsInSixBytes) {
    const auto roundTrip = [](Vector3f position) {
        const base::Bytes bytes = Serialize([&](auto& writer) { Compression::WritePosition(position, writer); });
        base::BinaryReader reader(bytes);
        return Compression::ReadPosition(reader);
    };
    EXPECT_EQ(roundTrip({500, 50, 500}), Vector3f(500, 50, 500));
    // Coordinates outside the range are moved to its border: 500 for X and Z, but 50 for Y.
    EXPECT_EQ(roundTrip({-600, -60, 700}), Vector3f(-500, -50, 500));
    // With two bytes per coordinate, X and Z have steps of 1000 / 65535, about 0.015, which
    // explains the tolerance.
    EXPECT_LT(Vector3f::Distance(roundTrip({12.3f, 4.5f, -67.8f}), {12.3f, 4.5f, -67.8f}), 0.03f);
}

TEST(CompressedMessages, StoreFlagsInTheBitsOfIds) {
    const auto withOneFlag =
        Serialize([](auto& writer) { Compression::WriteCharacterIdWithReservedBits(5, true, writer); });
    // The ID is stored with its low byte first, and the flags take the highest bits of the second
    // byte: 0x80, then 0x40. This leaves 14 bits for the ID if there are two flags.
    EXPECT_THAT(withOneFlag, ElementsAre(0x05, 0x80));
    const auto withTwoFlags =
        Serialize([](auto& writer) { Compression::WriteCharacterIdWithReservedBits(5, true, true, writer); });
    EXPECT_THAT(withTwoFlags, ElementsAre(0x05, 0xC0));
    // If an ID doesn't fit, only its own bits are lost.
    const auto withLongId =
        Serialize([](auto& writer) { Compression::WriteCharacterIdWithReservedBits(~0u, false, false, writer); });
    EXPECT_THAT(withLongId, ElementsAre(0xFF, 0x3F));
}

TEST(CompressedMessages, LeaveOutDefaults) {
    CmdSetTargetDesc target;
    target.CharacterUID = 3;
    target.TargetUID = 300;
    target.RunToTarget = true;
    target.TargetPoint = {0.000001f, 0, 0}; // treated as zero
    // The size of 4 shows that the point is left out completely. Below, a point that isn't zero
    // adds three floats, 12 bytes.
    EXPECT_EQ(WriteAndRead(target, 4).TargetPoint, Vector3f());
    EXPECT_EQ(WriteAndRead(target, 4).TargetUID, 300u);
    EXPECT_TRUE(WriteAndRead(target, 4).RunToTarget);
    target.TargetPoint = {1, 2, 3};
    EXPECT_EQ(WriteAndRead(target, 16).TargetPoint, Vector3f(1, 2, 3));

    CmdSetStateDesc state;
    // The largest ID that fits into 14 bits, so a flag that spilled into the ID would change it.
    state.CharacterUID = 16383;
    state.Action = CharacterAction::Block;
    // Values of 0 and 1 need no bytes of their own, and others add a float: 3 + 4 = 7. A value
    // very close to 1 counts as 1.
    for (const auto& [value, size] : {std::pair{0.0f, 3u}, {1.0f, 3u}, {0.5f, 7u}, {0.9999995f, 3u}}) {
        state.Value = value;
        EXPECT_NEAR(WriteAndRead(state, size).Value, value, 0.000001f);
        EXPECT_EQ(WriteAndRead(state, size).CharacterUID, 16383u);
    }

    CmdSignificantChangeMoveDesc move;
    move.CharacterUID = 7;
    move.NeedResetRunToTarget = true;
    move.Time = 12.5f;
    EXPECT_TRUE(WriteAndRead(move, 8).NeedResetRunToTarget);
    EXPECT_FALSE(WriteAndRead(move, 8).MoveByStick);
}

TEST(CompressedMessages, NeedTenBytesPerCharacter) {
    CmdCharacterSynchDesc synch;
    EXPECT_EQ(WriteAndRead(synch, 12).Data.Count(), 0);
    synch.Data.Add({.CharacterUID = 9, .Position = {1, 2, 3}, .MoveX = 1, .MoveY = 0, .MoveByStick = true});
    synch.Data.Add({.CharacterUID = 10});
    // The empty message has 12 bytes, and 12 + 2 * 10 = 32. Ten bytes are enough for an ID with
    // its flag (2), a position (6) and two movements (1 each).
    const auto read = WriteAndRead(synch, 32);
    EXPECT_EQ(read.Data[0].CharacterUID, 9u);
    EXPECT_TRUE(read.Data[0].MoveByStick);
    EXPECT_FALSE(read.Data[1].MoveByStick);
}

TEST(Snapshots, HaveObjectsOfEachType) {
    InteractivObjectsInfo objects, read;
    for (const auto type : base::EnumValues<InteractiveType>()) {
        objects.Infos.Add(InteractiveFactory::CreateObjectInfo(type));
        // Different UIDs make sure that the comparison below notices objects in the wrong order.
        objects.Infos[objects.Infos.Count() - 1]->UID = 100 + static_cast<uint32_t>(type);
    }
    const base::Bytes bytes = Serialize([&](auto& writer) { objects.WriteTo(writer); });
    base::BinaryReader reader(bytes);
    read.ReadFrom(reader);
    EXPECT_EQ(reader.Remaining(), 0u);
    ASSERT_EQ(read.Infos.Count(), 7);
    for (int32_t i = 0; i < 7; ++i) EXPECT_TRUE(base::AreEqual(*read.Infos[i], *objects.Infos[i])) << i;

    // A list with one element, whose type is 99. The count takes four bytes, with the low byte
    // first.
    const base::Bytes unknownType{1, 0, 0, 0, 99};
    base::BinaryReader unknown(unknownType);
    EXPECT_THROW(read.ReadFrom(unknown), base::NotImplementedException);
}

TEST(Snapshots, StartWithInvalidDefaultsAndKeepTheScoreHistory) {
    const CmdStartGameDesc fresh;
    EXPECT_EQ(fresh.LastTargetUID, 0xFFFFFFFF);
    EXPECT_EQ(fresh.CurrentBattleTime, std::numeric_limits<float>::max());
    CmdStartGameDesc history;
    history.ScoreHistoryByTeam.Add(TeamType::Team1, {{50, 12.5f}, {50, 13}});
    // A team without any scores must keep its entry, with an empty list.
    history.ScoreHistoryByTeam.Add(TeamType::Team2, {});
    const base::Bytes bytes = Serialize([&](auto& writer) { history.WriteTo(writer); });
    base::BinaryReader reader(bytes);
    CmdStartGameDesc read;
    read.ReadFrom(reader);
    EXPECT_EQ(read.ScoreHistoryByTeam[TeamType::Team1][1].BattleTime, 13);
    EXPECT_TRUE(read.ScoreHistoryByTeam[TeamType::Team2].empty());
}

}
}
