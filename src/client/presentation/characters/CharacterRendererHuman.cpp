/*
 * Shows a human fighter of a battle together with its weapons, pet, effects and the hints that
 * help the player to follow the fight. Init prepares the effects and takes over the weapons
 * already in hand; from then on, events of the logic trigger one-off reactions, such as steps,
 * falls and hits, while Tick and LateTick work out the lasting state anew in each drawn frame.
 * Outline, fade and focus reach a weapon through its hand slot, so DetachWeapon has to undo them
 * when the slot is emptied. The characters also depend on each other: m_fightTime, refilled by
 * attacks and hits, tells the others whom they mustn't hide.
 */
#include "client/presentation/characters/CharacterRendererHuman.h"

#include "app/assets/AssetProvider.h"
#include "arena/bridge/EngineCharacterController.h"
#include "arena/scenario/TriggerDetecter.h"
#include "base/Describe.h"
#include "client/presentation/camera/CameraManager.h"
#include "client/presentation/characters/CharacterQuality.h"
#include "client/presentation/characters/CharactersRenderer.h"
#include "client/presentation/outlines/OutlineManager.h"
#include "client/presentation/utils/ShaderUtils.h"
#include "client/presentation/weapons/ThrowableRenderers.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/routine/Time.h"
#include "engine/scene/Layers.h"
#include "engine/template/Instantiate.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/characters/CharacterHelper.h"
#include "game/effects/fatality/Fatality.h"

DESCRIBE(CharacterEffectSettings::ArenaEffectEntry, Footstep, Fall, ArenaType)
DESCRIBE(CharacterEffectSettings, Base<engine::Asset>, _defaultFootstep, _defaultFall, _specificArenaEffects)
DESCRIBE(CharacterRobbingEffect, _enabled, _effect)
DESCRIBE(CharacterRendererHuman, Base<CharacterRenderer>, m_meshController, m_trailController, m_stepEffect,
         m_stepWaterEffect, m_fallDownEffect, m_fallDownEffectFront, m_stepSound, m_stepWaterSound, m_doorBreakSound,
         m_fallDownSound, m_finishingEffect, m_finishingSound, m_hitImmuneEffect, m_attackLocalPlayerEffect,
         m_attackByAbilityEffect, m_robbingEffect, m_playerLineColor, m_foeLineColor, m_effectSettings,
         m_petControllerPath)

// ---- Lifetime

void CharacterRendererHuman::Init(ISceneObject& sceneObject) {
    // The base goes first, because the rest of Init reads Character().
    CharacterRenderer::Init(sceneObject);
    const ArenaType arena = GameProgram().Session()->ArenaType();
    // Without a settings asset, a default-constructed one answers the lookups below, so they need
    // no null check.
    const CharacterEffectSettings defaults, &settings = m_effectSettings ? *m_effectSettings : defaults;
    m_stepWaterEffect.Init();
    m_stepEffect.Init(settings.FindFootstepEffect(arena));
    m_fallDownEffect.Init(settings.FindFallEffect(arena));
    m_fallDownEffectFront.Init(settings.FindFallEffect(arena));
    m_robbingEffect.Init();
    m_trailController.Init(*this);
    TrackTriggers();
    // EventAttachWeapon only reports later changes, so weapons that the character already holds
    // are passed to the handler by hand.
    if (const auto weapon = Character().LeftWeapon) OnAttachWeapon(Character(), *weapon, /*isDouble*/ false);
    if (const auto weapon = Character().RightWeapon) OnAttachWeapon(Character(), *weapon, /*isDouble*/ false);
    for (GraphicEffect* effect :
         {&m_hitImmuneEffect, &m_attackLocalPlayerEffect, &m_attackByAbilityEffect, &m_finishingEffect})
        effect->Init();
    // Leaves Init for characters without a pet. Steps that concern every character have to come
    // before this line.
    if (m_petControllerPath.empty() || CharacterQuality().DisablePets) return;
    m_petController = BX::Core::Engine::AssetProvider::Instance().LoadSceneObject<CharacterPetController>(
        m_petControllerPath, {.FailActionType = ::FailActionType::Crash});
    m_petController->Init(*this);
}

