/*
 * Carries out the player's actions on tasks, raids, titles and tutorial packages, both in the
 * client's village and at the host. Most of them change the client at once and send a message
 * without waiting. Exchanging a daily task is different: the host picks the new task, so the
 * client's list changes when the answer arrives, and a flag in the task controller blocks further
 * exchanges until then.
 */
#include "client/village/actions/TaskActions.h"

#include "client/battle/session/HostLog.h"
#include "client/village/PlayersVillage.h"
#include "client/village/TaskControllerClient.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "client/village/actions/Answers.h"
#include "protocol/metagame/Account.h"
#include "protocol/metagame/RaidCommands.h"
#include "protocol/metagame/TaskCommands.h"
#include "protocol/metagame/TutorialCommands.h"
#include "village/session/RaidController.h"
#include "village/session/TrainingBattles.h"
#include "village/session/TutorialController.h"
#include "village/tasks/TaskController.h"

namespace PlayerActions {

using namespace ZR_MultiplayerCore;
using BX::Network::CmdHandler;

// ---- Tasks

void TakeTaskReward(int32_t taskID) {
    // CanTakeTaskReward demands a place for its error text. Only its result is used here.
    std::string error;
    if (!PlayerTasks().CanTakeTaskReward(taskID, error)) return;
    VillageSession().SendAction<CmdTakeTaskRewardDesc>([&](auto& message) { message.TaskID = taskID; });
    PlayerTasks().TakeTaskReward(taskID);
}

// Returns a reference, so that callers can read and set the flag in one step. The flag belongs to
// the session's task controller.
static bool& IsChangingDailyTask() { return VillageSession().TaskControllerClient->IsChangingDailyTask; }

void ChangeDailyTask(int32_t taskID) {
    // The flag is set only if the task can be changed, because || stops at the first true
    // condition. The first request finds false, leaves true behind and is sent; a second one
    // before the answer finds true and returns.
    if (!PlayerTasks().CanChangeDailyTask(taskID) || std::exchange(IsChangingDailyTask(), true)) return;
    VillageSession().SendAction<CmdChangeDailyTaskDesc>([&](auto& message) { message.TaskID = taskID; });
}
struct CmdChangeDailyTaskAnswer : CmdHandler<CmdChangeDailyTaskAnswerDesc> {
    void Execute() override {
        IsChangingDailyTask() = false;
        PlayerTasks().ChangeDailyTask(Desc->TaskIDForDelete, Desc->TaskProgressForAdd);
    }
};
struct CmdUpdateDailyTasks : CmdHandler<CmdUpdateDailyTasksDesc> {
    void Execute() override {
        if (Desc->UpdateChangeCounter)
            IsChangingDailyTask() = false; // on a new day, the host doesn't answer requests to exchange old tasks
        // The same flag from the host that ends the wait above is passed on, so one message can
        // replace tasks with or without touching the change counter.
        PlayerTasks().UpdateAllDailyTasks(Desc->TasksForDelete, Desc->TasksForAdd, Desc->UpdateChangeCounter);
    }
};

void FinishTraining() {
    HostLog::SendLogEventToHost(TrainingBattles::EndEventName); // makes the host count the battle, too
    TrainingBattles::CountBattle(PlayerTutorial());
}

// ---- Titles, raids and tutorial packages

void ConfirmChangeVIPStatus() {
    VillageSession().SendAction<CmdConfirmChangeVIPStatusDesc>();
    Village().UpdatePrevVIPPoints();
}
void SetCurrentRaidProgress(int32_t raidBalanceID) {
    if (!RaidController::CanSetCurrentRaidProgress(raidBalanceID)) return;
    VillageSession().RaidController->SetCurrentRaidProgress(raidBalanceID);
    VillageSession().SendAction<CmdSetRaidProgressDesc>([&](auto& message) { message.RaidBalanceID = raidBalanceID; });
}
void PlayTutorialPackage(int32_t packageID) {
    if (!PlayerTutorial().CanPlayTutorialPackage(packageID)) return;
    PlayerTutorial().PlayTutorialPackage(packageID);
    VillageSession().SendAction<CmdPlayTutorialPackageDesc>([&](auto& message) { message.PackageID = packageID; });
}

// ---- Registration

void Answers::RegisterTasks() {
    BX::Network::CmdHandlerContainer::RegisterHandlers<CmdChangeDailyTaskAnswer, CmdUpdateDailyTasks>();
}

}
