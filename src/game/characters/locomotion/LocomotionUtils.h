#pragma once

#include "game/battle/combat/CharacterConfiguration.h"

/// Lets effects play attacks, and catch up with what the network has cost them.
struct LocomotionUtils {
    static constexpr float MaxAnimSpeed = 1.4f;

    /// Breaks off what he does. The new task, or none.
    static base::Ptr<CharacterTask> PlayFirstAttackNow(CharacterHuman& character, CharacterAction action);
    /// The task that goes on with his combo, or none.
    static base::Ptr<CharacterTask> PlayNextAttack(CharacterHuman& character, CharacterAction action);
    static base::Ptr<CharacterTask> ProcessAttack(CharacterHuman& character, CharacterAction action, bool sync);
    static bool PlayTask(CharacterHuman& character, int32_t taskId, bool queued);
    /// Plays a task so that it ends as if it had begun at that time. False when it would be over already.
    static bool ApplyActivateTime(CharacterHuman& character, CharacterTask& task, float activateTime);
};
