/*
 * Checks the text that LogValue gives for values of many types, including null, described structs
 * and exceptions.
 */
#include "logging/LogValue.h"

#include "base/Describe.h"
#include "base/Errors.h"
#include "base/Guid.h"

#include <gtest/gtest.h>

namespace Aldermoor::Logging {
namespace {

ENUM(Side, int32_t, Left, Right)

struct LoginDesc {
    std::string Name = "Olaf \"O\"";
    std::string Token = "hidden";
    RECORD(LoginDesc)
};
// Marks Token as secret, which keeps both its name and its value out of the text.
DESCRIBE(LoginDesc, Name, Secret(Token))

struct Broken {
    // Logging must not fail because of a value, so the exception's message takes the place of the
    // text.
    std::string ToString() const { throw base::TimeoutException("No text."); }
};

TEST(LogValue, HasATextForEveryValue) {
    EXPECT_EQ(LogValue("a \"b\"").ToString(), "a \"b\"");
    // Widening the float to double first would give extra digits, such as 0.10000000149.
    EXPECT_EQ(LogValue(0.1f).ToString(), "0.1");
    // A byte is shown as a number and not as a character.
    EXPECT_EQ(LogValue(uint8_t(200)).ToString(), "200");
    EXPECT_EQ(LogValue(false).ToString(), "False");
    EXPECT_EQ(LogValue(Side::Right).ToString(), "Right");
    EXPECT_EQ(LogValue(base::Guid()).ToString(), "00000000-0000-0000-0000-000000000000");
    EXPECT_EQ(LogValue(static_cast<const char*>(nullptr)).ToString(), "null");
    EXPECT_EQ(LogValue(LoginDesc()).ToString(), R"({"Name":"Olaf \"O\""})");
    EXPECT_EQ(LogValue(Broken()).ToString(), "No text.");
    const LogValue error = std::make_exception_ptr(base::TimeoutException("Late."));
    EXPECT_TRUE(error.ToString().starts_with("base.TimeoutException: Late."));
}

}
}
