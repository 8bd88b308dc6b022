/*
 * Loads a scene template with a TestTimeScaler component and clicks its on-screen button, to show
 * that game time stands still until the listed object is activated and then runs at the configured
 * scale.
 */
#include "engine/Headless.h"
#include "engine/input/Input.h"
#include "engine/routine/Time.h"
#include "engine/template/DesignFile.h"

#include <gmock/gmock.h>

namespace {

struct TestTimeScalerTest : engine::Headless {
    void Click(float x, float y) {
        // Flips the y axis for a picture 720 high: a `y` of 10 is reported as 710, so callers
        // count from the opposite edge.
        engine::Input::Current().Report(engine::MouseMove{{x, 720 - y}, {}});
        // Press and release get a frame each, so that neither hides the other.
        for (const bool isDown : {true, false}) {
            engine::Input::Current().Report(engine::MouseClick{engine::MouseButton::Left, isDown});
            App->Step(0.02);
        }
    }
};

TEST_F(TestTimeScalerTest, TheGameIsPausedUntilAnObjectIsActivated) {
    engine::DesignFile file;
    const auto scene = engine::ReadTemplate(
        R"({ "name": "Test", "components": [ { "type": "TestTimeScaler", "m_timeScale": 3, "m_usePause": true,
                                              "m_objects": ["@Fight"] } ],
             "children": [ { "name": "Fight", "active": false } ] })",
        file);
    EXPECT_THAT(file.Errors, testing::IsEmpty());
    const engine::SceneObject& test = engine::Instantiate(*scene);
    for (int i = 0; i < 3; ++i) App->Step(0.02);
    EXPECT_EQ(engine::Time::Scale(), 0);
    Click(20, 10); // on the button for "Fight"
    App->Step(0.02);
    EXPECT_TRUE(test.Child(0).IsActive());
    EXPECT_EQ(engine::Time::Scale(), 3);
}

}