void CharacterRendererHuman::DeInit() {
    // Has to come before the weapons are detached, because SetOutline finds them through the hand
    // slots.
    SetOutline({});
    if (m_petController) {
        m_petController->DeInit();
        engine::Destroy(m_petController->GetObject());
        m_petController = nullptr;
    }
    for (GraphicEffect* effect :
         {&m_finishingEffect, &m_attackByAbilityEffect, &m_attackLocalPlayerEffect, &m_hitImmuneEffect})
        effect->DeInit();
    m_robbingEffect.DeInit();
    // If OnCharacterDeInit has already run, the slots are empty, and these calls find no view to
    // detach from a hand.
    DetachWeapon(Character().LeftWeapon);
    DetachWeapon(Character().RightWeapon);
    // TrackTriggers added the detecter to the object of the body's controller. If it stayed there,
    // a later Init would add a second one, and triggers would be reported twice. Null if the
    // character had no suitable body.
    if (m_interactZoneDetecter) engine::DestroyNow(std::exchange(m_interactZoneDetecter, nullptr));
    for (GraphicEffect* effect : {&m_fallDownEffectFront, &m_fallDownEffect, &m_stepWaterEffect, &m_stepEffect})
        effect->DeInit();
    m_trailController.DeInit();
    InteractiveColliders.Clear();
    DoorColliders.Clear();
    // Last, in reverse order of Init, since the steps above still read Character() and its
    // weapons.
    CharacterRenderer::DeInit();
}

void CharacterRendererHuman::SubscribeToCharacter() {
    CharacterRenderer::SubscribeToCharacter();
    // These subscriptions share the list of the base class and end with it when the logic releases
    // the character. That is why this class has no counterpart that removes them. A handler
    // subscribed elsewhere would need its own removal.
    ViewSubscriptions& events = m_characterSubscriptions;
    CharacterHuman& character = Character();
    CharacterLocomotionHuman& locomotion = character.Locomotion();
    events.Add(character.EventAttachWeapon, Method<&CharacterRendererHuman::OnAttachWeapon>(this));
    events.Add(character.EventBeforeDetachWeapon, Method<&CharacterRendererHuman::OnBeforeDetachWeapon>(this));
    events.Add(character.EventWeaponStateChanged, Method<&CharacterRendererHuman::OnWeaponStateChanged>(this));
    events.Add(character.EventFallDown, Method<&CharacterRendererHuman::OnFallDown>(this));
    events.Add(character.EventRenderVisibleChanged, Method<&CharacterRendererHuman::OnRenderVisibleChanged>(this));
    events.Add(character.EventCharacterPunch, Method<&CharacterRendererHuman::OnCharacterPunch>(this));
    events.Add(character.EventTakeHit, Method<&CharacterRendererHuman::OnHurt>(this));
    events.Add(locomotion.EventStepProcessed, Method<&CharacterRendererHuman::OnStepProcessed>(this));
    events.Add(locomotion.ModeNormal->EventRobbingStart, Method<&CharacterRendererHuman::OnRobbingStart>(this));
    events.Add(locomotion.ModeNormal->EventRobbingDoorBreak, Method<&CharacterRendererHuman::OnDoorBreak>(this));
    events.Add(locomotion.ModeDead->EventEnableRagdoll, Method<&CharacterRendererHuman::OnEnableRagdoll>(this));
    events.Add(locomotion.ModeDead->EventMrkLeftWeaponDrop, Method<&CharacterRendererHuman::OnMrkLeftWeaponDrop>(this));
    events.Add(locomotion.ModeDead->EventMrkRightWeaponDrop,
               Method<&CharacterRendererHuman::OnMrkRightWeaponDrop>(this));
    events.Add(locomotion.EventTaskStarted, Method<&CharacterRendererHuman::OnTaskStarted>(this));
}

void CharacterRendererHuman::OnCharacterDeInit(::Character& character) {
    // The base unsubscribes first, so the weapons are detached directly here instead of through
    // EventBeforeDetachWeapon. This has to happen now, while the character still knows its
    // weapons.
    CharacterRenderer::OnCharacterDeInit(character);
    DetachWeapon(character.LeftWeapon);
    DetachWeapon(character.RightWeapon);
}

void CharacterRendererHuman::PrepareForDeregister() {
    // A character can be released without its death having started the ragdoll. The check keeps a
    // ragdoll that is already moving from being started again.
    if (!m_meshController.RagdollController.IsEnabled()) m_meshController.RagdollController.EnableRagdoll();
    CharacterRenderer::PrepareForDeregister();
}

