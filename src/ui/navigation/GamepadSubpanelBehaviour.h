#pragma once

#include "ui/lists/ZRScrollList.h"
#include "ui/navigation/GamepadPanelBehaviour.h"
#include "ui/navigation/ProcessorPair.h"
#include "ui/navigation/SelectableItem.h"

namespace ZR_Client::UI::Common {

/// Lets gamepads choose in a part of a screen. On the screen it is one item, its frame; as long as that is chosen, the
/// secondary stick moves inside of it.
class GamepadSubpanelBehaviour : public GamepadBase, public IProcessorRegistrator {
public:
    void OnInit() override;
    void OnDeInit() override;
    void Tick() override;

    /// The first of the designers' choice that is available, or else what the list has.
    Selectable GetStartSelectableItem() override;
    void RegisterOwner(const NavigablePanel& owner) override { m_processors->RegisterOwner(owner); }
    void DeregisterOwner(const NavigablePanel& owner) override { m_processors->DeregisterOwner(owner); }
    RECORD(GamepadSubpanelBehaviour)

protected:
    void RemoveSelectable(const Selectable& item) override;
    /// The frame belongs to the screen.
    bool CustomValidate(const UIBehaviourBase& widget) const override { return &widget != m_selectable.Get(); }

    engine::Handle<SelectableItem> m_selectable; // the frame

private:
    void OnFrameState(const Selectable& item, SelectionState state);
    void OnItemAdded(ZRScrollList& list, UIScrollListItem& item);

    engine::Handle<ZRScrollList> m_scrollList;       // none: no items come later
    engine::Handle<engine::SceneObject> m_selection; // shown while the player is in here
    engine::Handle<ISelectableItem> m_startItem;
    BXList<engine::Handle<SelectableItem>> m_startItems; // the best first
    Selectable m_dynamicStartItem;                       // the first of the list
    std::unique_ptr<ProcessorPair> m_processors;
    bool m_isShown = false; // the player is in here
    bool m_isNeedSelectDynamicItem = false;
};

/// The screen says where it begins.
class GamepadBattleCharacterSelectedSubpanel final : public GamepadSubpanelBehaviour {
public:
    Selectable GamepadStartSelectableItem;

    Selectable GetStartSelectableItem() override { return GamepadStartSelectableItem; }
    RECORD(GamepadBattleCharacterSelectedSubpanel)
};

}

using ZR_Client::UI::Common::GamepadSubpanelBehaviour;
