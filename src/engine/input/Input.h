#pragma once

#include "core/utils/Singleton.h"
#include "engine/input/Cursor.h"
#include "engine/input/InputAxes.h"
#include "engine/input/InputEvent.h"

#include <deque>

namespace engine {

enum class TouchPhase { Began, Moved, Stationary, Ended, Cancelled };

struct Touch {
    int32_t FingerId = 0; // a small number, reused after the finger is lifted
    TouchPhase Phase = TouchPhase::Began;
    Vector2f Position;    // in pixels from the lower left corner
    Vector2f Delta;       // since the previous frame
    float DeltaTime = 0;  // in seconds, since the last change of the touch
    int64_t DeviceId = 0; // the finger's ID on the device

    bool HasEnded() const noexcept { return Phase == TouchPhase::Ended || Phase == TouchPhase::Cancelled; }
};

/// The state of touch screen, mouse, keyboard and gamepads in this frame. Main thread only.
class Input {
public:
    /// With `isMouseFinger`, the mouse simulates touches, to test the game as on a phone.
    explicit Input(bool isMouseFinger = false) : m_isMouseFinger(isMouseFinger) {}
    Input(const Input&) = delete;
    /// The input of the running program.
    static Input& Current() { return *BX::Core::SingletonManual<Input>::Instance(); }

    /// True if the mouse simulates touches.
    bool IsMobile() const noexcept { return m_isMouseFinger; }

    /// The touches in this frame, the oldest first, including those that have just ended.
    const BXList<Touch>& Touches() const noexcept { return m_touches; }

    Vector2f MousePosition() const noexcept { return m_mousePosition; }
    const MouseButtons& Mouse() const noexcept { return m_mouse; }
    /// The movement of the wheel; positive away from the user.
    float WheelSteps() const noexcept { return m_analogValues.Mouse[size_t(MouseAxis::Wheel)]; }
    Cursor& MouseCursor() noexcept { return m_cursor; }
    const KeyButtons& Keys() const noexcept { return m_keys; }
    /// The characters typed in this frame, in UTF-8, with the codes of TypedText for editing keys and shortcuts.
    const std::string& Typed() const noexcept { return m_typed; }

    /// The names of the connected gamepads.
    const BXList<std::string>& Pads() const noexcept { return m_pads; }
    /// The value of one of the project's named axes, between -1 and 1 except for the mouse, and exactly 0 at rest.
    /// Throws ArgumentException if there is no axis with that name.
    float Axis(std::string_view name) const { return m_axes.Smoothed(name); }
    /// Like Axis, but without smoothing.
    float RawAxis(std::string_view name) const { return m_axes.Raw(name); }

    /// Set in each frame by the text field that is being edited. Otherwise, the desktop closes its on-screen keyboard,
    /// and keys type no letters.
    bool IsTyping = false;

    /// True if the player has touched the screen or used the mouse or keys in this frame.
    bool IsUsed() const noexcept { return m_isUsed || !m_touches.empty(); }

    // ---- For devices, and for tests that simulate them

    /// Takes effect in the next frame. A press and release within one frame are spread over two frames, so that no tap
    /// is lost.
    void Report(InputEvent event) { m_events.push_back(std::move(event)); }
    /// Called by the application at the start of each frame.
    void BeginFrame(float seconds);

private:
    bool IsTooSoon(const InputEvent& event) const;
    void Apply(const KeyChange& change) { m_keys.Set(change.Key, change.IsDown); }
    void Apply(const TypedText& typed) { m_typed += typed.Text; }
    void Apply(const MouseMove& move);
    void Apply(const MouseClick& click);
    void Apply(const WheelTurn& turn) { m_analogValues.Mouse[size_t(MouseAxis::Wheel)] += turn.Steps; }
    void Apply(const FingerDown& finger);
    void Apply(const FingerMove& finger);
    void Apply(const FingerUp& finger);
    void Apply(const PadChange& change);
    void Apply(const PadsChange& pads);

    static constexpr int64_t MouseFinger = -1;

    void BeginTouchFrame(float seconds);
    /// Returns null if there is no touch by that finger.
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
    AnalogValues m_analogValues;
    InputAxes m_axes;
    Cursor m_cursor;
    BX::Core::Registered<Input> m_registered{*this};
};

}
