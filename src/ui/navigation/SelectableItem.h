#pragma once

#include "engine/render/Camera.h"
#include "engine/scene/Bounds.h"
#include "ui/navigation/Navigable.h"
#include "ui/panels/UIBehaviour.h"

namespace ZR_Client::UI::Common {

/// What widgets share that can be chosen with a gamepad: where they are, and whether they are there at all.
class SelectableBehaviour : public UIBehaviourBase, public ISelectableItem {
public:
    void OnInit() override;

    /// Switching its object on or off sets it too.
    bool IsActive() const noexcept { return m_isActive; }
    void SetIsActive(bool isActive);

    Vector3f GetPosition() const override;
    engine::Rect GetRect() const override;
    engine::Rect GetPartBeside(const engine::Rect& other) const override;
    bool IsAvailableForSelect() const override { return m_isActive; }
    RECORD(SelectableBehaviour)

protected:
    void OnEnabled() override { SetIsActive(true); }
    void OnDisabled() override { SetIsActive(false); }
    /// Also when nothing has changed.
    virtual void OnSetActive() {}
    engine::Bounds GetBounds() const;
    /// By which the player sees it.
    virtual engine::Handle<engine::Camera> GetCamera() const;

private:
    bool m_isActive = true;
    engine::Handle<engine::SceneObject> m_boundsRootObject; // none: its own object
};

/// Makes a widget one that gamepads choose and press. Its control takes that for fingers.
class SelectableItem : public SelectableBehaviour {
public:
    ActionNative<SelectableItem&> EventPlayTransitEffect; ///< it was idle, and is chosen now

    SelectionState State() const noexcept { return m_state; }
    bool IsCareful() const override { return m_isCareful; }
    /// A press and an activation end at once: it is chosen again when they are told.
    void SetSelectionState(SelectionState state) override;
    RECORD(SelectableItem)

protected:
    virtual void Pressed();
    virtual void Activate();
    engine::Handle<engine::Camera> GetCamera() const override;

private:
    void ScrollIntoView() const;
    void ShowChosen();
    void ShowIdle();

    engine::Handle<BX::Core::Engine::UILegacy::Control> m_activateOnSelectControl; // clicked as soon as it is chosen
    bool m_useCameraVillage = false;                                               // it stands in the village
    bool m_isCareful = false;
    SelectionState m_state = SelectionState::Idle;
    bool m_isHeld = false; // by a button of the gamepad
};

/// An item of a scroll list. A GamepadSubpanelBehaviour begins with the first of them.
class ScrollSelectableItem final : public SelectableItem {
    RECORD(ScrollSelectableItem)
};

}

using ZR_Client::UI::Common::ScrollSelectableItem;
using ZR_Client::UI::Common::SelectableItem;
