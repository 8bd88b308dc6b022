#pragma once

#include "base/Object.h"
#include "core/collections/BXList.h"
#include "core/events/Event.h"

#include <string>

/// The clusters of battle hosts, from which the player can select some. Old names such as SelectedBattleHosts mean
/// clusters, too. The latency of each is saved between starts of the game. The selection is part of the profile; code
/// that changes it has to save the profile.
class BattleHostClustersController : public base::Object {
public:
    /// The key of a cluster's latency in the device's settings is this, followed by the name of the cluster.
    static constexpr const char* PingRegionPref = "PingRegionPref";
    /// The ID of the text with a cluster's name.
    static std::string NameTextId(const std::string& cluster);

    static constexpr int32_t MaxSelectedBattleHosts = 3; ///< how many the player can select
    static constexpr int32_t DefaultPing = 333;          ///< in milliseconds, if the latency isn't known

    void Init(const BXList<std::string>& clusters);
    void DeInit();

    const BXList<std::string>& AvailableBattleHosts() const { return m_availableBattleHosts; }
    static const BXList<std::string>& SelectedBattleHosts();
    static bool UseBestAvailableCluster();
    /// The clusters in which battles are searched for.
    const BXList<std::string>& BattleHostsToQueue() const;

    static bool IsClusterSelected(const std::string& cluster) { return SelectedBattleHosts().Contains(cluster); }
    static void ModifyClusterSelection(const std::string& cluster, bool isSelected);
    /// Sets whether battles are searched for in all clusters instead of the selected ones. If so, clears the selection.
    static void ModifyBestAvailableCluster(bool isSelected);
    static void DeselectAllClusters();

    /// The last measured ping in milliseconds.
    static int32_t GetCachedPing(const std::string& cluster);
    ActionNative<> EventPingsRefreshed;

private:
    void OnBattleHostsPinged();

    BXList<std::string> m_availableBattleHosts;
    Subscriptions m_subscriptions;
};
