/*
 * Feeds touches, mouse moves, wheel turns and typed text into a canvas and checks how its widgets
 * react. The tests build their widgets with Show and send events through the helpers of
 * CanvasTest, which run a frame of 0.02 seconds after each event, so results can be checked at
 * once. Positions are relative to the centre of the canvas, with y pointing up. PointerLogger
 * turns callbacks into log lines, while GameList and GameField replace a frame callback of their
 * base class with nothing.
 */
#include "engine/input/Clipboard.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/CanvasTest.h"
#include "engine/ui/InputField.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Toggle.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Put on an object to make it a listener. Each line starts with the object's name, which shows who
// received an event.
struct PointerLogger : Component, IPointerEnter, IPointerExit, IPointerDown, IPointerUp, IPointerClick {
    void OnPointerEnter(PointerEvent&) override { CallLog::Add(Name() + " enter"); }
    void OnPointerExit(PointerEvent&) override { CallLog::Add(Name() + " exit"); }
    void OnPointerDown(PointerEvent&) override { CallLog::Add(Name() + " down"); }
    void OnPointerUp(PointerEvent&) override { CallLog::Add(Name() + " up"); }
    void OnPointerClick(PointerEvent&) override { CallLog::Add(Name() + " click"); }
    void Note(const std::string& text) { CallLog::Add(Name() + " " + text); }
    RECORD(PointerLogger)
};
// Note is registered as an operation so that a button in a template can call it by name.
DESCRIBE(PointerLogger, Base<Component>, OPERATION(Note))

// The game's classes may override callbacks without calling the base class. Scrolling and typing must still work.
struct GameList : ScrollView {
    void OnLate() override {}
    RECORD(GameList)
};
struct GameField : InputField {
    void OnFrame() override {}
    RECORD(GameField)
};
DESCRIBE(GameList, Base<ScrollView>)
DESCRIBE(GameField, Base<InputField>)

struct CanvasEventsTest : CanvasTest {};

TEST_F(CanvasEventsTest, ATapGoesToTheTopmostWidgetOrItsNearestListeningParent) {
    // The panel spans x from -200 to 200, with "left" and "right" on top of it. Only the panel and
    // "right" have a logger, so a press on "left" has to be passed up.
    SceneObject& panel = Show(R"({ "name": "panel",
        "components": [ { "type": "Rectangle", "SizeDelta": [400, 200] }, { "type": "Image" }, { "type": "PointerLogger" } ],
        "children": [
            { "name": "left", "components": [ { "type": "Rectangle", "AnchoredPosition": [-100, 0] }, { "type": "Image" } ] },
            { "name": "right", "components": [ { "type": "Rectangle", "AnchoredPosition": [100, 0] }, { "type": "Image" },
                { "type": "PointerLogger" }, { "type": "CanvasGroup" } ] } ] })");
    Press({100, 0});
    // Enter is reported to the widget and its listening parent, from the inside out, but down goes
    // to a single listener.
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("right enter", "panel enter", "right down"));
    Release();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("right up", "right click", "right exit", "panel exit"));
    Press({-100, 0});
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("panel enter", "panel down")) << "the nearest listener gets the event";
    Move({100, 0});
    Release();
    // The panel got the press, so it also gets the release, although the finger is over "right" by
    // then. A click needs both on the same listener.
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("right enter", "panel up", "right exit", "panel exit")) << "no click";

    // The image of "right" is now ignored by pointers, so the panel behind it is hit instead.
    GetAt<CanvasGroup>(panel, "right")->BlocksPointers = false;
    Tap({100, 0});
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("panel enter", "panel down", "panel up", "panel click", "panel exit"));
    Tap({500, 0});
    EXPECT_THAT(CallLog::PopLines(), IsEmpty());

    Press({100, 0});
    Report(FingerUp{1, /*IsCancelled*/ true});
    EXPECT_THAT(CallLog::PopLines(), testing::Not(testing::Contains("panel click")))
        << "the system has cancelled the touch";
    // Places the mouse over the panel. The lines this causes are dropped, so that the exit below
    // can only come from hiding the cursor.
    Report(MouseMove{ToScreenPoint({100, 0}), {}});
    CallLog::PopLines();
    Input::Current().MouseCursor().SetVisible(false);
    // Hiding the cursor isn't an input event, so a frame has to be run explicitly for it to be
    // noticed.
    App->Step(0.02);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("panel exit")) << "a hidden cursor points nowhere";
    EXPECT_FALSE(CanvasEvents::Current().IsOverElement());
    panel.Get<PointerLogger>()->SetOn(false);
    Tap({100, 0});
    EXPECT_THAT(CallLog::PopLines(), IsEmpty()) << "the listener is disabled";
}

