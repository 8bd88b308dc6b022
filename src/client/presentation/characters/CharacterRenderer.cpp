/*
 * Draws one character of a battle: it plays the clip of the character's current task and turns the
 * character's events into markers, effects and sounds. Init ties the renderer to a character and
 * DeInit unties it; the handlers and ticks in between rely on m_character. Clips go through one
 * cached CharacterAnimationState per arrow, which the cross-fades, the time and speed events and
 * the hit stop all act on. Much of the work is skipped while m_renderVisible is false, so
 * SetRenderVisible brings the pose up to date when the character appears.
 */
#include "client/presentation/characters/CharacterRenderer.h"

#include "app/launch/ZRApplication.h"
#include "app/streaming/ZRStreamingManager.h"
#include "base/Describe.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/characters/CharacterQuality.h"
#include "client/presentation/characters/CharactersRenderer.h"
#include "client/presentation/outlines/OutlineManager.h"
#include "client/presentation/path/PathDrawerController.h"
#include "client/presentation/weapons/WeaponsRenderer.h"
#include "core/diagnostics/Assert.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/routine/Time.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/session/TimeManager.h"
#include "game/data/kinds/EffectTypes.h"
#include "game/effects/CharacterEffect.h"

DESCRIBE(InvisibilitySettings, Base<engine::Asset>, AllyInvisibleAlpha, EnemyInvisibleAlpha, AllyDetectedAlpha,
         EnemyDetectedAlpha, AllyColor, EnemyColor, RimPower)
DESCRIBE(CharacterRenderer::AttackGraphicEffect, m_graphicEffectType, m_effect)
DESCRIBE(CharacterRenderer, Base<RendererITarget>, m_transformPosition, m_transformRotation, m_blinkColor, m_blinkTime,
         m_chainScale, m_lockCollider, m_notBlockableAttackEffect, m_diveSpeed, m_diveDistance, m_waitDeadEffectTime,
         m_waitValkyrieDeadEffectTime, m_valkyrieShowingTime, m_valkyrieHidingTime, m_deadEffect, m_valkyrieDeadEffect,
         m_deadEffectSound, m_diveSound, m_valkyrieDeadEffectSound, m_valkyrieHidingSound, m_friendlyTeamColor,
         m_enemyTeamColor, m_stunningEffect, m_stuporEffect, m_invisibilityEffect, m_bleedingEffect,
         m_vulnerabilityEffect, m_attackEffects, m_hitByThorHammerEffect, m_takeHitGodModeEffect, m_soulInEffect,
         m_soulOutEffect, m_takeHitSound, m_deadSound, m_deadWithCutoffSound, m_stunningSound, m_leftHandTag,
         m_rightHandTag, m_leftWeaponTag, m_rightWeaponTag, m_leftFootTag, m_rightFootTag, m_hipsChainTag,
         m_spineChainTag, m_playerViewEffect, m_enemyViewEffect, m_teamRing, m_shadowSpot,
         m_invisibilityAlphaChangeSpeed, m_arrowPointer, m_animation, m_headLookController, m_headLookSettings,
         _invisibilitySettings)

using Self = CharacterRenderer;

// ---- Lifetime

void CharacterRenderer::OnCreated() {
    RendererITarget::OnCreated();
    const engine::SceneObject& object = GetObject();
    // The joints are looked up by name, so a character's template has to use exactly these names.
    TagHead = object.FindInChildren("tag_head");
    TagFlag = object.FindInChildren("tag_flag");
    TagHealthBar = object.FindInChildren("tag_health_bar");
    TagHeadEffect = object.FindInChildren("tag_head_effect");
    TagTarget = object.FindInChildren("tag_target");
    SpineBone = object.FindInChildren("Spine1");
    if (m_shadowSpot) m_shadowOpacity = m_shadowSpot->Color.Opacity;
    FakeShadowControllers = object.GetAllInChildren<FakeShadowController>(engine::Inactive::Included);
    m_outlineControllers = object.GetAllInChildren<OutlineAnimationControllerBase>(engine::Inactive::Included);
}

