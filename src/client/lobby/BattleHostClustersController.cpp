#include "client/lobby/BattleHostClustersController.h"

#include "app/profile/Profile.h"

/// What he had chosen may have gone.
void BattleHostClustersController::Init(const BXList<std::string>& clusters) {
    for (const std::string& cluster : clusters) m_availableBattleHosts.Add(cluster);
    Profile::Instance().MiscSettings.SelectedBattleHosts.RemoveAll(
        [this](const std::string& cluster) { return !m_availableBattleHosts.Contains(cluster); });
}
