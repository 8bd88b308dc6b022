/*
 * Feeds random input to a screen and collects the paths of the widgets that react. SubscribeTo
 * comes first and hooks handlers to the widgets' events; PressAndGetReactingWidgets then runs
 * rounds of PressRandomly, whose step callback must let the engine process the reported input. The
 * handlers write to one set, which is emptied at the start of a run and returned at its end.
 */
#pragma once

#include "app/utils/SceneBehaviourExtensions.h"
#include "engine/input/Input.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Toggle.h"
#include "ui/devices/CursorController.h"
#include "ui/locks/InputLocker.h"
#include "ui/manager/UIManager.h"
#include "ui/touch/Control.h"

#include <set>

/// Random presses with fingers, mouse, keys and a gamepad.
class RandomInput {
public:
    // The same seed repeats the same presses. A seed of 0 gives the same sequence as 1, since
    // std::minstd_rand replaces a zero state with 1.
    explicit RandomInput(int seed = 1) : m_random(uint32_t(seed)) {}

    /// Records which widgets of this screen are pressed or changed, except for those that are never locked.
    void SubscribeTo(const engine::SceneObject& screen) {
        // Inactive widgets are included, so one that is activated later is recorded too. Objects
        // created after this call are not.
        constexpr auto All = engine::Inactive::Included;
        for (const auto& control : screen.GetAllInChildren<BX::Core::Engine::UILegacy::Control>(All))
            if (control->EventDown || control->EventClick)
                RecordEvent(control->EventDown, *control); // other controls only cover what is behind them
        for (const auto& button : screen.GetAllInChildren<engine::Button>(All))
            RecordEvent(button->EventClicked, *button);
        for (const auto& toggle : screen.GetAllInChildren<engine::Toggle>(All))
            RecordEvent(toggle->EventChanged, *toggle);
        for (const auto& slider : screen.GetAllInChildren<engine::Slider>(All))
            RecordEvent(slider->EventChanged, *slider);
    }
    /// Returns the paths of the widgets that reacted.
    std::set<std::string> PressAndGetReactingWidgets(int32_t presses, const std::function<void()>& step) {
        // Drops reactions from before this run, so that the result covers these presses only.
        m_reactingWidgets.clear();
        // Rounds up to whole rounds of ten: 25 presses take three rounds, with 25, 15 and 5 left
        // at their starts.
        for (; presses > 0; presses -= 10) PressRandomly(step);
        return m_reactingWidgets;
    }
    /// Makes ten presses, which are released with the second step.
    void PressRandomly(const std::function<void()>& step) {
        using enum CursorController::InputType;
        // The forced type stays set after the round, until the next round picks another.
        CursorController::Instance().ForcedInputType = PickRandom(std::vector{Touch, MouseKeyboard, Gamepad});
        // Ten presses are five fingers, one mouse button, three keys and one gamepad part. The
        // same key can be drawn twice.
        std::array<engine::Key, 3> keys;
        std::ranges::generate(keys, [this] { return PickRandom(base::EnumValues<engine::Key>()); });
        engine::PadPart part = PickRandom(base::EnumValues<engine::PadPart>());
        // Escape and Start would ask whether to quit the game.
        std::ranges::replace(keys, engine::Key::Escape, engine::Key::Space);
        if (part == engine::PadPart::Start) part = engine::PadPart::A;
        constexpr int32_t First = 11, Last = 15; // lower numbers are for the fingers of GuidedPlayerTest
        for (int32_t finger = First; finger <= Last; ++finger) Report(engine::FingerDown{finger, RandomPosition()});
        Report(engine::MouseMove{RandomPosition()});
        // The first pass presses and the second releases. Both report their changes before step(),
        // so that the step sees them.
        for (const bool isDown : {true, false}) {
            Report(engine::MouseClick{engine::MouseButton::Left, isDown});
            for (const engine::Key key : keys) Report(engine::KeyChange{key, isDown});
            // Sticks and triggers have two directions, hence 1 or -1; 0 is the released position.
            Report(engine::PadChange{part, isDown ? PickRandom(std::vector{1.0f, -1.0f}) : 0});
            step();
            // Fingers are lifted after the first step, so the second step handles their release
            // together with that of the mouse, keys and gamepad.
            if (isDown)
                for (int32_t finger = First; finger <= Last; ++finger) Report(engine::FingerUp{finger});
        }
    }

private:
    template <class... A> void RecordEvent(ActionNative<A...>& event, engine::Component& widget) {
        if (widget.GetObject().Get<NeverLocked>()) return;
        // The path is taken once, at subscription, so a widget that is renamed or moved later
        // keeps its old one. The handler holds this, so the object must stay where it is while
        // subscribed.
        m_subscriptions.Add(
            event, [this, name = SceneBehaviourExtensions::GetPath(widget)](A...) { m_reactingWidgets.insert(name); });
    }
    static void Report(engine::InputEvent event) { engine::Input::Current().Report(std::move(event)); }
    // The list must not be empty, because the remainder of a division by zero is undefined.
    template <class T> T PickRandom(const std::vector<T>& values) { return values[m_random() % values.size()]; }
    Vector2f RandomPosition() {
        const Vector2i size = UIManager::Instance().UICamera()->PixelSize();
        // Braces evaluate from left to right, so X is drawn before Y and a seed stays repeatable.
        return {float(m_random() % size.X), float(m_random() % size.Y)};
    }

    std::minstd_rand m_random;
    std::set<std::string> m_reactingWidgets;
    // Declared last and thus destroyed first, before the set into which the handlers write.
    Subscriptions m_subscriptions;
};