void CharacterRenderer::Init(ISceneObject& sceneObject) {
    RendererITarget::Init(sceneObject);
    m_preparedForDeregister = false;
    // This comes before the calls below that use m_character, such as SetRenderVisible. The cast
    // throws if the scene object isn't a human character.
    m_character = &dynamic_cast<CharacterHuman&>(sceneObject);
    m_transformPosition->SetPosition(m_character->Position());
    m_transformRotation->SetRotation(m_character->Rotation());
    SetRenderVisible(false);
    // CharacterRagdollController::Init and CharacterPetController::Init search under this bone, so
    // it must be known before either of them runs.
    RootBone = m_transformPosition->FindInChildren("Hips");
    SubscribeToCharacter();
    MeshController().Init(*m_character, dynamic_cast<CharacterRendererHuman&>(*this));
    OutlineManager::Instance()->Register(*this);

    ShowMarkers();
    if (m_lockCollider) m_lockCollider->SetActive(!m_character->IsLocalPlayer());
    SetProjectorState(false);
    m_invertBlinkTime = 1 / m_blinkTime;
    ForEachEffect([](GraphicEffect& effect) { effect.TryInit(); });
    UpdateCharacterColor();
    NotHideRendererAfterDead = false;
    TargetInvisibilityAlpha = CurrentInvisibilityAlpha = 1;
    if (m_headLookController) m_headLookController->Init();
    m_subscriptions.Add(GameProgram().Session()->EventLocalSessionInfoChanged,
                        Method<&Self::OnLocalSessionInfoChanged>(this));
    // ShowMarkers reads EnablePathDrawer from the quality settings, so the arrow pointer is
    // decided again whenever the benchmark reports a change. Without a quality manager the
    // defaults apply.
    if (QualityManager::Inited())
        m_subscriptions.Add(QualityManager::Instance().EventBenchmarkStateUpdated, Method<&Self::ShowMarkers>(this));
}

void CharacterRenderer::DeInit() {
    m_subscriptions.Clear();
    if (m_headLookController) {
        m_headLookState.ClearTarget(*m_headLookController);
        m_headLookController->DeInit();
    }
    // This needs m_character, so it has to run before the pointer is cleared below.
    if (m_character->IsRegistered()) UnsubscribeFromCharacter();
    for (const auto& [arrow, state] : m_animStates) state->Dispose();
    m_animStates.Clear();
    // It points to one of the states just removed. UpdateHitStop and ApplyPose take null to mean
    // that no clip has been shown.
    m_lastAnimation = nullptr;
    OutlineManager::Instance()->Deregister(*this);
    ForEachEffect([](GraphicEffect& effect) { effect.TryDeInit(); });
    MeshController().DeInit();
    m_character = nullptr;
    // Weapons that still hang on the skeleton, hidden ones included, move up beside this object,
    // so that they no longer follow the body or get switched off with it.
    for (const auto& weapon : GetObject().GetAllInChildren<WeaponRenderer>(engine::Inactive::Included)) {
        weapon->GetObject().SetParent(GetObject().Parent());
        weapon->SetDetachedPhysics(false);
    }
    for (const auto& carried : GetObject().GetAllInChildren<RendererITarget>(engine::Inactive::Included)) {
        // This renderer is a RendererITarget too, so the search can return it along with the
        // things that the character carries.
        if (&*carried == this) continue;
        carried->GetObject().SetParent(GetObject().Parent());
        carried->GetObject().SetActive(false); // until another character picks it up
    }
    if (EffectManager::Inited()) EffectManager::Instance().StopAllChildEffects(GetObject());
    RendererITarget::DeInit();
}

