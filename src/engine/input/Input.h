#pragma once

#include "core/utils/Singleton.h"
#include "engine/input/Cursor.h"
#include "engine/input/InputAxes.h"
#include "engine/input/InputEvent.h"

#include <deque>

namespace engine {

enum class TouchPhase { Began, Moved, Stationary, Ended, Cancelled };

struct Touch {
    int32_t FingerId = 0; // a small number, free again once the finger is gone
    TouchPhase Phase = TouchPhase::Began;
    Vector2f Position;   // in pixels, from the lower left corner
    Vector2f Delta;      // since the frame before
    float DeltaTime = 0; // seconds since the touch last changed
    int64_t DeviceId = 0;

    bool HasEnded() const noexcept { return Phase == TouchPhase::Ended || Phase == TouchPhase::Cancelled; }
};

/// What the player does with fingers, mouse, keys and gamepads, as it stands in this frame. Main thread only.
class Input {
public:
    /// Where a mouse stands for a finger, the game can be tried as on a phone.
    explicit Input(bool isMouseFinger = false) : m_isMouseFinger(isMouseFinger) {}
    Input(const Input&) = delete;
    /// What the player does with the running program.
    static Input& Current() { return *BX::Core::SingletonManual<Input>::Instance(); }

    /// Whether the player has fingers and no mouse.
    bool IsMobile() const noexcept { return m_isMouseFinger; }

    /// The fingers of this frame, the oldest first. One that has gone is still among them.
    const BXList<Touch>& Touches() const noexcept { return m_touches; }

    Vector2f MousePosition() const noexcept { return m_mousePosition; }
    const MouseButtons& Mouse() const noexcept { return m_mouse; }
    /// How far the wheel was turned, away from the user.
    float WheelSteps() const noexcept { return m_turned.Mouse[size_t(MouseAxis::Wheel)]; }
    Cursor& MouseCursor() noexcept { return m_cursor; }
    const KeyButtons& Keys() const noexcept { return m_keys; }
    /// Characters of this frame: UTF-8, with those of TypedText for backspace, return and shortcuts.
    const std::string& Typed() const noexcept { return m_typed; }

    /// Names of the gamepads that are connected.
    const BXList<std::string>& Pads() const noexcept { return m_pads; }
    /// A named axis of the project, between -1 and 1 but for the mouse. Exactly 0 at rest. Throws ArgumentException
    /// when there is none of that name.
    float Axis(std::string_view name) const { return m_axes.Smoothed(name); }
    /// The same without smoothing.
    float RawAxis(std::string_view name) const { return m_axes.Raw(name); }

    /// Whether the player has done anything in this frame with fingers, mouse or keys.
    bool IsUsed() const noexcept { return m_isUsed || !m_touches.empty(); }

    // ---- For devices, and tests in their place

    /// Counts from the next frame on. What begins and ends within one frame is seen in two, so no tap gets lost.
    void Report(InputEvent event) { m_events.push_back(std::move(event)); }
    /// The application calls it before all others have the frame.
    void BeginFrame(float seconds);

private:
    bool IsTooSoon(const InputEvent& event) const;
    void Apply(const KeyChange& change) { m_keys.Set(change.Key, change.IsDown); }
    void Apply(const TypedText& typed) { m_typed += typed.Text; }
    void Apply(const MouseMove& move);
    void Apply(const MouseClick& click);
    void Apply(const WheelTurn& turn) { m_turned.Mouse[size_t(MouseAxis::Wheel)] += turn.Steps; }
    void Apply(const FingerDown& finger);
    void Apply(const FingerMove& finger);
    void Apply(const FingerUp& finger);
    void Apply(const PadChange& change);
    void Apply(const PadsChange& pads);

    static constexpr int64_t MouseFinger = -1;

    void AgeTouches(float seconds);
    /// None when no such finger touches the screen.
    Touch* FindTouch(int64_t deviceId);
    bool HasJustBegun(int64_t deviceId) const;
    int32_t FreeFingerId() const;

    const bool m_isMouseFinger;
    bool m_isUsed = false;
    std::deque<InputEvent> m_events;
    BXList<Touch> m_touches;
    Vector2f m_mousePosition;
    MouseButtons m_mouse;
    KeyButtons m_keys;
    PadButtons m_padButtons;
    std::string m_typed;
    BXList<std::string> m_pads;
    Turned m_turned;
    InputAxes m_axes;
    Cursor m_cursor;
    BX::Core::Registered<Input> m_registered{*this};
};

}
