#include "engine/render/Trail.h"

#include "engine/Headless.h"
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
    for (int i = 0; i < 7; i++) App->Step(0.02);
    EXPECT_FALSE(trail.Box().Contains({2, 0.5f, 0}));

    blade.SetActive(false);
    blade.SetPosition({9, 0, 0});
    blade.SetActive(true);
    App->Step(0.02);
    EXPECT_FALSE(trail.Box().Contains({5, 0.5f, 0})) << "the trail restarts";
}

}