/// Torches go out: their flames would hide the faces in the final view.
void CharacterRendererHuman::OnBattleDecided() {
    CharacterRenderer::OnBattleDecided();
    for (const auto& weapon : {m_leftWeapon, m_rightWeapon})
        if (const auto torch = engine::As<WeaponRendererTorch>(weapon)) torch->Extinguish();
}

void CharacterRendererHuman::Tick() {
    CharacterRenderer::Tick();
    // While the character isn't drawn, the stored effect states keep their last values. The first
    // drawn frame compares against them and catches up.
    if (!IsRenderVisible()) return;
    m_trailController.Tick();
    SetShown(m_hitImmuneEffect, m_hitImmuneEffectState, IsHitImmune());
    UpdateAttackEffects();
}

void CharacterRendererHuman::LateTick() {
    CharacterRenderer::LateTick();
    // Adds to the pose that the bones have at this moment, so it has to follow whatever poses
    // them. It relies on the bones being posed anew in each frame; otherwise the offsets would add
    // up.
    ApplyHitRecoil();
    if (m_petController) m_petController->LateTick();
    UpdateTransparency();
    UpdateOutline();
}

// ---- Weapons

void CharacterRendererHuman::OnAttachWeapon(CharacterHuman&, Weapon& weapon, bool) {
    const auto view = ViewOf(&weapon);
    if (!view) return;
    if (!weapon.IsHiden()) SlotOf(weapon) = view; // a hidden weapon has been put away, and is in neither hand
    view->Attach(*this);
    // A weapon that has been put away is attached to the model but gets no outline, just as
    // ForEachPart and GetRenderers leave it out.
    if (weapon.IsHiden()) return;
    // The outline controllers hold their own renderers, so a weapon drawn while an outline is
    // running has to be added to them. DetachWeapon removes it again.
    for (const auto& outline : OutlineControllers())
        outline->AddRenderer(view->Renderer(), *OutlineManager::Instance());
}

void CharacterRendererHuman::DetachWeapon(base::Ptr<Weapon> weapon) {
    if (!weapon) return;
    // A hidden weapon was never put into a slot by OnAttachWeapon, so neither the slot nor the
    // looks of the character need to be undone.
    if (weapon->IsHiden()) {
        if (const auto view = ViewOf(weapon)) view->Detach();
        return;
    }
    // Emptying the slot first makes a second call for the same weapon harmless: it gets null and
    // returns.
    const auto view = std::exchange(SlotOf(*weapon), nullptr);
    if (!view) return;
    // From here on, ForEachPart no longer reaches this weapon. Without these resets it would keep
    // the outline, the dissolve and the focus of its former owner, for example while it lies on
    // the ground.
    if (const auto& renderer = view->Renderer()) {
        if (m_outlineOpacity > 0) renderer->Highlight.reset();
        if (m_transparency > 0) renderer->Block().SetNumber(ShaderUtils::DissolveValueID, 0);
        renderer->IsFocus = false;
    }
    for (const auto& outline : OutlineControllers())
        outline->RemoveRenderer(view->Renderer(), *OutlineManager::Instance());
    view->Detach();
}

/// Only hides the weapon that the character attacks with: a shield stays.
void CharacterRendererHuman::OnWeaponStateChanged(bool isVisible) {
    m_weaponsVisible = isVisible;
    const CharacterViewType type = Character().ViewType;
    const auto show = [&](const engine::Handle<WeaponRenderer>& weapon, bool isMain) {
        // Showing applies to both hands, whatever the view type is, while hiding is selective. For
        // a right-handed character with a shield on the left, hiding skips the left hand (not
        // main, not dual wielding) and switches off the right one. With two weapons, both are
        // switched off.
        if (weapon && (isVisible || isMain || IsDualWielding(type))) weapon->GetObject().SetActive(isVisible);
    };
    show(m_leftWeapon, IsLeftHanded(type));
    show(m_rightWeapon, !IsLeftHanded(type));
}

BXList<engine::Handle<engine::Renderer>> CharacterRendererHuman::GetRenderers() const {
    auto renderers = CharacterRenderer::GetRenderers();
    for (const auto& weapon : {m_leftWeapon, m_rightWeapon})
        if (weapon && weapon->Renderer()) renderers.Add(weapon->Renderer());
    // Parts of the pet that are switched off are listed too, so that they have the right opacity
    // if they are switched on during a fade.
    if (m_petController)
        for (const auto& part :
             m_petController->GetObject().GetAllInChildren<engine::Renderer>(engine::Inactive::Included))
            renderers.Add(part);
    return renderers;
}

