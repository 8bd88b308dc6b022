#include "client/hud/joystick/ContextButtons.h"

#include "base/Describe.h"
#include "client/IMainManagerClient.h"
#include "client/battle/LocalHeroTracker.h"
#include "client/input/InputController.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/characters/CharactersRenderer.h"
#include "client/presentation/objects/ships/DrakarsRenderer.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/routine/Time.h"
#include "engine/template/Instantiate.h"
#include "game/battle/loot/LootObject.h"
#include "game/battle/robbing/RobBuildingController.h"
#include "game/battle/session/EngineCharacter.h"
#include "game/battle/world/Drakar.h"
#include "game/battle/world/Fires.h"
#include "game/characters/CharacterHelper.h"

using ZR_Core::Interactive::Fireplace;
using ZR_Core::Interactive::IInteractivObjectCooldown;
using ZR_Core::Interactive::LootObject;

DESCRIBE(InteractWithObjectBehaviour, Base<AnimatedButtonContent>, m_interactionProgressBar)
DESCRIBE(InteractWithObjectCooldownBehaviour, Base<InteractWithObjectBehaviour>, m_timer, m_wait)
DESCRIBE(TwoStateInteractWithObjectBehaviour, Base<InteractWithObjectBehaviour>, m_spritesForDesaturate, m_word)
DESCRIBE(RobBuildingBehaviour, Base<AnimatedButtonContent>)
DESCRIBE(ButtonActionBehaviour, Base<UIBehaviourBase>, m_interactLootButton, m_robBuildingButton,
         m_interactKeygateButton, m_interactFireplaceButton, m_interactGrailButton, m_throwFireInDrakarButton,
         m_interactThorHammerButton, m_words)

// ---- Objects

void InteractWithObjectBehaviour::OnClick() {
    if (!m_interactivObjectRenderer || !m_interactivObjectRenderer->SceneObject()) return;
    PlayClick();
    PlayerInput().LockOnTargetRenderer(*m_interactivObjectRenderer, {});
}

void InteractWithObjectBehaviour::SetInteractItem(RendererITarget& renderer, bool canBegin) {
    m_interactivObjectRenderer = renderer;
    m_canBeginInteraction = canBegin;
    m_interactionProgressBar->SetValue(canBegin ? 0 : 1); // the bar covers the button
}

const IInteractivObjectCooldown* InteractWithObjectCooldownBehaviour::CooldownObject() const {
    return m_interactivObjectRenderer
               ? dynamic_cast<const IInteractivObjectCooldown*>(m_interactivObjectRenderer->SceneObject().Get())
               : nullptr;
}

void InteractWithObjectCooldownBehaviour::SetInteractItem(RendererITarget& renderer, bool canBegin) {
    InteractWithObjectBehaviour::SetInteractItem(renderer, canBegin);
    const auto* object = CooldownObject();
    const float left = object ? object->CooldownTimeLeft() : 0;
    if (left <= 0)
        m_timer->HideTimer();
    else if (m_timer->IsShowing())
        m_timer->UpdateTimer(left);
    else
        m_timer->SetTimer(left, 0.5f);
    Tick();
}

void InteractWithObjectCooldownBehaviour::Tick() {
    InteractWithObjectBehaviour::Tick();
    const auto* object = CooldownObject();
    const float left = object ? object->CooldownTimeLeft() : 0;
    m_interactionProgressBar->SetValue(!CanBeginInteraction() ? 1 : left > 0 ? left / object->CooldownTimeTotal() : 0);
    m_wait->SetActive(left > 0);
}

void TwoStateInteractWithObjectBehaviour::OnInit() {
    InteractWithObjectBehaviour::OnInit();
    for (const auto& image : m_spritesForDesaturate)
        image->Material = image->Material ? engine::CopyAsset(image->Material) : base::Make<engine::Material>();
    PaintState();
}

void TwoStateInteractWithObjectBehaviour::SetState(bool isActive) {
    if (std::exchange(m_stateIsActive, isActive) != isActive) PaintState();
}

void TwoStateInteractWithObjectBehaviour::PaintState() const {
    for (const auto& image : m_spritesForDesaturate)
        image->Material->SetNumber("_Desaturation", m_stateIsActive ? 0 : 1);
    m_word->SetActive(m_stateIsActive);
}

void TwoStateInteractWithObjectBehaviour::OnClick() {
    if (m_stateIsActive) InteractWithObjectBehaviour::OnClick();
}

// ---- Buildings

void RobBuildingBehaviour::OnClick() {
    PlayClick();
    if (m_doorRenderer) PlayerInput().SetRobbing(*m_doorRenderer);
}

// ---- Labels and zones

