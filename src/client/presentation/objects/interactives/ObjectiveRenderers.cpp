/*
 * Shows gates, keys, grails, hammers, torches, fireplaces and loot through animations, effects and
 * sounds. Each Init runs the base Init, gets the typed object with ObjectAs and subscribes to its
 * events; the base DeInit ends these subscriptions. Handlers then change the view when the object
 * does, while the tick methods cover what changes with time. Several sounds and animations are
 * left out while the battle is syncing or if the object is marked IsSynced, so that old events
 * aren't played as new ones.
 */
#include "client/presentation/objects/interactives/ObjectiveRenderers.h"

#include "base/Describe.h"
#include "client/presentation/camera/CameraTarget.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleController.h"

using namespace ZR_Core::Interactive;

DESCRIBE(KeyGateRenderer, Base<InteractivObjectRenderer>, m_animation, m_openClip, m_closeClip, m_openSound,
         m_blinkColor, m_blinkTime, m_selectedBlinkTime, m_selectedBlinkColor)
DESCRIBE(KeyRenderer, Base<InteractivObjectRenderer>, m_keySparklingEffect)
DESCRIBE(GrailRenderer, Base<InteractivObjectRenderer>, m_animation, m_dropAnimation, m_openedAnimation,
         m_graphicEffect, m_dropSound, m_receiveSound)
DESCRIBE(ThorHammerRenderer, Base<InteractivObjectRenderer>, _effectOnRegister, _effectOnDeregister, _pickupSound,
         _spawnSound, _dropSound, _animator)
DESCRIBE(TorchRenderer, Base<InteractivObjectRenderer>, _effectOnRegister, _effectOnDeregister, _pickupSound,
         _dropSound, _fireEffect, _progressImage, _animator)
DESCRIBE(FireplaceRenderer, Base<InteractivObjectRenderer>, m_fireEffect, m_firelessEffect, m_setFireSound, m_burnSound)
DESCRIBE(LootRenderer, Base<InteractivObjectRenderer>, m_addedLootSound, m_collectedLootSound)

static bool IsSyncing() { return GameProgram().BattleController()->IsSyncing; }

// ---- Key gate

void KeyGateRenderer::OnCreated() {
    InteractivObjectRenderer::OnCreated();
    // The glow is applied to Renderers(), so a gate whose list is empty gets all renderers below
    // it, even those that are inactive now.
    if (Renderers().empty()) SetRenderers(GetObject().GetAllInChildren<engine::Renderer>(engine::Inactive::Included));
}
void KeyGateRenderer::Init(ISceneObject& sceneObject) {
    InteractivObjectRenderer::Init(sceneObject);
    auto& gate = ObjectAs<ZR_Core::Interactive::KeyGate>();
    m_subscriptions.Add(gate.EventOpened, Method<&KeyGateRenderer::OnOpened>(this));
    m_subscriptions.Add(gate.EventClosed, Method<&KeyGateRenderer::OnClosed>(this));
}
void KeyGateRenderer::SetOpen(bool isOpen) {
    const std::string& clip = (isOpen ? m_openClip : m_closeClip)->Name();
    m_animation->Play(clip);
    // During syncing the gate has been opened or closed earlier, so the clip jumps to its end: a
    // clip of 2 seconds starts at time 2, without a sound.
    if (IsSyncing())
        m_animation->State(clip)->Time = m_animation->State(clip)->Length();
    else
        m_openSound.TryPlay(*this, GetObject());
    // An open gate can't be used, and closing it makes the zone available again.
    SetActiveInteractZone(!isOpen);
    if (isOpen) SetIndicationStates();
}

void KeyGateRenderer::Tick() {
    if (ActiveIndication()) ShowIndication();
}
void KeyGateRenderer::SetIndicationStates() {
    InteractivObjectRenderer::SetIndicationStates();
    SetActiveIndication(ActiveIndicatorByDistanceToPlayer());
}
void KeyGateRenderer::SetActiveIndication(bool isActive) {
    // Tick skips the glow once it is inactive, so this call is the one that can show the renderers
    // without it.
    if (m_pulse.SetActive(isActive)) ShowIndication();
}
void KeyGateRenderer::ShowIndication() {
    // The pulse goes on even while BlinkActive is set; only applying it to the renderers has to
    // wait.
    m_pulse.Tick(m_blinkColor, m_blinkTime);
    if (!BlinkActive) RestoreOverrided(); // applies the glow, which pauses while the gate flashes
}

// ---- Key

