/*
 * Shows widgets from kit templates on a screen, operates them as a player would, and compares the
 * lines in the call log with the expected order. Each test attaches handlers that write to this
 * log, which also receives the lines of a tap, so one list proves both that an event was raised
 * and when. Popping the lines empties the log, and the tests do so to drop whatever the setup
 * produced. Input that is reported takes effect in a later frame, so the tests run frames between
 * reporting it and reading the state.
 */
#include "ui/ScreenTest.h"
#include "ui/navigation/GamepadWidgets.h"
#include "ui/toggles/OptionSwitch.h"
#include "ui/toggles/UIButtonTwoState.h"
#include "ui/toggles/UISlideableToggleBehaviour.h"

namespace {

using engine::CallLog;
using testing::ElementsAre;
using ZR_Client::UI::Common::UIOptionSwitchBehaviour;
using ZR_Client::UI::Common::UISlideableToggleBehaviour;
using ZR_Client::UI::Common::UISlideableToggleGroupBehaviour;

/// Tap returns "sound?" for a finger that reaches the widget, "sound" for its click, and what the test logs.
struct SwitchesTest : ScreenTest {};

TEST_F(SwitchesTest, ASlideToggleFlipsOnceForEachPress) {
    Show("", MakeWidget("sound", "kit/slide_toggle", {0, 0}));
    auto& toggle = GetComponent<UISlideableToggleBehaviour>("sound");
    toggle.EventToggleStateChanged += [](bool isOn, auto&) { CallLog::Add(isOn ? "on" : "off"); };
    const engine::SceneObject& knob = *Screen->GetObject().FindInChildren("knob");
    // A copy taken before the tap, because `knob` refers to the live object, whose position
    // changes while it slides.
    const float left = knob.Position().X;
    // The state changes between the moment the finger reaches the widget and its click.
    EXPECT_THAT(Tap("sound"), ElementsAre("sound?", "on", "sound"));
    // Gives the knob time to slide, since the next check compares positions and not states.
    Step(0.2f);
    EXPECT_GT(knob.Position().X, left);

    // Moves a finger by these distances in pixels. It starts to the right of the toggle's centre by `start`. Returns
    // the state of the toggle before and after the finger is lifted.
    const auto swipe = [&](Vector2f distance, float start = 0, int frames = 2) {
        const Vector3f point = UIManager::Instance().UICamera()->WorldToScreen(toggle.GetObject().Position());
        engine::Input::Current().Report(engine::FingerDown{1, {point.X + start, point.Y}});
        // The press gets a frame of its own, so that the move below is a second step and not the
        // start of the touch.
        Tick();
        // The new position is absolute. With a start of -40 and a distance of 80, the finger goes
        // from 40 pixels left of the centre to 40 pixels right of it.
        engine::Input::Current().Report(engine::FingerMove{1, {point.X + start + distance.X, point.Y + distance.Y}});
        for (int i = 0; i < frames; ++i) Tick();
        // With zero frames the move hasn't been handled yet, so this reads the state from before
        // the swipe.
        const bool isOn = toggle.Toggled();
        engine::Input::Current().Report(engine::FingerUp{1});
        Tick();
        Tick();
        return std::pair(isOn, toggle.Toggled());
    };
    // The calls depend on each other: each one starts from the state that the previous one left.
    // The tap above turned the toggle on, so this short swipe turns it off, and the next one turns
    // it on again.
    EXPECT_EQ(swipe({25, 0}), std::pair(true, false)) << "too short: it counts as a tap";
    EXPECT_EQ(swipe({80, 0}), std::pair(true, true)) << "the toggle flips during the swipe, and not again at its end";
    EXPECT_EQ(swipe({80, 0}, -40), std::pair(true, true)) << "the toggle is already on";
    EXPECT_EQ(swipe({0, 200}), std::pair(true, true)) << "the player cancels the press";
    EXPECT_EQ(swipe({-80, 0}), std::pair(false, false));
    EXPECT_EQ(swipe({80, 0}, 0, 0), std::pair(false, true)) << "the finger is lifted before the next frame";
}

TEST_F(SwitchesTest, OneSlideToggleOfAGroupIsOn) {
    // The group sits on the screen's own object and refers to its toggles by name. Their order in
    // the list gives the indices 0 and 1.
    Show(R"({ "type": "UISlideableToggleGroupBehaviour", "_toggles": ["@a", "@b"] })",
         MakeWidget("a", "kit/slide_toggle", {-100, 0}) + MakeWidget("b", "kit/slide_toggle", {100, 0}));
    auto& group = *Screen->GetObject().Get<UISlideableToggleGroupBehaviour>();
    group.EventToggled += [](int32_t index) { CallLog::Add(std::to_string(index)); };
    CallLog::PopLines();
    // The last call repeats the selected index. It still succeeds and raises the event, hence the
    // second "1" in the log.
    EXPECT_TRUE(group.SetToggled(0) && group.SetToggled(1) && group.SetToggled(1));
    // Only 0 and 1 exist. The refused index raises no event either, as the log shows.
    EXPECT_FALSE(group.SetToggled(2));
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("0", "1", "1"));
    EXPECT_TRUE(!GetComponent<UISlideableToggleBehaviour>("a").Toggled() &&
                GetComponent<UISlideableToggleBehaviour>("b").Toggled());
}

