#include "app/texts/TextManager.h"
#include "base/Text.h"
#include "screens/BoardArguments.h"
#include "screens/LivelyVillage.h"
#include "screens/PadReach.h"
#include "screens/ScreenFaults.h"
#include "screens/options/OptionsPanel.h"
#include "screens/options/TouchTrial.h"

namespace {

using testing::IsEmpty;
using ZR_Client::UI::BoardType;

/// Opens all that has a template, in one language and on displays of all shapes. SCREEN in the environment is the name
/// of the only one to open.
struct ScreensFitTest : LivelyVillage, testing::WithParamInterface<const char*> {
    ScreensFitTest() {
        BX::Core::Engine::TextManager::Instance().SetCurrentLanguage(GetParam());
        UseGamepad(true);
    }
    static bool IsWanted(std::string_view screen) {
        const char* only = std::getenv("SCREEN");
        return !only || screen == only;
    }

    void Run(int frames) {
        while (frames-- > 0) {
            if (Screen) Screen->Tick();
            App->Step(0.02);
            for (const std::string& told : Host->Told()) AnswerTo(told);
        }
    }
    /// What is wrong with all that is to be seen now.
    std::vector<std::string> Faults() {
        auto all = ScreenFaults::FindOnAllDisplays([this] { Run(3); });
        const auto reached = PadReach::Find();
        for (const auto& [path, button] : ScreenFaults().Buttons())
            if (!IsReached(*button, reached) && !IsForFingers(*button))
                all.push_back(path + " isn't reached by gamepads");
        return all;
    }
    /// A card that can be pressed may have its button in it.
    static bool IsReached(const Control& button, const std::set<const Control*>& reached) {
        return std::ranges::any_of(button.GetObject().GetAllBelow<Control>(),
                                   [&](const auto& own) { return reached.contains(own.Get()); });
    }
    /// Where the player tries the buttons that fingers have in a battle.
    static bool IsForFingers(const Control& button) {
        return button.GetObject().GetAbove<ButtonsTrial>() || button.GetObject().GetBelow<StickTrial>();
    }
    /// What leads to the parts that a screen shows one after the other.
    static std::vector<engine::Handle<Control>> TabsOf(const Panel& screen) {
        std::vector<engine::Handle<Control>> tabs;
        for (const auto& group : screen.GetObject().GetAllBelow<UIToggleGroupBehaviour>())
            for (const auto& tab : group->Toggles()) tabs.push_back(tab->Control());
        for (const auto& tab : screen.GetObject().GetAllBelow<OptionsScrollItem>()) tabs.push_back(tab->Control());
        return tabs;
    }
};

TEST_P(ScreensFitTest, ScreensOfTheVillage) {
    for (const std::string& path : AllScreens()) {
        const std::string name = path.substr(path.rfind('/') + 1);
        if (!IsWanted(name) || name == "VillageIntroPanel" || name == "VillageSubpanels") continue; // these are empty
        SCOPED_TRACE(name);
        const Panel& screen = Open(path);
        if (const auto header = UIManager::VillageHeader.Instance())
            header->CurrentPanel()
                ->GetObject()
                .Find("canvas/popups")
                ->SetActive(name == "MainVillagePanel"); // they pass by
        Run(30);
        EXPECT_TRUE(ScreenFaults().Shows(screen.GetObject())) << "there is nothing to see";
        EXPECT_THAT(Faults(), IsEmpty());
        for (int32_t count = 0; const auto& tab : TabsOf(screen)) {
            SCOPED_TRACE("tab " + std::to_string(++count));
            if (!tab || !tab->IsActiveAndEnabled()) continue;
            tab->Down();
            tab->Lift();
            Run(15);
            Wait();
            if (Boards().CurrentMessage()) Hide(); // it asks something first
            EXPECT_THAT(Faults(), IsEmpty());
        }
    }
}

TEST_P(ScreensFitTest, Boards) {
    for (const BoardType& board : BoardType::All()) {
        if (!IsWanted(base::EnumText(board.Type)) || !BoardArguments::IsBuilt(board)) continue;
        SCOPED_TRACE(base::EnumText(board.Type));
        BoardTest::Boards().ShowMessage(board.Type, {.Args = BoardArguments::Of(board, *Session)});
        Wait();
        EXPECT_THAT(Faults(), IsEmpty());
        Hide();
        EXPECT_TRUE(IsInputFree());
    }
}

/// Somebody who has seen enough, with a gamepad or a keyboard.
struct WaysOutTest : LivelyVillage {
    using InputType = CursorController::InputType;

    void PressBack(InputType hands) {
        for (const bool isDown : {true, false}) {
            if (hands == InputType::Gamepad)
                engine::Input::Current().Report(engine::PadChange{engine::PadPart::B, isDown ? 1.0f : 0.0f});
            else
                engine::Input::Current().Report(engine::KeyChange{engine::Key::Escape, isDown});
            Frames(3);
        }
        Wait();
        WaitForScreens();
    }
    static bool IsGone(const engine::Handle<Panel>& panel) { return !panel || !IsVisible(panel->State()); }
};

TEST_F(WaysOutTest, BAndEscapeLeadOutOfEachScreen) {
    for (const InputType hands : {InputType::Gamepad, InputType::MouseKeyboard}) {
        CursorController::Instance().ForcedInputType = hands;
        for (const std::string& path : AllScreens()) {
            const bool isRoom = path.find("/UIVillageFrontend/") != path.npos && !path.ends_with("/MainVillagePanel");
            const bool isOther = path.find("/SubpanelsContainer/") != path.npos ||
                                 path.find("/VillageSubpanels/") != path.npos ||
                                 path.find("/VillageOverlayUpperContainer/") != path.npos;
            const bool isBattle =
                path.find("/BattleQueuePanel") != path.npos; // the lobby takes him out, or into battle
            if ((!isRoom && !isOther) || isBattle) continue;
            const engine::Handle screen = Open(path);
            Frames(30);
            PressBack(hands);
            EXPECT_TRUE(IsGone(screen)) << path << (hands == InputType::Gamepad ? ", B" : ", Escape");
        }
    }
}

TEST_F(WaysOutTest, BAndEscapeAnswerEachBoard) {
    for (const InputType hands : {InputType::Gamepad, InputType::MouseKeyboard}) {
        CursorController::Instance().ForcedInputType = hands;
        for (const BoardType& board : BoardType::All()) {
            if (board.EscapeButton == BoardType::NoButton || !BoardArguments::IsBuilt(board)) continue;
            Boards().ShowMessage(board.Type, {.Args = BoardArguments::Of(board, *Session)});
            Wait();
            PressBack(hands);
            EXPECT_FALSE(Boards().CurrentMessage())
                << base::EnumText(board.Type) << (hands == InputType::Gamepad ? ", B" : ", Escape");
            EXPECT_TRUE(IsInputFree());
            if (Boards().CurrentMessage()) Hide();
        }
    }
}

INSTANTIATE_TEST_SUITE_P(In, ScreensFitTest, testing::Values("english", "russian"),
                         [](const auto& language) { return std::string(language.param); });

}
