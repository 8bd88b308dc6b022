#pragma once

#include "core/events/Event.h"
#include "core/math/SmallVectors.h"
#include "ui/panels/UIMessage.h"

namespace BX::Core::Engine::UILegacy {

class Control;
class IClicker;

/// A control under a finger, and the clicker that has found it.
struct ControlHit {
    engine::Handle<UILegacy::Control> Control;
    engine::Handle<IClicker> Clicker;
};

/// The finger that is interacting with a control.
struct ControlTouch {
    static constexpr int32_t NoFinger = -1;

    int32_t FingerId = NoFinger;
    Vector3f ScreenPosition;                 ///< in pixels
    Vector3f WorldPosition;                  ///< in world space, as seen by the camera that shows the touched control
    BXList<ControlHit> AllControls;          ///< under the finger, the topmost first
    engine::Handle<Control> CapturedControl; ///< pressed by the finger
    engine::Handle<Control> CurrentControl;  ///< the topmost of AllControls that is Interactable
    engine::Handle<Control> HoverControl;    ///< was last notified that the finger is above it
    engine::Handle<Control> FocusedControl;  ///< has the focus because the finger pressed it

    /// Resets everything, but keeps the memory of the list.
    void Clear();
};

/// Makes an object with a collider touchable. ControlInput notifies it of touches. While this component is off, the
/// object can't be pressed, but still blocks touches on what is behind it.
class Control : public engine::Component {
public:
    ActionNative<> EventDown, EventDownOnHoverIn, EventClick, EventRelease, EventPostRelease;
    ActionNative<> EventHoverIn, EventHoverOut, EventFocusGain, EventFocusLost, EventMove, EventDoubleClick;

    /// If false, touches pass through the control to what is behind it.
    bool Interactable = true;
    ControlTouch Touch;

    bool Pressed() const noexcept { return m_pressed; }
    bool Focused() const noexcept { return m_focused; }
    bool Hover() const noexcept { return m_hover; }
    /// The position of the last press. Fingers that slid onto the control don't count.
    Vector2f ClickPosition() const noexcept { return _clickPosition; }
    bool ReleaseOnHoverOut() const noexcept { return _releaseOnHoverOut; }
    bool PressOnHoverIn() const noexcept { return _pressOnHoverIn; }
    UIMessage& MessageDown() noexcept { return m_messageDown; }
    UIMessage& MessageClick() noexcept { return m_messageClick; }
    UIMessage& MessageRelease() noexcept { return m_messageRelease; }

    virtual bool IsCanBeFocused() const { return true; }
    /// True if a finger has moved too far away to keep the control pressed.
    bool ShouldBeReleased(Vector2f position) const;

    // ---- Touch actions. Code can call these to simulate touches.

    void Down();
    void Down(Vector2f position);
    virtual void DownOnHoverIn();
    /// Clicks the control, which stays pressed until Release is called.
    void Up();
    void Release();
    /// Simulates lifting the finger: clicks and releases the control.
    void ClickAndRelease() {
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
    bool _pressOnHoverIn = false; // when a finger slides onto it
    bool _releaseOnDistance = false;
    float _releaseDistance = 0; // in pixels

    Vector2f _clickPosition;
    bool m_pressed = false, m_focused = false, m_hover = false;
};

}
