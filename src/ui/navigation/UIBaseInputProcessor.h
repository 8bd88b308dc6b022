#pragma once

#include "core/collections/BXDictionary.h"
#include "ui/devices/CursorController.h"
#include "ui/devices/JoystickInputController.h"
#include "ui/navigation/Navigable.h"

/// True for widgets of the header that the village's screens share.
bool IsInVillageHeader(const Selectable& item);

/// Sends the input of buttons and sticks to the topmost visible panel while the player uses the matching device. If the
/// device can navigate, the processor also selects and presses one of the panel's items. The rank of a panel determines
/// its position in the stack. Panels of rank Shared aren't in the stack, but also receive input.
///
/// Items can hide and remove panels while they are being notified.
class UIBaseInputProcessor : public base::Object, public IInputListener {
public:
    ~UIBaseInputProcessor() override { DeInit(); }

    ActionNative<Selectable> EventItemChanged; ///< raised when the stick has selected another item
    std::string ActivateButton;                ///< the button that presses the selected item
    std::string AxisX, AxisY;                  ///< the stick that moves the selection

    void Init(JoystickInputController& input, base::Ref<INextItemSelector> selector);
    void DeInit();
    /// Starts tracking the panel. Throws ArgumentException if it is registered already.
    void RegisterOwner(const NavigablePanel& owner);
    void DeregisterOwner(const NavigablePanel& owner);

    /// Null if nothing is selected.
    const Selectable& CurrentItem() const noexcept { return m_currentItem; }
    /// The visible panels, the topmost last.
    const BXList<NavigablePanel>& PanelStack() const noexcept { return m_panelStack; }

protected:
    explicit UIBaseInputProcessor(bool isForNavigation) : m_isForNavigation(isForNavigation) {}

private:
    /// The items of a panel. The processor uses them while they are active.
    class PanelInputItems : public base::Object, public IInputContainer {
    public:
        PanelInputItems(UIBaseInputProcessor& processor, const NavigablePanel& owner);
        void SetActive(bool isActive);
        Selectable GetStartItem() const;

        const NavigablePanel Owner;
        BXList<Selectable> SelectableItems;
        BXList<Inputable> InputableItems;
        Selectable LastSelectedElement;
        bool IsActive = false;

    private:
        void OnSelectableRegistered(const NavigablePanel& panel, const Selectable& item) override;
        void OnSelectableDeregistered(const NavigablePanel& panel, const Selectable& item) override;
        void OnInputableRegistered(const NavigablePanel& panel, const Inputable& item) override;
        void OnInputableDeregistered(const NavigablePanel& panel, const Inputable& item) override;

        UIBaseInputProcessor& m_processor;
    };

    /// True while the player uses a device that this processor is for.
    bool IsNeedAppearElements() const;
    bool IsNeedSelectElements() const noexcept { return m_isForNavigation; }
    void OnLastInputChanged(CursorController::InputType type) override;

    // Panels
    void OnPanelShow(const NavigablePanel& panel);
    void OnPanelHide(const NavigablePanel& panel);
    void Push(const NavigablePanel& panel);
    void Pop(const NavigablePanel& panel);
    /// Panels of rank Shared also receive input, unless the topmost panel receives all of it.
    void UpdateSharedPanels();
    NavigablePanel Top() const;
    void ActivatePanel(const NavigablePanel& panel);
    void DeactivatePanel(const NavigablePanel& panel);
    void ActivateTop();
    const BXList<Selectable>& TopItems() const { return m_panelItems[m_panelStack.Last()]->SelectableItems; }

    // Selection
    void SetCurrent(const Selectable& item);
    void Select(const Selectable& item);
    void SelectNearest();
    Selectable NearestTo(const Selectable& item, const BXList<Selectable>& items) const;
    void OnItemSelected(const NavigablePanel& panel, const Selectable& item);
    void OnAvailableForSelectChanged(const Selectable& item);
    void OnSelectableActivated(const Selectable& item);
    void OnSelectableDeactivated(const Selectable& item);

    // Buttons and sticks
    void OnInputableActivated(const Inputable& item);
    void OnInputableDeactivated(const Inputable& item);
    template <class Listener, class... A>
    void Notify(void (Listener::*operation)(A...), std::type_identity_t<A>... arguments);
    bool PressesItem(const std::string& name) const;
    void OnButtonDown(const std::string& name);
    void OnButtonUp(const std::string& name);
    void OnJoystickMoved(const std::string& axisX, const std::string& axisY, const Vector3i& direction);
    void OnTriggerMoved(const std::string& name, const Vector3i& direction);

    const bool m_isForNavigation;
    engine::Handle<JoystickInputController> m_inputController;
    base::Ref<INextItemSelector> m_selector;
    Selectable m_currentItem, m_pressedItem;
    BXList<NavigablePanel> m_panelStack, m_sharedPanels;
    BXList<Inputable> m_activeInputItems;
    BXDictionary<NavigablePanel, base::Ref<PanelInputItems>> m_panelItems;
    bool m_lastNeedAppearElements = false;
    Subscriptions m_subscriptions;
};

/// For gamepads, and for players who navigate with the arrow keys.
class UIJoystickProcessor final : public UIBaseInputProcessor {
public:
    UIJoystickProcessor() : UIBaseInputProcessor(/*isForNavigation*/ true) {}
};

/// For touch, the mouse, and keys that are assigned to single buttons.
class UIKeyboardProcessor final : public UIBaseInputProcessor {
public:
    UIKeyboardProcessor() : UIBaseInputProcessor(/*isForNavigation*/ false) {}
};