TEST_F(CanvasEventsTest, ButtonsCallTheFunctionsBoundInTheirTemplate) {
    SceneObject& panel =
        Show(R"({ "name": "panel", "components": [ { "type": "Rectangle" }, { "type": "CanvasGroup" } ],
        "children": [ { "name": "buy", "components": [ { "type": "Rectangle" }, { "type": "Image" }, { "type": "PointerLogger" },
            { "type": "Button", "WhenClicked": [ { "Target": "@buy:PointerLogger", "Operation": "Note", "Passes": "Text",
                                                   "Text": "3 axes" } ] } ] } ] })");
    Press({});
    EXPECT_EQ(GetAt<Button>(panel, "buy")->State(), SelectableState::Pressed);
    Release();
    // Contains is used because the PointerLogger on the same object also logs the tap itself. The
    // binding passes its fixed text to Note, which puts the name "buy" before it.
    EXPECT_THAT(CallLog::PopLines(), testing::Contains("buy 3 axes"));
    // The grey is copied once, while the widget is looked up again with each call, so the current
    // state colour is compared.
    const auto showsDisabled = [&, grey = GetAt<Button>(panel, "buy")->DisabledColor] {
        return GetAt<Widget>(panel, "buy")->StateColor == grey;
    };
    // The group is on the parent: the button must take over its state and show it, not just ignore
    // taps.
    panel.Get<CanvasGroup>()->SetInteractable(false);
    EXPECT_TRUE(showsDisabled());
    Tap({});
    EXPECT_THAT(CallLog::PopLines(), testing::Not(testing::Contains("buy 3 axes")));
    // A disabled group no longer has any effect, even though it is still set to be not
    // interactable.
    panel.Get<CanvasGroup>()->SetOn(false);
    EXPECT_FALSE(showsDisabled());
}

TEST_F(CanvasEventsTest, OneToggleOfAGroupIsOn) {
    SceneObject& panel =
        Show(R"({ "name": "panel", "components": [ { "type": "Rectangle" }, { "type": "ToggleGroup" } ],
        "children": [
            { "name": "a", "components": [ { "type": "Rectangle", "AnchoredPosition": [-200, 0] }, { "type": "Image" },
                                           { "type": "Toggle", "Group": "@", "IsChecked": true } ] },
            { "name": "b", "components": [ { "type": "Rectangle", "AnchoredPosition": [200, 0] }, { "type": "Image" },
                                           { "type": "Toggle", "Group": "@" } ] } ] })");
    const Handle<Toggle> a = GetAt<Toggle>(panel, "a"), b = GetAt<Toggle>(panel, "b");
    a->EventChanged += [](bool isOn) { CallLog::Add(isOn ? "a on" : "a off"); };
    // Logs "both" if the other option is still on when this event arrives. The expected "b on"
    // therefore also proves that a was switched off first.
    b->EventChanged += [&](bool isOn) { CallLog::Add(a->IsChecked() ? "both" : isOn ? "b on" : "b off"); };
    Tap({-200, 0});
    EXPECT_THAT(CallLog::PopLines(), IsEmpty()) << "one option is always selected";
    Tap({200, 0});
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("a off", "b on"));
    a->SetCheckedWithoutEvent(true);
    EXPECT_FALSE(b->IsChecked());
    // Outside the group, b can be on together with a. This SetChecked is the source of the single
    // "both" expected at the end.
    b->SetGroup(nullptr);
    b->SetChecked(true);
    EXPECT_TRUE(a->IsChecked());
    // Joining a group that already has a selected option switches the newcomer off, not the option
    // selected before.
    b->SetGroup(a->Group());
    EXPECT_FALSE(b->IsChecked()) << "another option is selected";
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("both")) << "only SetChecked raises an event";
}

