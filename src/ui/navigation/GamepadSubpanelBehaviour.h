#pragma once

#include "ui/lists/ZRScrollList.h"
#include "ui/navigation/GamepadPanelBehaviour.h"
#include "ui/navigation/ProcessorPair.h"
#include "ui/navigation/SelectableItem.h"

namespace ZR_Client::UI::Common {

/// Lets gamepads choose in a part of a screen. On the screen it is one item, its frame. As long as that is chosen,
/// something inside is chosen too. The primary stick goes on from there, and leaves the part where nothing else lies
/// that way; the secondary one stays inside.
class GamepadSubpanelBehaviour : public GamepadBase, public IProcessorRegistrator {
public:
    void OnInit() override;
    void OnDeInit() override;
    void Tick() override;

    /// The one that a frame stands for. None for other items.
    static engine::Handle<GamepadSubpanelBehaviour> In(const Selectable& frame);
    /// Goes on to the next item inside. False when none lies that way.
    bool Step(Vector3i direction);

    /// The first of the designers' choice that is available, or else what a list has, or anything.
    Selectable GetStartSelectableItem() override;
    void RegisterOwner(const NavigablePanel& owner) override { m_processors->RegisterOwner(owner); }
    void DeregisterOwner(const NavigablePanel& owner) override { m_processors->DeregisterOwner(owner); }
    RECORD(GamepadSubpanelBehaviour)

protected:
    /// The frame belongs to the screen.
    bool CustomValidate(const UIBehaviourBase& widget) const override { return &widget != m_selectable.Get(); }

    engine::Handle<SelectableItem> m_selectable; // the frame

private:
    void OnFrameState(const Selectable& item, SelectionState state);
    bool IsEntry(const Selectable& item) const;

    engine::Handle<ZRScrollList> m_scrollList;       // the one to begin with. None: any
    engine::Handle<engine::SceneObject> m_selection; // shown while the player is in here
    engine::Handle<ISelectableItem> m_startItem;
    BXList<engine::Handle<SelectableItem>> m_startItems; // the best first
    std::unique_ptr<ProcessorPair> m_processors;
    bool m_isShown = false; // the player is in here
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
