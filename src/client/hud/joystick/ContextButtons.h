#pragma once

#include "client/hud/joystick/ActionButtons.h"
#include "client/presentation/battle/RendererObject.h"
#include "client/presentation/objects/doors/DoorRenderer.h"
#include "client/presentation/objects/interactives/InteractivObjectRenderer.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/ui/Image.h"
#include "ui/bars/UIProgressBarBase.h"
#include "ui/timers/UITimerBehaviour.h"

class CharacterRendererHuman;

/// Sends the player's hero to an object to use it.
class InteractWithObjectBehaviour : public AnimatedButtonContent {
public:
    void OnClick() override;
    virtual void SetInteractItem(RendererITarget& renderer, bool canBegin);
    bool CanBeginInteraction() const noexcept { return m_canBeginInteraction; }
    RECORD(InteractWithObjectBehaviour)

protected:
    engine::Handle<BX::Core::Engine::UILegacy::UIProgressBarBase> m_interactionProgressBar; // full: not available now
    engine::Handle<RendererITarget> m_interactivObjectRenderer;

private:
    bool m_canBeginInteraction = false;
};

/// For objects that can't be used again for a while.
class InteractWithObjectCooldownBehaviour final : public InteractWithObjectBehaviour {
public:
    void Tick() override;
    void SetInteractItem(RendererITarget& renderer, bool canBegin) override;
    RECORD(InteractWithObjectCooldownBehaviour)

private:
    const ZR_Core::Interactive::IInteractivObjectCooldown* CooldownObject() const;

    engine::Handle<UITimerBehaviour> m_timer;
    engine::Handle<engine::SceneObject> m_wait; // shows why the hero can't use the object yet
};

/// Greyed out while no object is in reach.
class TwoStateInteractWithObjectBehaviour final : public InteractWithObjectBehaviour {
public:
    void OnInit() override;
    void OnClick() override;
    void SetState(bool isActive);
    RECORD(TwoStateInteractWithObjectBehaviour)

private:
    void PaintState() const;

    BXList<engine::Handle<engine::Image>> m_spritesForDesaturate;
    engine::Handle<engine::SceneObject> m_word; // the label of the action, shown while it is possible
    bool m_stateIsActive = false;
};

/// Sends the hero to rob a building.
class RobBuildingBehaviour final : public AnimatedButtonContent {
public:
    void OnClick() override;
    void SetInteractItem(DoorRenderer& door) { m_doorRenderer = door; }
    RECORD(RobBuildingBehaviour)

private:
    engine::Handle<DoorRenderer> m_doorRenderer;
};

/// Shows the button for what the player's hero stands next to: a building, a gate, a fire, or an object to pick up.
/// With a torch, there is another button to throw it into a ship.
class ButtonActionBehaviour final : public UIBehaviourBase {
public:
    void OnInit() override;
    void OnDeInit() override;
    void Tick() override;
    RECORD(ButtonActionBehaviour)

private:
    using Content = engine::Handle<AnimatedButtonContent>;

    void SetPlayer(base::Ptr<CharacterHuman> player);
    void Show(const Content& button);

    void RemoveUnreachableZones();
    void UpdateThrowFire();
    void UpdateLabels();
    Content ChooseButton();
    engine::Handle<DoorRenderer> FindDoor() const;
    engine::Handle<InteractivObjectRenderer> FindObject() const;
    engine::Handle<InteractivObjectRenderer> FindNearest(InteractiveType type) const;
    engine::Handle<InteractivObjectRenderer> FindFireplace() const;
    engine::Handle<InteractWithObjectBehaviour> ButtonFor(const InteractivObjectRenderer& renderer) const;
    Content Bind(const engine::Handle<InteractWithObjectBehaviour>& button, InteractivObjectRenderer& renderer) const;

    engine::Handle<InteractWithObjectBehaviour> m_interactLootButton, m_interactKeygateButton,
        m_interactFireplaceButton, m_interactGrailButton, m_interactThorHammerButton;
    engine::Handle<RobBuildingBehaviour> m_robBuildingButton;
    engine::Handle<TwoStateInteractWithObjectBehaviour> m_throwFireInDrakarButton;
    BXList<engine::Handle<engine::SceneObject>> m_words; // labels of the buttons
    float m_timeSinceEnemy = 0;                          // seconds since an enemy was near

    base::Ptr<InputController> m_inputController;
    base::Ptr<CharacterHuman> m_player;
    engine::Handle<CharacterRendererHuman> m_playerRenderer;
    Content m_currentItem;                                       // the shown button, apart from the one for ships
    BXList<engine::Handle<engine::Collider>> _collidersToRemove; // kept to reuse its memory
    ViewSubscriptions m_playerEvents;
};