// ---- Actions

void CharacterRendererHuman::OnStepProcessed() {
    if (!IsRenderVisible()) return;
    GraphicEffect& effect = m_waterCollider ? m_stepWaterEffect : m_stepEffect;
    const auto& feet = effect.EffectTags();
    if (!feet.empty()) {
        // The event doesn't say which foot has landed, so the lower one is taken. With heights of
        // 0.05 and 0.2, the first foot is used; at equal heights, the second. A single tag is used
        // as it is, and without tags only the sound plays.
        const bool isSecond = feet.Count() > 1 && feet[0]->Position().Y >= feet[1]->Position().Y;
        const engine::SceneObject& lower = *feet[isSecond ? 1 : 0];
        effect.PlayEffectInPos(lower.Position(), lower.Rotation());
    }
    (m_waterCollider ? m_stepWaterSound : m_stepSound).TryPlay(*this, GetObject());
}

void CharacterRendererHuman::OnFallDown(::Character&, bool isForward) {
    if (!IsRenderVisible()) return;
    (isForward ? m_fallDownEffectFront : m_fallDownEffect).TryPlayEffectInPos();
    m_fallDownSound.TryPlay(*this, GetObject());
}

void CharacterRendererHuman::OnDoorBreak() {
    if (IsRenderVisible()) m_doorBreakSound.TryPlay(*this, GetObject());
}

// ---- Hints about the fight

/// Null in replays.
static base::Ptr<CharacterHuman> LocalPlayerCharacter() {
    // Callers compare the result with their own character or test it, so null turns off the
    // player's outline, the sign of hit immunity and the attack warnings.
    return GameProgram().IsReplay() ? nullptr : GameProgram().Session()->GetLocalPlayer();
}

void CharacterRendererHuman::SetShown(GraphicEffect& effect, bool& state, bool isShown) {
    // Called in each drawn frame, but acts only when the state changes. An effect that ends by
    // itself therefore doesn't start again until isShown has been false once. Each effect needs a
    // state variable of its own.
    if (std::exchange(state, isShown) == isShown) return;
    if (isShown)
        effect.TryPlayEffect();
    else
        effect.StopEffects();
}

