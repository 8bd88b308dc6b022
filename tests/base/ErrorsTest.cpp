/*
 * Throws a base and a derived exception from a known function and checks that the first stack line
 * names that function, not the exception's constructors.
 */
#include "base/Errors.h"

#include <gmock/gmock.h>

namespace base {
namespace {

// Inlining could remove the frame that the test looks for.
[[gnu::noinline]] static void Fail(bool isPlain) {
    if (isPlain) throw Exception("plain");
    throw FormatException("special");
}

TEST(Exception, KnowsWhereItWasThrown) {
    for (const bool isPlain : {true, false}) try {
            Fail(isPlain);
        } catch (const Exception& error) {
            const std::string stack = error.StackText();
            EXPECT_THAT(
                stack.substr(0, stack.find('\n')),
                testing::MatchesRegex("   at base\\..*\\.Fail\\(bool\\) \\(at tests/base/ErrorsTest.cpp:[0-9]+\\)"));
        }
}

}
}