// Init and DeInit both use this list, which keeps their TryInit and TryDeInit calls paired. A new
// GraphicEffect field has to be added here, or it gets neither call.
template <class F> void CharacterRenderer::ForEachEffect(F action) {
    for (GraphicEffect* const effect :
         {&m_notBlockableAttackEffect, &m_deadEffect, &m_valkyrieDeadEffect, &m_invisibilityEffect, &m_bleedingEffect,
          &m_vulnerabilityEffect, &m_stuporEffect, &m_stunningEffect, &m_takeHitGodModeEffect, &m_hitByThorHammerEffect,
          &m_soulInEffect, &m_soulOutEffect})
        action(*effect);
    for (AttackGraphicEffect& attack : m_attackEffects) action(attack.m_effect);
}

void CharacterRenderer::SubscribeToCharacter() {
    // These subscriptions have a list of their own, apart from m_subscriptions, so that the
    // renderer can let go of the character without giving up its session and quality events.
    ViewSubscriptions& events = m_characterSubscriptions;
    CharacterHuman& character = *m_character;
    events.Add(character.EventCharacterDeInit, Method<&Self::OnCharacterDeInit>(this));
    events.Add(character.EventDead, Method<&Self::OnCharacterDead>(this));
    events.Add(character.EventTakeHit, Method<&Self::OnTakeHit>(this));
    events.Add(character.EventInvisibilityStateChanged, Method<&Self::OnInvisibilityStateChanged>(this));
    events.Add(character.EventCharacterInit, Method<&Self::OnCharacterInit>(this));
    events.Add(character.EventCharacterStunChanged, Method<&Self::OnCharacterStunChanged>(this));
    events.Add(character.EventCharacterEffectChanged, Method<&Self::OnCharacterEffectChanged>(this));
    events.Add(character.EventChangeSoul, Method<&Self::OnChangeSoul>(this));
    events.Add(character.Locomotion().EventTaskCrossFade, Method<&Self::OnTaskCrossFade>(this));
    events.Add(character.Locomotion().EventTaskTimeSet, Method<&Self::OnTaskTimeSet>(this));
    events.Add(character.Locomotion().EventTaskSpeedSet, Method<&Self::OnTaskSpeedSet>(this));
    events.Add(TimeManager::EventTimeScale, Method<&Self::OnTimeScaleSet>(this));
    // The controller holds a plain pointer to this renderer until UnsubscribeFromCharacter resets
    // it, so the renderer must not go away before that.
    character.CharacterController->ExternalTagContainer = this;
}

void CharacterRenderer::UnsubscribeFromCharacter() {
    m_characterSubscriptions.Clear();
    // The character may have lost its controller by now, and then there is no pointer to reset.
    if (const auto controller = m_character->CharacterController) controller->ExternalTagContainer = nullptr;
}

void CharacterRenderer::Tick() {
    if (!m_renderVisible) return;
    if (m_character->ViewType == CharacterViewType::Priest) ShowMarkers(); // the grail can be lost at any time
    UpdateHitStop();
    UpdateInvisibilityMaterial(/*force*/ false);
    // A character that is disappearing no longer looks around, so the head look below is left out.
    if (m_disappearing) return TickDisappearing();
    if (!m_headLookController || !CharacterQuality().EnableHeadLookController || m_character->Dead()) return;
    // While the head look is paused, its state stands still, but the controller goes on ticking.
    if (!HeadLookPaused) m_headLookState.Tick(*m_character, *m_headLookSettings, *m_headLookController);
    m_headLookController->Tick();
}

void CharacterRenderer::LateTick() {
    if (m_renderVisible && !m_character->NeedDeregister && m_headLookController &&
        CharacterQuality().EnableHeadLookController)
        m_headLookController->LateTick();
}

// ---- Position