void CharacterRendererHuman::UpdateOutline() {
    constexpr float FadeSpeed = 10;  // opacity per second
    constexpr float MinDuration = 1; // seconds; keeps the outline for a moment after the character has left a crowd
    const bool isPlayer = LocalPlayerCharacter() == &Character() && Character().Alive;
    // Refilled in each frame in the crowd, and counted down otherwise. The order of the conditions
    // spares all other characters the costly search in IsInCrowd.
    m_outlineTimeLeft = isPlayer && IsInCrowd() ? MinDuration : m_outlineTimeLeft - engine::Time::FrameTime();
    // The player's own character is outlined while it is hard to see. Another character is
    // outlined as long as it is the player's target, without the extra second.
    const bool isShown = isPlayer ? m_outlineTimeLeft > 0 : CharactersRenderer::Instance()->PlayerTarget() == this;
    const float change = FadeSpeed * engine::Time::FrameTime() * (isShown ? 1 : -1);
    // At 10 per second, a full fade takes 0.1 seconds. The previous value is kept so that the
    // outline is removed exactly once, in the frame in which the opacity reaches 0; after that,
    // the highlight is left alone.
    const float previousOpacity = std::exchange(m_outlineOpacity, std::clamp(m_outlineOpacity + change, 0.0f, 1.0f));
    if (m_outlineOpacity > 0) {
        engine::Color color = isPlayer ? m_playerLineColor : m_foeLineColor;
        color.Opacity *= m_outlineOpacity;
        SetOutline(engine::Renderer::Line{color, true}); // true: shows through anything in front of it
    } else if (previousOpacity > 0) {
        SetOutline({});
    }
}
/// How much `other` hides of the character whose chest is at `chest`, from 0 to 1. `scale` makes `other` count as
/// larger or smaller than it is.
static float OcclusionBy(Vector3f chest, const CharacterRenderer& other, float scale = 1) {
    const auto& camera = CameraManager::Instance()->MainCamera;
    // Whoever isn't drawn or lies dead hides nobody. Without a camera that has a focus point,
    // nothing counts as hidden.
    if (!camera || !camera->FocusPoint || !other.IsRenderVisible() || !other.Character().Alive) return 0;
    constexpr float HalfWidth = 0.5f, HalfHeight = 1; // of a body, in metres
    constexpr float MinGap = 0.3f;                    // metres between the bodies; below that, neither hides the other
    const Vector3f eye = camera->GetObject().Position(), toChest = chest - eye;
    // One metre above the position is taken as the middle of the body, matching the chest points
    // that the callers pass.
    const Vector3f toOther = other.GetActualPosition() + Vector3f::up - eye;
    // Projects the other body onto the line of sight, as a fraction of its length.
    const float depth = Vector3f::Dot(toOther, toChest) / toChest.sqrMagnitude(); // 0 at the camera, 1 at the chest
    // Rejects bodies behind the camera, behind the chest or almost level with it. On a line of 5
    // metres, a depth of 0.95 leaves a gap of 0.25 metres and gives 0; a depth above 1 makes the
    // gap negative and gives 0 too.
    if (depth <= 0 || (1 - depth) * toChest.magnitude() < MinGap) return 0;
    const Vector3f offset = toOther - toChest * depth, right = Vector3f::Cross(Vector3f::up, toChest).normalized();
    // Splits the distance from the line of sight into a sideways part and the rest. Dividing by
    // `scale` moves a body that counts as small further away. Example with scale 1, depth 0.8 and
    // y 0: at x = 0.75, the result is 3 * (1 - 1.5 / 1.8) = 0.5; at 0.6 it reaches 1, and at 0.9
    // it is 0.
    const float x = Vector3f::Dot(offset, right) / scale, y = (offset - right * x * scale).magnitude() / scale;
    // On the screen, the bodies touch at an offset of 1 + depth half sizes, since the one behind looks smaller. The
    // factor 3 makes the result reach 1 at two thirds of that offset.
    return Mathf::Clamp01(3 * (1 - std::max(std::abs(x) / HalfWidth, y / HalfHeight) / (1 + depth)));
}
/// True if others make it hard to see this character. One of them is enough if it is in front, or if it is near and the
/// player's target, whose outline shows through this character. Several are enough if they are near, because of their
/// attacks and effects. Dead characters count as near too, because of the valkyries above them.
bool CharacterRendererHuman::IsInCrowd() const {
    constexpr float MaxDistance = 2.5f; // metres
    constexpr int Several = 2;
    const Vector3f chest = GetActualPosition() + Vector3f::up;
    int nearCount = 0;
    const CharactersRenderer& fighters = *CharactersRenderer::Instance();
    return fighters.ExistsAmongAll([&](const auto& other) {
        if (&*other == this || !other->IsRenderVisible()) return false;
        const bool isNear = Vector3f::Distance(other->GetActualPosition(), GetActualPosition()) < MaxDistance;
        // The count carries over from one call to the next. One ordinary character standing beside
        // this one gives 1 and isn't enough; the second one brings it to 2 and makes a crowd, even
        // if neither is in front.
        nearCount += isNear;
        return nearCount >= Several || (isNear && fighters.PlayerTarget() == other.Get()) ||
               OcclusionBy(chest, *other) > 0;
    });
}
template <class F> void CharacterRendererHuman::ForEachPart(F action) {
    // Body and weapons in hand, but not the pet and not weapons that have been put away. Whatever
    // an action sets on a weapon has to be undone in DetachWeapon as well.
    if (Renderer()) action(*Renderer());
    for (const auto& weapon : {m_leftWeapon, m_rightWeapon})
        if (weapon && weapon->Renderer()) action(*weapon->Renderer());
}
void CharacterRendererHuman::SetOutline(std::optional<engine::Renderer::Line> line) {
    // An empty `line` removes the outline.
    ForEachPart([&](engine::Renderer& part) { part.Highlight = line; });
}
constexpr float WatchedFightDuration = 1.5f; // seconds; keeps characters opaque between two hits

