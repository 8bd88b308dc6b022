/*
 * Builds a small panel with three tabs and a toggle, presses their controls directly, and checks
 * which views are visible and which events are raised. A last test does the same for a tab on a
 * canvas that reacts to real taps. Events go to the call log, while visibility is read from the
 * child objects, so the tests can also tell whether a view changes before or after its event. The
 * panel has to be initialised and shown before its widgets are used, which the fixture does for
 * each test.
 */
#include "engine/ui/CanvasTest.h"
#include "ui/panels/Panel.h"
#include "ui/toggles/TabBehaviour.h"
#include "ui/toggles/UITabBehaviour.h"
#include "ui/touch/Control.h"

namespace {

using engine::CallLog;
using testing::ElementsAre;

struct TogglesTest : engine::CanvasTest {
    TogglesTest() {
        // The members below are initialised before this body runs, in the order of their
        // declaration: `Root` builds the objects, then `Screen` and `Tabs` look them up. Changing
        // that order would search a tree that doesn't exist yet.
        Screen.Init(nullptr);
        Screen.Show();
    }
    ~TogglesTest() override { Screen.DeInit(); }
    static std::string MakeTab(const std::string& name) {
        // The references are paths from the root, so a tab only works below an object called
        // "tabs". The text ends with a comma, also for the last tab, and the reader of the design
        // has to accept that.
        return R"({ "name": ")" + name + R"(", "components": [ { "type": "Control" }, { "type": "UITabBehaviour",
            "m_content": "@tabs/)" +
               name + R"(/content", "m_lockedContent": "@tabs/)" + name + R"(/lock" } ],
            "children": [ { "name": "content" }, { "name": "lock", "active": false } ] },)";
    }
    // Index 1 selects tab "b" from the start. The toggle gets no initial state here, and the tests
    // find it on.
    engine::SceneObject& Root = Show(R"({ "name": "screen", "components": [ { "type": "Panel" } ], "children": [
        { "name": "tabs", "components": [ { "type": "UITabGroupBehaviour", "m_selectedIndex": 1 } ],
          "children": [ )" + MakeTab("a") +
                                     MakeTab("b") + MakeTab("c") + R"( ] },
        { "name": "sound", "components": [ { "type": "Control" },
            { "type": "UIToggleBehaviour", "m_onState": "@sound/on", "m_offState": "@sound/off" } ],
          "children": [ { "name": "on" }, { "name": "off" } ] } ] })");
    Panel& Screen = *Root.Get<Panel>();
    UITabGroupBehaviour& Tabs = *GetAt<UITabGroupBehaviour>(Root, "tabs");

    // Joins the names of all tabs with visible content. Two visible tabs would give "ab" and none
    // would give an empty text, so comparing with one name also proves that the others are hidden.
    std::string GetShownTab() const {
        std::string shown;
        for (const auto& tab : Tabs.Toggles())
            if (tab->GetObject().Find("content")->IsActive()) shown += tab->Name();
        return shown;
    }
};

TEST_F(TogglesTest, AToggleFlipsWithEachPress) {
    const auto toggle = GetAt<UIToggleBehaviour>(Root, "sound");
    // Reads the view inside the event, which reveals the order: the "on" view appears before the
    // event when the toggle turns on, and disappears after it when the toggle turns off.
    toggle->EventToggle += [this](UIToggleBehaviour& each) {
        CallLog::Add(std::string(each.Toggled() ? "on" : "off") +
                     (Root.Find("sound/on")->IsActive() ? ", sound/on visible" : ""));
    };
    EXPECT_FALSE(Root.Find("sound/off")->IsActive());
    toggle->SetToggled(true); // raises no event, because the toggle is already on
    for (int i = 0; i < 2; ++i) {
        toggle->Control()->Down();
        toggle->Control()->Release();
    }
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("off, sound/on visible", "on, sound/on visible"))
        << "sound/on is visible during both events";
}

TEST_F(TogglesTest, OneTabOfAGroupIsOn) {
    Tabs.EventSelectedItemChange += [](int32_t index) { CallLog::Add(std::to_string(index)); };
    EXPECT_EQ(GetShownTab(), "b");
    // Sends no release, because a tab reacts as soon as it is pressed.
    const auto press = [this](const char* name) { GetAt<UITabBehaviour>(Root, name)->Control()->Down(); };
    // Pressing the selected tab raises no event, so the log below begins with the press of "c".
    press("tabs/b");
    EXPECT_EQ(GetShownTab(), "b");
    press("tabs/c");
    EXPECT_EQ(GetShownTab(), "c");
    EXPECT_EQ(Tabs.SelectedToggle().Name(), "c");
    Tabs.SetSelectedIndex(2); // raises the event although this tab is already selected
    Tabs.SetSelectedIndex(0);
    EXPECT_EQ(GetShownTab(), "a");
    // The first "2" comes from the press of "c", the second from selecting the same index by code.
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("2", "2", "0"));

    Tabs.Toggles()[1]->Lock(true);
    EXPECT_TRUE(Root.Find("tabs/b/lock")->IsActive());
    press("tabs/b");
    EXPECT_EQ(GetShownTab(), "a") << "a locked tab can't be pressed";
}

TEST_F(TogglesTest, TabsOnACanvasFollowTheirToggle) {
    const auto& object =
        Show(R"({ "name": "tab", "components": [ { "type": "Rectangle" }, { "type": "Image" }, { "type": "Toggle" },
        { "type": "ToggleHelper", "_toggleOffView": "@off" },
        { "type": "TabBehaviour", "_toggle": "@", "_tabView": "@view" } ],
        "children": [ { "name": "view" }, { "name": "off" } ] })");
    const auto tab = object.Get<BX::Core::Engine::UI::TabBehaviour>();
    // Attached before Init, so an event raised during initialisation would be logged too. The two
    // lines expected below show that there is none.
    tab->EventToggledOn += [](auto&) { CallLog::Add("on"); };
    tab->Init();
    EXPECT_FALSE(object.Find("view")->IsActive());
    Tap({0, 0});
    EXPECT_TRUE(object.Find("view")->IsActive());
    EXPECT_FALSE(object.Find("off")->IsActive());
    // The tab is already on from the tap, yet the call raises the event again, which gives the
    // second "on".
    tab->Toggle(true);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("on", "on"));
    tab->Lock(true);
    Tap({0, 0});
    EXPECT_TRUE(object.Find("view")->IsActive()) << "a locked tab can't be pressed";
    tab->DeInit();
}

}
