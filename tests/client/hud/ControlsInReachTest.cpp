/*
 * Loads each template in four folders of UI panels and collects the controls whose layer isn't UI.
 * Nothing is asserted inside the loops, so a failing run lists every such control, as screen and
 * object name.
 */
#include "engine/Headless.h"
#include "engine/resources/Resources.h"
#include "engine/scene/Layers.h"
#include "engine/scene/SceneObject.h"
#include "ui/touch/Control.h"

#include <gmock/gmock.h>

namespace {

using BX::Core::Engine::UILegacy::Control;

using ControlsInReachTest = engine::Headless;

/// Fingers and the mouse only find colliders on the UI layer.
TEST_F(ControlsInReachTest, BattleScreensHaveTheirControlsOnTheUILayer) {
    const std::filesystem::path resources = "content/resources";
    const int32_t uiLayer = engine::Layers::Number("UI");
    std::vector<std::string> outOfReach;
    for (const char* folder : {"UIFrontend", "UIReplayFrontend", "UIBattleHeader", "UIBattleInScene"})
        for (const auto& file :
             std::filesystem::directory_iterator(resources / "templates/scripts/ui/panels" / folder)) {
            // Load takes a path relative to the resources folder and without extension, e.g.
            // templates/scripts/ui/panels/UIFrontend/X.
            const std::string path = std::filesystem::relative(file.path(), resources).replace_extension().string();
            const auto screen = engine::Resources::Load<engine::SceneObject>(path);
            // Inactive objects are included, because a control hidden in the template can be
            // activated later.
            for (const auto& control : screen->GetAllInChildren<Control>(engine::Inactive::Included))
                if (control->GetObject().Layer() != uiLayer)
                    outOfReach.push_back(file.path().stem().string() + ": " + control->GetObject().Name());
        }
    EXPECT_THAT(outOfReach, testing::IsEmpty());
}

}
