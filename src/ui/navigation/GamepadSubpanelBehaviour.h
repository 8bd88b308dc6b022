#pragma once

#include "ui/lists/ZRScrollList.h"
#include "ui/navigation/GamepadPanelBehaviour.h"
#include "ui/navigation/ProcessorPair.h"
#include "ui/navigation/SelectableItem.h"

namespace ZR_Client::UI::Common {

/// Lets players navigate a part of a screen with a gamepad. The screen itself has only one item for the whole part: the
/// frame. While the frame is selected, an item inside is selected too. The primary stick moves on from that item, and
/// leaves the part if there is no further item in that direction; the secondary stick stays inside.
class GamepadSubpanelBehaviour : public GamepadBase, public IProcessorRegistrator {
public:
    void OnInit() override;
    void OnDeInit() override;
    void Tick() override;

    /// Returns the part that belongs to a frame. Null for other items.
    static engine::Handle<GamepadSubpanelBehaviour> FindByFrame(const Selectable& frame);
    /// Selects the next item inside. Returns false if there is none in that direction.
    bool MoveSelection(Vector3i direction);

    /// The first available item of those that designers have set; otherwise an item of the list, or any item.
    Selectable GetStartSelectableItem() override;
    void RegisterOwner(const NavigablePanel& owner) override { m_processors->RegisterOwner(owner); }
    void DeregisterOwner(const NavigablePanel& owner) override { m_processors->DeregisterOwner(owner); }
    RECORD(GamepadSubpanelBehaviour)

protected:
    /// The frame is an item of the screen, not of this part.
    bool CustomValidate(const UIBehaviourBase& widget) const override { return &widget != m_selectable.Get(); }

    engine::Handle<SelectableItem> m_selectable; // the frame

private:
    void OnFrameState(const Selectable& item, SelectionState state);
    bool IsEntry(const Selectable& item) const;

    engine::Handle<ZRScrollList> m_scrollList;           // the list to start with; null: any
    engine::Handle<engine::SceneObject> m_selection;     // shown while the part is selected
    engine::Handle<ISelectableItem> m_startItem;         // set by designers, or taken from m_startItems
    BXList<engine::Handle<SelectableItem>> m_startItems; // in order of preference
    std::unique_ptr<ProcessorPair> m_processors;
    bool m_isFrameSelected = false;
};

/// Starts at the item that the screen has chosen.
class GamepadBattleCharacterSelectedSubpanel final : public GamepadSubpanelBehaviour {
public:
    Selectable GamepadStartSelectableItem;

    Selectable GetStartSelectableItem() override { return GamepadStartSelectableItem; }
    RECORD(GamepadBattleCharacterSelectedSubpanel)
};

}

using ZR_Client::UI::Common::GamepadSubpanelBehaviour;
