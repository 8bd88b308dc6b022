#include "engine/device/Device.h"
#include "engine/ui/OnCanvas.h"
#include "ui/panels/Panel.h"

namespace {

struct PlacesTest : engine::OnCanvas {
    /// A screen with what the design describes below it.
    Panel& Open(const std::string& design) {
        auto& panel = Show(R"({ "components": [ { "type": "Panel" } ], "children": [ )" + design + " ] }");
        Panel& screen = *panel.Get<Panel>();
        screen.Init(Top.Get<engine::Canvas>()->Camera);
        screen.Show();
        return screen;
    }
};

TEST_F(PlacesTest, AnAnchorFollowsTheScreensSide) {
    Panel& screen = Open(R"({ "name": "map", "components": [
        { "type": "UIAnchorBehaviour", "m_anchor": "Right", "m_offset": -1 } ] })");
    auto& map = *screen.GetObject().Find("map");
    EXPECT_NEAR(map.Position().X, 5.4f, 0.001f);
    map.SetPosition({});
    screen.Tick();
    EXPECT_EQ(map.Position(), Vector3f());
    engine::Screen::Current().SetSize({720, 720}, false);
    screen.Tick();
    EXPECT_NEAR(map.Position().X, 2.6f, 0.001f);
    screen.DeInit();
}

TEST_F(PlacesTest, WhatAPlatformLacksLeavesThePanel) {
    const std::string design = R"({ "name": "share", "components": [
        { "type": "UIPlatformDisablerBehaviour", "m_platforms": [ "PLATFORM" ] } ],
        "children": [ { "name": "icon", "components": [ { "type": "UIBehaviourBase" } ] } ] })";
    for (const auto& [platform, count] : {std::pair(engine::Device::Current().Facts.Platform, 0), {"Other", 2}}) {
        Panel& screen = Open(std::string(design).replace(design.find("PLATFORM"), 8, platform));
        screen.Tick();
        EXPECT_EQ(screen.Components().Count(), count);
        EXPECT_EQ(screen.GetObject().Find("share")->IsActive(), count > 0);
        screen.DeInit();
    }
}

}
