#include "client/village/Training.h"

#include "client/battle/session/HostLog.h"
#include "client/village/PlayersVillage.h"
#include "village/tasks/TrainingBattles.h"

void Deeds::FinishTraining() {
    HostLog::SendLogEventToHost(TrainingBattles::EventOfEnd);
    TrainingBattles::Count(PlayersTutorial());
}