void KeyRenderer::Init(ISceneObject& sceneObject) {
    InteractivObjectRenderer::Init(sceneObject);
    m_keySparklingEffect.Init();
    Key& key = ObjectAs<Key>();
    m_subscriptions.Add(key.EventChangeStatus, Method<&KeyRenderer::OnChangeStatus>(this));
    m_subscriptions.Add(key.EventChangePosition, Method<&KeyRenderer::OnChangePosition>(this));
    // A key from a house has no position: the robber gets it inside.
    const bool isOnGround = key.Position() != Vector3f();
    // Calls the event handler directly, so such a key starts hidden, with its zone off and its
    // effect stopped, until EventChangeStatus makes it visible.
    if (!isOnGround) OnChangeStatus(key, /*isVisible*/ false);
}
void KeyRenderer::OnChangeStatus(Key&, bool isVisible) {
    GetObject().SetActive(isVisible);
    SetActiveInteractZone(isVisible);
    // Stopping first means that a second "visible" in a row restarts the effect.
    m_keySparklingEffect.StopEffects();
    if (isVisible) m_keySparklingEffect.PlayEffect();
}
void KeyRenderer::DeInit() {
    m_keySparklingEffect.DeInit();
    InteractivObjectRenderer::DeInit();
}

// ---- Grail

void GrailRenderer::Init(ISceneObject& sceneObject) {
    InteractivObjectRenderer::Init(sceneObject);
    m_graphicEffect.Init();
    Grail& grail = ObjectAs<Grail>();
    m_subscriptions.Add(grail.EventChangeStatus, Method<&GrailRenderer::OnChangeStatus>(this));
    m_subscriptions.Add(grail.EventChangePosition, Method<&GrailRenderer::OnChangePosition>(this));
    GetObject().SetActive(grail.IsEnabled());
    // The event reports only later changes, so a grail that its priest already holds has to be
    // attached here.
    if (grail.IsAttachedToPriest()) AttachTo(grail.CharacterUID);
}

void GrailRenderer::OnChangeStatus(Grail& grail) {
    GetObject().SetActive(grail.IsEnabled());
    switch (grail.CurrentState) {
    case Grail::State::Initial: break;
    case Grail::State::AttachedToPriest:
        m_graphicEffect.StopEffects();
        AttachTo(grail.CharacterUID);
        break;
    case Grail::State::Dropped:
        // Leaves the hand before it is placed, so that the grail stops following the character.
        GetObject().SetParent(nullptr);
        GetObject().SetPosition(grail.Position());
        GetObject().SetRotation(grail.Rotation());
        m_graphicEffect.PlayEffect();
        // A drop from before the sync gets its place and effect, but no drop animation or sound.
        // LateTick then goes straight to the opened animation if nothing else is playing.
        if (IsSyncing()) break;
        m_animation->Play(m_dropAnimation->Name());
        m_dropSound.TryPlay(*this);
        break;
    case Grail::State::GrailReceive:
        // A received grail can't be used any more, so its zone goes off along with the effect.
        SetActiveInteractZone(false);
        m_graphicEffect.StopEffects();
        if (!IsSyncing()) m_receiveSound.TryPlay(*this);
        break;
    }
}

/// Null if the character isn't shown yet.
static engine::Handle<engine::SceneObject> HandOf(uint32_t characterUID) {
    const auto stage = BX::Core::SingletonManual<ICameraStage>::Instance();
    if (!stage) return nullptr;
    // Searches the shown characters for the UID. The cast to a reference throws if the view isn't
    // a component, while a character that isn't found gives null.
    for (const auto& view : stage->Characters())
        if (view->Character().UID() == characterUID)
            return dynamic_cast<engine::Component&>(*view).GetObject().FindInChildren("hand_chest_l");
    return nullptr;
}
void GrailRenderer::AttachTo(uint32_t characterUID) {
    const auto hand = HandOf(characterUID);
    // Without a hand the grail keeps its current parent and place.
    if (!hand) return;
    // The parent makes the grail follow the hand; the position and rotation then put it exactly
    // there.
    GetObject().SetParent(hand);
    GetObject().SetPosition(hand->Position());
    GetObject().SetRotation(hand->Rotation());
}

/// Once the grail has been dropped, it stays open.
void GrailRenderer::LateTick() {
    // Polled, because the opened animation may start only when the drop animation has ended. It
    // also starts again whenever it has run out.
    if (ObjectAs<Grail>().IsDropped() && !m_animation->IsPlaying()) m_animation->Play(m_openedAnimation->Name());
}
void GrailRenderer::DeInit() {
    m_graphicEffect.DeInit();
    InteractivObjectRenderer::DeInit();
}

// ---- Thor's hammer

void ThorHammerRenderer::Init(ISceneObject& sceneObject) {
    InteractivObjectRenderer::Init(sceneObject);
    _effectOnRegister.Init();
    _effectOnDeregister.Init();
    _effectOnRegister.PlayEffect();
    ThorHammer& hammer = ObjectAs<ThorHammer>();
    const bool isDropped = hammer.DroppedByAccountId != 0;
    // The animation is the fall from the sky. IsSynced: the hammer existed before the player joined.
    _animator->SetOn(!isDropped && !hammer.IsSynced);
    // A new hammer with DroppedByAccountId 0 falls and plays the spawn sound. With
    // DroppedByAccountId 7 it lies still and plays the drop sound. A synced one does neither.
    if (!hammer.IsSynced) (isDropped ? _dropSound : _spawnSound).TryPlay(*this, GetObject());
    m_subscriptions.Add(hammer.EventPickedUp, Method<&ThorHammerRenderer::OnPickedUp>(this));
}
void ThorHammerRenderer::DeInit() {
    // Has to start before the DeInit calls; the register effect is shut down normally, but this
    // one must outlive the renderer's cleanup.
    _effectOnDeregister.PlayEffectInPos();
    _effectOnRegister.DeInit();
    _effectOnDeregister.DeInit(/*stopEffects*/ false); // plays to its end
    InteractivObjectRenderer::DeInit();
}

