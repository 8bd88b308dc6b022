#pragma once

#include "client/village/ScreenActions.h"
#include "client/village/VillageUiTest.h"
#include "ui/context/ContextMenu.h"
#include "ui/lists/UIScrollableArea.h"
#include "ui/touch/Control.h"

/// Presses random widgets with fingers and mouse, also while screens open and close. SEED in the environment changes
/// the random numbers.
struct RandomUiTest : VillageUiTest {
    using Control = BX::Core::Engine::UILegacy::Control;
    using VillageUiTest::VillageUiTest;

    void RunFrames(int count) {
        while (count-- > 0) Step(1.0 / 60);
    }
    int RandomIndex(int count) { return int(m_random() % uint32_t(count)); }
    template <class T> const T& PickRandom(const std::vector<T>& things) {
        return things[RandomIndex(int(things.size()))];
    }

    // ---- What the player sees

    struct Pressable {
        std::string Path; ///< "/left/SmithEquipment/content/ready/list/content/item"
        Vector2f ScreenPosition;
    };
    static void AddPressables(std::vector<Pressable>& pressables, const Panel& screen) {
        for (const auto& control : screen.GetObject().GetAllInChildren<Control>()) {
            const Vector2f position = PositionOf(*control, screen);
            if (!IsReached(*control, position)) continue;
            std::string path;
            for (const auto* part = &control->GetObject(); part && part != &screen.GetObject();
                 part = part->Parent().Get())
                path = "/" + base::Replace(part->Name(), "(Clone)", "") + path;
            pressables.push_back({path, position});
        }
    }
    /// Returns the widgets on the screen in front and in the header above it.
    static std::vector<Pressable> GetPressables() {
        std::vector<Pressable> pressables;
        if (GetFrontPanel()) AddPressables(pressables, *GetFrontPanel());
        const auto header = UIManager::VillageHeader.Instance();
        if (header && header->CurrentPanel()) AddPressables(pressables, *header->CurrentPanel());
        return pressables;
    }
    static Vector2f PositionOf(const engine::Component& widget, const Panel& screen) {
        const Vector3f position = screen.Camera()->WorldToScreen(widget.GetObject().Position());
        return {position.X, position.Y};
    }
    /// True if a press at the position reaches the button, and no other widget is above it.
    static bool IsReached(const Control& button, Vector2f position) {
        if (button.GetObject().Get<ZR_Client::UI::ContextMenu::ContextButton>()) return true; // handles its own input
        for (const auto& clicker : UIManager::Instance().ControlInput().Clickers())
            for (const auto& hit : clicker->GetAllControls({position.X, position.Y, 0}))
                if (hit.Control->Interactable) return hit.Control.Get() == &button;
        return false;
    }
    /// Returns the position of a random widget of this name. "yes" is the first button of the message board in front.
    std::optional<Vector2f> FindPosition(std::string_view name) {
        if (name == "yes") {
            const auto* const board = dynamic_cast<const ZRMessageBoardPanel*>(GetFrontPanel());
            if (AvoidsExchanges && ShownScreen().starts_with("NotEnough")) return {};
            return board && !board->Buttons().empty() ? std::optional(PositionOf(*board->Buttons()[0], *board))
                                                      : std::nullopt;
        }
        std::vector<Pressable> pressables = GetPressables();
        std::erase_if(pressables,
                      [&](const Pressable& thing) { return !thing.Path.ends_with("/" + std::string(name)); });
        return pressables.empty() ? std::nullopt : std::optional(PickRandom(pressables).ScreenPosition);
    }

    // ---- What the player presses

    bool AvoidsExchanges = false;         ///< never exchanges gold for missing resources
    std::set<std::string> PressedWidgets; ///< by PressNew

