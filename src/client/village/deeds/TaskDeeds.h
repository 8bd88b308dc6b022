#pragma once

#include "client/village/deeds/Deed.h"

// How far the player is: his tasks, raids, titles and lessons.
namespace Deeds {

void TakeTaskReward(int32_t taskID);
/// Gives a daily task up. Another one comes with the host's answer.
void ChangeDailyTask(int32_t taskID);

/// The player has fought a training battle to its end.
void FinishTraining();

/// The player knows of the title that he has now.
void ConfirmChangeVIPStatus();
void SetCurrentRaidProgress(int32_t raidBalanceID);
void PlayTutorialPackage(int32_t packageID);

}
