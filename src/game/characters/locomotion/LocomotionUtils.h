#pragma once

#include "game/characters/CharacterConfiguration.h"

/// How effects start attacks, and how what starts late catches up.
struct LocomotionUtils {
    static constexpr float MaxAnimSpeed = 1.4f;

    // They answer the task that begins, or none.
    static base::Ptr<CharacterTask> PlayFirstAttackNow(CharacterHuman& character, CharacterAction action);
    static base::Ptr<CharacterTask> PlayNextAttack(CharacterHuman& character, CharacterAction action,
                                                   bool assert = false);
    static base::Ptr<CharacterTask> ProcessAttack(CharacterHuman& character, CharacterAction action, bool sync);
    static bool PlayTask(CharacterHuman& character, int32_t taskId, bool queued);
    /// Makes a task that should have begun at a time of the battle end when it would have. False when it would be over.
    static bool ApplyActivateTime(CharacterHuman& character, CharacterTask& task, float activateTime);
};
