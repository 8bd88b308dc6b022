#include "client/lobby/BattleHostClustersController.h"

#include "app/profile/Profile.h"
#include "client/connection/ApiGateway.h"
#include "client/connection/MultiPlayerManager.h"
#include "core/storage/ILocalPrefs.h"

using BX::Core::Engine::LocalPrefs;

static MiscSettings& Settings() { return Profile::Instance().MiscSettings; }
static std::string PingPrefKey(const std::string& cluster) {
    return BattleHostClustersController::PingRegionPref + cluster;
}
static bool IsMeasured(IPing& ping) { return ping.IsDone() && ping.Time() != -1; }

void BattleHostClustersController::Init(const BXList<std::string>& clusters) {
    for (const std::string& cluster : clusters) m_availableBattleHosts.Add(cluster);
    Settings().SelectedBattleHosts.RemoveAll( // selected clusters may no longer exist
        [this](const std::string& cluster) { return !m_availableBattleHosts.Contains(cluster); });
    if (MultiPlayerManager::Inited())
        m_subscriptions.Add(MultiPlayerManager::Instance().BattleHostsPings.EventBattleHostsPinged,
                            Method<&BattleHostClustersController::OnBattleHostsPinged>(this));
}

void BattleHostClustersController::DeInit() {
    m_subscriptions.Clear();
    m_availableBattleHosts.Clear();
}

std::string BattleHostClustersController::NameTextId(const std::string& cluster) {
    return "cluster_" + (cluster == "Local" && ApiGateway::IsFriendServer() ? "Friend" : cluster);
}

// ---- The player's selection

const BXList<std::string>& BattleHostClustersController::SelectedBattleHosts() {
    return Settings().SelectedBattleHosts;
}
bool BattleHostClustersController::UseBestAvailableCluster() { return Settings().UseBestAvailableCluster; }

const BXList<std::string>& BattleHostClustersController::BattleHostsToQueue() const {
    return UseBestAvailableCluster() || SelectedBattleHosts().empty() ? m_availableBattleHosts : SelectedBattleHosts();
}

void BattleHostClustersController::ModifyClusterSelection(const std::string& cluster, bool isSelected) {
    if (isSelected == IsClusterSelected(cluster)) return;
    auto& selected = Settings().SelectedBattleHosts;
    if (isSelected)
        selected.Add(cluster);
    else
        selected.Remove(cluster);
}

void BattleHostClustersController::ModifyBestAvailableCluster(bool isSelected) {
    Settings().UseBestAvailableCluster = isSelected;
    if (isSelected) DeselectAllClusters();
}

void BattleHostClustersController::DeselectAllClusters() { Settings().SelectedBattleHosts.Clear(); }

// ---- Latencies

int32_t BattleHostClustersController::GetCachedPing(const std::string& cluster) {
    if (MultiPlayerManager::Inited()) {
        const auto& pings = MultiPlayerManager::Instance().BattleHostsPings.All();
        const auto* const ping = pings.Find(cluster);
        if (ping && IsMeasured(**ping)) return (*ping)->Time();
    }
    return LocalPrefs().GetInt(PingPrefKey(cluster), DefaultPing);
}

void BattleHostClustersController::OnBattleHostsPinged() {
    for (const auto& [cluster, ping] : MultiPlayerManager::Instance().BattleHostsPings.All())
        if (IsMeasured(*ping)) LocalPrefs().SetInt(PingPrefKey(cluster), ping->Time());
    LocalPrefs().Save();
    EventPingsRefreshed.SafeInvoke();
}
