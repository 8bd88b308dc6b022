#pragma once

#include "engine/input/Input.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/touch/Clickers.h"

namespace BX::Core::Engine::UILegacy {

/// Converts touches into events of controls. Clickers find the controls. The owner initialises this object, adds
/// clickers, updates it every frame, and removes the clickers before deinitialising it.
///
/// Event handlers can destroy controls, remove clickers and deactivate objects: the finger then continues without them.
class ControlInput : public UIBehaviour {
public:
    /// EventControlDown gets null if a press hits no control.
    ZRAction<engine::Handle<Control>> EventControlDown, EventControlMove, EventControlClick;

    /// If true, move events begin once the finger has moved a little; if false, with the press. From then on, each
    /// frame raises one.
    bool SensabilityEnabled = true;
    engine::Handle<Control> WaitDoubleClickControl; ///< has been clicked once
    double FirstClickTime = 0;                      ///< in seconds since the scene was loaded
    int32_t InstanceID = 0;                         ///< identifies the instance in the log

    void OnInit() override;
    void Tick();
    void TickTouch();
    /// Reads the mouse instead of fingers.
    void TickPC();
    /// Acts as if all fingers and the mouse button were released.
    void ReleaseAllControls();

    void AddClicker(const base::Ref<IClicker>& clicker);
    /// Fingers on its controls are removed immediately.
    void RemoveClicker(const base::Ref<IClicker>& clicker);
    const BXList<base::Ref<IClicker>>& Clickers() const noexcept { return m_clickers; }
    /// Returns the first clicker of type M that satisfies the condition, or null.
    template <class M> base::Ref<M> GetClicker(const std::function<bool(M&)>& isWanted = nullptr) const {
        for (const auto& clicker : m_clickers)
            if (M* match = dynamic_cast<M*>(clicker.Get()); match && (!isWanted || isWanted(*match)))
                return base::Ref<M>(match);
        return nullptr;
    }

    /// The controls under the finger that was processed last.
    const BXList<ControlHit>& ControlHitInfos() const noexcept { return m_hits; }
    float CorrectedSensibility() const noexcept { return m_correctedSensibility; }
    void Log(std::string_view message) const;
    RECORD(ControlInput)

private:
    struct Finger : base::Object {
        explicit Finger(int32_t id) : Id(id) {}
        const int32_t Id;
        bool IsUpdated = true; // present in the current frame
        bool HasMoved = false;
        Vector3f Position;                                         // at the press or the last move event
        engine::Handle<Control> Current, Captured, Hover, Focused; // explained in ControlTouch
        base::Ref<IClicker> Clicker;                               // the clicker that has found the current control
        // Were released because the finger moved too far. Not Interactable until the finger is lifted.
        BXList<engine::Handle<Control>> ReleasedControls;
        void RestoreReleasedControls();
    };
    enum class Change { None, Begins, Ends };

    void OnPause(bool isPaused) override;
    void OnFocus(bool hasFocus) override;

    void UpdateFinger(int32_t fingerId, Vector3f position, Change change);
    base::Ref<Finger> FindFinger(int32_t id) const;
    void RemoveFinger(const base::Ref<Finger>& finger);
    void SetCurrentControl(Finger& finger, Vector3f position);
    void UpdateControlTouch(const engine::Handle<Control>& control, const Finger& finger, Vector3f position);
    void UpdateHover(Finger& finger);
    void UpdateFocus(Finger& finger);
    bool Capture(Finger& finger, Vector3f position);
    void SetControlDown(Finger& finger, Vector3f position);
    void SetControlDownOnHoverIn(Finger& finger, Vector3f position);
    void SetControlMove(Finger& finger, Vector3f position);
    void SetControlRelease(Finger& finger, Vector3f position);
    void UpdateDoubleClick(Control& control);
    bool IsWithinMoveThreshold(const Finger& finger, Vector3f position) const;

    float m_correctedSensibility = 0.02f; // the distance of the first move, relative to the longer screen side
    float m_waitDoubleClickTime = 0.5f;   // in seconds
    BXList<base::Ref<IClicker>> m_clickers;
    BXList<base::Ref<Finger>> m_fingers;
    BXList<ControlHit> m_hits;
    bool m_isPressDelayed = false; // the press has just ended the use of a gamepad, and is processed in the next frame
};

}
