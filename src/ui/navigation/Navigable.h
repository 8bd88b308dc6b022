#pragma once

#include "base/Enum.h"
#include "core/events/Event.h"
#include "core/math/SmallVectors.h"
#include "core/math/Vector3f.h"
#include "engine/render/Rect.h"
#include "engine/scene/Handle.h"

// The parts of a screen that gamepads and keys can use. A panel has a widget that implements IPanel and collects two
// types of items. Selectable items are selected one at a time, and can be pressed. Inputable items listen to buttons
// and sticks, all at the same time. Input processors track the visible panels, and send the input to the topmost one.

class JoystickInputController;
struct ISelectableItem;
struct IInputableGamepadItem;

ENUM(SelectionState, int32_t, Idle, Selected, Pressed, Activated)

using Selectable = engine::Handle<ISelectableItem>;
using Inputable = engine::Handle<IInputableGamepadItem>;

struct ISelectableItem {
    ActionNative<Selectable> EventAvailableForSelectChanged;
    ActionNative<Selectable, SelectionState> EventSelectionStateChanged;

    virtual ~ISelectableItem() = default;
    virtual Vector3f GetPosition() const = 0; ///< in pixels on the screen
    virtual engine::Rect GetRect() const = 0; ///< in pixels on the screen
    /// Returns the rectangle of the item's outermost parent that doesn't overlap `other`, or the item's own if all do.
    virtual engine::Rect GetPartOutside(const engine::Rect& other) const { return GetRect(); }
    virtual void SetSelectionState(SelectionState state) = 0;
    virtual bool IsAvailableForSelect() const = 0;
    /// True if the item's action can't be undone. It is selected only when the player moves to it, and its screen
    /// always starts with the same item, so that repeated presses never trigger the action by accident.
    virtual bool IsDestructive() const { return false; }
};

/// Marks an item that listens to gamepads and keys. It implements any of the listeners below.
struct IInputableGamepadItem {
    virtual ~IInputableGamepadItem() = default;
};

/// Notified when its panel starts and stops receiving input.
struct IInputableGamepadReactionListener {
    virtual void StartReaction(JoystickInputController& controller) = 0;
    virtual void StopReaction(JoystickInputController& controller) = 0;
};
struct IInputableGamepadButtonDownListener {
    virtual void OnButtonDown(const std::string& buttonName) = 0;
};
struct IInputableGamepadButtonUpListener {
    virtual void OnButtonUp(const std::string& buttonName) = 0;
};
struct IInputableGamepadJoystickListener {
    /// The components X and Y of the direction are -1, 0 or 1.
    virtual void OnJoystickMoved(const std::string& axisX, const std::string& axisY, Vector3i direction) = 0;
};
struct IInputableGamepadTriggerListener {
    /// The component Z of the direction is -1, 0 or 1.
    virtual void OnTriggerMoved(const std::string& triggerName, Vector3i direction) = 0;
};

/// Decides which of several visible panels receives input.
enum class PanelRank {
    Shared,    ///< its buttons work at the same time as those of the current screen
    Screen,    ///< the latest screen receives input
    Exclusive, ///< receives all input, even if another screen appears later
    Board,     ///< like Exclusive, but with priority over all of the above
    BoardMenu  ///< has priority even over the board that it belongs to
};

namespace ZR_Client::UI::Common {
struct IPanel;
}
using NavigablePanel = engine::Handle<ZR_Client::UI::Common::IPanel>;

struct ISelectableContainer {
    virtual void OnSelectableRegistered(const NavigablePanel& panel, const Selectable& item) = 0;
    virtual void OnSelectableDeregistered(const NavigablePanel& panel, const Selectable& item) = 0;
};
struct IInputableContainer {
    virtual void OnInputableRegistered(const NavigablePanel& panel, const Inputable& item) = 0;
    virtual void OnInputableDeregistered(const NavigablePanel& panel, const Inputable& item) = 0;
};
/// Receives the items of a panel.
struct IInputContainer : ISelectableContainer, IInputableContainer {};

namespace ZR_Client::UI::Common {

/// A panel as input processors see it.
struct IPanel {
    ActionNative<NavigablePanel> EventShow, EventHide;
    ActionNative<NavigablePanel, Selectable> EventItemSelected; ///< raised to select an item; null clears the selection

    virtual ~IPanel() = default;
    /// Null if the panel has no start item.
    virtual Selectable GetStartSelectableItem() = 0;
    /// Reports all current items to the container, and then each item that is added or removed. With `isAdded` false,
    /// reports that all items are removed.
    virtual void HandleInputCollection(IInputContainer& container, bool isAdded) = 0;
    /// True if the panel restores the last selection when it is shown again.
    virtual bool NeedSaveLastElement() const = 0;
    virtual PanelRank Rank() const { return PanelRank::Screen; }
};

/// Registers a panel with the input processors.
struct IProcessorRegistrator {
    virtual ~IProcessorRegistrator() = default;
    virtual void RegisterOwner(const NavigablePanel& owner) = 0;
    virtual void DeregisterOwner(const NavigablePanel& owner) = 0;
};

}

/// Selects items by their position. Each function returns the current item if there is no better one.
struct INextItemSelector : base::Object {
    virtual Selectable GetNext(const Selectable& current, const BXList<Selectable>& items, Vector3i direction) = 0;
    /// Returns the item under a pointer at this position; Y is measured from the top of the screen.
    virtual Selectable GetBottom(const Selectable& current, const BXList<Selectable>& items, Vector3i position) = 0;
    virtual Selectable GetNearest(const Selectable& current, const BXList<Selectable>& items) = 0;
};