static bool IsAttacking(const CharacterHuman& character, const CharacterHuman& other) {
    // Looks in one direction only, and only at the chosen target: a blow that lands on someone
    // else doesn't count here. OnHurt covers that case. The cast makes both pointers refer to the
    // same base, as the comparison needs.
    return character.IsRegistered() && character.Target() &&
           character.Target().Get() == static_cast<const ITarget*>(&other) && character.StateIsAttacking() &&
           !CharacterHelper::CharactersAreAlly(character, other);
}
bool CharacterRendererHuman::IsFightingWatchedCharacter() const {
    // The player's target counts even while neither of the two attacks.
    if (CharactersRenderer::Instance()->PlayerTarget() == this) return true;
    const auto& follow = CameraManager::Instance()->IntellectualCameraController();
    const auto watched = follow ? follow->RenderPlayer() : nullptr;
    return watched &&
           (IsAttacking(Character(), watched->Character()) || IsAttacking(watched->Character(), Character()));
}
float CharacterRendererHuman::GetOcclusion() const {
    const auto& camera = CameraManager::Instance()->MainCamera;
    float occlusion = camera && camera->FocusPoint ? OcclusionBy(*camera->FocusPoint, *this) : 0;
    // The strongest overlap counts, not the sum. This character adds nothing if it is in the list
    // itself, because its gap to its own chest is 0.
    for (const auto& other : CharactersRenderer::Instance()->CharacterRenderers)
        if (other->IsInWatchedFight())
            occlusion = std::max(occlusion, OcclusionBy(other->GetActualPosition() + Vector3f::up, *this));
    return occlusion;
}
float CharacterRendererHuman::GetTargetOcclusion() const {
    // Small, because enough of the target can be seen unless it is directly behind this character.
    constexpr float Scale = 0.25f;
    // IsMostlyTransparent needs more than 0.5, so this fade alone doesn't make the watched
    // character count as strongly faded.
    constexpr float MaxTransparency = 0.5f;
    const auto enemy = CharactersRenderer::Instance()->PlayerTarget();
    if (!enemy || enemy.Get() == this) return 0;
    // At a depth of 0.8, the quarter scale lets the fade begin 0.225 metres beside the line of
    // sight instead of 0.9, and reach its maximum at 0.15.
    return MaxTransparency * OcclusionBy(enemy->GetActualPosition() + Vector3f::up, *this, Scale);
}
void CharacterRendererHuman::UpdateTransparency() {
    const bool isWatched = CameraManager::Instance()->IsTargetPlayer(Character());
    // Has to be updated before IsInWatchedFight is asked below. OnHurt refills the same timer for
    // hits that the check here doesn't see.
    m_fightTime = IsFightingWatchedCharacter() ? WatchedFightDuration : m_fightTime - engine::Time::FrameTime();
    const bool staysOpaque = IsInWatchedFight() || CharactersRenderer::Instance()->FinalView().IsShown();
    // The watched character fades only for its target. Fighters around it stay opaque, as does
    // everyone in the final view, and the remaining characters fade as far as they are in the way.
    FadeTo(isWatched ? GetTargetOcclusion() : staysOpaque ? 0 : GetOcclusion());
    // Passes while the character is watched, and once more in the first frame after that, to take
    // the focus away. Setting it repeatedly also covers weapons drawn in the meantime.
    if (!isWatched && !m_isWatched) return;
    m_isWatched = isWatched;
    ForEachPart([&](engine::Renderer& part) { part.IsFocus = isWatched; });
}
void CharacterRendererHuman::FadeTo(float transparency) {
    // Skips characters that are opaque and stay so. The frame that brings the transparency back to
    // 0 still gets through, since the old value is above 0, and so it resets the dissolve value.
    if (m_transparency == 0 && transparency == 0) return;
    constexpr float Speed = 4;           // per second
    constexpr float MaxDissolve = 0.65f; // the fraction of the body that disappears
    const float step = Speed * engine::Time::FrameTime();
    // Moves towards the goal by at most one step and doesn't overshoot. With frames of 0.02
    // seconds the step is 0.08: from 0.2, a goal of 1 gives 0.28, while a goal of 0.25 is reached
    // at once.
    SetTransparency(std::clamp(transparency, m_transparency - step, m_transparency + step));
    ForEachPart([&](engine::Renderer& part) { // a value from 1 to 2 makes the part transparent instead of burning it
        // A transparency of 0.5 gives 1.325, and 1 gives 1.65. Opaque parts need 0 and not 1,
        // because the range from 1 on already belongs to the transparent look.
        part.Block().SetNumber(ShaderUtils::DissolveValueID, m_transparency > 0 ? 1 + MaxDissolve * m_transparency : 0);
    });
}

