/*
 * Writes and reads records whose payload class is chosen by a type: cards, village actions and
 * tasks. The type has to be known before the payload can be created and filled, so it precedes the
 * payload in the bytes and setting it creates the matching object. Types without a payload class
 * are refused with an exception.
 */
#include "base/BinaryReader.h"
#include "base/Errors.h"
#include "core/serialization/JsonSerializer.h"
#include "game/data/balance/TaskSettings.h"
#include "game/data/records/CardRecords.h"
#include "game/data/records/VillageActions.h"

#include <gtest/gtest.h>

namespace ZR_Core {
namespace {

TEST(Payload, IsWrittenAfterItsType) {
    CardDesc card, fromBytes;
    // Creates the payload, so it must come before any access through card.Card. The unchecked cast
    // below is valid only because this type creates a CardFastExpirience.
    card.SetType(CardType::FastExpirience);
    card.Card->ID = 3;
    static_cast<CardFastExpirience&>(*card.Card).ApplyData.CharacterDBID = 7;

    base::BinaryWriter writer;
    // The result has 28 bytes: 112 for the type, 0 for the settings ID, 1 for the quality, 3 for
    // the ID, eight zero bytes for the finish time and 7 for the hero.
    writer.Write(card);
    // The type, and then the card: its settings ID, quality, ID, finish time and hero.
    EXPECT_EQ(base::ToBytes(writer.Written()),
              (base::Bytes{112, 0, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0, 3, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 7, 0, 0, 0}));
    base::BinaryReader(writer.Written()).Read(fromBytes);
    EXPECT_TRUE(base::AreEqual(fromBytes, card));
    EXPECT_TRUE(base::AreEqual(JsonSerializer::FromJson<CardDesc>(JsonSerializer::ToJson(card)), card));

    EXPECT_THROW(card.SetType(CardType::Silver), base::NotImplementedException) << "this type has no payload";
    EXPECT_TRUE(base::AreEqual(fromBytes, card)) << "a failed change has no effect";
    base::ClearRecord(card);
    EXPECT_FALSE(card.Card);
}

TEST(Payload, OfAVillageActionIsRequired) {
    base::BinaryWriter writer;
    writer.Write(VillageActionDesc(7, VillageActionType::Kick));
    // Starts with another account, so that the 7 found later must come from the bytes.
    VillageActionDesc read(8, VillageActionType::Kick);
    const auto data = read.Data;
    base::BinaryReader(writer.Written()).Read(read);
    EXPECT_EQ(read.AccountID, 7);
    EXPECT_EQ(read.Data, data); // the existing object is filled

    VillageActionDesc fresh;
    // With the full length, the failure can't come from reaching the end of the data. It comes
    // from the type, which is read as 0.
    const base::Bytes withoutType(17, 0); // as long as the action above
    EXPECT_THROW(base::BinaryReader(withoutType).Read(fresh), base::InvalidOperationException);
    EXPECT_THROW(CreateData(static_cast<VillageActionType>(14)), base::InvalidOperationException)
        << "no action has this type";
}

TEST(Payload, OfATaskIsCreatedBeforeItIsRead) {
    // The settings stand before the type in this text, so the reader has to look up the type first
    // instead of following the order of the members.
    auto task = JsonSerializer::FromJson<TaskDesc>(
        R"({"ID":7,"AdditionalSettings":{"CharacterLevel":4},"TaskType":"GeneralTaskUpgradeCharaters"})");
    // The cast gives null for any other class, and the assertion then stops the test before the
    // pointer is used.
    const auto* settings = dynamic_cast<const UpgradeCharactersTaskSettings*>(task.AdditionalSettings.Get());
    ASSERT_TRUE(settings);
    EXPECT_EQ(settings->CharacterLevel, 4);
    base::ClearRecord(task);
    EXPECT_EQ(task.TaskType(), TaskType::None);
    EXPECT_THROW(task.SetTaskType(static_cast<TaskType>(10)), base::NotImplementedException) << "no task has this type";

    // Progress records choose their payload by the same task types, but with classes of their own.
    const auto progress = JsonSerializer::FromJson<TaskProgressDesc>(
        R"({"DescID":7,"TaskType":"GeneralTaskWinMoreBattles","AdditionalSettings":{"StartBattleWins":12}})");
    const auto* wins = dynamic_cast<const WinMoreBattlesTaskProgress*>(progress.AdditionalSettings.Get());
    ASSERT_TRUE(wins);
    EXPECT_EQ(wins->StartBattleWins, 12);
}

}
}
