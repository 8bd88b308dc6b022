#include "client/hud/nameplates/PlateSpacing.h"

#include <gtest/gtest.h>

namespace {

/// Each area has the size of a bar with a name.
std::vector<engine::Rect> MakePlateAreas(std::vector<Vector2f> corners) {
    std::vector<engine::Rect> areas;
    for (const Vector2f corner : corners) areas.push_back({corner, {corner.X + 80, corner.Y + 20}});
    return areas;
}

TEST(PlateSpacing, PlatesThatWouldCoverOthersMoveUp) {
    const struct {
        const char* Case;
        std::vector<Vector2f> Before, After;
    } cases[] = {
        {"free", {{0, 0}, {80, 0}, {0, 20}}, {{0, 0}, {80, 0}, {0, 20}}},
        {"two that overlap", {{0, 0}, {10, 5}}, {{0, 0}, {10, 20}}},
        {"one that overlaps two others", {{0, 0}, {90, 10}, {50, 5}}, {{0, 0}, {90, 10}, {50, 30}}},
        {"one that moves up into another", {{0, 0}, {0, 21}, {0, 15}}, {{0, 0}, {0, 21}, {0, 41}}},
    };
    for (const auto& [name, before, after] : cases) {
        auto areas = MakePlateAreas(before);
        KeepApart(areas);
        EXPECT_EQ(areas, MakePlateAreas(after)) << name;
    }
}

TEST(PlateSpacing, PlatesThatWouldMoveTooFarAreHidden) {
    auto areas = MakePlateAreas({{0, 0}, {10, 5}, {0, 0}, {0, 0}, {0, 0}, {-10, -5}, {0, 101}});
    KeepApart(areas);
    EXPECT_EQ(areas[4], MakePlateAreas({{0, 80}})[0]);
    EXPECT_EQ(areas[5].Size().Y, 0);
    EXPECT_EQ(areas[6], MakePlateAreas({{0, 101}})[0]) << "hidden plates don't push others away";
}

}