void CharacterRendererHuman::OnHurt(Punchable&, base::Ptr<const PunchInfo> punch) {
    // Blocked hits and hits without damage cause neither recoil nor finishing effects, and don't
    // count as part of the watched fight.
    if (!punch || !punch->m_enemy || punch->m_damageDone <= 0 || punch->m_beBlocked) return;
    const auto attacker = dynamic_cast<const CharacterHuman*>(punch->m_enemy.Get());
    // Keeps the victim of the watched character opaque; the next lines do the same for whoever
    // hits the watched character.
    if (CameraManager::Instance()->IsTargetPlayer(*punch->m_enemy)) m_fightTime = WatchedFightDuration;
    if (attacker && CameraManager::Instance()->IsTargetPlayer(Character())) // even if it aimed at another character
        if (const auto other = CharactersRenderer::Instance()->GetRenderer<CharacterRendererHuman>(*attacker))
            other->m_fightTime = WatchedFightDuration;
    const Vector3f offset = Character().Position() - punch->m_enemy->Position();
    // Points away from the attacker. The height is dropped so that the push stays level when one
    // of them stands higher.
    m_hitDirection = Vector3f(offset.X, 0, offset.Z).normalized();
    m_timeSinceHit = 0;
    if (attacker && attacker->Fatality && attacker->Fatality->IsAbilityInProcess()) ShowFinishingHit(*attacker);
}
/// Each of several hits restarts the effect, so that all of them are seen. The sound only plays for the first.
void CharacterRendererHuman::ShowFinishingHit(const CharacterHuman& attacker) {
    if (!IsRenderVisible()) return;
    m_finishingEffect.TryPlayEffectInPos();
    StartHitStop();
    const auto other = CharactersRenderer::Instance()->GetRenderer<CharacterRenderer>(attacker);
    // Has to be asked before the attacker's hit stop restarts below. The timer belongs to the
    // attacker, so several victims of one blow share one sound. Hits at 0, 0.4, 0.8 and 1.2
    // seconds sound once, since each restarts the second of silence.
    if (!other || !other->IsHitStopRecent()) m_finishingSound.TryPlay(*this, GetObject());
    if (other) other->StartHitStop();
}
void CharacterRendererHuman::ApplyHitRecoil() {
    constexpr float PushTime = 0.08f, Duration = 0.4f; // seconds
    constexpr float Metres = 0.15f, Degrees = 28;
    // Runs on while the character isn't drawn, so that an old hit doesn't cause a late recoil when
    // it appears again.
    m_timeSinceHit += engine::Time::FrameTime();
    if (m_timeSinceHit >= Duration || !IsRenderVisible() || !SpineBone || !RootBone || !Character().Alive) return;
    // Rises quickly and falls slowly: 0.5 after 0.04 seconds, 1 after 0.08, 0.5 again after 0.24
    // and 0 after 0.4. Half strength means 7.5 centimetres and 14 degrees.
    const float strength =
        m_timeSinceHit < PushTime ? m_timeSinceHit / PushTime : (Duration - m_timeSinceHit) / (Duration - PushTime);
    RootBone->SetPosition(RootBone->Position() + m_hitDirection * (Metres * strength));
    // Turning about this axis tips the spine from upright towards the push, away from the
    // attacker. Only bones move; the position in the logic stays the same.
    const Vector3f axis = Vector3f::Cross(Vector3f::up, m_hitDirection);
    SpineBone->SetRotation(Quaternion::AngleAxis(Degrees * strength, axis) * SpineBone->Rotation());
}

bool CharacterRendererHuman::IsHitImmune() const {
    const auto player = LocalPlayerCharacter();
    const CharacterHuman& character = Character();
    // Shown for the local player's own character alone. The registration is checked before the
    // movement mode is read.
    return player == &character && character.Alive && character.IsRegistered() &&
           character.Locomotion().ModeNormal->IsHitImmuneTimeActive();
}

