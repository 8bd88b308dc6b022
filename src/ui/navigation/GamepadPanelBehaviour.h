#pragma once

#include "ui/navigation/Navigable.h"
#include "ui/panels/PanelContainer.h"

namespace ZR_Client::UI::Common {

/// Makes a panel usable with gamepads and keys: reports its selectable and inputable widgets to the input processors.
/// Navigable.h explains these terms.
class GamepadBase : public UIBehaviourBase, public IPanel {
public:
    void OnInit() override;
    void OnDeInit() override;
    void Tick() override;

    /// Null clears the selection.
    void SelectItem(const Selectable& item) { EventItemSelected.SafeInvoke(*this, item); }
    /// Selects the first item in this part of the screen, if there is one.
    void SelectIn(const engine::SceneObject& part);
    void HandleInputCollection(IInputContainer& container, bool isAdded) override;
    bool NeedSaveLastElement() const override { return true; }
    RECORD(GamepadBase)

protected:
    void OnAppearStart() override;
    virtual void AddSelectable(const Selectable& item);
    virtual void AddInputable(const Inputable& item);
    virtual void RemoveSelectable(const Selectable& item);
    virtual void RemoveInputable(const Inputable& item);
    /// True if gamepads can use the widget.
    virtual bool CustomValidate(const UIBehaviourBase& widget) const { return true; }

    void Add(UIBehaviourBase& widget);
    void Remove(UIBehaviourBase& widget);
    const BXList<Selectable>& SelectableItems() const noexcept { return m_selectableItems; }
    /// True from the disappearance of the selected item until another one is selected instead.
    bool HasLostSelection() const noexcept { return m_lostSelection.has_value(); }

private:
    struct LostSelection {
        Vector3f Position;
        int32_t Frame;
    };

    bool IsChildWidget(const UIBehaviourBase& widget) const;
    void OnAdded(::Panel& panel, UIBehaviourBase& widget);
    void OnRemoved(::Panel& panel, UIBehaviourBase& widget);

    bool m_useOnlyChildren = false;                          // use only widgets below this object
    engine::Handle<IProcessorRegistrator> m_processorGetter; // null: other code registers this panel

    BXList<base::Ptr<IInputContainer>> m_inputContainers;
    BXList<Selectable> m_selectableItems;
    BXList<Inputable> m_inputableItems;
    std::optional<LostSelection> m_lostSelection;
};

/// Lets players navigate a whole screen with a gamepad. The widgets of the village header are included.
class GamepadPanelBehaviour : public GamepadBase {
public:
    void OnInit() override;
    void OnDeInit() override;

    Selectable GetStartSelectableItem() override;
    void SetStartItem(const Selectable& item) { m_startItem = item; }
    // Add and remove widgets of other panels. Those of the screen itself are added automatically.
    void ExternalAddComponent(::Panel& panel, UIBehaviourBase& widget) { Add(widget); }
    void ExternalRemoveComponent(::Panel& panel, UIBehaviourBase& widget) { Remove(widget); }
    RECORD(GamepadPanelBehaviour)

protected:
    void OnAppearStart() override;
    void OnHideStart() override;
    /// The button of the village header that opens its menu; null if there is no header.
    static Selectable GetMenuButton();

private:
    void OnAppearFinish();
    void OnHeaderInited(PanelContainer& header);
    void OnHeaderDeInited(PanelContainer&) { UnsubscribeFromHeader(); }
    void UnsubscribeFromHeader();

    bool m_useBattleButtonAsStart = false; // start with the menu button of the village header
    bool m_useHeaderItems = true;
    bool m_useShowFinish = false; // receive input only after the screen has appeared completely
    engine::Handle<ISelectableItem> m_startItem;
    engine::Handle<::Panel> m_header; // the panel whose widgets are included
};

/// The screens of a ship start with the menu button if their own start item isn't available.
class DrakarPanelGamepad final : public GamepadPanelBehaviour {
public:
    Selectable GetStartSelectableItem() override;
    RECORD(DrakarPanelGamepad)
};

/// A message board receives all input while it is shown, whatever else appears.
class MessageBoardGamepad final : public GamepadPanelBehaviour {
public:
    bool NeedSaveLastElement() const override { return false; }
    PanelRank Rank() const override { return PanelRank::Board; }
    RECORD(MessageBoardGamepad)
};

/// A part of a screen that receives all input while it is active.
class GamepadPopUp final : public GamepadBase {
public:
    Selectable GetStartSelectableItem() override { return m_startItem; }
    PanelRank Rank() const override { return PanelRank::Exclusive; }
    RECORD(GamepadPopUp)

private:
    void OnEnabled() override { EventShow.SafeInvoke(*this); }
    void OnDisabled() override { EventHide.SafeInvoke(*this); }

    engine::Handle<ISelectableItem> m_startItem;
};

/// A panel whose buttons work on every screen, such as the battle header. Its pop-ups are separate panels.
class GamepadSharedPanel final : public GamepadPanelBehaviour {
public:
    PanelRank Rank() const override { return PanelRank::Shared; }
    RECORD(GamepadSharedPanel)

protected:
    bool CustomValidate(const UIBehaviourBase& widget) const override {
        return !widget.GetObject().GetInParents<GamepadPopUp>(engine::Inactive::Included);
    }
};

}

using ZR_Client::UI::Common::GamepadPanelBehaviour;
