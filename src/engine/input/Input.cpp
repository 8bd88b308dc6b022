#include "engine/input/Input.h"

namespace engine {

static Vector2f Difference(Vector2f a, Vector2f b) { return {a.X - b.X, a.Y - b.Y}; }

namespace {

/// The change of a button, or of a touch, that an event causes.
struct ButtonChange {
    enum class Device { Keys, Mouse, Pad, Fingers } Source;
    int64_t Button;
    bool IsDown;

    std::optional<ButtonChange> GetRelease() const { return ButtonChange{Source, Button, false}; }
    bool operator==(const ButtonChange&) const = default;
};

std::optional<ButtonChange> ChangeOf(const InputEvent& event) {
    using enum ButtonChange::Device;
    if (const auto* key = std::get_if<KeyChange>(&event)) return {{Keys, int64_t(key->Key), key->IsDown}};
    if (const auto* click = std::get_if<MouseClick>(&event)) return {{Mouse, int64_t(click->Button), click->IsDown}};
    if (const auto* pad = std::get_if<PadChange>(&event); pad && pad->Part >= PadPart::A)
        return {{Pad, int64_t(pad->Part), pad->Value != 0}};
    if (const auto* finger = std::get_if<FingerDown>(&event)) return {{Fingers, finger->Finger, true}};
    if (const auto* finger = std::get_if<FingerUp>(&event)) return {{Fingers, finger->Finger, false}};
    return {};
}

/// If a player presses a button faster than frames are processed, pending events would pile up and delay the input more
/// and more. So only the last press of each button is kept, and the last of all taps.
void DropExtraPresses(std::deque<InputEvent>& events) {
    for (size_t i = 0; i < events.size();) {
        const auto press = ChangeOf(events[i]);
        const auto isNextPress = [&](const InputEvent& event) {
            return std::holds_alternative<FingerDown>(events[i]) ? std::holds_alternative<FingerDown>(event)
                                                                 : ChangeOf(event) == press;
        };
        const auto begin = events.begin() + ptrdiff_t(i);
        const auto release = press && press->IsDown
                                 ? std::ranges::find(begin, events.end(), press->GetRelease(), ChangeOf)
                                 : events.end();
        if (std::find_if(release, events.end(), isNextPress) == events.end()) {
            ++i;
            continue;
        }
        events.erase(release);
        events.erase(events.begin() + ptrdiff_t(i));
    }
}

}

void Input::BeginFrame(float seconds) {
    m_keys.BeginFrame();
    m_mouse.BeginFrame();
    m_padButtons.BeginFrame();
    m_typed.clear();
    IsTyping = false;
    m_analogValues.Mouse = {};
    BeginTouchFrame(seconds);
    // An event that is too early for this frame is postponed, with everything after it. Key events only postpone events
    // of the same key; otherwise, fast typing on a slow machine would delay clicks by seconds.
    std::vector<KeyChange> postponed;
    m_isUsed = false;
    for (; !m_events.empty(); m_events.pop_front()) {
        const auto* key = std::get_if<KeyChange>(&m_events.front());
        if (key && (IsTooSoon(*key) || std::ranges::count(postponed, key->Key, &KeyChange::Key) > 0))
            postponed.push_back(*key);
        else if (IsTooSoon(m_events.front()))
            break;
        else
            std::visit([&](const auto& event) { Apply(event); }, m_events.front());
        // Ignore gamepads, since their sticks are never quite still.
        m_isUsed |= !std::holds_alternative<PadChange>(m_events.front());
    }
    m_events.insert(m_events.begin(), postponed.begin(), postponed.end());
    DropExtraPresses(m_events);
    m_axes.Update(m_keys, m_mouse, m_analogValues, seconds);
}

/// True for the second change of a button in the same frame, and if the mouse moves away in the frame of a click.
bool Input::IsTooSoon(const InputEvent& event) const {
    if (std::holds_alternative<MouseMove>(event)) return m_mouse.WentUp(MouseButton::Left);
    if (const auto* key = std::get_if<KeyChange>(&event)) return m_keys.IsTooSoon(key->Key, key->IsDown);
    if (const auto* pad = std::get_if<PadChange>(&event)) return m_padButtons.IsTooSoon(pad->Part, pad->Value != 0);
    if (const auto* click = std::get_if<MouseClick>(&event)) {
        const bool isFinger = m_isMouseFinger && click->Button == MouseButton::Left;
        if (isFinger) return !click->IsDown && HasJustBegun(MouseFinger);
        return m_mouse.IsTooSoon(click->Button, click->IsDown);
    }
    const auto* finger = std::get_if<FingerUp>(&event);
    return finger && HasJustBegun(finger->Finger);
}

// ---- Mouse, keys and gamepads

void Input::Apply(const MouseMove& move) {
    m_mousePosition = move.Position;
    if (m_isMouseFinger) return Apply(FingerMove{MouseFinger, move.Position});
    m_analogValues.Mouse[size_t(MouseAxis::X)] += move.By.X;
    m_analogValues.Mouse[size_t(MouseAxis::Y)] += move.By.Y;
}

void Input::Apply(const MouseClick& click) {
    if (!m_isMouseFinger) return m_mouse.Set(click.Button, click.IsDown);
    if (click.Button != MouseButton::Left) return;
    if (click.IsDown)
        Apply(FingerDown{MouseFinger, m_mousePosition});
    else
        Apply(FingerUp{MouseFinger});
}

void Input::Apply(const PadChange& change) {
    if (change.Part == PadPart::None) return;
    m_analogValues.Pad[size_t(change.Part)] = change.Value;
    if (change.Part >= PadPart::A) m_padButtons.Set(change.Part, change.Value != 0);
}

void Input::Apply(const PadsChange& pads) {
    m_pads = pads.Names;
    m_padButtons = {};
    m_analogValues.Pad = {}; // a disconnected gamepad releases all its buttons
}

// ---- Touches

void Input::BeginTouchFrame(float seconds) {
    m_touches.RemoveAll([](const Touch& touch) { return touch.HasEnded(); });
    for (Touch& touch : m_touches) {
        touch.DeltaTime = seconds + (touch.Phase == TouchPhase::Stationary ? touch.DeltaTime : 0);
        touch.Phase = TouchPhase::Stationary;
        touch.Delta = {};
    }
}

void Input::Apply(const FingerDown& finger) {
    Touch touch;
    touch.FingerId = FreeFingerId();
    touch.DeviceId = finger.Finger;
    touch.Position = finger.Position;
    m_touches.Add(touch);
}

void Input::Apply(const FingerMove& finger) {
    Touch* touch = FindTouch(finger.Finger);
    if (!touch) return;
    const Vector2f movement = Difference(finger.Position, touch->Position);
    touch->Position = finger.Position;
    if (touch->Phase == TouchPhase::Began) return;
    touch->Delta = {touch->Delta.X + movement.X, touch->Delta.Y + movement.Y};
    touch->Phase = TouchPhase::Moved;
}

void Input::Apply(const FingerUp& finger) {
    if (Touch* touch = FindTouch(finger.Finger))
        touch->Phase = finger.IsCancelled ? TouchPhase::Cancelled : TouchPhase::Ended;
}

Touch* Input::FindTouch(int64_t deviceId) {
    const auto found = std::ranges::find_if(
        m_touches, [&](const Touch& touch) { return touch.DeviceId == deviceId && !touch.HasEnded(); });
    return found == m_touches.end() ? nullptr : &*found;
}

bool Input::HasJustBegun(int64_t deviceId) const {
    return std::ranges::any_of(
        m_touches, [&](const Touch& touch) { return touch.DeviceId == deviceId && touch.Phase == TouchPhase::Began; });
}

int32_t Input::FreeFingerId() const {
    int32_t id = 0;
    while (std::ranges::count(m_touches, id, &Touch::FingerId)) ++id;
    return id;
}

}
