#pragma once

#include "base/Enum.h"
#include "core/events/Event.h"
#include "core/math/SmallVectors.h"
#include "core/math/Vector3f.h"
#include "engine/render/Rect.h"
#include "engine/scene/Handle.h"

// What gamepads and keys can reach on a screen. A panel has a widget that is its IPanel and collects two kinds of
// items. Selectable ones can be chosen, one at a time, and pressed. Inputable ones listen to buttons and sticks, all at
// the same time. Input processors follow the panels that are shown, and give the input to the one on top.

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
    virtual Vector3f GetPosition() const = 0; ///< in pixels of the screen
    virtual engine::Rect GetRect() const = 0; ///< the same
    /// The largest part of the screen that has it, and not the other one.
    virtual engine::Rect GetPartBeside(const engine::Rect& other) const { return GetRect(); }
    virtual void SetSelectionState(SelectionState state) = 0;
    virtual bool IsAvailableForSelect() const = 0;
    /// What it does can't be taken back: it is only chosen by a step to it, and its screen begins at the same place
    /// each time, so that the same presses never lead there by themselves.
    virtual bool IsCareful() const { return false; }
};

/// Marks what listens to gamepads and keys. It is as many of the listeners below as it needs.
struct IInputableGamepadItem {
    virtual ~IInputableGamepadItem() = default;
};

/// Is told when its panel gets the input, and when it is taken away.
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
    /// The direction is -1, 0 or 1 in x and in y.
    virtual void OnJoystickMoved(const std::string& axisX, const std::string& axisY, Vector3i direction) = 0;
};
struct IInputableGamepadTriggerListener {
    /// The direction is -1, 0 or 1 in z.
    virtual void OnTriggerMoved(const std::string& triggerName, Vector3i direction) = 0;
};

/// Who has the input when several panels are shown.
enum class PanelRank {
    Beside,     ///< nobody: its buttons act together with those of the screen that has it
    Screen,     ///< the latest
    Alone,      ///< this one, whatever screen comes later, and nothing beside it
    Board,      ///< the same, before all others
    MenuOfBoard ///< even before the board that it belongs to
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
/// Whoever wants to know the items of a panel.
struct IInputContainer : ISelectableContainer, IInputableContainer {};

namespace ZR_Client::UI::Common {

/// What input processors see of a panel.
struct IPanel {
    ActionNative<NavigablePanel> EventShow, EventHide;
    ActionNative<NavigablePanel, Selectable> EventItemSelected; ///< it wants that item to be chosen, or none

    virtual ~IPanel() = default;
    /// None when it has nothing to begin with.
    virtual Selectable GetStartSelectableItem() = 0;
    /// Tells the container of all items that there are, and of what comes and goes from now on; or that all have gone.
    virtual void HandleInputCollection(IInputContainer& container, bool isAdded) = 0;
    /// Whether the player finds the item chosen that he left.
    virtual bool NeedSaveLastElement() const = 0;
    virtual PanelRank Rank() const { return PanelRank::Screen; }
};

/// Brings a panel to those who give it input.
struct IProcessorRegistrator {
    virtual ~IProcessorRegistrator() = default;
    virtual void RegisterOwner(const NavigablePanel& owner) = 0;
    virtual void DeregisterOwner(const NavigablePanel& owner) = 0;
};

}

/// Chooses among items by where they are. Each answers the current one when no other will do.
struct INextItemSelector : base::Object {
    virtual Selectable GetNext(const Selectable& current, const BXList<Selectable>& items, Vector3i direction) = 0;
    /// Under a point of the screen, counted from the top.
    virtual Selectable GetBottom(const Selectable& current, const BXList<Selectable>& items, Vector3i position) = 0;
    virtual Selectable GetNearest(const Selectable& current, const BXList<Selectable>& items) = 0;
};
