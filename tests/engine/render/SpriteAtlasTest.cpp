/*
 * Checks that the atlas reuses the room of textures that nobody refers to any more. Both tests add
 * many textures, drop most of them, empty the list of arrivals and then add others. The page
 * numbers seen on the way show whether the old room was enough.
 */
#include "engine/render/SpriteAtlas.h"

namespace {

using namespace engine;

struct LevelTextures {
    std::vector<base::Ref<Texture>> Pictures;
    int32_t LastPage = 0;

    // Nothing else hands the texture to the atlas, so Find has to give it a place here. The
    // reference is stored first and keeps the texture alive as long as the level.
    void Add(SpriteAtlas& atlas, Vector2i size) {
        Pictures.push_back(base::Make<Texture>(Picture{size, {}, {}}));
        LastPage = std::max(LastPage, atlas.Find(*Pictures.back())->Page);
    }
};

bool DoOverlap(SpriteAtlas& atlas, const Texture& one, const Texture& other) {
    const SpriteAtlas::Place a = *atlas.Find(one), b = *atlas.Find(other);
    // Both sprites need their own border, hence twice the border between them. A gap of exactly
    // MinGap doesn't count as meeting.
    const auto meet = [](int32_t from, int32_t length, int32_t otherFrom, int32_t otherLength) {
        constexpr int32_t MinGap = 2 * SpriteAtlas::Border;
        return from < otherFrom + otherLength + MinGap && otherFrom < from + length + MinGap;
    };
    return a.Page == b.Page && meet(a.Corner.X, one.Size().X, b.Corner.X, other.Size().X) &&
           meet(a.Corner.Y, one.Size().Y, b.Corner.Y, other.Size().Y);
}

TEST(SpriteAtlasTest, SimilarSpritesOfLaterBattlesReuseThePages) {
    SpriteAtlas atlas;
    std::vector<base::Ref<Texture>> kept;
    int32_t lastPage = 0;
    for (int32_t battle = 0; battle < 20; battle++) {
        LevelTextures level;
        for (int32_t i = 0; i < 60; i++) {
            // Ten sides from 100 to 424, shifted by 0, 4 or 8, so three battles in a row share no
            // size.
            const int32_t side = 100 + 36 * (i % 10) + 4 * (battle % 3);
            level.Add(atlas, {side, side});
        }
        lastPage = std::max(lastPage, level.LastPage);
        if (battle < 8) kept.push_back(level.Pictures[7 * battle]); // so that no page is ever empty
        // Otherwise, the arrivals would keep all textures alive.
        atlas.PopArrivals();
    }
    EXPECT_LE(lastPage + 1, 4); // the first page and three smaller ones
}

TEST(SpriteAtlasTest, RemainingSpritesLeaveRoomForOtherSizes) {
    SpriteAtlas atlas;
    std::vector<base::Ref<Texture>> existing;
    {
        LevelTextures village;
        for (int32_t i = 0; i < 64; i++) village.Add(atlas, {240, 240}); // fills a page
        for (int32_t i = 0; i < 64; i += 8) existing.push_back(village.Pictures[i]);
        EXPECT_EQ(village.LastPage, 0);
    }
    atlas.PopArrivals();
    LevelTextures battle;
    // From 80 x 400 to 360 x 190; none has the 240 x 240 of the gaps.
    for (int32_t i = 0; i < 36; i++) battle.Add(atlas, {80 + 8 * i, 400 - 6 * i});
    EXPECT_EQ(battle.LastPage, 0);
    existing.insert(existing.end(), battle.Pictures.begin(), battle.Pictures.end());
    for (size_t i = 0; i < existing.size(); i++)
        for (size_t j = 0; j < i; j++) EXPECT_FALSE(DoOverlap(atlas, *existing[i], *existing[j])) << i << ", " << j;
}

}