Vector3f CharacterRenderer::GetActualPosition() const {
    // Once the character is about to be deregistered, the drawn body is what counts, wherever it
    // has got to.
    if (m_character->NeedDeregister) return m_transformRotation->Position();
    // The physics object of a hidden character is switched off in an online battle, so its
    // position comes from the host.
    if (!m_renderVisible && GameProgram().IsRemoteBattleLogic()) return m_character->HostPositionBlended;
    return m_character->Position();
}

Vector3f CharacterRenderer::GetPositionByTag(CharacterTags tag) const {
    const auto find = [&]() -> const engine::SceneObject& {
        switch (tag) {
        case CharacterTags::WeaponRight: return *m_rightWeaponTag;
        case CharacterTags::WeaponLeft: return *m_leftWeaponTag;
        case CharacterTags::Detected: return *TagHead;
        case CharacterTags::LootDrop: return GetObject();
        case CharacterTags::Target: return *TagTarget;
        }
        throw base::ArgumentOutOfRangeException("tag", "Unknown character tag in renderer!");
    };
    const Vector3f position = find().Position();
    // The object of a hidden character may stand somewhere else, so only the tag's offset from the
    // body is used. With the tag at (1, 2, 0), the body at (1, 0, 0) and the character really at
    // (5, 0, 3), the result is (5, 2, 3).
    return m_renderVisible ? position : GetActualPosition() + position - m_transformRotation->Position();
}

void CharacterRenderer::SetRenderVisible(bool isVisible) {
    // The new value is stored before anything else happens, so the calls below already see it.
    // Setting the same value again has no further effect.
    if (std::exchange(m_renderVisible, isVisible) == isVisible) return;
    GetObject().SetActive(isVisible);
    // In online battles, the host moves the characters that aren't drawn, so they need no physics object here.
    if (GameProgram().IsRemoteBattleLogic() && !m_character->NeedDeregister)
        m_character->CharacterController->SetSceneObjectActiveSelf(isVisible);
    m_character->SetRenderVisible(isVisible);
    if (!isVisible) m_disappearing = false;
    // The bones of a ragdoll belong to physics, and a clip must not pull them back into a pose.
    if (!isVisible || MeshController().RagdollController.IsEnabled()) return;
    // Time and speed events are ignored while the character is hidden, so its clip may be out of
    // step with the task. Showing the task anew, without a blend, puts that right.
    ShowTask(/*switchingTime*/ 0);
    Animation()->Sample(); // this frame's poses may have been computed already
}

// ---- Clips

CharacterAnimationState& CharacterRenderer::AnimationStateOf(const ICharacterArrow& arrow) {
    // The key is the arrow's address. A clip is requested the first time its arrow is shown, and
    // the state then stays until DeInit, so later cross-fades to the same arrow reuse it.
    if (const auto* const state = m_animStates.Find(&arrow)) return **state;
    const auto archive = m_character->Locomotion().GetDesc().GetAssetArchive();
    const base::Ref<IStreamAssetBundle> bundle(&dynamic_cast<IStreamAssetBundle&>(*archive));
    const auto clip =
        ZRStreamingManager::Instance().GetAnimationClip("Animation/" + arrow.AnimName(), /*autoCreate*/ true, bundle);
    return *m_animStates.Add(&arrow, base::Make<CharacterAnimationState>(clip, bundle, *this));
}

// Showing the current task again is what starts the cheering: DisplayedTaskFor now swaps a
// winner's standing task for Victory, and the clips blend over 0.2 seconds. The losers, and
// winners who are busy with another task, keep their clip.
void CharacterRenderer::OnBattleDecided() {
    ShowMarkers();
    HeadLookPaused = true;
    if (m_headLookController) m_headLookState.ClearTarget(*m_headLookController);
    if (m_renderVisible) ShowTask(0.2f);
}

void CharacterRenderer::ShowTask(float switchingTime) {
    if (!m_character->IsRegistered()) return; // only the body is left, which has no tasks
    if (const auto task = m_character->Locomotion().TaskDispatcher().GetCurrentTask())
        AnimationCrossFade(*task, switchingTime);
}

