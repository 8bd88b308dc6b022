#pragma once

#include "engine/input/Input.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/touch/Clickers.h"

namespace BX::Core::Engine::UILegacy {

/// Turns what fingers do into events of controls. Its owner starts it, adds clickers, ticks it in each frame, and takes
/// the clickers away before it ends it.
///
/// Handlers may destroy controls, remove clickers and switch things off: a finger then goes on without them.
class ControlInput : public UIBehaviour {
public:
    ZRAction<engine::Handle<Control>> EventControlDown, EventControlMove, EventControlClick;

    /// Off: each frame of a touch is a move, however still the finger is.
    bool SensabilityEnabled = true;
    engine::Handle<Control> WaitDoubleClickControl; ///< was clicked once
    double FirstClickTime = 0;                      ///< since the scene was loaded
    int32_t InstanceID = 0;                         ///< tells several apart in the log

    void OnInit() override;
    void Tick();
    void TickTouch();
    /// Reads a mouse in place of fingers.
    void TickPC();
    /// As if all fingers and the mouse's button were lifted.
    void ReleaseAllControls();

    void AddClicker(const base::Ref<IClicker>& clicker);
    /// Fingers on what it found are gone at once.
    void RemoveClicker(const base::Ref<IClicker>& clicker);
    const BXList<base::Ref<IClicker>>& Clickers() const noexcept { return m_clickers; }
    /// The first of a class for which the condition holds, or none.
    template <class M> base::Ref<M> GetClicker(const std::function<bool(M&)>& isWanted = nullptr) const {
        for (const auto& clicker : m_clickers)
            if (M* match = dynamic_cast<M*>(clicker.Get()); match && (!isWanted || isWanted(*match)))
                return base::Ref<M>(match);
        return nullptr;
    }

    /// Under the finger that was looked at last.
    const BXList<ControlHit>& ControlHitInfos() const noexcept { return m_hits; }
    float CorrectedSensibility() const noexcept { return m_correctedSensibility; }
    void Log(std::string_view message) const;
    RECORD(ControlInput)

private:
    struct Finger : base::Object {
        explicit Finger(int32_t id) : Id(id) {}
        const int32_t Id;
        bool IsSeen = true; // in this frame
        bool HasMoved = false;
        Vector3f Position; // of the press, or of the last move
        engine::Handle<Control> Current, Captured, Hover, Focused;
        base::Ref<IClicker> Clicker;                 // has found the current control
        BXList<engine::Handle<Control>> SwitchedOff; // they were let go by distance, and wait for the finger's end
    };
    enum class Change { None, Begins, Ends };

    void OnPause(bool isPaused) override;
    void OnFocus(bool hasFocus) override;

    void Follow(int32_t fingerId, Vector3f position, Change change);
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
    bool IsTooNear(const Finger& finger, Vector3f position) const;

    float m_correctedSensibility = 0.02f; // the way to the first move, as a share of the screen's larger side
    float m_waitDoubleClickTime = 0.5f;   // seconds
    BXList<base::Ref<IClicker>> m_clickers;
    BXList<base::Ref<Finger>> m_fingers;
    BXList<ControlHit> m_hits;
    bool m_isCursorLate = false; // the press that has put a gamepad away counts in the next frame
};

}