void ButtonActionBehaviour::OnInit() {
    m_inputController = &PlayerInput();
    for (const Content& button :
         {Content(m_interactLootButton), Content(m_robBuildingButton), Content(m_interactKeygateButton),
          Content(m_interactFireplaceButton), Content(m_interactGrailButton), Content(m_throwFireInDrakarButton),
          Content(m_interactThorHammerButton)})
        button->SetActiveState(false);
    ViewSubscriptions::Add(m_subscriptions, m_inputController->EventPlayerChanged,
                           Method<&ButtonActionBehaviour::SetPlayer>(this));
    SetPlayer(m_inputController->Player());
}

void ButtonActionBehaviour::OnDeInit() {
    SetPlayer(nullptr);
    m_inputController = nullptr;
}

void ButtonActionBehaviour::SetPlayer(base::Ptr<CharacterHuman> player) {
    m_playerEvents.Clear();
    Show(nullptr);
    m_playerRenderer = nullptr;
    m_player = player;
    if (m_player) m_playerEvents.Add(m_player->EventDead, [this](Character&, const PunchInfo&) { Show(nullptr); });
}

void ButtonActionBehaviour::Show(const Content& button) {
    if (m_currentItem == button) return;
    if (m_currentItem) m_currentItem->SetActiveState(false);
    m_currentItem = button;
    if (m_currentItem) m_currentItem->SetActiveState(true);
}

void ButtonActionBehaviour::Tick() {
    if (!m_player || m_player->Dead()) return;
    if (!m_playerRenderer)
        m_playerRenderer = CharactersRenderer::Instance()->GetRenderer<CharacterRendererHuman>(*m_player).Get();
    if (!m_playerRenderer) return;
    RemoveUnreachableZones();
    UpdateThrowFire();
    Show(ChooseButton());
    UpdateLabels();
}

/// In a fight, the highlighted button is enough: labels would hide attackers.
void ButtonActionBehaviour::UpdateLabels() {
    constexpr float Calm = 1; // seconds without enemies; otherwise the labels would flicker with each step
    m_timeSinceEnemy = SeesNearbyEnemy(*m_player) ? 0 : m_timeSinceEnemy + engine::Time::FrameTime();
    for (const auto& word : m_words) word->SetActive(m_timeSinceEnemy >= Calm);
}

/// A hero who is moved to another position leaves zones without crossing their borders, so no event reports it.
void ButtonActionBehaviour::RemoveUnreachableZones() {
    const Vector3f position = m_player->Position();
    constexpr float Range = InteractivObjectRenderer::MaxInteractionTriggerRange;
    _collidersToRemove.Clear();
    for (const auto& [zone, touched] : m_playerRenderer->InteractiveColliders)
        if (!touched || (touched->GetObject().Position() - position).sqrMagnitude() > Range * Range)
            _collidersToRemove.Add(zone);
    for (const auto& zone : _collidersToRemove) m_playerRenderer->InteractiveColliders.Remove(zone);
}

// ---- Throwing a torch into a ship

void ButtonActionBehaviour::UpdateThrowFire() {
    const bool hasTorch = m_player->CharacterArmingType() == CharacterHuman::ArmingType::Torch;
    if (m_throwFireInDrakarButton->GetObject().IsActive() != hasTorch)
        m_throwFireInDrakarButton->SetActiveState(hasTorch);
    if (!hasTorch) return;
    const float radius = m_player->CharacterController->radius();
    const auto rank = [&](const DrakarRenderer& ship) { // burning ships come last: they need no more torches
        return std::pair(ship.Drakar()->IsOnFire(),
                         (ship.GetObject().Position() - m_player->Position()).sqrMagnitude());
    };
    engine::Handle<DrakarRenderer> chosen;
    for (const auto& ship : BattleRenderer::Instance().DrakarsRenderer->Renderers()) {
        const auto drakar = ship->Drakar();
        if (!drakar || drakar->IsDestroyed || !ship->IsActiveAndEnabled() || !m_player->IsCanAttack(drakar) ||
            !CharacterHelper::IsCanInteract(*m_player, drakar, radius))
            continue;
        if (!chosen || rank(*ship) < rank(*chosen)) chosen = ship;
    }
    if (chosen) m_throwFireInDrakarButton->SetInteractItem(*chosen, /*canBegin*/ true);
    m_throwFireInDrakarButton->SetState(bool(chosen));
}

// ---- Objects in reach