    void PressEscape() {
        for (const bool isDown : {true, false}) {
            engine::Input::Current().Report(engine::KeyChange{engine::Key::Escape, isDown});
            RunFrames(2);
        }
    }
    /// Presses Escape until the village's main screen is shown.
    void ReturnToMainScreen() {
        for (int steps = 0; steps < 30; ++steps) {
            WaitUntilStable();
            if (ShownScreen() == "MainVillagePanel") return;
            ShownScreen() == "BattlePassChoiceReward" ? Press() : PressEscape(); // a reward has to be chosen there
        }
        throw base::Exception("There is no way back from " + ShownScreen());
    }
    void PressAt(Vector2f position, bool byMouse) {
        // These boards would take the player's village away.
        if (const auto board = ShownScreen(); board == "DeleteAccount" || board == "ChangeAccount")
            return PressEscape();
        engine::Input& input = engine::Input::Current();
        const int finger = 1 + RandomIndex(3);
        if (byMouse) input.Report(engine::MouseMove{position});
        for (const bool isDown : {true, false}) {
            if (byMouse)
                input.Report(engine::MouseClick{engine::MouseButton::Left, isDown});
            else if (isDown)
                input.Report(engine::FingerDown{finger, position});
            else
                input.Report(engine::FingerUp{finger});
            RunFrames(1 + RandomIndex(2));
        }
    }
    void Drag(Vector2f from, Vector2f to) {
        engine::Input& input = engine::Input::Current();
        input.Report(engine::FingerDown{1, from});
        for (int step = 1; step <= 10; ++step) {
            RunFrames(1);
            const float fraction = float(step) / 10;
            input.Report(engine::FingerMove{1, {std::lerp(from.X, to.X, fraction), std::lerp(from.Y, to.Y, fraction)}});
        }
        RunFrames(2);
        input.Report(engine::FingerUp{1});
        RunFrames(3);
    }
    Vector2f RandomPosition() {
        std::vector<Pressable> pressables;
        if (GetFrontPanel()) AddPressables(pressables, *GetFrontPanel());
        const auto header = UIManager::VillageHeader.Instance();
        if (header && header->CurrentPanel() && (pressables.empty() || RandomIndex(4) == 0))
            AddPressables(pressables, *header->CurrentPanel());
        if (pressables.empty() || RandomIndex(6) == 0)
            return {float(RandomIndex(WindowSize.X)), float(RandomIndex(WindowSize.Y))};
        return PickRandom(pressables).ScreenPosition;
    }
    /// Presses something on this screen that hasn't been pressed yet, and returns false if there is nothing left.
    /// Message boards are answered each time, mostly with yes.
    bool PressNew() {
        if (dynamic_cast<const ZRMessageBoardPanel*>(GetFrontPanel())) {
            const auto yes = RandomIndex(4) ? FindPosition("yes") : std::nullopt;
            PressAt(yes ? *yes : RandomPosition(), RandomIndex(3) == 0);
            RunFrames(RandomIndex(20));
            return true;
        }
        std::vector<Pressable> pressables = GetPressables();
        // The header is the same on all screens, except for the upgrade of the screen's building.
        const auto nameOf = [screen = ShownScreen()](const Pressable& thing) {
            const bool isEverywhere =
                thing.Path.starts_with("/canvas/header/") && thing.Path.find("/upgrade/") == thing.Path.npos;
            return isEverywhere ? thing.Path : screen + thing.Path;
        };
        std::erase_if(pressables, [&](const Pressable& thing) { return PressedWidgets.contains(nameOf(thing)); });
        if (pressables.empty()) return false;
        const Pressable& thing = PickRandom(pressables);
        PressedWidgets.insert(nameOf(thing));
        PressAt(thing.ScreenPosition, RandomIndex(3) == 0);
        RunFrames(RandomIndex(20));
        return true;
    }
    /// Presses a random widget or place, once or several times in a row.
    void Press() {
        const bool byMouse = RandomIndex(3) == 0;
        const Vector2f position = RandomPosition();
        PressAt(position, byMouse);
        while (RandomIndex(2)) {
            RunFrames(1 + RandomIndex(15));
            PressAt(RandomIndex(3) ? position : RandomPosition(), byMouse);
        }
        RunFrames(RandomIndex(20));
    }

    // ---- What the player wants to do

    /// Opens the action's screen, and presses its widgets.
    void DoAction(const ScreenAction& action) {
        action.OpenScreen();
        std::string_view previousStep;
        for (const std::string_view step : base::Split(action.WidgetNames, " ")) {
            const size_t drag = step.find('>');
            const auto position = FindOrScrollTo(step.substr(0, drag), std::exchange(previousStep, step));
            if (!position) continue; // not needed, or not available today
            if (drag != step.npos) {
                if (const auto target = FindPosition(step.substr(drag + 1))) Drag(*position, *target);
                continue;
            }
            const bool byMouse = RandomIndex(3) == 0;
            PressAt(*position, byMouse);
            if (RandomIndex(4) == 0) {
                RunFrames(1 + RandomIndex(15));
                PressAt(*position, byMouse);
            }
            RunFrames(RandomIndex(20));
            if (step == "yes") ConfirmUntilClosed();
        }
    }

private:
    /// Looks for a widget to press, scrolling lists if necessary. If the widget doesn't appear, presses the previous
    /// one again.
    std::optional<Vector2f> FindOrScrollTo(std::string_view name, std::string_view previousName) {
        for (int timeout = 200; timeout > 0; RunFrames(1)) {
            if (UIManager::IsUIBlock()) continue;
            if (const auto position = FindPosition(name)) return position;
            if (--timeout % 50 != 0 || !GetFrontPanel()) continue;
            const auto previousPosition =
                timeout % 100 == 0 && previousName != "yes" ? FindPosition(previousName) : std::nullopt;
            previousPosition ? PressAt(*previousPosition, /*byMouse*/ false) : ScrollLists();
        }
        return {};
    }
    void ScrollLists() {
        std::vector<Vector2f> positions;
        for (const auto& list : GetFrontPanel()->GetObject().GetAllInChildren<UIScrollableArea>())
            positions.push_back(PositionOf(*list, *GetFrontPanel()));
        for (const Vector2f position : positions) Drag(position, {position.X, position.Y + 40});
    }
    /// Presses "yes" until the board closes, since a board that is still opening ignores it.
    void ConfirmUntilClosed() {
        for (int tries = 0; tries < 5; ++tries) {
            RunFrames(30);
            if (UIManager::IsUIBlock()) continue;
            const auto position = FindPosition("yes");
            if (!position) return;
            PressAt(*position, /*byMouse*/ false);
        }
    }

    std::minstd_rand m_random{uint32_t(EnvironmentNumber("SEED", 1))};
};
