/*
 * Looks up table rows by the value of a member and checks that a missing key throws an error that
 * names the row type and the key.
 */
#include "base/FindRow.h"

#include <gmock/gmock.h>

namespace base {
namespace {

ENUM(Weapon, int32_t, Axe, Spear, Sling)
struct Reach {
    Weapon Type;
    float Metres;
};
constexpr Reach Reaches[] = {{Weapon::Axe, 1}, {Weapon::Spear, 2.5f}};

TEST(FindRow, ReportsTheMissingRow) {
    EXPECT_EQ(FindRow(Reaches, &Reach::Type, Weapon::Spear).Metres, 2.5f);
    try {
        FindRow(Reaches, &Reach::Type, Weapon::Sling);
        // Reached only if nothing was thrown.
        FAIL();
    } catch (const KeyNotFoundException& error) {
        EXPECT_THAT(error.Message(), testing::HasSubstr("Reach has no row for Sling."));
    }
}

}
}