ButtonActionBehaviour::Content ButtonActionBehaviour::ChooseButton() {
    if (const auto door = FindDoor()) {
        m_robBuildingButton->SetInteractItem(*door);
        return m_robBuildingButton;
    }
    const auto object = FindObject();
    if (object && object->InteractiveObject()->InteractiveType == InteractiveType::Grail)
        return Bind(m_interactGrailButton, *object);
    // A fireplace that can be used now takes precedence over other objects.
    const auto fireplace = FindFireplace();
    const auto button = object ? ButtonFor(*object) : nullptr;
    if (button && !(fireplace && fireplace->InteractiveObject()->IsInteractableBy(*m_player)))
        return Bind(button, *object);
    return fireplace ? Bind(m_interactFireplaceButton, *fireplace) : nullptr;
}

ButtonActionBehaviour::Content ButtonActionBehaviour::Bind(const engine::Handle<InteractWithObjectBehaviour>& button,
                                                           InteractivObjectRenderer& renderer) const {
    button->SetInteractItem(
        renderer, m_player->CanSetStateForTarget(CharacterAction::Interact, /*value*/ 1, renderer.InteractiveObject()));
    return button;
}

engine::Handle<DoorRenderer> ButtonActionBehaviour::FindDoor() const {
    if (m_playerRenderer->DoorColliders.empty() ||
        !GameProgram().SceneController()->ScenarioManager()->CanRobBuildings(m_player->TeamUID()))
        return nullptr;
    const auto& houses = *GameProgram().BattleController()->RobBuildingController;
    for (const auto& [zone, touched] : m_playerRenderer->DoorColliders)
        if (const auto door = engine::As<DoorRenderer>(touched);
            door && door->IsActiveAndEnabled() && houses.IsCanRobBuilding(*m_player, door->Building()))
            return door;
    return nullptr;
}

/// Some types take precedence, regardless of the distance. An object that can't be used yet comes last.
engine::Handle<InteractivObjectRenderer> ButtonActionBehaviour::FindObject() const {
    const auto weapon = m_player->MainWeapon();
    engine::Handle<InteractivObjectRenderer> later;
    for (const InteractiveType type : {InteractiveType::Keygate, InteractiveType::Grail, InteractiveType::ThorHammer,
                                       InteractiveType::Torch, InteractiveType::Loot}) {
        if (type == InteractiveType::Torch && (!weapon || weapon->IsTorch())) continue;
        const auto nearest = FindNearest(type);
        if (nearest && nearest->InteractiveObject()->IsInteractableBy(*m_player)) return nearest;
        if (!later) later = nearest;
    }
    return later;
}

engine::Handle<InteractivObjectRenderer> ButtonActionBehaviour::FindNearest(InteractiveType type) const {
    engine::Handle<InteractivObjectRenderer> nearest;
    float shortest = std::numeric_limits<float>::max();
    for (const auto& [zone, touched] : m_playerRenderer->InteractiveColliders) {
        const auto renderer = engine::As<InteractivObjectRenderer>(touched);
        const auto object = renderer ? renderer->InteractiveObject() : nullptr;
        if (!object || object->InteractiveType != type || !renderer->IsActiveAndEnabled() ||
            !object->IsPossibleToInteractBy(*m_player))
            continue;
        const float distance = (object->Position() - m_player->Position()).sqrMagnitude();
        if (distance < shortest) nearest = renderer, shortest = distance;
    }
    return nearest;
}

/// With a torch, the hero lights a fireplace; without one, the hero takes a torch from a burning fireplace.
engine::Handle<InteractivObjectRenderer> ButtonActionBehaviour::FindFireplace() const {
    engine::Handle<InteractivObjectRenderer> first;
    bool isAnyBurning = false;
    for (const auto& [zone, touched] : m_playerRenderer->InteractiveColliders) {
        const auto renderer = engine::As<InteractivObjectRenderer>(touched);
        const auto fireplace = renderer ? renderer->GetRuntime<Fireplace>() : nullptr;
        if (!fireplace) continue;
        isAnyBurning |= fireplace->IsBurning;
        if (!first && renderer->IsActiveAndEnabled()) first = renderer;
    }
    return m_player->HasTorch() != isAnyBurning ? first : nullptr;
}

engine::Handle<InteractWithObjectBehaviour>
ButtonActionBehaviour::ButtonFor(const InteractivObjectRenderer& renderer) const {
    switch (renderer.InteractiveObject()->InteractiveType) {
    case InteractiveType::Torch: return m_player->HasTorch() ? nullptr : m_interactFireplaceButton;
    case InteractiveType::Keygate: return m_interactKeygateButton;
    case InteractiveType::ThorHammer: return m_interactThorHammerButton;
    case InteractiveType::Loot: // the grail contains gold, so its button is also used for other gold
        return renderer.GetRuntime<LootObject>()->GoldCount != 0 ? m_interactGrailButton : m_interactLootButton;
    default: return nullptr;
    }
}