/// After the battle, the winners cheer while they stand.
CharacterTask& CharacterRenderer::DisplayedTaskFor(CharacterTask& task) const {
    const CharacterLocomotionHuman& locomotion = m_character->Locomotion();
    const CharacterTaskIDsHuman& ids = *locomotion.TaskIDs;
    const bool isCheering = ids.IsStand(task.GetID()) && VictoryScene::IsWinner(*m_character);
    return isCheering ? *locomotion.FindTask(ids.Victory) : task;
}

void CharacterRenderer::AnimationCrossFade(CharacterTask& task, float switchingTime) {
    if (!ZRApplication::IsAnimationUsed()) return;
    CharacterTask& displayedTask = DisplayedTaskFor(task);
    // UpdateHitStop and ApplyPose work on this state. A gesture is only an overlay, so ShowGesture
    // leaves the field alone.
    m_lastAnimation = &AnimationStateOf(*displayedTask.CurrentArrow);
    m_lastAnimation->PlayTask(displayedTask, switchingTime);
}

bool CharacterRenderer::HasFreeArms(const CharacterTask& task) const {
    const CharacterTaskIDsHuman& ids = *m_character->Locomotion().TaskIDs;
    // The block tasks have to be excluded by name, because a task can count as both standing and
    // blocking, and a block needs the arms.
    return (ids.IsStand(task.GetID()) && !ids.IsBlock(task.GetID())) || ids.IsMove(task.GetID());
}

/// The task whose gesture is shown for an ability that works immediately and has no task of its own. -1 for other
/// abilities.
static int32_t GestureTaskOf(CharacterEffectType ability, const CharacterTaskIDsHuman& ids) {
    using enum CharacterEffectType;
    switch (ability) {
    case Hawkeye:
    case Provocation: return ids.SuperAbility;
    case Rush:
    case Stealthiness:
    case BladeMaster:
    case LivingFortress: return ids.Ability;
    default: return -1;
    }
}

void CharacterRenderer::ShowGesture(CharacterEffectType ability) {
    CharacterLocomotionHuman& locomotion = m_character->Locomotion();
    const int32_t id = GestureTaskOf(ability, *locomotion.TaskIDs);
    const auto current = locomotion.TaskDispatcher().GetCurrentTask();
    // The id is checked first because -1 stands for an ability without a gesture, and FindTask
    // below is expected to succeed. A character whose arms are busy shows no gesture at all; it
    // isn't put off until later.
    if (id < 0 || !current || !HasFreeArms(*current) || !ZRApplication::IsAnimationUsed()) return;
    CharacterTask& task = *locomotion.FindTask(id);
    AnimationStateOf(*task.CurrentArrow).PlayOverlay(task, *SpineBone->Parent());
}

void CharacterRenderer::UpdateHitStop() {
    constexpr float SlowTime = 0.32f, Duration = 0.75f; // seconds; between the two, the animation catches up
    constexpr float Slowdown = 0.85f;                   // the fraction of its speed that the animation loses
    m_timeSinceHitStop += engine::Time::FrameTime();
    // The extra frame time lets exactly one frame after Duration through. That frame shows the
    // animation without delay; otherwise the last small delay would remain, since frames rarely
    // fall exactly on 0.75 s.
    if (!m_lastAnimation || m_timeSinceHitStop >= Duration + engine::Time::FrameTime()) return;
    // The delay grows with time up to SlowTime, then shrinks evenly to zero at Duration. At 0.2 s
    // it is 0.2, so the clip is shown 0.17 s late. The peak is at 0.32 s, with 0.272 s. At 0.535 s
    // the second term gives 0.32 * 0.215 / 0.43 = 0.16, so 0.136 s are left. The clip thus runs at
    // 15% of its speed at first, and at about 163% while it catches up.
    const float delay =
        std::min(m_timeSinceHitStop, SlowTime * (Duration - m_timeSinceHitStop) / (Duration - SlowTime));
    m_lastAnimation->ShowDelayed(Slowdown * std::max(delay, 0.0f)); // no delay in the first frame after Duration
}