void CharacterRendererHuman::UpdateAttackEffects() {
    const CharacterHuman& character = Character();
    const auto showWarning = [this](bool isShown) {
        SetShown(m_attackLocalPlayerEffect, m_attackLocalPlayerEffectState, isShown);
    };
    if (!m_attackByAbilityEffect.IsPlaying()) m_attackByAbilityEffect.StopEffects(); // releases what has ended
    // Once the combo is over, the next attack counts as a first one and may show the warning
    // again. The order matters: the combo is not asked for an unregistered character.
    if (!character.IsRegistered() || (m_isFirstAttackEffectPlayed && character.ComboController().GetAttackCount() == 0))
        m_isFirstAttackEffectPlayed = false;
    const auto player = LocalPlayerCharacter();
    if (!player || !character.IsRegistered() || !character.Alive) return showWarning(false);

    // Only characters that attack the player have a marker. Players would overlook it if all attackers had one.
    if (IsAttacking(character, *player)) {
        if (character.IsAnimatedAbilityAnimate()) {
            // The flag stays set for the whole ability, so the effect starts in its first frame
            // and isn't restarted in the following ones.
            if (std::exchange(m_isAbilityAttackEffectPlayed, true)) return;
            showWarning(false);
            m_attackByAbilityEffect.TryPlayEffect();
            return;
        }
        if (std::exchange(m_isAbilityAttackEffectPlayed, false)) m_attackByAbilityEffect.StopEffects();
        // The first attack on a character shows the warning. After an ability, it stays off for the rest of the combo.
        const uint32_t uid = character.Target()->UID();
        // The exchange has to stand on the left: it then runs each time and the stored id stays
        // current. On the right, it would be skipped whenever no attack had been shown yet.
        if (std::exchange(m_lastEffectTargetId, uid) != uid || !m_isFirstAttackEffectPlayed) {
            m_isFirstAttackEffectPlayed = true;
            showWarning(true);
        }
        return;
    }
    showWarning(false);
    // The next attack on the player starts afresh with a warning. An ability effect that is still
    // playing isn't stopped here; it runs out and is released at the top of this method.
    m_isFirstAttackEffectPlayed = m_isAbilityAttackEffectPlayed = false;
}

void CharacterRendererHuman::CheckTapCollider(base::Ptr<CharacterRenderer> player) {
    if (Character().IsLocalPlayer() || !player || !LockCollider()) return;
    // Only switches the collider off. For opponents it is left as it is.
    if (CharacterHelper::CharactersAreAlly(player->Character(), Character())) LockCollider()->SetActive(false);
}

// ---- Triggers

void CharacterRendererHuman::TrackTriggers() {
    using Body = Vevozu::Engine::EngineCharacterController;
    const auto* const body = dynamic_cast<const Body*>(Character().CharacterController.Get());
    if (!body) return; // nothing can touch the character
    auto& detecter = body->Controller->GetObject().Add<TriggerDetecter>();
    detecter.EventTriggerEnter += ViewMethod<&CharacterRendererHuman::OnTriggerEnter>(this);
    detecter.EventTriggerExit += ViewMethod<&CharacterRendererHuman::OnTriggerExit>(this);
    m_interactZoneDetecter = detecter;
}

void CharacterRendererHuman::OnTriggerEnter(engine::Collider& trigger) {
    const engine::SceneObject& object = trigger.GetObject();
    // Stands before the filter below, because water needs neither the interactive layer nor a
    // parent, and NPCs splash through it too.
    if (object.Tag() == "Water") m_waterCollider = trigger;
    static const int32_t interactiveLayer = engine::Layers::Number("InteractiveObjects");
    if (Character().IsNPC() || object.Layer() != interactiveLayer || !object.Parent()) return;
    const engine::SceneObject& parent = *object.Parent();
    // The trigger is a child of the object that carries the renderer. A parent with both kinds is
    // stored as interactive only, so a trigger is in one dictionary at most, and OnTriggerExit can
    // stop after the first match.
    if (const auto interactive = parent.Get<RendererITarget>()) {
        InteractiveColliders.Set(trigger, interactive);
    } else if (const auto door = parent.Get<IDoorRenderer>()) {
        DoorColliders.Set(trigger, door);
    }
}

void CharacterRendererHuman::OnTriggerExit(engine::Collider& trigger) {
    // Where two waters overlap, the one entered last is remembered. Leaving the earlier one then
    // doesn't end the wet steps.
    if (m_waterCollider.Get() == &trigger) m_waterCollider = nullptr;
    if (!InteractiveColliders.Remove(trigger)) DoorColliders.Remove(trigger);
}

/// Forgets the zones when the character's body leaves the scene. A hidden body that stays there keeps them, because it
/// wouldn't enter them again.
void CharacterRendererHuman::OnRenderVisibleChanged(::Character& character) {
    const auto body = character.CharacterController;
    // Keeps the zones if the character is visible, or if its body is hidden but still enabled and
    // active. A character without a body counts as having left. Otherwise, one taken out of the
    // water could come back on dry ground with wet steps.
    if (character.RenderVisible() || (body && body->Enabled() && body->SceneObjectActiveInHierarchy())) return;
    m_waterCollider = nullptr;
    InteractiveColliders.Clear();
    DoorColliders.Clear();
}
