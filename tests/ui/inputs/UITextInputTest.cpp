#include "ui/inputs/UITextInput.h"

#include "engine/ui/CanvasTest.h"
#include "ui/panels/Panel.h"
#include "ui/texts/TestFont.h"
#include "ui/touch/Control.h"

namespace {

/// Each letter is two canvas units wide, or 0.02 in the scene. The field shows ten letters and accepts 30.
struct UITextInputTest : engine::CanvasTest {
    void ShowInput(const std::string& settings) {
        Root = Show(R"({ "name": "screen", "components": [ { "type": "Panel" } ], "children": [
            { "name": "name", "components": [ { "type": "Control" }, { "m_inputLabel": "@name/text", "m_emptyLabel": "@name/hint",
                "m_cursor": "@name/caret", "m_fieldLength": 0.205, )" +
                    settings + R"( } ], "children": [
              { "name": "text", "components": [ { "type": "SpriteText" } ] },
              { "name": "hint", "components": [ { "type": "SpriteText" } ] },
              { "name": "caret", "components": [ { "type": "SpriteRenderer" } ] } ] } ] })");
        Screen = Root->Get<Panel>();
        Input = GetAt<UITextInput>(*Root, "name");
        const auto font = BX::Core::Engine::MakeTestFont();
        font->MainMaterial = base::Make<engine::Material>("Sprites/Default");
        Input->InputLabel()->SetFont(font);
        App->Step(0.02); // the canvas adapts to the screen
        Screen->Init(nullptr);
        Screen->Show();
        Input->Control()->FocusGain();
    }
    ~UITextInputTest() override { Screen->DeInit(); }
    void Type(const char* text) {
        Report(engine::TypedText{text});
        Screen->Tick();
    }
    const std::string& GetShownText() const { return Input->InputLabel()->Text(); }
    engine::Handle<engine::SceneObject> Root;
    engine::Handle<Panel> Screen;
    engine::Handle<UITextInput> Input;
};

TEST_F(UITextInputTest, AcceptsTypedTextAndShowsItsEnd) {
    ShowInput(R"("type": "UITextInput")");
    EXPECT_FALSE(Root->Find("name/hint")->IsActive());
    Type("ab\b\t");
    EXPECT_EQ(Input->Text(), "a");
    const float caret = Input->Cursor()->Position().X;
    Type("bcdefghijklmnop");
    EXPECT_EQ(GetShownText(), "ghijklmnop");
    EXPECT_GT(Input->Cursor()->Position().X, caret);

    size_t length = 0;
    Input->EventTextChanged += [&](UITextInput& input) { length = input.Text().size(); };
    Input->SetText(std::string(29, 'x') + "\xF0\x9F\x98\x80");
    EXPECT_EQ(length, 33); // the event is raised before the text is cut off
    EXPECT_EQ(Input->Text(), std::string(29, 'x')) << "the emoji counts as two letters, and isn't cut in half";
    Input->SetText("");
    Input->Control()->FocusLost();
    EXPECT_TRUE(Root->Find("name/hint")->IsActive());
    EXPECT_FALSE(Input->Cursor()->IsActive());
}

TEST_F(UITextInputTest, APasswordIsHidden) {
    ShowInput(R"("type": "PasswordInput")");
    Type("abc");
    EXPECT_EQ(GetShownText(), "**c");
    App->Step(1.6);
    Screen->Tick();
    EXPECT_EQ(GetShownText(), "***");
    Type("\b");
    EXPECT_EQ(GetShownText(), "**");
    EXPECT_EQ(Input->Text(), "ab");
}

}
