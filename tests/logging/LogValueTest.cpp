#include "logging/LogValue.h"

#include "base/Errors.h"

#include <gtest/gtest.h>

namespace Aldermoor::Logging {
namespace {

TEST(LogValue, HasATextForPeopleAndOneForPrograms) {
    const LogValue stats = LogValue::Structure{
        {"Name", "a \"b\"\n"}, {"Size", uint16_t(3)}, {"Full", false}, {"Ids", LogValue::Sequence{1, -2, nullptr}}};
    EXPECT_EQ(stats.ToString(), R"({ Name: "a \"b\"\n", Size: 3, Full: False, Ids: [1, -2, null] })");
    EXPECT_EQ(stats.ToString(TextStyle::Json), R"({"Name":"a \"b\"\n","Size":3,"Full":false,"Ids":[1,-2,null]})");
    EXPECT_EQ(LogValue("a \"b\"").ToString(), "a \"b\"");
    EXPECT_EQ(LogValue(0.1f).ToString(), "0.1");
    EXPECT_EQ(LogValue(static_cast<const char*>(nullptr)).ToString(), "null");
    const LogValue error = std::make_exception_ptr(base::TimeoutException("Late."));
    EXPECT_TRUE(error.ToString().starts_with("base.TimeoutException: Late."));
}

}
}
