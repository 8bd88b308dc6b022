#pragma once

#include "game/battle/combat/CharacterConfiguration.h"

/// Lets effects play attacks, and compensates for network delays.
struct LocomotionUtils {
    static constexpr float MaxAnimSpeed = 1.4f; ///< relative to the normal speed

    /// Interrupts the current action. Returns the new task, or null.
    static base::Ptr<CharacterTask> PlayFirstAttackNow(CharacterHuman& character, CharacterAction action);
    /// Returns the task that continues the combo, or null.
    static base::Ptr<CharacterTask> PlayNextAttack(CharacterHuman& character, CharacterAction action);
    /// Simulates a press of the attack key for `action`. Returns the task that this adds, or null. With `sync`, the
    /// attack has already been decided, and isn't proposed again.
    static base::Ptr<CharacterTask> ProcessAttack(CharacterHuman& character, CharacterAction action, bool sync);
    /// Like CharacterTaskDispatcher::PlayTask, for the task with this ID.
    static bool PlayTask(CharacterHuman& character, int32_t taskId, bool queued);
    /// Sets the start time and speed of a task so that it ends as if it had started at `activateTime`. Returns false if
    /// it would already be over.
    static bool ApplyActivateTime(CharacterHuman& character, CharacterTask& task, float activateTime);
};
