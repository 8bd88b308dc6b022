#include "client/village/deeds/TaskDeeds.h"

#include "client/battle/session/HostLog.h"
#include "client/village/PlayersVillage.h"
#include "client/village/TaskControllerClient.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "client/village/deeds/Answers.h"
#include "protocol/metagame/Account.h"
#include "protocol/metagame/RaidCommands.h"
#include "protocol/metagame/TaskCommands.h"
#include "protocol/metagame/TutorialCommands.h"
#include "village/session/RaidController.h"
#include "village/session/TrainingBattles.h"
#include "village/session/TutorialController.h"
#include "village/tasks/TaskController.h"

namespace Deeds {

using namespace ZR_MultiplayerCore;
using BX::Network::CmdHandler;

// ---- Tasks

void TakeTaskReward(int32_t taskID) {
    std::string error;
    if (!PlayersTasks().CanTakeTaskReward(taskID, error)) return;
    VillageSession().Tell<CmdTakeTaskRewardDesc>([&](auto& message) { message.TaskID = taskID; });
    PlayersTasks().TakeTaskReward(taskID);
}

static bool& IsChanging() { return VillageSession().TaskControllerClient->IsChangingDailyTask; }

void ChangeDailyTask(int32_t taskID) {
    if (!PlayersTasks().CanChangeDailyTask(taskID) || std::exchange(IsChanging(), true)) return;
    VillageSession().Tell<CmdChangeDailyTaskDesc>([&](auto& message) { message.TaskID = taskID; });
}
struct CmdChangeDailyTaskAnswer : CmdHandler<CmdChangeDailyTaskAnswerDesc> {
    void Execute() override {
        IsChanging() = false;
        PlayersTasks().ChangeDailyTask(Desc->TaskIDForDelete, Desc->TaskProgressForAdd);
    }
};
struct CmdUpdateDailyTasks : CmdHandler<CmdUpdateDailyTasksDesc> {
    void Execute() override {
        if (Desc->UpdateChangeCounter) IsChanging() = false; // the task that was to be exchanged no longer exists
        PlayersTasks().UpdateAllDailyTasks(Desc->TasksForDelete, Desc->TasksForAdd, Desc->UpdateChangeCounter);
    }
};

void FinishTraining() {
    HostLog::SendLogEventToHost(TrainingBattles::EventOfEnd);
    TrainingBattles::Count(PlayersTutorial());
}

// ---- Titles, raids and tutorial packages

void ConfirmChangeVIPStatus() {
    VillageSession().Tell<CmdConfirmChangeVIPStatusDesc>();
    Village().UpdatePrevVIPPoints();
}
void SetCurrentRaidProgress(int32_t raidBalanceID) {
    if (!RaidController::CanSetCurrentRaidProgress(raidBalanceID)) return;
    VillageSession().RaidController->SetCurrentRaidProgress(raidBalanceID);
    VillageSession().Tell<CmdSetRaidProgressDesc>([&](auto& message) { message.RaidBalanceID = raidBalanceID; });
}
void PlayTutorialPackage(int32_t packageID) {
    if (!PlayersTutorial().CanPlayTutorialPackage(packageID)) return;
    PlayersTutorial().PlayTutorialPackage(packageID);
    VillageSession().Tell<CmdPlayTutorialPackageDesc>([&](auto& message) { message.PackageID = packageID; });
}

// ---- Registration

void Answers::RegisterTasks() {
    BX::Network::CmdHandlerContainer::RegisterHandlers<CmdChangeDailyTaskAnswer, CmdUpdateDailyTasks>();
}

}
