#include "client/input/GamepadTest.h"
#include "engine/template/DesignFile.h"
#include "ui/manager/UIManager.h"
#include "ui/navigation/GamepadSubpanelBehaviour.h"
#include "ui/touch/Control.h"

#include <gmock/gmock.h>

namespace {

using engine::Diary;
using engine::PadPart;
using testing::ElementsAre;
using testing::IsEmpty;
using UILegacyControl = BX::Core::Engine::UILegacy::Control;

struct GamepadPanelTest : GamepadTest {
    GamepadPanelTest() { Await(UIManager::CreateInstanceAsync(nullptr, Pad(), nullptr)); }
    ~GamepadPanelTest() override {
        if (Screen) Screen->DeInit();
        Await(UIManager::DisposeInstanceAsync());
    }

    static std::string Button(const std::string& name, float x, const std::string& component) {
        return R"({ "name": ")" + name + R"(", "position": [)" + std::to_string(x) + R"(, 0, 0],
                    "components": [ { "type": "Control" }, )" +
               component + " ] },";
    }
    /// Shows a screen with these children, before the camera of all screens.
    void Show(const std::string& components, const std::string& children) {
        engine::DesignFile file;
        const auto design = engine::ReadTemplate(
            R"({ "components": [ { "type": "Panel" }, { "type": "SimpleProcessorRegistrator" }, )" + components +
                " ], \"children\": [ " + children + " ] }",
            file);
        EXPECT_THAT(file.Mistakes, IsEmpty());
        Screen = engine::Instantiate(*design).Get<Panel>();
        const auto camera = UIManager::Instance().UICamera();
        Screen->GetObject().SetPosition(camera->GetObject().Position() + Vector3f(0, 0, 5));
        Screen->Init(camera);
        for (const auto& control : Screen->GetObject().GetAllBelow<UILegacyControl>(engine::Inactive::Included)) {
            const std::string name = control->Name();
            control->EventClick += [name] { Diary::Add(name); };
            control->EventHoverIn += [name] { Diary::Add(name + "?"); };
        }
        Screen->Show();
        Screen->ShowFinish();
    }
    std::vector<std::string> Press(PadPart button) {
        Move(button, 1);
        return Move(button, 0);
    }

    engine::Handle<Panel> Screen;
};

TEST_F(GamepadPanelTest, AScreenCanBeUsedWithAGamepadAlone) {
    Show(R"({ "type": "GamepadPanelBehaviour", "m_processorGetter": "@", "m_startItem": "@axe" })",
         Button("axe", 0, R"({ "type": "SelectableItem" })") + Button("bow", 1, R"({ "type": "SelectableItem" })") +
             Button("back", -1, R"({ "type": "InputableButton", "m_buttonName": "ButtonB" })"));
    EXPECT_THAT(Diary::Take(), ElementsAre("axe?"));
    EXPECT_THAT(Press(PadPart::A), ElementsAre("axe"));
    EXPECT_THAT(Move(PadPart::LeftStickX, 1), ElementsAre("bow?"));
    EXPECT_THAT(Press(PadPart::A), ElementsAre("bow"));
    EXPECT_THAT(Press(PadPart::B), ElementsAre("back"));

    Screen->GetObject().Find("bow")->SetActive(false);
    EXPECT_THAT(Diary::Take(), ElementsAre("axe?"));
    Screen->GetObject().Find("back")->SetActive(false);
    EXPECT_THAT(Press(PadPart::B), IsEmpty());
    Screen->Hide();
    EXPECT_THAT(Press(PadPart::A), IsEmpty());
}

TEST_F(GamepadPanelTest, TheSecondaryStickMovesInsideOfTheChosenPart) {
    const std::string item = R"({ "type": "SelectableItem" })";
    Show("",
         R"({ "name": "parts", "components": [
                { "type": "GamepadPanelBehaviour", "m_useOnlyChildren": true, "m_processorGetter": "@",
                  "m_startItem": "@parts/other" } ], "children": [ )" +
             Button("other", -2, item) + Button("frame", 0, item) +
             R"( ] }, { "name": "shelf", "components": [
                { "type": "GamepadSubpanelBehaviour", "m_useOnlyChildren": true, "m_processorGetter": "@shelf",
                  "m_selectable": "@parts/frame", "m_startItems": ["@shelf/axe", "@shelf/bow"],
                  "m_selection": "@shelf/mark" } ], "children": [ { "name": "mark" }, )" +
             Button("axe", 0, item) + Button("bow", 1, item) + "] }");
    const auto mark = Screen->GetObject().Find("shelf/mark");
    EXPECT_THAT(Diary::Take(), ElementsAre("other?"));
    EXPECT_THAT(Move(PadPart::RightStickX, 1), IsEmpty());
    Move(PadPart::RightStickX, 0);
    EXPECT_FALSE(mark->IsActive());
    EXPECT_THAT(Move(PadPart::LeftStickX, 1), ElementsAre("frame?", "axe?"));
    EXPECT_TRUE(mark->IsActive());
    EXPECT_THAT(Move(PadPart::RightStickX, 1), ElementsAre("bow?"));
    Move(PadPart::LeftStickX, 0);
    EXPECT_THAT(Move(PadPart::LeftStickX, -1), ElementsAre("other?"));
    EXPECT_FALSE(mark->IsActive());
}

}
