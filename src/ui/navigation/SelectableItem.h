#pragma once

#include "engine/render/Camera.h"
#include "engine/scene/Bounds.h"
#include "ui/navigation/Navigable.h"
#include "ui/panels/UIBehaviour.h"

namespace ZR_Client::UI::Common {

/// The base class of widgets that can be selected with a gamepad: their position and whether they are active.
class SelectableBehaviour : public UIBehaviourBase, public ISelectableItem {
public:
    void OnInit() override;

    /// Also changes when the object is activated or deactivated.
    bool IsActive() const noexcept { return m_isActive; }
    void SetIsActive(bool isActive);

    Vector3f GetPosition() const override;
    engine::Rect GetRect() const override;
    engine::Rect GetPartOutside(const engine::Rect& other) const override;
    bool IsAvailableForSelect() const override { return m_isActive; }
    RECORD(SelectableBehaviour)

protected:
    void OnEnabled() override { SetIsActive(true); }
    void OnDisabled() override { SetIsActive(false); }
    /// Called by SetIsActive, even if the value hasn't changed.
    virtual void OnSetActive() {}
    engine::Bounds GetBounds() const;
    /// The camera that renders the item.
    virtual engine::Handle<engine::Camera> GetCamera() const;

private:
    bool m_isActive = true;
    engine::Handle<engine::SceneObject> m_boundsRootObject; // null: the widget's own object
};

/// Lets the player select and press a widget with a gamepad. A press has the same effect as a touch.
class SelectableItem : public SelectableBehaviour {
public:
    ActionNative<SelectableItem&> EventPlayTransitEffect; ///< raised when an idle item is selected

    SelectionState State() const noexcept { return m_state; }
    bool IsDestructive() const override { return m_isCareful; }
    /// Pressed and Activated last only for a moment: the state is Selected again when EventSelectionStateChanged is
    /// raised.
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

    engine::Handle<BX::Core::Engine::UILegacy::Control> m_activateOnSelectControl; // clicked on selection
    bool m_useCameraVillage = false;                                               // for items in the village scene
    bool m_isCareful = false;                                                      // the item's action can't be undone
    SelectionState m_state = SelectionState::Idle;
    bool m_isHeld = false; // pressed with a button of the gamepad
};

/// For the items of scrollable lists. Does the same as SelectableItem.
class ScrollSelectableItem final : public SelectableItem {
    RECORD(ScrollSelectableItem)
};

}

using ZR_Client::UI::Common::ScrollSelectableItem;
using ZR_Client::UI::Common::SelectableItem;
