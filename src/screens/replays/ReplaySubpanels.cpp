/*
 * Fills the menu of a replay, with either the statistics or the map in one shared holder, and
 * leads back to the village.
 */
#include "screens/replays/ReplaySubpanels.h"

#include "base/Describe.h"
#include "client/IMainManagerClient.h"
#include "client/workflow/ClientWorkflow.h"

DESCRIBE(ReplaySubpanels, Base<SubpanelContainer>, _holder, _statisticsSubpanel, _minimapSubpanel, _toTheVillageButton,
         OPERATION(OnFinishReplayButtonClick))

void ReplaySubpanels::ShowStatisticsSubpanel(bool endOfTheBattle) {
    ShowSubPanel(*_holder, *_statisticsSubpanel);
    _toTheVillageButton->SetActive(endOfTheBattle);
}

// Leaves the village button as the last call of ShowStatisticsSubpanel set it.
void ReplaySubpanels::ShowMinimapSubpanel() { ShowSubPanel(*_holder, *_minimapSubpanel); }

void ReplaySubpanels::OnFinishReplayButtonClick() {
    MainManager::Instance()->Workflow().LoadVillageAfterSinglePlayerBattle();
}
