#pragma once

#include "engine/render/DrawingTest.h"
#include "ui/ScreenTest.h"
#include "ui/boards/UIMessageBoard.h"

/// The client's boards on an empty screen, and a player who uses a finger and a keyboard. The answers are recorded.
struct BoardTest : ScreenTest {
    BoardTest() { CursorController::Instance().ForcedInputType = CursorController::InputType::MouseKeyboard; }

    void RunFrames(int count) {
        while (count-- > 0) App->Step(0.02);
    }
    /// Waits until the requested board has loaded, and has opened or closed. Others may be queued behind it.
    void WaitForBoard() {
        // IsLoadingPanel is also true while boards wait behind an open one, so the wait ends when a board has been open
        // for 500 frames. Until one opens, there is no limit, because loading can take long on a busy machine.
        int shownFrames = 0;
        while (Boards().IsLoadingPanel() && shownFrames < 500) {
            shownFrames = Boards().CurrentMessage() ? shownFrames + 1 : 0;
            App->Step(0.02);
            base::Thread::Sleep(std::chrono::milliseconds(1));
        }
        RunFrames(15);
    }
    static UIMessageBoard& Boards() { return UIMessageBoard::Instance(); }
    static ZRMessageBoardPanel& Board() { return dynamic_cast<ZRMessageBoardPanel&>(*Boards().CurrentMessage()); }
    /// Returns nullopt if there is no board.
    static std::optional<UIMessageBoardType> GetShownType() {
        return Boards().CurrentMessage() ? std::optional(Board().MessageType()) : std::nullopt;
    }
    /// Returns "NotEnoughGold", for example, or "no board".
    static std::string GetShownTypeName() {
        const auto type = GetShownType();
        return type ? base::EnumText(*type) : "no board";
    }
    static Handler<> MakeLogger(const char* line) {
        return [line] { engine::CallLog::Add(line); };
    }
    /// Shows a board whose first two buttons answer "yes" and "no". If drawing is enabled, its picture is saved in
    /// build/pictures/.
    template <class B = ZRMessageBoardPanel> B& ShowBoard(UIMessageBoardType type, MessageBoardArgs arguments = {}) {
        Boards().ShowMessage(type, {.FirstButtonCallback = MakeLogger("yes"),
                                    .SecondButtonCallback = MakeLogger("no"),
                                    .Args = std::move(arguments)});
        WaitForBoard();
        engine::CallLog::PopLines();
        SavePicture(base::EnumText(type));
        return dynamic_cast<B&>(Board());
    }
    static void SavePicture(const std::string& name) {
        if (std::getenv("TESTS_DRAW"))
            engine::DrawingTest::SavePicture(engine::Drawing::Current().ReadScreen(),
                                             "build/pictures/board_" + name + ".png");
    }
    void Hide() {
        if (const auto type = GetShownType()) Boards().HidePanel(*type);
        WaitForBoard();
    }

    void Tap(const engine::SceneObject& object) {
        const Vector3f position = Board().Camera()->WorldToScreen(object.Position());
        engine::Input::Current().Report(engine::FingerDown{1, {position.X, position.Y}});
        RunFrames(3);
        engine::Input::Current().Report(engine::FingerUp{1});
        RunFrames(3);
    }
    void Tap(int32_t button) { Tap(Board().Buttons()[button]->GetObject()); }
    void Press(engine::Key key) {
        for (const bool isDown : {true, false}) {
            engine::Input::Current().Report(engine::KeyChange{key, isDown});
            RunFrames(3);
        }
    }
};
