/*
 * Checks that JSON is read leniently by type but strictly by syntax, and that written text is
 * valid and can be read back. Comments, a byte order mark and trailing commas are accepted only
 * from sources marked as HandWritten, whose errors also tell the line.
 */
#include "base/Json.h"

#include <gtest/gtest.h>

namespace base {
namespace {

TEST(Json, ReadsValuesLeniently) {
    const Json json = Json::Parse(R"({"id": 9223372036854775807, "big": 18446744073709551615, "name": "Ulf \u00e9",
                                      "price": "2.5", "tags": ["a", null, 3], "ok": true, "id": 1})");
    // Also shows that integers keep 64 bits: a double would round this one up to 2^63.
    EXPECT_EQ(json["id"].Get<int64_t>(), INT64_MAX); // the first "id" counts
    // A number too large for the type gives no value instead of a truncated one.
    EXPECT_EQ(json["id"].TryGet<int32_t>(), std::nullopt);
    EXPECT_EQ(json["big"].Get<uint64_t>(), UINT64_MAX);
    EXPECT_EQ(json["name"].Get<std::string>(), "Ulf \xC3\xA9");
    EXPECT_EQ(json["price"].Get<double>(), 2.5);
    // The string "2.5" converts to a double but not to an integer, so the fallback is returned.
    EXPECT_EQ(json["price"].Get<int32_t>(-1), -1);
    EXPECT_EQ(json["tags"][2].Get<std::string>(), "3");
    // An index past the end and a missing name both give null, so lookups can be chained without
    // checks in between.
    EXPECT_TRUE(json["tags"][7]["none"].IsNull());
    EXPECT_EQ(json["none"].Get<std::string>("nobody"), "nobody");
    EXPECT_EQ(Json::Parse(json.ToString(JsonWriter::Layout::Indented)), json);
}

TEST(Json, WritesTextThatEveryParserAccepts) {
    Json json;
    // 0xFF never occurs in UTF-8 and is written as the replacement character, the bytes EF BF BD.
    json.Set("text", "a\"\\\n\x01\xFF");
    // 2.0 keeps its fraction in the text, which tells it apart from the integer 1.
    json.Set("list", Json::Array{1, 0.1, 2.0, 1e300, Json::Object(), Json::Array()});
    json.Set("text", json["text"]); // a replaced member keeps its place
    EXPECT_EQ(json.ToString(), R"({"text":"a\"\\\n\u0001)"
                               "\xEF\xBF\xBD"
                               R"(","list":[1,0.1,2.0,1e+300,{},[]]})");
    EXPECT_EQ(Json(Json::Array{1, Json::Array{2}}).ToString(JsonWriter::Layout::Indented),
              "[\n  1,\n  [\n    2\n  ]\n]");
}

TEST(Json, ReadsHandWrittenFiles) {
    // Comment marks inside strings are content, even after an escaped quote, and the last comment
    // ends with the text instead of a line break.
    const char* text =
        "\xEF\xBB\xBF/* a, ] \n */ { \"a//b\": [1, 2, /* no more */ ], // \"c\": 1,\n \"d\\\"/*\": {}, }//";
    EXPECT_EQ(Json::Parse(text, JsonSource::HandWritten).ToString(), R"({"a//b":[1,2],"d\"/*":{}})");
    EXPECT_THROW(Json::Parse(text), JsonException);
    // One trailing comma is accepted, but two are not.
    for (const char* broken : {"", "[1,,]", "/*", "\"", "\"\\", "{\"a\":1,}}", "/"})
        EXPECT_THROW(Json::Parse(broken, JsonSource::HandWritten), JsonException) << broken;
    for (const auto& [broken, line] : {std::pair("{ /* a\n */ \"a\": {},\n \"b\": [1, 2] \"c\": 3 }", "Line 3."),
                                       {"[\n[], 02,\n3]", "Line 2."},
                                       {"{\n\"a\": [1, 2 }\n}", "Line 2."},
                                       {"[1\n]\n]", "Line 3."}}) {
        try {
            Json::Parse(broken, JsonSource::HandWritten);
            ADD_FAILURE() << broken;
        } catch (const JsonException& error) {
            EXPECT_TRUE(error.Message().ends_with(line)) << error.Message();
        }
    }
}

TEST(Json, RejectsInvalidAndDeeplyNestedText) {
    // The 100,000 brackets would exhaust the stack of a recursive parser that had no depth limit.
    // 1e999 is beyond the range of a double.
    for (const std::string& broken : {std::string(100'000, '['), std::string("[1e999]"), std::string("{\"a\" 1}"),
                                      std::string("[01]"), std::string("nul"), std::string("[1] 2")})
        EXPECT_THROW(Json::Parse(broken), JsonException) << broken.substr(0, 20);
    // Unlike "", this view has a null data pointer.
    EXPECT_THROW(Json::Parse(std::string_view()), JsonException);
}

}
}
