/*
 * Checks how one record description drives JSON, table metadata and access by name. DESCRIBE
 * registers the members of Player, and members with a Column form the database side. The
 * serializer, GetDBTable, GetDBField and the accessors all work from that description, so a change
 * to it affects all three tests.
 */
#include "core/serialization/JsonSerializer.h"

#include "base/DateTime.h"
#include "base/Describe.h"
#include "core/collections/BXList.h"
#include "core/serialization/Accessors.h"
#include "core/serialization/DBTable.h"

#include <gtest/gtest.h>

namespace BX::Core::Serialization {
namespace {

struct Player : base::IRecord {
    // The defaults differ from zero and empty, so that a test can tell a member left alone from
    // one that was cleared.
    int32_t ID = -1;
    base::DateTime Created;
    BXList<int32_t> Friends = {1, 2};
    int32_t Battles = 5;
    bool IsOnline = false;
    int32_t Level() const { return m_level; }
    // Raises anything below 1 to 1, which shows whether a value came in through this setter or
    // straight into the field.
    void SetLevel(int32_t level) { m_level = std::max(1, level); }
    RECORD(Player)

private:
    int32_t m_level = 1;
};
// Battles and IsOnline are described without a Column, so they are known members but not part of
// the table. Level is reached through its getter and setter, because the field is private.
DESCRIBE(Player, Table("player_data.players", "SelectAllByKey, UpdateSingleByKey"),
         Column(ID, "p_id Integer key serial"), Column(Created, "p_created Timestamp"),
         Column(Friends, "p_friends Integer Array"), Battles, IsOnline, Column(PROPERTY(Level), "p_level Smallint"))

TEST(JsonSerializer, UsesOnlyTheColumnsOfATableRecord) {
    Player player;
    player.Created = base::DateTime(2001, 1, 1, 0, 0, 0, base::DateTimeKind::Utc);
    // By default a date is its number of ticks of 100 nanoseconds: 730,485 days since the year 1
    // give 631,139,040,000,000,000.
    EXPECT_EQ(JsonSerializer::ToJson(player), R"({
  "ID": -1,
  "Created": 631139040000000000,
  "Friends": [
    1,
    2
  ],
  "Level": 1
})");
    const std::string preserved = JsonSerializer::ToJson(player, JsonSettingsType::PreserveDate);
    EXPECT_NE(preserved.find(R"("Created": "2001-01-01T00:00:00Z")"), preserved.npos);
    // The list replaces the default {1, 2} instead of extending it, Battles is ignored because it
    // has no column, and Level passes through the setter, which makes 1 of 0.
    const auto read = JsonSerializer::FromJson<Player>(R"({"Friends": [3], "Battles": 9, "Level": 0})");
    EXPECT_EQ(read.Friends, BXList<int32_t>{3});
    EXPECT_EQ(read.Battles, 5);
    EXPECT_EQ(read.Level(), 1);
    EXPECT_THROW(JsonSerializer::ToJson(player, JsonSettingsType(2)), base::KeyNotFoundException);
}

TEST(DBTable, IsReadFromTheDescription) {
    const auto& type = base::RecordTypeOf<Player>();
    EXPECT_EQ(GetDBTable(type)->AllowedQueries, DBQueryType::SelectAllByKey | DBQueryType::UpdateSingleByKey);
    const auto id = *GetDBField(*type.FindMember("ID"));
    EXPECT_EQ(id.FieldName, "p_id");
    EXPECT_TRUE(id.FieldType == DBType::Integer && id.IsKey && id.IsSerial);
    EXPECT_EQ(GetDBField(*type.FindMember("Friends"))->FieldType, DBType::Integer | DBType::Array);
    EXPECT_FALSE(GetDBField(*type.FindMember("Battles")));
    // ID, Created, Friends and Level.
    EXPECT_EQ(JsonSerializer::GetTableDescProperties(type).size(), 4);
}

TEST(Accessors, ReachMembersByTheirNames) {
    const auto& type = base::RecordTypeOf<Player>();
    const PropertyAccessor level(type, *type.FindMember("Level"));
    Player player;
    level.SetValue(player, -5);
    EXPECT_EQ(level.GetValue<int32_t>(player), 1);
    // The requested type must be that of the member: an integer isn't converted to text.
    EXPECT_THROW(level.GetValue<std::string>(player), base::InvalidCastException);
    // The text shows the member's own name ID, not the "id" passed as the third argument, and has
    // dots between the namespaces.
    EXPECT_EQ(FieldAccessor(type, *type.FindMember("ID"), "id").ToString(),
              "FieldAccessor for BX.Core.Serialization.(anonymous namespace).Player ID (int)");
}

}
}
