#pragma once

#include "game/battle/combat/Capabilities.h"
#include "game/battle/combat/CharacterConfiguration.h"

/// Receives a player's input in a battle. LocalBattleSession executes the input, and MultiPlayerSessionClient sends it
/// to the host.
struct IInputControllerListener {
    virtual ~IInputControllerListener() = default;
    virtual void OnChangeSoul(SessionInfoPlayer& from, SessionInfoAI& to) = 0;
    virtual void OnSetNextPlayerToSpawn(DrakarCharacter& character, int32_t slot, SessionInfoPlayer& player) = 0;
    virtual void OnModifySlotPlayerAIMode(int32_t slot, CompanionMode mode, SessionInfoPlayer& player) = 0;
    virtual void OnSetState(CharacterHuman& human, CharacterAction action, float value) = 0;
    virtual void OnSetMove(CharacterHuman& human, float moveX, float moveY, bool moveByStick) = 0;
    virtual void OnBreakAutoAttack(CharacterHuman& human) = 0;
    virtual void OnSetTarget(CharacterHuman& human, const base::Ref<ITarget>& target, Vector3f point, bool run) = 0;
    virtual void OnSetPointTarget(CharacterHuman& human, Vector3f point, bool run) = 0;
    virtual void OnMoveToRobBuilding(CharacterHuman& human, RobBuilding& building) = 0;
    /// Called when the player begins or stops aiming with the keyboard or gamepad.
    virtual void OnKeyboardGamepadLockInput(CharacterHuman& human, bool value) = 0;
    virtual void OnActivateAbility(CharacterHuman& human, ZR_Core::Ability& ability) = 0;
    virtual void OnActivateFatality(CharacterHuman& human) = 0;
    virtual void OnRedirectTarget(CharacterHuman& human, ITarget& target,
                                  ICharacterEffectTargetRedirection& effect) = 0;
};
