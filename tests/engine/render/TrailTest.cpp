/*
 * Moves an object with a trail in fixed steps of 0.02 seconds. The first test judges the trail by
 * its bounding box, the second by the number of indices that it draws.
 */
#include "engine/render/Trail.h"

#include "engine/Headless.h"
#include "engine/render/DrawList.h"
#include "engine/render/GlyphAtlas.h"
#include "engine/routine/Time.h"
#include "engine/scene/Scene.h"

#include <gtest/gtest.h>

namespace engine {

TEST_F(Headless, AnEdgeLeavesATrailForAWhile) {
    SceneObject& blade = Scene::Create("blade");
    auto& trail = blade.Add<Trail>();
    trail.Time = 0.1f;
    for (const float x : {0.0f, 1.0f, 2.0f, 3.0f}) {
        blade.SetPosition({x, 0, 0});
        App->Step(0.02);
    }
    EXPECT_TRUE(trail.Box().Contains({0, 0.5f, 0}));
    EXPECT_TRUE(trail.Box().Contains({3, 1, 0}));
    // Takes 0.14 seconds, longer than the 0.1 that the trail lasts, so the stretch behind the
    // blade has expired.
    for (int i = 0; i < 7; i++) App->Step(0.02);
    EXPECT_FALSE(trail.Box().Contains({2, 0.5f, 0}));

    blade.SetActive(false);
    // The box would contain x = 5 if the trail joined the old position 3 to 9.
    blade.SetPosition({9, 0, 0});
    blade.SetActive(true);
    App->Step(0.02);
    EXPECT_FALSE(trail.Box().Contains({5, 0.5f, 0})) << "the trail restarts";
}

TEST_F(Headless, ATrailDoesNotGrowWhileTheGameIsPaused) {
    auto& trail = Scene::Create("blade").Add<Trail>();
    trail.Sprite = base::Make<Sprite>(base::Make<Texture>(Vector2i(4, 4)));
    const auto countCorners = [&] {
        // Everything is new for each count, so earlier draws don't add to it.
        SpriteAtlas sprites;
        GlyphAtlas glyphs;
        DrawList list(sprites, glyphs);
        trail.Draw(list);
        return list.Indices().size();
    };
    for (int i = 0; i < 5; i++) App->Step(0.02);
    const size_t cornerCount = countCorners();
    EXPECT_GT(cornerCount, 0u);
    Time::SetScale(0);
    for (int i = 0; i < 5; i++) App->Step(0.02);
    EXPECT_EQ(countCorners(), cornerCount);
}

}
