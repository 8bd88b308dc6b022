/*
 * Checks that a Guid's bytes and its text convert both ways, and that new ones are random.
 */
#include "base/Guid.h"

#include "base/Errors.h"

#include <gtest/gtest.h>

namespace base {
namespace {

TEST(Guid, TheTextReversesTheBytesWithinTheFirstThreeGroups) {
    // The bytes 3, 0, 1, 0 are written last to first as 00010003, and 2, 0 as 0002. From 0xAB on,
    // the order stays.
    const Guid guid{{3, 0, 1, 0, 2, 0, 0, 0, 0xAB}};
    EXPECT_EQ(guid.ToString(), "00010003-0002-0000-ab00-000000000000");
    for (const char* text : {"00010003-0002-0000-ab00-000000000000", "{00010003-0002-0000-AB00-000000000000}",
                             "0001000300020000ab00000000000000"})
        EXPECT_EQ(Guid::Parse(text), guid);
    // A digit too few, a misplaced dash and a letter beyond f.
    for (const char* text : {"", "00010003-0002-0000-ab00-00000000000", "00010003000-2-0000-ab00-000000000000",
                             "00010003-0002-0000-ab00-00000000000g"})
        EXPECT_THROW(Guid::Parse(text), FormatException) << text;
}

TEST(Guid, NewGuidsDiffer) {
    EXPECT_NE(Guid::NewGuid(), Guid::NewGuid());
    EXPECT_EQ(Guid::NewGuid().ToString()[14], '4'); // the version: random
}

}
}
