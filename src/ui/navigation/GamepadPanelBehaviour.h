#pragma once

#include "ui/navigation/Navigable.h"
#include "ui/panels/PanelContainer.h"

namespace ZR_Client::UI::Common {

/// Makes a panel one that gamepads and keys can use: it collects what can be chosen and what listens among the panel's
/// widgets, and tells those to whom its registrator brings it.
class GamepadBase : public UIBehaviourBase, public IPanel {
public:
    void OnInit() override;
    void OnDeInit() override;

    /// None: nothing is chosen.
    void SelectItem(const Selectable& item) { EventItemSelected.SafeInvoke(*this, item); }
    /// The first item of this part of the screen, if it has one.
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
    /// Whether a widget takes part.
    virtual bool CustomValidate(const UIBehaviourBase& widget) const { return true; }

    void Add(UIBehaviourBase& widget);
    void Remove(UIBehaviourBase& widget);
    const BXList<Selectable>& SelectableItems() const noexcept { return m_selectableItems; }

private:
    bool IsBelow(const UIBehaviourBase& widget) const;
    void OnAdded(::Panel& panel, UIBehaviourBase& widget);
    void OnRemoved(::Panel& panel, UIBehaviourBase& widget);

    bool m_useOnlyChildren = false;                          // what lies below this object
    engine::Handle<IProcessorRegistrator> m_processorGetter; // none: somebody else makes use of this

    BXList<base::Ptr<IInputContainer>> m_inputContainers;
    BXList<Selectable> m_selectableItems;
    BXList<Inputable> m_inputableItems;
};

/// Lets gamepads choose on a whole screen. The widgets of the village header take part in it.
class GamepadPanelBehaviour : public GamepadBase {
public:
    void OnInit() override;
    void OnDeInit() override;

    Selectable GetStartSelectableItem() override;
    void SetStartItem(const Selectable& item) { m_startItem = item; }
    // Add and remove widgets of other panels. A screen's own come by themselves.
    void ExternalAddComponent(::Panel& panel, UIBehaviourBase& widget) { Add(widget); }
    void ExternalRemoveComponent(::Panel& panel, UIBehaviourBase& widget) { Remove(widget); }
    RECORD(GamepadPanelBehaviour)

protected:
    void OnAppearStart() override;
    void OnHideStart() override;
    /// The button of the village header; none where there is no header.
    static Selectable GetMenuButton();

private:
    void OnAppearFinish();
    void OnHeaderInited(PanelContainer& header);
    void OnHeaderDeInited(PanelContainer&) { LeaveHeader(); }
    void LeaveHeader();

    bool m_useBattleButtonAsStart = false; // the menu button of the village header
    bool m_useHeaderItems = true;
    bool m_useShowFinish = false; // it takes the input when the screen has appeared, and not before
    engine::Handle<ISelectableItem> m_startItem;
    engine::Handle<::Panel> m_header; // whose widgets take part
};

/// The screens of a drakkar begin with the menu button when their own start can't be used.
class DrakarPanelGamepad final : public GamepadPanelBehaviour {
public:
    Selectable GetStartSelectableItem() override;
    RECORD(DrakarPanelGamepad)
};

/// A message board keeps the input as long as it is shown, whatever else shows itself.
class MessageBoardGamepad final : public GamepadPanelBehaviour {
public:
    bool NeedSaveLastElement() const override { return false; }
    PanelRank Rank() const override { return PanelRank::Board; }
    RECORD(MessageBoardGamepad)
};

/// A part of a screen that has the input alone as long as it is switched on.
class GamepadPopUp final : public GamepadBase {
public:
    Selectable GetStartSelectableItem() override { return m_startItem; }
    PanelRank Rank() const override { return PanelRank::Alone; }
    RECORD(GamepadPopUp)

private:
    void OnEnabled() override { EventShow.SafeInvoke(*this); }
    void OnDisabled() override { EventHide.SafeInvoke(*this); }

    engine::Handle<ISelectableItem> m_startItem;
};

/// Buttons that act whatever screen is up, such as those of a battle's header. Its pop-ups are panels of their own.
class GamepadBesideScreens final : public GamepadPanelBehaviour {
public:
    PanelRank Rank() const override { return PanelRank::Beside; }
    RECORD(GamepadBesideScreens)

protected:
    bool CustomValidate(const UIBehaviourBase& widget) const override {
        return !widget.GetObject().GetAbove<GamepadPopUp>(engine::Inactive::Included);
    }
};

}

using ZR_Client::UI::Common::GamepadPanelBehaviour;