// EnableRagdoll calls this for a character that is out of sight, so that the bones are in the
// clip's pose before their velocities are measured.
void CharacterRenderer::ApplyPose() {
    if (m_lastAnimation) m_lastAnimation->RestorePose();
    m_animation->Sample();
}

void CharacterRenderer::OnTaskCrossFade(CharacterHuman&, CharacterTask& task, float switchingTime) {
    // A gesture may still be playing over the previous task. It has to give way when the new task
    // needs the arms, as an attack or a block does.
    if (!HasFreeArms(task)) m_animation->FadeOutOverlay();
    AnimationCrossFade(task, switchingTime);
}
void CharacterRenderer::OnTaskTimeSet(CharacterHuman&, CharacterTask& task) {
    if (!m_renderVisible) return;
    // Find is used rather than AnimationStateOf, so that an event for a task whose clip was never
    // shown doesn't load that clip.
    if (const auto* const state = m_animStates.Find(task.CurrentArrow)) (*state)->UpdateTime();
}
void CharacterRenderer::OnTaskSpeedSet(CharacterHuman&, CharacterTask& task) {
    if (!m_renderVisible) return;
    if (const auto* const state = m_animStates.Find(task.CurrentArrow)) (*state)->UpdateSpeed();
}
void CharacterRenderer::OnTimeScaleSet() {
    // The scale affects how fast clips play, so it is handled like a change of the current task's
    // speed.
    if (const auto task = m_character->Locomotion().TaskDispatcher().GetCurrentTask())
        OnTaskSpeedSet(*m_character, *task);
}

// ---- Events

static void SetMarkerActive(const engine::Handle<engine::Renderer>& marker, bool isShown) {
    if (marker) marker->GetObject().SetActive(isShown);
}

// Everything is worked out from the present state, so this can be called at any time and as often
// as needed. A living local player gets the view effect, other living characters get the ring, and
// nobody has either once the character is dead or the battle has finished.
void CharacterRenderer::ShowMarkers() {
    const bool isMarked = m_character->Alive && !IsAnyFinish(GameProgram().Session()->SessionState());
    const bool isPlayer = isMarked && m_character->IsLocalPlayer();
    SetMarkerActive(m_playerViewEffect, isPlayer);
    const bool isHarmless = m_character->ViewType == CharacterViewType::Priest && !m_character->IsHaveGrail();
    SetMarkerActive(m_teamRing, isMarked && !isPlayer && !isHarmless); // such a priest can't be attacked
    // The arrow and the path drawer exclude each other: the arrow is shown only if the drawer is
    // turned off in the quality settings.
    if (m_arrowPointer)
        m_arrowPointer->GetObject().SetActive(isPlayer && !GameProgram().IsReplay() &&
                                              !CharacterQuality().EnablePathDrawer);
}

void CharacterRenderer::SetProjectorState(bool isSelected) { SetMarkerActive(m_enemyViewEffect, isSelected); }

void CharacterRenderer::EnableColliders(bool enable) {
    const auto session = GameProgram().Session();
    // The local player's own collider is left as Init and OnChangeSoul set it, which is off.
    if (!m_lockCollider || m_character->IsLocalPlayer() || GameProgram().IsReplay() || !session->IsGameBegin) return;
    m_lockCollider->SetActive(enable);
    const SessionInfoPlayer& localInfo = session->GetLocalPlayerSessionInfo();
    if (!localInfo.CharacterValid()) return;
    if (const auto player = session->GetLocalPlayer())
        CheckTapCollider(CharactersRenderer::Instance()->GetRenderer<CharacterRenderer>(*player));
}