TEST_F(CanvasEventsTest, AScrollViewFollowsTheFingerAndSpringsBack) {
    SceneObject& object = Show(R"({ "name": "view", "components": [ { "type": "Rectangle", "SizeDelta": [300, 200] },
            { "type": "Image" }, { "type": "Mask" }, { "type": "GameList", "Content": "@rows", "IsHorizontal": false } ],
        "children": [ { "name": "rows", "components": [ { "type": "Rectangle", "AnchorMin": [0.5, 1], "AnchorMax": [0.5, 1],
                "Pivot": [0.5, 1], "SizeDelta": [300, 1000] } ],
            "children": [ { "name": "row", "components": [ { "type": "Rectangle", "SizeDelta": [300, 900] }, { "type": "Image" },
                            { "type": "PointerLogger" } ] } ] } ] })");
    // The object holds a GameList, which is found through its base class.
    ScrollView& view = *object.Get<ScrollView>();
    EXPECT_FLOAT_EQ(view.VerticalPosition(), 1);
    Press({0, 0});
    Move({0, 10}); // up to here, it may still be a tap
    Move({0, 90});
    EXPECT_NEAR(view.VerticalPosition(), 0.9f, 0.001f); // scrolled by 80 of the 800 hidden pixels
    Release();
    EXPECT_THAT(CallLog::PopLines(), testing::Not(testing::Contains("row click"))) << "it was a drag";
    App->Step(0.02);
    EXPECT_LT(view.VerticalPosition(), 0.9f) << "scrolling continues";
    view.SetVerticalPosition(1);
    Press({0, 0});
    Move({0, -10});
    Move({0, -90});
    // Pulling down at the top moves the content beyond its end. 0.02 of 800 hidden pixels are 16
    // pixels, less than the 80 pixels dragged, which leaves room for resistance.
    EXPECT_GT(view.VerticalPosition(), 1.02f);
    Release();
    // 1.2 seconds, enough for the content to spring back to its end.
    for (int i = 0; i < 60; ++i) App->Step(0.02);
    EXPECT_NEAR(view.VerticalPosition(), 1, 0.001f);
    // A wheel turn carries no position, so the mouse must be over the view first.
    Report(MouseMove{ToScreenPoint({}), {}});
    Report(WheelTurn{-2});
    EXPECT_NEAR(view.VerticalPosition(), 1 - 60 / 800.f, 0.001f); // two steps of 30 pixels
    CallLog::PopLines();
    // The view ends at y = -100, but its content, scrolled up by 60, reaches from 160 down to
    // -840. The row is therefore under the finger and only the mask keeps the tap away.
    Tap({0, -300});
    EXPECT_THAT(CallLog::PopLines(), IsEmpty()) << "outside the mask";
}

TEST_F(CanvasEventsTest, AFieldReceivesTypedText) {
    SceneObject& object = Show(R"({ "name": "field", "components": [ { "type": "Rectangle", "SizeDelta": [300, 40] },
            { "type": "Image" }, { "type": "GameField", "Shown": "@text", "CharacterLimit": 6 } ],
        "children": [ { "name": "text", "components": [ { "type": "Rectangle", "SizeDelta": [280, 30] }, { "type": "Label" } ] } ] })");
    InputField& field = *object.Get<InputField>();
    field.EventEnded += [](const std::string& text) { CallLog::Add("ended " + text); };
    // Returning a zero unit rejects the character; other units are accepted unchanged.
    field.Validate = [](const std::string&, int32_t, char16_t unit) { return unit == u'!' ? u'\0' : unit; };
    Report(TypedText{"lost"}); // no field has the focus yet
    Tap({});
    // The exclamation mark is rejected and the backspace removes the y. What remains takes up five
    // units: one for Ж, two for the emoji and one each for x and z.
    Report(TypedText{"Ж!😀xy\bz"});
    EXPECT_EQ(field.Text(), "Ж😀xz");
    EXPECT_EQ(GetAt<Label>(object, "text")->Text(), field.Text());
    Report(TypedText{"😀"});
    EXPECT_EQ(field.Text(), "Ж😀xz") << "an emoji takes up two of the six units, and only one is left";
    // Four steps to the left pass z, x, the whole emoji and Ж, so an emoji is one step despite its
    // two units. One step to the right puts the caret behind Ж, the backspace deletes it, and the
    // line break ends the editing.
    Report(TypedText{std::string(4, TypedText::Left) + TypedText::Right + "\b\n"});
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("ended 😀xz"));
    EXPECT_FALSE(field.IsEditing());

    Tap({});
    field.SetOn(false);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("ended 😀xz")) << "a disabled field loses the focus";
    field.SetOn(true);
    Tap({});
    Report(TypedText{"!y"});
    EXPECT_EQ(field.Text(), "😀xzy");
    Report(TypedText{{TypedText::SelectAll, 'n', 'e', 'w'}});
    EXPECT_EQ(field.Text(), "new") << "the selected text is replaced";
    // Copy comes first, while nothing is selected. The word pasted below is the one that was cut.
    Report(TypedText{{TypedText::Copy, TypedText::SelectAll, TypedText::Cut}});
    EXPECT_EQ(field.Text(), "");
    Report(TypedText{{TypedText::Paste}});
    EXPECT_EQ(field.Text(), "new");
    // The pair \r\n becomes one space and the last line break is dropped. The three remaining
    // characters bring "new" to exactly the limit of six.
    Clipboard::Set("1\r\n2\n");
    Report(TypedText{{TypedText::Paste}});
    EXPECT_EQ(field.Text(), "new1 2") << "line breaks become spaces, except at the end";
    Report(TypedText{{TypedText::SelectAll, '!'}});
    EXPECT_EQ(field.Text(), "new1 2") << "a rejected character replaces nothing";
}

}
}
