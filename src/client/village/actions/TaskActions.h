#pragma once

#include "client/village/actions/PlayerAction.h"

// The player's progress: tasks, raids, titles and tutorial packages.
namespace PlayerActions {

void TakeTaskReward(int32_t taskID);
/// Gives up a daily task. The host's answer has a new one.
void ChangeDailyTask(int32_t taskID);

/// Counts a completed training battle for the player's tasks.
void FinishTraining();

/// Marks the player's current title as seen.
void ConfirmChangeVIPStatus();
/// Chooses the raid that the player's raiders go on; 0 or less stands for none.
void SetCurrentRaidProgress(int32_t raidBalanceID);
void PlayTutorialPackage(int32_t packageID);

}
