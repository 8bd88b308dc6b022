/*
 * Reads fields of one JSON object through typed getters and fixes which conversions succeed, which
 * throw and which give an empty result.
 */
#include "core/collections/IDictionaryExtensions.h"

#include <gtest/gtest.h>

namespace BX::Core {
namespace {
using Fields = IDictionaryExtensions;

TEST(IDictionaryExtensions, ConvertsValuesIfPossible) {
    const base::Json answer =
        base::Json::Parse(R"({"half": 2.5, "less": -2.9, "minus": -1.0, "one": 1, "big": 2147483648,
        "text": "abc", "number": " 12 ", "yes": "TRUE", "null": null, "list": [1, 2], "user": {"id": 5}})");
    // Fractions are cut towards zero: 2.5 gives 2, and -2.9 below gives -2, not -3.
    EXPECT_EQ(Fields::GetInt(answer, "half"), 2);
    EXPECT_EQ(Fields::GetInt(answer, "less"), -2);
    EXPECT_EQ(Fields::GetInt(answer, "number"), 12);
    // A negative number wraps around, so -1 becomes the largest 64-bit value.
    EXPECT_EQ(Fields::GetULong(answer, "minus"), UINT64_MAX);
    // One more than the largest int32_t: it fits here, but GetInt throws for it below.
    EXPECT_EQ(Fields::GetLongTry(answer, "big"), 2147483648);
    EXPECT_TRUE(Fields::GetBool(answer, "half"));
    EXPECT_TRUE(Fields::GetBool(answer, "yes"));
    EXPECT_EQ(Fields::GetString(answer, "text"), "abc");
    EXPECT_EQ(Fields::GetList(answer, "list").size(), 2u);
    EXPECT_EQ(Fields::GetInt(Fields::GetDictionary(answer, "user"), "id"), 5);

    for (const char* field : {"big", "text", "null", "missing", "list"})
        EXPECT_THROW(Fields::GetInt(answer, field), base::InvalidCastException) << field;
    // The number 1 isn't turned into text, so it counts as no string, like null and a missing
    // field.
    for (const char* field : {"one", "null", "missing"}) EXPECT_FALSE(Fields::GetStringTry(answer, field)) << field;
    EXPECT_FALSE(Fields::GetBoolTry(answer, "missing"));
    EXPECT_THROW(Fields::GetList(answer, "user"), base::InvalidCastException);
    EXPECT_THROW(Fields::GetDictionary(answer, "list"), base::InvalidCastException);
}

}
}