TEST_F(SwitchesTest, EachStateHasItsOwnClickEvent) {
    Show("", MakeWidget("forge", "kit/two_states", {0, 0}));
    auto& button = GetComponent<UIButtonTwoState>("forge");
    button.EventOnActiveButtonClick += [](auto&) { CallLog::Add("forges"); };
    button.EventOnInactiveButtonClick += [](auto&) { CallLog::Add("is busy"); };
    // The widget's own click comes before the event of the state.
    EXPECT_THAT(Tap("forge"), ElementsAre("forge?", "forge", "forges"));
    button.SetActive(false);
    EXPECT_THAT(Tap("forge"), ElementsAre("forge?", "forge", "is busy"));
    EXPECT_FALSE(Screen->GetObject().FindInChildren("on")->IsActive());
}

TEST_F(SwitchesTest, OptionsWrapAround) {
    Show("", MakeWidget("language", "kit/option_switch", {0, 0},
                        R"({ "type": "UIOptionSwitchBehaviour", "_items": ["lbl_ok", "lbl_cancel", "lbl_close"] })"));
    auto& options = GetComponent<UIOptionSwitchBehaviour>("language");
    // Going back from index 0 of three items leads to the last one, 2.
    options.SwitchPrevious();
    EXPECT_EQ(options.CurrentIndex(), 2);
    EXPECT_EQ(GetComponent<ZRText>("text").Text(), "Close");
    // Going forward from index 2 leads back to 0.
    GetComponent<engine::Button>("next").Click();
    EXPECT_EQ(options.CurrentIndex(), 0);
    // Valid indices are 0 to 2. Unlike the two steps above, a direct choice doesn't wrap around.
    EXPECT_FALSE(options.SetSwitchIndex(3));
}

TEST_F(SwitchesTest, TheSecondaryStickMovesAChosenSlider) {
    Show("", MakeWidget("volume", "kit/slider", {0, 0}));
    auto& slider = GetComponent<SliderAdapter>("volume");
    slider.EventValueChanged += [](float value) { CallLog::Add(base::ToText(value, "F2")); };
    // The stick stays pushed to the right for the rest of the test. The first frame leaves the
    // value alone, because the slider hasn't been chosen yet.
    MovePad(engine::PadPart::RightStickX, 1);
    Tick();
    EXPECT_EQ(slider.Value(), 0.6f); // the initial value in the template
    slider.SetSelectionState(SelectionState::Selected);
    slider.SetSelectionState(SelectionState::Pressed);
    // Drops what the changes of state may have logged, so that the list below holds the effect of
    // a single frame.
    CallLog::PopLines();
    Tick();
    // One frame moves the value from 0.6 to 0.61. The handler formats it with two decimals, which
    // hides rounding errors of the float.
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("0.61"));
}

}
