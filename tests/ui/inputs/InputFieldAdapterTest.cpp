#include "ui/inputs/InputFieldAdapter.h"

#include "engine/ui/CanvasTest.h"
#include "ui/panels/Panel.h"

namespace {

using engine::CallLog;
using testing::ElementsAre;
using testing::IsEmpty;

struct InputFieldAdapterTest : engine::CanvasTest {
    InputFieldAdapterTest() {
        Screen.Init(CanvasObject.Get<engine::Canvas>()->Camera);
        Screen.Show();
        Field.EventTextCommitted += [](const std::string& text) { CallLog::Add(text); };
    }
    ~InputFieldAdapterTest() override { Screen.DeInit(); }
    void Type(const char* text) { Report(engine::TypedText{text}); }
    /// Like a real keyboard, sends the key and its text in the same frame: only the test's own Report runs a frame.
    void PressEnter() {
        engine::Input::Current().Report(engine::KeyChange{engine::Key::Return, true});
        Type("\n");
        Report(engine::KeyChange{engine::Key::Return, false});
    }

    engine::SceneObject& Root =
        Show(R"({ "name": "screen", "components": [ { "type": "Rectangle" }, { "type": "Panel" } ], "children": [
        { "name": "field", "components": [ { "type": "Rectangle", "SizeDelta": [200, 40] }, { "type": "Image" },
            { "type": "ZRInputField", "CharacterLimit": 8 }, { "type": "InputFieldAdapter", "m_inputField": "@field" } ] } ] })");
    Panel& Screen = *Root.Get<Panel>();
    InputFieldAdapter& Field = *GetAt<InputFieldAdapter>(Root, "field");
};

TEST_F(InputFieldAdapterTest, EnterCommitsTheText) {
    Tap({0, 0});
    Type("he\xF0\x9F\x98\x80llo");
    EXPECT_EQ(Field.Text(), "hello") << "emoji are removed";
    EXPECT_TRUE(engine::Input::Current().IsTyping);
    Tap({0, 200});
    EXPECT_FALSE(engine::Input::Current().IsTyping);
    EXPECT_THAT(CallLog::PopLines(), IsEmpty()) << "the field only lost the focus";
    Tap({0, 0});
    Type(" all of you");
    PressEnter();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("hello al")) << "the field has a limit of eight characters";
    EXPECT_EQ(Field.Text(), "");
    engine::Input::Current().Report(engine::KeyChange{engine::Key::Return, true});
    Type("one\ntwo");
    engine::Input::Current().Report(engine::KeyChange{engine::Key::Return, false});
    engine::Input::Current().Report(engine::KeyChange{engine::Key::Return, true});
    Type("\n");
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("one", "two"))
        << "a slow frame can contain the release and the next press";
    Screen.Hide();
    Tap({0, 0});
    Type("x");
    PressEnter();
    EXPECT_THAT(CallLog::PopLines(), IsEmpty());
}

TEST_F(InputFieldAdapterTest, AGamepadStartsAndEndsTyping) {
    Field.SetSelectionState(SelectionState::Selected);
    Type("a");
    Field.SetSelectionState(SelectionState::Activated);
    Type("b");
    Field.SetSelectionState(SelectionState::Activated);
    Type("c");
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("b"));
    Field.SetSelectionState(SelectionState::Activated);
    Type("d");
    Field.SetSelectionState(SelectionState::Idle);
    Type("e");
    EXPECT_EQ(Field.Text(), "d");
    EXPECT_THAT(CallLog::PopLines(), IsEmpty());
}

}
