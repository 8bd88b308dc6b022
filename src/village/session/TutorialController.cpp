#include "village/session/TutorialController.h"

void TutorialController::Init(const BXList<TutorialDataDesc>& tutorialData, const PlayerTasksDesc&,
                              VillageSessionBase&) {
    for (const TutorialDataDesc& data : tutorialData) m_tutorialData.Add(data.PackageID, data);
}
void TutorialController::DeInit() { m_tutorialData.Clear(); }
bool TutorialController::IsTutorialFinished(int32_t packageID, bool) const {
    return m_tutorialData[packageID].CurrentScreenID == -1;
}

// ---- Still to come

void TutorialController::FinishTutorialScreen() { throw base::NotImplementedException(); }
void TutorialController::PlayTutorialPackage(int32_t) { throw base::NotImplementedException(); }
bool TutorialController::IsPackageCompletedOrInProgress(int32_t, bool) const { return true; }
bool TutorialController::IsBuildingAvailable(VillageBuildingType) const { return true; }