void CharacterRenderer::OnCharacterStunChanged(::Character&, bool isStarted, StunningType type) {
    if (!m_renderVisible) return;
    // Any type other than Stupor uses the stunning effect. The sound is the same for both.
    GraphicEffect& effect = type == StunningType::Stupor ? m_stuporEffect : m_stunningEffect;
    if (isStarted) {
        effect.TryPlayEffect();
        m_stunningSound.TryPlay(*this, GetObject());
    } else {
        effect.StopEffects();
        m_stunningSound.Stop();
    }
}

void CharacterRenderer::OnCharacterEffectChanged(Punchable&, CharacterEffect& effect, bool isAdded) {
    if (!m_character->RenderVisible()) return;
    const CharacterEffectType type = effect.CharacterEffectType();
    // An effect with sync data began before the player joined the battle, so it's too late for its gesture.
    if (isAdded && !effect.CurActivateDesc().IsSyncData()) ShowGesture(type);
    // isAdded isn't looked at here, so the effect plays when stealth begins and again when it
    // ends.
    if (type == CharacterEffectType::Stealthiness) m_invisibilityEffect.TryPlayEffectInPos();
    if (type != CharacterEffectType::VulnerabilityFearWave && type != CharacterEffectType::BackstabPoison) return;
    // Only two types get this far, so whatever isn't the fear wave is the poison. Their effects
    // last until the character effect is removed.
    GraphicEffect& graphicEffect =
        type == CharacterEffectType::VulnerabilityFearWave ? m_vulnerabilityEffect : m_bleedingEffect;
    if (isAdded)
        graphicEffect.TryPlayEffectInPos();
    else
        graphicEffect.StopEffects();
}

void CharacterRenderer::OnTakeHit(Punchable&, base::Ptr<const PunchInfo> punch) {
    if (!m_renderVisible || !punch) return;
    const auto enemy = punch->m_enemy;
    // Hits that a character deals to itself don't count. This effect comes on top of whatever is
    // played below.
    if (enemy && enemy != m_character && enemy->HasEffect(CharacterEffectType::ThorHammerAura))
        m_hitByThorHammerEffect.TryPlayEffect();
    if (m_character->GodMode() && BaseType(m_character->ViewType) == CharacterViewType::Priest) {
        m_takeHitGodModeEffect.TryPlayEffect();
        // For a priest in god mode, the effect above replaces the one that the weapon would play.
        return;
    }
    if (const auto weapon = ViewOf(punch->m_weapon)) weapon->PlayAttackEffect(*punch, *this);
}

engine::Handle<WeaponRenderer> CharacterRenderer::ViewOf(base::Ptr<const Weapon> weapon) {
    // A hit without a weapon gives a null handle, which OnTakeHit checks before it plays anything.
    return weapon ? BattleRenderer::Instance().WeaponsRenderer->GetRenderer(*weapon) : nullptr;
}

GraphicEffect* CharacterRenderer::GetAttackEffect(AttackGraphicEffectType type) {
    // If a type is listed twice, the first entry wins. The result points into m_attackEffects, so
    // it must not be kept beyond a change to that list.
    const auto found = std::ranges::find(m_attackEffects, type, &AttackGraphicEffect::m_graphicEffectType);
    if (found != m_attackEffects.end()) return &found->m_effect;
    BX::Core::Assert::Throw("Unknown AttackGraphicEffectType = " + base::EnumText(type) + " for " + GetObject().Name());
    return nullptr;
}

void CharacterRenderer::OnChangeSoul(::Character&, bool) {
    if (m_lockCollider && m_character->IsLocalPlayer()) m_lockCollider->SetActive(false);
    // The markers are updated for a hidden character too, so that they are right when it appears.
    // The soul effects are played only if it is drawn.
    ShowMarkers();
    if (!m_renderVisible) return;
    if (m_character->IsPlayer()) m_soulInEffect.TryPlayEffect();
    if (m_character->IsPlayerAI()) m_soulOutEffect.TryPlayEffect();
}
