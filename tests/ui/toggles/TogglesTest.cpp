#include "engine/ui/OnCanvas.h"
#include "ui/panels/Panel.h"
#include "ui/toggles/TabBehaviour.h"
#include "ui/toggles/UITabBehaviour.h"
#include "ui/touch/Control.h"

namespace {

using engine::Diary;
using testing::ElementsAre;

struct TogglesTest : engine::OnCanvas {
    TogglesTest() {
        Screen.Init(nullptr);
        Screen.Show();
    }
    ~TogglesTest() override { Screen.DeInit(); }
    static std::string Tab(const std::string& name) {
        return R"({ "name": ")" + name + R"(", "components": [ { "type": "Control" }, { "type": "UITabBehaviour",
            "m_content": "@tabs/)" +
               name + R"(/content", "m_lockedContent": "@tabs/)" + name + R"(/lock" } ],
            "children": [ { "name": "content" }, { "name": "lock", "active": false } ] },)";
    }
    engine::SceneObject& Root = Show(R"({ "name": "screen", "components": [ { "type": "Panel" } ], "children": [
        { "name": "tabs", "components": [ { "type": "UITabGroupBehaviour", "m_selectedIndex": 1 } ],
          "children": [ )" + Tab("a") +
                                     Tab("b") + Tab("c") + R"( ] },
        { "name": "sound", "components": [ { "type": "Control" },
            { "type": "UIToggleBehaviour", "m_onState": "@sound/on", "m_offState": "@sound/off" } ],
          "children": [ { "name": "on" }, { "name": "off" } ] } ] })");
    Panel& Screen = *Root.Get<Panel>();
    UITabGroupBehaviour& Tabs = *On<UITabGroupBehaviour>(Root, "tabs");

    std::string Shown() const {
        std::string shown;
        for (const auto& tab : Tabs.Toggles())
            if (tab->GetObject().Find("content")->IsActive()) shown += tab->Name();
        return shown;
    }
};

TEST_F(TogglesTest, AToggleFlipsWithEachPress) {
    const auto toggle = On<UIToggleBehaviour>(Root, "sound");
    toggle->EventToggle += [this](UIToggleBehaviour& each) {
        Diary::Add(std::string(each.Toggled() ? "on" : "off") + (Root.Find("sound/on")->IsActive() ? " shown" : ""));
    };
    EXPECT_FALSE(Root.Find("sound/off")->IsActive());
    toggle->SetToggled(true);
    for (int i = 0; i < 2; ++i) {
        toggle->Control()->Down();
        toggle->Control()->Release();
    }
    EXPECT_THAT(Diary::Take(), ElementsAre("off shown", "on shown")) << "its look changes last, and first";
}

TEST_F(TogglesTest, OneTabOfAGroupIsOn) {
    Tabs.EventSelectedItemChange += [](int32_t index) { Diary::Add(std::to_string(index)); };
    EXPECT_EQ(Shown(), "b");
    const auto press = [this](const char* name) { On<UITabBehaviour>(Root, name)->Control()->Down(); };
    press("tabs/b");
    EXPECT_EQ(Shown(), "b");
    press("tabs/c");
    EXPECT_EQ(Shown(), "c");
    EXPECT_EQ(Tabs.SelectedToggle().Name(), "c");
    Tabs.SetSelectedIndex(2);
    Tabs.SetSelectedIndex(0);
    EXPECT_EQ(Shown(), "a");
    EXPECT_THAT(Diary::Take(), ElementsAre("2", "2", "0"));

    Tabs.Toggles()[1]->Lock(true);
    EXPECT_TRUE(Root.Find("tabs/b/lock")->IsActive());
    press("tabs/b");
    EXPECT_EQ(Shown(), "a") << "it is still there, and can't be pressed";
}

TEST_F(TogglesTest, TabsOnACanvasFollowTheirToggle) {
    const auto& object =
        Show(R"({ "name": "tab", "components": [ { "type": "Rectangle" }, { "type": "Image" }, { "type": "Toggle" },
        { "type": "ToggleHelper", "_toggleOffView": "@off" },
        { "type": "TabBehaviour", "_toggle": "@", "_tabView": "@view" } ],
        "children": [ { "name": "view" }, { "name": "off" } ] })");
    const auto tab = object.Get<BX::Core::Engine::UI::TabBehaviour>();
    tab->EventToggledOn += [](auto&) { Diary::Add("on"); };
    tab->Init();
    EXPECT_FALSE(object.Find("view")->IsActive());
    Tap({0, 0});
    EXPECT_TRUE(object.Find("view")->IsActive());
    EXPECT_FALSE(object.Find("off")->IsActive());
    tab->Toggle(true);
    EXPECT_THAT(Diary::Take(), ElementsAre("on", "on"));
    tab->Lock(true);
    Tap({0, 0});
    EXPECT_TRUE(object.Find("view")->IsActive());
    tab->DeInit();
}

}
