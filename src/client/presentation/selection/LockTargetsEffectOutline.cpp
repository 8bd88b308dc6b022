/*
 * Runs the effects on one locked target at a time. ChangeTarget releases the old target and locks
 * the new one, either on the player's request or when the character's own target changes. A target
 * the character doesn't have yet gets a time limit, and Tick releases it if the character still
 * has another one when the limit runs out. Tick also starts the outline once the flash has ended.
 */
#include "client/presentation/selection/LockTargetsEffectOutline.h"

#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/outlines/OutlineManager.h"
#include "game/battle/IMainManager.h"
#include "game/characters/CharacterManager.h"

void LockTargetsEffectOutline::Init(Character& character) {
    m_character = &character;
    m_subscriptions.Add(character.EventChangeTarget, Method<&LockTargetsEffectOutline::ChangeTarget>(this));
    m_subscriptions.Add(GameProgram().BattleController()->CharacterManager->EventCharacterDeInit,
                        Method<&LockTargetsEffectOutline::OnCharacterDeInit>(this));
    // This and m_character must be ready before ChangeTarget, which may lock a target at once and
    // use both.
    m_blinkEffectController.Init("materials/selected/selected");
    // A companion may already have a target when the player takes control of it.
    ChangeTarget(character, /*oldTarget*/ nullptr, character.Target().Get());
}

void LockTargetsEffectOutline::DeInit() {
    m_subscriptions.Clear();
    // Must come before the blink controller's DeInit, since it stops the flash through that
    // controller.
    Unlock();
    // Tick reads m_character only while this limit is set, so clearing it keeps Tick away from the
    // null pointer below.
    m_timeToConfirm.reset();
    m_blinkEffectController.DeInit();
    m_character = nullptr;
}

void LockTargetsEffectOutline::ChangeTarget(Character&, base::Ptr<ITarget>, base::Ptr<ITarget> newTarget) {
    m_timeToConfirm.reset();
    // A requested target usually arrives a second time when the character takes it. That call only
    // clears the time limit, so the flash and outline don't start again.
    if (newTarget && m_opponent == newTarget.Get()) return;
    Unlock();
    if (!newTarget) return;
    const auto renderer = BattleRenderer::Instance().TryGetRenderer<engine::Component>(*newTarget);
    if (!renderer) return;
    if (const auto* character = dynamic_cast<const Character*>(newTarget.Get()); character && character->Dead())
        return GameProgram().SaveClientCrashLog("ZR-9975: Dead target locked on! Target UID: " +
                                                std::to_string(character->UID()));
    Lock(*newTarget, *renderer);
}

void LockTargetsEffectOutline::Lock(ITarget& target, const engine::Handle<engine::Component>& renderer) {
    m_opponent = base::Ref<ITarget>(&target);
    m_opponentOutline = engine::As<IOutlineAnimated>(renderer);
    m_blinkableRenderer = engine::As<IBlinkableRenderer>(renderer);
    m_opponentProjector = engine::As<IProjectorSelected>(renderer);
    SwitchEffects(true);
    if (m_character->Target() != m_opponent) m_timeToConfirm = MaxTimeForLockFromHost; // not confirmed yet
}

void LockTargetsEffectOutline::Unlock() {
    if (!m_opponent) return;
    // The effects are switched off through the handles, so this has to happen before they are
    // cleared; otherwise the old target would stay marked.
    SwitchEffects(false);
    m_opponent = nullptr;
    m_opponentOutline = nullptr;
    m_blinkableRenderer = nullptr;
    m_opponentProjector = nullptr;
}

void LockTargetsEffectOutline::OnCharacterDeInit(CharacterHuman& characterHuman) {
    if (m_opponent == &characterHuman) Unlock();
}

void LockTargetsEffectOutline::Tick() {
    const bool wasFlashing = m_blinkEffectController.Blink();
    m_blinkEffectController.Tick();
    // Comparing the state before and after the controller's Tick finds the one frame in which the
    // flash ends.
    if (wasFlashing && !m_blinkEffectController.Blink()) SwitchOutline(true);

    // The limit expires only below zero. With ticks of 0.5 seconds, the sixth brings 3 down to 0
    // and still waits; the seventh gives -0.5 and ends the wait.
    if (!m_timeToConfirm || (*m_timeToConfirm -= TimeManager::DeltaTime) >= 0) return;
    m_timeToConfirm.reset();
    if (m_opponent != m_character->Target()) Unlock();
}

void LockTargetsEffectOutline::SwitchEffects(bool isOn) {
    if (m_opponentProjector) m_opponentProjector->SetProjectorState(isOn);
    if (!isOn)
        m_blinkEffectController.StopBlink();
    else if (m_blinkableRenderer)
        m_blinkEffectController.StartBlink(m_blinkableRenderer);
    if (!m_blinkEffectController.Blink()) SwitchOutline(isOn); // otherwise after the flash
}

void LockTargetsEffectOutline::SwitchOutline(bool isOn) {
    // The exchange stores the new state and returns the old one, so a repeated call changes
    // nothing.
    if (std::exchange(m_isOutlineRunning, isOn) == isOn || !m_opponentOutline) return;
    // With NotBlink, an outline that is already playing isn't restarted.
    for (const auto& controller : m_opponentOutline->OutlineControllers())
        if (!m_opponentOutline->NotBlink() || controller->IsPlaying() != isOn)
            OutlineManager::Instance()->ResetAnimation(*controller, isOn, /*force*/ true);
}
