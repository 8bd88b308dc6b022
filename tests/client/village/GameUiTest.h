#pragma once

#include "client/battle/WholeBattle.h"
#include "client/connection/MultiPlayerManager.h"
#include "engine/input/Input.h"
#include "engine/render/Drawing.h"
#include "engine/routine/MainThread.h"
#include "engine/ui/Rectangle.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/manager/UIManager.h"
#include "ui/panels/PanelContainer.h"

/// Plays the complete game through its screens, in a small hidden window. Tests only see and press what players can see
/// and press:
///
///     Press("things/corner/tasks");       on the current screen
///     AnswerAllBoards();                  returns {"DailyRewards", "LeagueStart"}, for example
struct GameUiTest : testing::Test {
    GameUiTest() {
        Game.emplace();
        Game->Application.reset(); // the one without a window
        engine::Offscreen::Start(Game->Application, WindowSize);
        Profile::Instance().AuthenticationSettings.IsPrivacyPolicyAccepted = true; // otherwise the game asks first
    }
    /// Restarts the game, but returns as soon as it has closed: the next frames start it again.
    void CloseGame() {
        ZRApplication::BeginRestart();
        RunUntil([] { return !QualityManager::Inited(); }, 30'000, 0.004);
    }

    // ---- Time

    /// Calls RunFrame, and also advances the test's own clock and servers, if it has any.
    virtual void Step(double seconds) = 0;
    void Step() { Step(0.05); }
    /// Skips the drawing, which would take most of the time, unless TESTS_DRAW is in the environment.
    void RunFrame(double seconds) {
        if (!IsDrawn)
            engine::MainThread::Post([] { engine::Drawing::Current().SetHidden(true); }); // only for this frame
        Game->Application->Step(seconds);
    }
    void RunFor(double seconds) {
        for (; seconds > 0; seconds -= 0.05) Step();
    }
    /// Advances the game by `seconds` at a time, and throws after `maxSteps`. Sleeps in each step, since the condition
    /// may depend on other threads, which can be slow on a busy machine. Loading needs many short steps.
    template <class F> void RunUntil(F isDone, int maxSteps = 3000, double seconds = 0.05) {
        for (; !isDone(); Step(seconds)) {
            if (!Errors.empty()) throw base::Exception(Errors.front());
            if (--maxSteps < 0) throw base::Exception("Timed out. The current screen is " + ShownScreen());
            base::Thread::Sleep(std::chrono::milliseconds(1));
        }
    }
    void WaitForVillage() {
        RunUntil([] { return ClientProgram::IsVillageShown(); }, 30'000, 0.004);
        WaitUntilStable();
    }
    /// Waits until no screen opens or closes, and nothing waits for an answer.
    void WaitUntilStable() {
        int stableFrames = 0;
        RunUntil([&] {
            const bool isQuiet = !UIManager::IsUIBlock() && !UIMessageBoard::Instance().IsLoadingPanel() &&
                                 std::ranges::none_of(Containers(), [](const auto* container) {
                                     return container->IsNextPanelLoading();
                                 });
            stableFrames = isQuiet ? stableFrames + 1 : 0;
            return stableFrames > 15;
        });
    }

    // ---- What the player sees

    /// Returns the topmost container first.
    static std::vector<PanelContainer*> Containers() {
        std::vector<PanelContainer*> all{UIManager::ComicsContainer.Instance().Get(),
                                         UIManager::VillageIntroContainer.Instance().Get(),
                                         UIManager::VillageOverlayUpperContainer.Instance().Get(),
                                         UIManager::SubpanelsContainer.Instance().Get(),
                                         UIManager::UIVillageFrontend.Instance().Get(),
                                         UIManager::UIFrontend.Instance().Get()};
        std::erase(all, nullptr);
        return all;
    }
    static Panel* GetFrontPanel() {
        if (auto* const boards = UIMessageBoard::TryInstance(); boards && boards->CurrentMessage())
            return boards->CurrentMessage().Get();
        for (const auto* screens : Containers())
            if (screens->CurrentPanel()) return screens->CurrentPanel().Get();
        return nullptr;
    }
    /// Returns "BattleResultsPanel" or "DailyRewards", for example.
    static std::string ShownScreen() {
        if (!GetFrontPanel()) return "nothing";
        const auto* const board = dynamic_cast<const ZRMessageBoardPanel*>(GetFrontPanel());
        const std::string name = board ? base::EnumText(board->MessageType()) : GetFrontPanel()->GetObject().Name();
        return name.substr(0, name.find('(')); // without "(Clone)"
    }

    // ---- What the player presses

    void Press(const engine::SceneObject& widget) { Press(widget, *GetFrontPanel()); }
    void Press(const engine::SceneObject& widget, const Panel& screen) {
        const Vector3f position = screen.Camera()->WorldToScreen(widget.Position());
        engine::Input::Current().Report(engine::FingerDown{1, {position.X, position.Y}});
        RunFor(0.1);
        engine::Input::Current().Report(engine::FingerUp{1});
        RunFor(0.1);
    }
    void Press(const std::string& path) {
        const auto widget = GetFrontPanel()->GetObject().Find(path);
        if (!widget) throw base::Exception("There is no " + path + " on " + ShownScreen());
        Press(*widget);
    }
    /// Presses the first visible widget of that name, since lists are longer than their windows.
    void PressFirst(const std::string& name) {
        for (const auto& widget : GetFrontPanel()->GetObject().GetAllInChildren<engine::Rectangle>()) {
            const engine::SceneObject& object = widget->GetObject();
            const float x = GetFrontPanel()->Camera()->WorldToScreen(object.Position()).X;
            if (object.Name() == name && object.IsActiveInHierarchy() && x > 0 && x < float(WindowSize.X))
                return Press(object);
        }
        throw base::Exception("There is no " + name + " on " + ShownScreen());
    }
    /// Calls `press`, which leads to another screen, and waits until the old screen has closed.
    template <class F> void PressAndWaitForScreen(F press) {
        const std::string oldScreen = ShownScreen();
        press();
        RunUntil([&] { return ShownScreen() != oldScreen; });
        WaitUntilStable();
    }
    /// Leaves the current screen with the back button, which may first go back within the screen.
    void LeaveScreen() {
        const std::string oldScreen = ShownScreen();
        for (int steps = 0; ShownScreen() == oldScreen; RunFor(1)) {
            if (++steps > 5) throw base::Exception("There is no way back from " + oldScreen);
            PressBack();
            WaitUntilStable();
        }
    }
    void PressBack() {
        if (const auto closeButton = GetFrontPanel()->GetObject().Find("choice/close"))
            return Press(*closeButton); // the battle settings have their own button
        const auto header = UIManager::VillageHeader.Instance()->CurrentPanel();
        for (const char* path : {"canvas/header/close", "canvas/header/back"})
            if (const auto button = header->GetObject().Find(path); button->IsActiveInHierarchy())
                return Press(*button, *header);
        throw base::Exception("There is no way back from " + ShownScreen());
    }
    /// Presses the first button of the message board in front, or the second if the first leads to another screen. Also
    /// closes the results of a battle and the intro of the village. Returns false if nothing needs an answer.
    bool AnswerNextBoard() {
        if (const auto* const board = dynamic_cast<const ZRMessageBoardPanel*>(GetFrontPanel())) {
            if (ShownScreen() == "ChestReward") { // the chest must be opened first
                Press("window/open");
                RunUntil([&] { return board->Buttons()[0]->GetObject().IsActiveInHierarchy(); });
            }
            if (ShownScreen() == "ShowCards") { // unpacked before they can be received
                const auto receive = board->GetObject().Find("window/buttons/receive");
                RunUntil([&] { return receive->IsActiveInHierarchy(); });
                Press(*receive);
            } else
                Press(board->Buttons()[ShownScreen() == "PersonalOfferCreated"]->GetObject());
        } else if (ShownScreen() == "BattleResultsPanel")
            Press("window/bottom/close");
        else if (ShownScreen() == "VillageIntroPanel")
            Press(GetFrontPanel()->GetObject());
        else
            return false;
        return true;
    }
    /// Answers boards until no more open. Returns their names.
    std::vector<std::string> AnswerAllBoards() {
        std::vector<std::string> answeredBoards;
        for (WaitUntilStable(); answeredBoards.size() < 50; WaitUntilStable()) {
            std::string screen = ShownScreen();
            if (!AnswerNextBoard()) return answeredBoards;
            answeredBoards.push_back(std::move(screen));
        }
        throw base::Exception("New screens keep opening.");
    }

    /// Answers all boards and closes all screens until the village's main screen is shown.
    void ReturnToMainScreen() {
        for (AnswerAllBoards(); ShownScreen() != "MainVillagePanel"; AnswerAllBoards()) LeaveScreen();
    }
    void EnterBuilding(const std::string& building) {
        ReturnToMainScreen();
        const auto header = UIManager::VillageHeader.Instance()->CurrentPanel();
        Press(*header->GetObject().Find("canvas/menu_button"), *header);
        WaitUntilStable();
        PressAndWaitForScreen([&] { Press(*header->GetObject().Find("canvas/menu/fold/ways/" + building), *header); });
    }
    void EnterBuilding(const std::string& building, const std::string& path) {
        EnterBuilding(building);
        PressAndWaitForScreen([&] { Press("ways/" + path); });
    }

    // ---- Buildings, whose screens have two halves

    static Panel& GetHalf(PanelSide side) { return *VillageSubpanels::Current()->GetCurrentSubpanel(side); }
    void PressInHalf(PanelSide side, const std::string& path) {
        Press(*GetHalf(side).GetObject().Find(path), GetHalf(side));
        WaitUntilStable();
    }
    /// Presses the first row of that name.
    void PressFirstInHalf(PanelSide side, const std::string& name) {
        Press(*GetHalf(side).GetObject().FindInChildren(name), GetHalf(side));
        WaitUntilStable();
    }
    void ConfirmBoard() {
        WaitUntilStable();
        ASSERT_TRUE(AnswerNextBoard());
        WaitUntilStable();
    }

    static inline const Vector2i WindowSize = std::getenv("TESTS_DRAW") ? Vector2i(1280, 720) : Vector2i(320, 180);
    std::optional<::Program<ZR_EngineLauncher::Client::LauncherClient>> Game;
    bool IsDrawn = std::getenv("TESTS_DRAW");
    UnhandledErrors Errors;
};
