/*
 * Covers small helpers that share no state: texts, hashes, dates, binary periods, the dispose
 * guard and the parser of localisation files. Each test calls its helper directly and compares the
 * result with values worked out by hand. Edge cases include letters of several bytes, dates before
 * 1970, second calls and malformed input.
 */
#include "base/BinaryReader.h"
#include "base/Text.h"
#include "core/diagnostics/Assert.h"
#include "core/utils/DateTimePeriod.h"
#include "core/utils/DisposeHelper.h"
#include "core/utils/HashUtils.h"
#include "core/utils/StringUtils.h"
#include "core/utils/TextManagerUtils.h"
#include "core/utils/TimeUtils.h"

#include <gmock/gmock.h>

namespace BX::Core {
namespace {

using base::DateTime;
using base::DayOfWeek;

TEST(StringUtils, MakesRandomTextsOfAllCharacters) {
    // The letter я takes two bytes in UTF-8, so the length in bytes would not be 200. The sum
    // below counts characters: 200 separators plus one extra part for each Split.
    const std::string text = StringUtils::RandomString(200, "aя");
    // Each Split returns one more part than the text has separators.
    EXPECT_EQ(base::Split(text, "я").size() + base::Split(text, "a").size(), 202u);
    EXPECT_THAT(text, testing::AllOf(testing::HasSubstr("a"), testing::HasSubstr("я")));
    EXPECT_EQ(StringUtils::RandomString(3, "x"), "xxx");
    EXPECT_THROW(StringUtils::RandomString(1, ""), base::ArgumentException);
}

TEST(StringUtils, ChecksWhichCharactersAndOuterSpacesAreAllowed) {
    const auto isAllowed = [](const char* text, bool allowSpaceLeft, bool allowSpaceRight) {
        return StringUtils::IsAllowedAllSymbols(text, "_ ", "abя", allowSpaceLeft, allowSpaceRight);
    };
    // The space inside the text is allowed by the second argument. The two flags matter only for
    // spaces at the ends.
    EXPECT_TRUE(isAllowed("a b_я", false, false));
    EXPECT_FALSE(isAllowed(" ab", false, true));
    EXPECT_TRUE(isAllowed(" ab", true, false));
    EXPECT_FALSE(isAllowed("ab ", true, false));
    EXPECT_FALSE(isAllowed("abр", true, true)); // a Cyrillic letter whose first byte is the same as that of я
    EXPECT_THROW(isAllowed("", true, true), base::ArgumentException);
}

TEST(StringUtils, NamesObjectsInReports) {
    const int32_t number = 5;
    EXPECT_THAT(StringUtils::ObjectToString(number), testing::MatchesRegex("5 \\([0-9A-F]+\\)"));
    EXPECT_THAT(StringUtils::ObjectToString(DisposeHelper()), testing::StartsWith("BX.Core.DisposeHelper ("));
}

TEST(HashUtils, CombinesInOrder) {
    EXPECT_EQ(HashUtils::CombineImpl(0, 5), 5);
    // The expected values fit a rotation of the first number by five bits to the left, to which
    // the number itself is added: 1 becomes 32 + 1 = 33.
    EXPECT_EQ(HashUtils::CombineImpl(1, 0), 33);
    EXPECT_EQ(HashUtils::CombineImpl(INT32_MIN, 0), INT32_MIN + 16); // the top bit is rotated to 16
    EXPECT_EQ(HashUtils::Combine(1, 2), HashUtils::Combine(1, 2));
    EXPECT_NE(HashUtils::Combine(1, 2), HashUtils::Combine(2, 1));
}

TEST(TimeUtils, CountsSecondsAndFindsDays) {
    // The 900 milliseconds are cut off, not rounded up: one day is 86400 seconds.
    EXPECT_EQ(TimeUtils::ToUNIXFormat(DateTime(1970, 1, 2).AddMilliseconds(900)), 86400u);
    // The result is unsigned, so a time before 1970 wraps around: -2 becomes 2^64 - 2.
    EXPECT_EQ(TimeUtils::ToUNIXFormat(DateTime(1969, 12, 31, 23, 59, 58)), UINT64_MAX - 1); // -2 seconds
    const DateTime wednesday(2026, 12, 23, 7, 0);
    // A date that already falls on the wanted day is returned unchanged, not moved by a week.
    EXPECT_EQ(DateTimeExtentions::NextDayOfWeek(wednesday, DayOfWeek::Wednesday), wednesday);
    // Tuesday has just passed, so the next one is six days ahead, at the same time of day.
    EXPECT_EQ(DateTimeExtentions::NextDayOfWeek(wednesday, DayOfWeek::Tuesday), wednesday.AddDays(6));
    EXPECT_EQ(DateTimeExtentions::AddWeeks(wednesday, -1), DateTime(2026, 12, 16, 7, 0));
}

TEST(DateTimePeriod, HasBothDatesInBinaryForm) {
    base::BinaryWriter writer;
    writer.Write(DateTimePeriod{DateTime(1), DateTime(2, base::DateTimeKind::Utc)});
    // Two dates of 8 bytes each. The kind of a date must fit into these bytes too, as the check of
    // Finish shows.
    ASSERT_EQ(writer.Size(), 16u);
    const auto period = base::BinaryReader(writer.Written()).Read<DateTimePeriod>();
    EXPECT_EQ(period.Start.Ticks(), 1);
    EXPECT_EQ(period.Finish.Kind(), base::DateTimeKind::Utc);
}

TEST(DisposeHelper, LetsOneCallThrough) {
    DisposeHelper disposed;
    disposed.Set("Dispose");
    EXPECT_FALSE(disposed.TrySet());
    // The statement looks at the message and throws the error again, so that EXPECT_THROW can
    // still check its type.
    EXPECT_THROW(
        try { disposed.Set("Dispose"); } catch (const AssertionException& error) {
            EXPECT_THAT(error.Message(), testing::StartsWith("The member \"Dispose\""));
            throw;
        },
        AssertionException);
}

TEST(TextManagerUtils, ReadsLocalisationFiles) {
    // The old entry must be gone afterwards, since parsing replaces the content of the table. The
    // input also covers a byte order mark, a nested word, escaped characters, and a repeated ID,
    // of which the last text wins. Words with an empty or absent text and elements of other names
    // add nothing.
    BXDictionary<std::string, std::string> table{{"old", "gone"}};
    TextManagerUtils::ParseXML("\xEF\xBB\xBF<?xml version='1.0'?><root><word id='a' text='1'/><menu><word id='b' "
                               "text='&lt;Ярл&gt;&#10;2'/></menu><word id='c' text=''/><word id='a' text='3'/>"
                               "<word id='d'/><other id='e' text='5'/></root>",
                               table);
    EXPECT_EQ(table, (BXDictionary<std::string, std::string>{{"a", "3"}, {"b", "<Ярл>\n2"}}));

    EXPECT_THROW(TextManagerUtils::ParseXML("<root><word id='a' text='1'/><word", table), base::FormatException);
    EXPECT_THROW(TextManagerUtils::ParseXML("", table), base::FormatException);
    EXPECT_THROW(TextManagerUtils::ParseXML("<word text='1'/>", table), base::ArgumentNullException);
}

}
}
