#pragma once

#include "client/presentation/battle/IProjectorSelected.h"
#include "client/presentation/outlines/OutlineAnimationController.h"
#include "client/presentation/selection/BlinkEffectController.h"
#include "core/events/ViewSubscriptions.h"
#include "game/characters/CharacterHuman.h"

/// Shows which target the player's character has locked on: with a marker below it, a flash, and then an outline.
class LockTargetsEffectOutline {
public:
    bool IsOutlineRunned() const noexcept { return m_isOutlineRunning; }

    void Init(Character& character);
    void DeInit();
    /// Also called as soon as the player has requested the target, before the host confirms it.
    void ChangeTarget(Character& character, base::Ptr<ITarget> oldTarget, base::Ptr<ITarget> newTarget);
    void Tick();

private:
    void Lock(ITarget& target, const engine::Handle<engine::Component>& renderer);
    void Unlock();
    void SwitchEffects(bool isOn);
    void SwitchOutline(bool isOn);
    void OnCharacterDeInit(CharacterHuman& characterHuman);

    static constexpr float MaxTimeForLockFromHost = 3; // in seconds

    base::Ptr<Character> m_character;
    base::Ref<ITarget> m_opponent;
    std::optional<float> m_timeToConfirm; // for a target that the host hasn't confirmed yet
    bool m_isOutlineRunning = false;
    // The target's renderer, for each effect that it supports; null for the others.
    engine::Handle<IOutlineAnimated> m_opponentOutline;
    engine::Handle<IBlinkableRenderer> m_blinkableRenderer;
    engine::Handle<IProjectorSelected> m_opponentProjector;
    BlinkEffectController m_blinkEffectController;
    ViewSubscriptions m_subscriptions;
};
