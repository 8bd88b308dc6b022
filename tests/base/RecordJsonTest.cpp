/*
 * Checks how described records are written to JSON and read back, from single values to files and
 * whole folders. The classes at the top and between the tests are samples whose descriptions each
 * use other marks, and the tests compare the exact text written or the members read. Much of it
 * concerns reading: the order in which members are set, which spellings and missing values are
 * accepted, and what an error says about the place where it occurred.
 */
#include "base/RecordJson.h"

#include "TempFolder.h"
#include "base/DateTime.h"
#include "base/Decimal.h"
#include "base/Describe.h"
#include "base/File.h"
#include "base/Guid.h"
#include "core/collections/BXDictionary.h"

#include <gmock/gmock.h>

namespace base::test {
namespace {

ENUM(RewardType, int32_t, Silver, Runes, Lottery)

struct Payload : Object, IRecord {
    RECORD(Payload)
};
DESCRIBE(Payload)
struct SilverPayload : Payload {
    int32_t Count = 0;
    RECORD(SilverPayload)
};
DESCRIBE(SilverPayload, Base<Payload>, Count)
struct RunesPayload : Payload {
    RewardType Kind = RewardType::Silver;
    std::optional<int32_t> Extra;
    RECORD(RunesPayload)
};
DESCRIBE(RunesPayload, Base<Payload>, Kind, Extra)

/// Setting the type creates the payload.
class Reward {
public:
    int32_t ID = 0;
    RewardType Type() const { return m_type; }
    void SetType(RewardType type) {
        // Setting the same type again keeps the content that is already there.
        if (type == m_type) return;
        // Thrown before anything changes, so a rejected type leaves the reward as it was.
        if (type == RewardType::Lottery) throw NotSupportedException("No payload");
        m_type = type;
        Content = type == RewardType::Runes ? Ref<Payload>(Make<RunesPayload>()) : Make<SilverPayload>();
    }
    // Has to fit the initial type, since SetType does nothing when the type stays Silver.
    Ref<Payload> Content = Make<SilverPayload>();
    RECORD(Reward)

private:
    RewardType m_type = RewardType::Silver;
};
// Type has to stand before Content: setting it replaces the content, which would discard members
// read earlier.
DESCRIBE(Reward, ID, PROPERTY(Type), Content)

struct Everything {
    // The defaults are values that are easily spoiled: -128 and UINT64_MAX are limits of their
    // types, 2 is written as 2.0 to stay a floating-point number, and 1.50 keeps its last zero.
    bool Flag = true;
    int8_t Small = -128;
    uint64_t Large = UINT64_MAX;
    float Share = 0.1f;
    double Whole = 2;
    Decimal Price = Decimal::Parse("1.50");
    std::string Text = "a";
    Bytes Data = {1, 2, 3};
    DateTime Date = DateTime(2001, 1, 1, 0, 0, 0, DateTimeKind::Utc);
    TimeSpan Span = TimeSpan(1, 2, 3);
    Guid Id;
    Json Any = Json::Array{1, "b"};
    BXList<RewardType> Types = {RewardType::Runes};
    BXDictionary<RewardType, BXList<int32_t>> ByType = {{RewardType::Runes, {4, 5}}};
    BXDictionary<int32_t, std::optional<bool>> ById = {{-7, std::nullopt}};
    RECORD(Everything)
};
DESCRIBE(Everything, Flag, Small, Large, Share, Whole, Price, Text, Data, Date, Span, Id, Any, Types, ByType, ById)

constexpr JsonStyle OneLine{.Layout = JsonWriter::Layout::OneLine};
// Writes enums as numbers and dates as ISO text, where OneLine writes names and ticks.
constexpr JsonStyle Plain{.Layout = JsonWriter::Layout::OneLine, .HasEnumNames = false, .HasDateTicks = false};

TEST(RecordJson, WritesAndReadsValuesOfEveryType) {
    const std::string text = ToJson(Everything(), OneLine);
    EXPECT_EQ(text, R"({"Flag":true,"Small":-128,"Large":18446744073709551615,"Share":0.1,"Whole":2.0,"Price":1.50,)"
                    R"("Text":"a","Data":"AQID","Date":631139040000000000,"Span":"01:02:03",)"
                    R"("Id":"00000000-0000-0000-0000-000000000000","Any":[1,"b"],"Types":["Runes"],)"
                    R"("ByType":{"Runes":[4,5]},"ById":{"-7":null}})");
    Everything read;
    // Old content shows that reading replaces a list instead of adding to it.
    read.Types = {RewardType::Lottery, RewardType::Lottery};
    read.Small = 0;
    EXPECT_TRUE(AreEqual(Populate(read, text), Everything()));
    EXPECT_TRUE(AreEqual(FromJson<Everything>(ToJson(Everything(), Plain), Plain), Everything()));
    EXPECT_EQ(ToJson(BXList<DateTime>{DateTime(2001, 1, 1, 0, 0, 0, DateTimeKind::Utc)}, Plain),
              R"(["2001-01-01T00:00:00Z"])");
}

TEST(RecordJson, ReadsDatesInAllFormats) {
    for (const char* zone : {"EST5", "UTC0"}) { // of the device
        setenv("TZ", zone, 1);
        // Makes the C library adopt the changed variable. TZ is not restored, so later tests in
        // the same process run with UTC0.
        tzset();
        // A date without a zone must give the same UTC ticks in both device zones. With an offset,
        // 02:00 at +02:00 is midnight UTC.
        for (const char* text : {"631139040000000000", "\" 631139040000000000\"", "\"2001-01-01\"",
                                 "\"2001-01-01T00:00:00Z\"", "\"2001-01-01T02:00:00+02:00\""}) {
            const auto date = FromJson<DateTime>(text);
            EXPECT_EQ(date.Ticks(), 631139040000000000) << text << " " << zone;
            EXPECT_EQ(date.Kind(), DateTimeKind::Utc) << text;
        }
    }
    EXPECT_EQ(FromJson<BXList<DateTime>>("[1.5, true, null]"), (BXList<DateTime>{{}, {}, {}})); // not dates
    // Unreadable text is an error, while the values of a wrong kind above become default dates.
    EXPECT_THROW(FromJson<DateTime>("\"soon\""), FormatException);
}

TEST(RecordJson, SetsMembersInTheOrderOfTheDescription) {
    // Content comes first in the text, yet Type is set first and creates the RunesPayload that
    // Content then fills. The unknown field is skipped, and the text "3" is accepted as a number.
    const auto reward = FromJson<Reward>(R"({"Content": {"Kind": 1, "Extra": "3"}, "None": [], "Type": "Runes"})");
    const auto runes = As<RunesPayload>(reward.Content);
    ASSERT_TRUE(runes);
    EXPECT_EQ(runes->Kind, RewardType::Runes);
    EXPECT_EQ(runes->Extra, 3);
    EXPECT_EQ(ToJson(reward, OneLine), R"({"ID":0,"Type":"Runes","Content":{"Kind":"Runes","Extra":3}})");
}

TEST(RecordJson, ReportsASetterThatFails) {
    try {
        FromJson<Reward>(R"({"Type": "Lottery"})");
        FAIL();
    } catch (const ArgumentException& error) {
        // The exception of SetType arrives wrapped: the outer one names the property and the inner
        // one keeps the cause.
        EXPECT_EQ(error.ParamName(), "Type");
        EXPECT_THAT(error.Message(), testing::StartsWith("Failed in setting value to property Type for base.test."));
        EXPECT_TRUE(ErrorAs<NotSupportedException>(error.Inner()));
    }
}

struct Message : IRecord {
    uint32_t RequestID = 7;
    std::string Password = "sesame";
    int32_t Pool = 1;
    RECORD(Message)
};
// RequestID appears only in the JSON of records described as JSON objects. Password is written to
// JSON but left out of RecordText, and Pool is the reverse.
DESCRIBE(Message, InJsonObject(RequestID), Secret(Password), NotInJson(Pool))
struct PlainMessage : Message {
    int32_t Count = 2;
    RECORD(PlainMessage)
};
DESCRIBE(PlainMessage, Base<Message>, Named(Count, "count"))
struct ObjectMessage : Message {
    std::optional<std::string> Name;
    RECORD(ObjectMessage)
};
// A required member must have a value both when writing and when reading; missing and null are
// treated alike.
DESCRIBE(ObjectMessage, Base<Message>, JsonObject, Required(Name))

struct Account : Message {
    int32_t ID = 3;
    int32_t Level = 4;
    int32_t Valor = 5;
    RECORD(Account)
};
// Of a table row, JSON gets ID and the member marked InJson. Level and the inherited members are
// left out.
DESCRIBE(Account, Base<Message>, Table("player_data.accounts", "SelectAllByKey"), Column(ID, "a_id Integer key"), Level,
         InJson(Valor))

struct StrictMessage : Message {
    int32_t Price = 0;
    std::string Password; // hides the member of the base class
    RECORD(StrictMessage)
};
// Members needn't be marked one by one here: a text without Password is rejected.
DESCRIBE(StrictMessage, Base<Message>, JsonObjectRequired, Price, Password)

TEST(RecordJson, NamesAFileThatIsDamaged) {
    const TempFolder folder;
    ObjectMessage message;
    // Overwrites the same file each time and returns the error message, or an empty text if
    // reading succeeded.
    const auto read = [&](const char* text) -> std::string {
        WriteFile(folder / "messages.json", AsBytes(text));
        try {
            ReadJsonFile(message.AsRecord(), folder / "messages.json");
            return "";
        } catch (const FormatException& error) {
            return error.Message();
        }
    };
    // Files edited by hand may contain line comments and a trailing comma.
    EXPECT_EQ(read("// by hand\n{\"Name\": \"Ulf\",}"), "");
    // Even well-formed JSON counts as damaged if it isn't an object or lacks the required Name.
    for (const char* damaged : {"", "{", "{}", "null", "[]", "{\"Name\": null}"})
        EXPECT_THAT(read(damaged), testing::HasSubstr("messages.json' is damaged. ")) << damaged;
    EXPECT_THROW(ReadJsonFile(message.AsRecord(), folder / "none.json"), FileNotFoundException);
}

struct Household {
    Account Owner;
    std::unique_ptr<Account> Guest = std::make_unique<Account>();
    RECORD(Household)
};
DESCRIBE(Household, Owner, Guest)

TEST(RecordJson, ReadsTheFilesOfAFolderAsOne) {
    const TempFolder folder;
    WriteFile(folder / "valor.json", AsBytes(R"({"Owner": {"Valor": 7}})"));
    WriteFile(folder / "guest.json", AsBytes(R"({"Guest": {"ID": 8}, "Owner": {"ID": 9}})"));
    Household household;
    // Both files contribute to Owner, so reading the second must keep what the first has set, in
    // whichever order they are read.
    ReadJsonFile(household.AsRecord(), folder.Path);
    EXPECT_EQ(household.Owner.Valor, 7);
    EXPECT_EQ(household.Owner.ID, 9);
    EXPECT_EQ(household.Guest->ID, 8);
    // A member that two files set is an error, even though both give the same value, 8.
    WriteFile(folder / "again.json", AsBytes(R"({"Guest": {"ID": 8}})"));
    EXPECT_THROW(ReadJsonFile(household.AsRecord(), folder.Path), FormatException);
}

/// An Account is a row of a database table; see its description.
TEST(RecordJson, ResetsNestedRowsBeforeReadingThem) {
    Household household;
    household.Owner.Valor = household.Guest->Valor = household.Owner.Level = 90;
    // Neither Valor nor Level is in the text, so both return from 90 to their defaults, 5 and 4,
    // for the nested object and the one behind a pointer.
    Populate(household, R"({"Owner": {"ID": 8}, "Guest": {"ID": 9}})");
    EXPECT_EQ(household.Owner.ID, 8);
    EXPECT_EQ(household.Owner.Valor, 5);
    EXPECT_EQ(household.Owner.Level, 4);
    EXPECT_EQ(household.Guest->Valor, 5);
}

TEST(RecordJson, AcceptsOtherSpellingsIfTheRightOneIsMissing) {
    // If both spellings occur, the exact "count" wins regardless of its position.
    for (const char* text :
         {R"({"Count": 7})", R"({"COUNT": 7})", R"({"Count": 1, "count": 7})", R"({"count": 7, "Count": 1})"})
        EXPECT_EQ(FromJson<PlainMessage>(text).Count, 7) << text;
}

TEST(RecordJson, TheKindOfRecordDecidesWhichMembersAreWritten) {
    EXPECT_EQ(ToJson(PlainMessage(), OneLine), R"({"count":2,"Password":"sesame"})");
    EXPECT_EQ(ToJson(Account(), OneLine), R"({"ID":3,"Valor":5})");
    ObjectMessage message;
    EXPECT_THROW(ToJson(message), JsonException);
    message.Name = "Ulf";
    // Writing through the base class still gives all members of the actual object, its own before
    // the inherited ones.
    const Message& base = message;
    EXPECT_EQ(ToJson(base, OneLine), R"({"Name":"Ulf","RequestID":7,"Password":"sesame"})");
    EXPECT_THROW(FromJson<ObjectMessage>("{}"), JsonException);
    EXPECT_THROW(FromJson<ObjectMessage>(R"({"Name": null})"), JsonException);
    // The Password of the derived class takes the place of the inherited one, so it is written
    // once, and empty.
    EXPECT_EQ(ToJson(StrictMessage(), OneLine), R"({"Price":0,"Password":"","RequestID":7})");
    EXPECT_THROW(FromJson<StrictMessage>(R"({"Price": 1, "RequestID": 2})"), JsonException);
    EXPECT_EQ(FromJson<StrictMessage>(R"({"Price": 1, "RequestID": 2, "Password": "x"})").Password, "x");
    EXPECT_EQ(RecordText(message), R"({"Name":"Ulf","RequestID":7,"Pool":1})");
}

TEST(RecordJson, ReportsWhichValueIsInvalid) {
    // Covers values out of range, such as 128 for an int8_t, as well as unknown names, wrong
    // kinds, bad keys and incomplete text.
    for (const char* text :
         {R"({"Small": 128})", R"({"Types": ["Gold"]})", R"({"Types": {}})", R"({"ById": {"x": true}})",
          R"({"Id": "7"})", R"({"Flag": null})", R"({"ByType": {"Runes": [1, "b"]}})", "[]", "1", "{"})
        EXPECT_THROW(FromJson<Everything>(text), FormatException) << text;
    try {
        FromJson<Everything>(R"({"ByType": {"Runes": [1, "b"]}})");
    } catch (const JsonException& error) {
        // The path leads through the member and the key to the index: item 1 is the "b" after the
        // 1.
        EXPECT_EQ(error.Message(), "ByType.Runes[1]: The value doesn't fit its type.");
    }
}

TEST(RecordJson, NullAndEmptyTextAreNotValues) {
    // Null and blank text give no list, whereas "[]" gives a list that is present but empty.
    EXPECT_FALSE(FromJson<std::optional<BXList<int32_t>>>("null"));
    EXPECT_FALSE(FromJson<std::optional<BXList<int32_t>>>(" "));
    EXPECT_TRUE(FromJson<std::optional<BXList<int32_t>>>("[]"));
    Everything kept;
    // An existing record can't become null, so this throws and leaves its members unchanged.
    EXPECT_THROW(Populate(kept, "null"), JsonException);
    EXPECT_TRUE(AreEqual(kept, Everything()));
    Populate(*Make<Payload>(), R"({"Id": 1})"); // a record without members ignores all fields
}

}
}
