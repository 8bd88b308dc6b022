#pragma once

#include "client/presentation/battle/IProjectorSelected.h"
#include "client/presentation/outlines/OutlineAnimationController.h"
#include "client/presentation/selection/BlinkEffectController.h"
#include "core/events/ViewSubscriptions.h"
#include "game/characters/CharacterHuman.h"

/// Shows whom the player's character has locked on: with a mark below him, a flash, and then a line around him.
class LockTargetsEffectOutline {
public:
    bool IsOutlineRunned() const noexcept { return m_isOutlineRunned; }

    void Init(Character& character);
    void DeInit();
    /// Also called when the player has just asked for the target, before the battle confirms it.
    void ChangeTarget(Character& character, base::Ptr<ITarget> oldTarget, base::Ptr<ITarget> newTarget);
    void Tick();

private:
    void Lock(ITarget& target, const engine::Handle<engine::Component>& shown);
    void Unlock();
    void SwitchEffects(bool isOn);
    void SwitchOutline(bool isOn);
    void OnCharacterDeInit(CharacterHuman& characterHuman);

    static constexpr float MaxTimeForLockFromHost = 3; // in seconds

    base::Ptr<Character> m_character;
    base::Ref<ITarget> m_opponent;
    std::optional<float> m_timeToConfirm; // of a target that the battle doesn't know of yet
    bool m_isOutlineRunned = false;
    // What shows the opponent, as far as it can do that.
    engine::Handle<IOutlineAnimated> m_opponentOutline;
    engine::Handle<IBlinkableRenderer> m_blinkableRenderer;
    engine::Handle<IProjectorSelected> m_opponentProjector;
    BlinkEffectController m_blinkEffectController;
    ViewSubscriptions m_subscriptions;
};
