#include "base/Describe.h"
#include "base/Errors.h"
#include "base/Wire.h"
#include "core/serialization/JsonSerializer.h"
#include "game/data/records/Cards.h"
#include "game/data/records/Tasks.h"

#include <gtest/gtest.h>

namespace ZR_Core {
namespace {

struct SackCard : InventoryCardBase {
    int32_t Sacks = 0;
    WIRE_RECORD(SackCard)
};
DESCRIBE(SackCard, Sacks)
WIRE(SackCard, Sacks)

struct BuildingTask : TaskSettings {
    int32_t Level = 0;
    RECORD(BuildingTask)
};
DESCRIBE(BuildingTask, Level)

TEST(Payload, TravelsBehindItsType) {
    CardFactory::Register<SackCard>(CardType::Material);
    CardDesc card, fromBytes;
    card.SetType(CardType::Material);
    static_cast<SackCard&>(*card.Card).Sacks = 3;

    base::BinaryWriter writer;
    writer.Write(card);
    EXPECT_EQ(base::ToBytes(writer.Written()), (base::Bytes{5, 0, 0, 0, 3, 0, 0, 0}));
    base::BinaryReader(writer.Written()).Read(fromBytes);
    EXPECT_TRUE(base::AreEqual(fromBytes, card));
    EXPECT_TRUE(base::AreEqual(JsonSerializer::FromJson<CardDesc>(JsonSerializer::ToJson(card)), card));

    EXPECT_THROW(card.SetType(CardType::Silver), base::NotImplementedException);
    EXPECT_TRUE(base::AreEqual(fromBytes, card));
    base::ClearRecord(card);
    EXPECT_FALSE(card.Card);
}

TEST(Payload, OfATaskIsMadeBeforeItIsRead) {
    TaskSettingsFactory::Register<BuildingTask>(TaskType::GeneralTaskUpgradeBuilding);
    auto task = JsonSerializer::FromJson<TaskDesc>(
        R"({"ID":7,"AdditionalSettings":{"Level":4},"TaskType":"GeneralTaskUpgradeBuilding"})");
    const auto* settings = dynamic_cast<const BuildingTask*>(task.AdditionalSettings.Get());
    ASSERT_TRUE(settings);
    EXPECT_EQ(settings->Level, 4);
    base::ClearRecord(task);
    EXPECT_EQ(task.TaskType(), TaskType::None);
}

}
}
