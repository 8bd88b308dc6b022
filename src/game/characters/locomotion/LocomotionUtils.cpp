/*
 * Starts attacks and tasks on a character from outside its normal control flow and fits animations
 * to the battle host's time. Attacks go either straight through the combo controller, as a first
 * or a following blow, or through the input as if a key were pressed. These methods return the
 * resulting task, or null if there is none, and ApplyActivateTime can then make a task catch up.
 */
#include "game/characters/locomotion/LocomotionUtils.h"

#include "core/diagnostics/Assert.h"
#include "game/battle/session/TimeManager.h"
#include "game/characters/CharacterHuman.h"

base::Ptr<CharacterTask> LocomotionUtils::PlayFirstAttackNow(CharacterHuman& character, CharacterAction action) {
    CharacterComboController& combo = character.ComboController();
    combo.ForceReset(/*isPenalty*/ false);
    const bool isAccepted = combo.Process(static_cast<int32_t>(action));

    const CharacterTaskDispatcher& dispatcher = character.Locomotion().TaskDispatcher();
    const auto current = dispatcher.GetCurrentTask();
    const bool canBreak = current->GetCanBreak();
    // Lets the first blow interrupt a task that is normally protected. The old value is put back
    // on that same task afterwards, whether or not the blow was queued.
    current->SetCanBreak(true);
    const bool isQueued =
        combo.GetNextAction() && character.Locomotion().ModeNormal->QueueNextCombo(/*sync*/ true, /*force*/ true);
    current->SetCanBreak(canBreak);
    // The blow may have become the current task already, in which case no next task is left to
    // return.
    if (isQueued) return dispatcher.GetNextTask() ? dispatcher.GetNextTask() : dispatcher.GetCurrentTask();
    BX::Core::Assert::Throw( // in spite of its name, only logs
        base::Format("QueueNextCombo return false. PlayFirstAttackNow action {0} {1}", action, isAccepted));
    return dispatcher.GetNextTask();
}

base::Ptr<CharacterTask> LocomotionUtils::PlayNextAttack(CharacterHuman& character, CharacterAction action) {
    CharacterComboController& combo = character.ComboController();
    // Continues the running combo without a reset, so the result depends on the blows before it.
    combo.Process(static_cast<int32_t>(action));
    if (!combo.GetNextAction()) return nullptr;
    character.Locomotion().ModeNormal->QueueNextCombo(/*sync*/ true, /*force*/ true);
    return character.Locomotion().TaskDispatcher().GetNextTask();
}

base::Ptr<CharacterTask> LocomotionUtils::ProcessAttack(CharacterHuman& character, CharacterAction action, bool sync) {
    CharacterStateControllerHuman& input = character.StateController();
    // Releases all attack keys. Number means that none is pressed.
    while (input.GetPressedAttack() != CharacterAction::Number) input.SetState(input.GetPressedAttack(), false);
    input.SetState(action, true);
    const CharacterTaskDispatcher& dispatcher = character.Locomotion().TaskDispatcher();
    // Remembered to tell a newly queued task from one that was already waiting; only a new one is
    // returned.
    const auto nextTaskBefore = dispatcher.GetNextTask();
    character.Locomotion().ModeNormal->ProcessAttack(sync);
    const auto next = dispatcher.GetNextTask();
    return next != nextTaskBefore ? next : nullptr;
}

bool LocomotionUtils::PlayTask(CharacterHuman& character, int32_t taskId, bool queued) {
    const auto task = character.Locomotion().FindTask(taskId);
    return task && character.Locomotion().TaskDispatcher().PlayTask(*task, queued);
}

bool LocomotionUtils::ApplyActivateTime(CharacterHuman& character, CharacterTask& task, float activateTime) {
    const float speed = character.Locomotion().GetTaskNormalSpeed(task);
    const float length = task.GetAnimationLength() / speed;
    // The time by which this character lags behind the activation. If it exceeds the whole
    // animation, the task jumps to its end and the result is false.
    const float delay = TimeManager::BattleHostTime() - activateTime;
    if (delay > length) {
        task.SetNormalizedTime(1);
        return false;
    }
    // Fits the whole animation into the time that remains. With a length of 2 s and a delay of 0.5
    // s, the factor is 1 / 0.75, about 1.33, so it ends after 1.5 s.
    const float speedFactor = 1 / (1 - delay / length);
    task.SetSpeed(speed * Mathf::Min(speedFactor, MaxAnimSpeed));
    // A task that can't catch up at the maximum speed skips its beginning.
    task.SetNormalizedTime(speedFactor <= MaxAnimSpeed ? 0 : (length - (length - delay) * MaxAnimSpeed) / length);
    return true;
}
