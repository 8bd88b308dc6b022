#pragma once

#include "core/events/Event.h"
#include "core/math/SmallVectors.h"
#include "ui/panels/UIMessage.h"

namespace BX::Core::Engine::UILegacy {

class Control;
class IClicker;

/// A control under a finger, and who found it there.
struct ControlHit {
    engine::Handle<UILegacy::Control> Control;
    engine::Handle<IClicker> Clicker;
};

/// The finger that a control has to do with.
struct ControlTouch {
    static constexpr int32_t NoFinger = -1;

    int32_t FingerId = NoFinger;
    Vector3f ScreenPosition;        ///< in pixels
    Vector3f WorldPosition;         ///< as the camera sees it that shows what is under the finger
    BXList<ControlHit> AllControls; ///< under the finger, the first on top
    engine::Handle<Control> CapturedControl, CurrentControl, HoverControl, FocusedControl; ///< of the finger

    /// Keeps the memory of its list.
    void Clear();
};

/// Makes an object with a collider something to touch. A ControlInput tells it what fingers do. While it is switched
/// off it can't be pressed, and still covers what is behind it.
class Control : public engine::Component {
public:
    ActionNative<> EventDown, EventDownOnHoverIn, EventClick, EventRelease, EventPostRelease;
    ActionNative<> EventHoverIn, EventHoverOut, EventFocusGain, EventFocusLost, EventMove, EventDoubleClick;

    /// Fingers reach what is behind it while it isn't.
    bool Interactable = true;
    ControlTouch Touch;

    bool Pressed() const noexcept { return m_pressed; }
    bool Focused() const noexcept { return m_focused; }
    bool Hover() const noexcept { return m_hover; }
    /// Where it was last pressed. A finger that slid onto it doesn't count.
    Vector2f ClickPosition() const noexcept { return _clickPosition; }
    bool ReleaseOnHoverOut() const noexcept { return _releaseOnHoverOut; }
    bool PressOnHoverIn() const noexcept { return _pressOnHoverIn; }
    UIMessage& MessageDown() noexcept { return m_messageDown; }
    UIMessage& MessageClick() noexcept { return m_messageClick; }
    UIMessage& MessageRelease() noexcept { return m_messageRelease; }

    virtual bool IsCanBeFocused() const { return true; }
    /// Whether a finger has gone too far to hold it.
    bool ShouldBeReleased(Vector2f position) const;

    // ---- What a finger does. Code may do the same in its place.

    void Down();
    void Down(Vector2f position);
    virtual void DownOnHoverIn();
    /// A click. The control stays pressed until its release.
    void Up();
    void Release();
    /// What a finger does when it goes: a click, and the release.
    void Lift() {
        Up();
        Release();
    }
    void HoverIn();
    void HoverOut();
    void FocusGain();
    void FocusLost();
    void Move() { EventMove.SafeInvoke(); }
    void DoubleClick() { EventDoubleClick.SafeInvoke(); }
    RECORD(Control)

protected:
    virtual void SendMessageDown() { m_messageDown.SafeInvoke(); }
    virtual void SendMessageClick() { m_messageClick.SafeInvoke(); }
    virtual void SendMessageRelease() { m_messageRelease.SafeInvoke(); }

private:
    UIMessage m_messageDown, m_messageClick, m_messageRelease;
    bool _releaseOnHoverOut = false;
    bool _pressOnHoverIn = false; // by a finger that slides onto it
    bool _releaseOnDistance = false;
    float _releaseDistance = 0; // in pixels

    Vector2f _clickPosition;
    bool m_pressed = false, m_focused = false, m_hover = false;
};

}