// ---- Torch

void TorchRenderer::Init(ISceneObject& sceneObject) {
    InteractivObjectRenderer::Init(sceneObject);
    // All three effects are initialized before the first one plays.
    for (GraphicEffect* const effect : {&_effectOnRegister, &_effectOnDeregister, &_fireEffect}) effect->Init();
    _effectOnRegister.PlayEffect();
    _fireEffect.PlayEffect();
    // The template may have no billboard, so the handle is checked here and in DeInit.
    m_lookBehavior = GetObject().GetInChildren<IBillboard>(engine::Inactive::Included);
    if (m_lookBehavior) m_lookBehavior->StartRotation();
    Torch& torch = ObjectAs<Torch>();
    _animator->SetOn(!torch.IsSynced); // the torch falls to the ground
    if (!torch.IsSynced) _dropSound.TryPlay(*this, GetObject());
    m_subscriptions.Add(torch.EventPickedUp, Method<&TorchRenderer::OnPickedUp>(this));
}
void TorchRenderer::LateTick() {
    const Torch& torch = ObjectAs<Torch>();
    // The check avoids a division by zero. With 30 left of 30 the image is full at 1, and with 0
    // left it is empty.
    if (torch.AliveTimeTotal > 0) _progressImage->Fill = torch.AliveTimeLeft / torch.AliveTimeTotal;
}
void TorchRenderer::DeInit() {
    _effectOnDeregister.PlayEffectInPos();
    _fireEffect.DeInit();
    _effectOnRegister.DeInit();
    _effectOnDeregister.DeInit(/*stopEffects*/ false); // plays to its end
    if (m_lookBehavior) m_lookBehavior->StopRotation();
    InteractivObjectRenderer::DeInit();
}

// ---- Fireplace

void FireplaceRenderer::Init(ISceneObject& sceneObject) {
    InteractivObjectRenderer::Init(sceneObject);
    m_fireEffect.Init();
    m_firelessEffect.Init();
    Fireplace& fireplace = ObjectAs<Fireplace>();
    m_subscriptions.Add(fireplace.EventChangeBurningState, Method<&FireplaceRenderer::OnChangeBurningState>(this));
    m_subscriptions.Add(fireplace.EventChangeRespawnState, Method<&FireplaceRenderer::OnChangeRespawnState>(this));
    // Shows the state the fireplace is in now, since the events report only later changes.
    UpdateFireState();
}
void FireplaceRenderer::DeInit() {
    m_burnSound.Stop();
    m_fireEffect.DeInit();
    m_firelessEffect.DeInit();
    InteractivObjectRenderer::DeInit();
}

void FireplaceRenderer::OnChangeBurningState(Fireplace&, bool isBurning) {
    UpdateFireState();
    // Only a new fire makes the lighting sound. The burning sound comes from UpdateFireState,
    // during syncing too.
    if (isBurning && !IsSyncing()) m_setFireSound.TryPlay(*this, GetObject());
}
void FireplaceRenderer::UpdateFireState() {
    const Fireplace& fireplace = ObjectAs<Fireplace>();
    ShowFire(fireplace.CooldownTimeLeft() <= 0); // only embers during the cooldown
    // Stopping first prevents a second burning sound on top of a running one, and leaves a
    // fireplace that has gone out silent.
    m_burnSound.Stop();
    if (fireplace.IsBurning) m_burnSound.TryPlay(*this, GetObject());
}
void FireplaceRenderer::ShowFire(bool hasFire) {
    // Both effects stop first, so at most one of them is on afterwards.
    m_fireEffect.StopEffects();
    m_firelessEffect.StopEffects();
    // A burning fireplace with a cooldown of 5 left shows embers, and with 0 left the fire. One
    // that isn't burning shows neither, whatever hasFire says.
    if (ObjectAs<Fireplace>().IsBurning) (hasFire ? m_fireEffect : m_firelessEffect).PlayEffect();
}

// ---- Loot

void LootRenderer::Init(ISceneObject& sceneObject) {
    InteractivObjectRenderer::Init(sceneObject);
    LootObject& loot = ObjectAs<LootObject>();
    // Loot that was there before the sync appears without a sound.
    if (!loot.IsSynced) m_addedLootSound.TryPlay(*this, GetObject());
    m_subscriptions.Add(loot.EventCollected, Method<&LootRenderer::OnCollected>(this));
}
