#pragma once

#include "base/Object.h"
#include "core/collections/BXList.h"
#include "core/events/Event.h"

#include <string>

/// The clusters of battle hosts, of which the player can choose some. How far each is away is remembered from one start
/// of the game to the next. His choice lies in the profile; whoever changes it there saves that.
class BattleHostClustersController : public base::Object {
public:
    static constexpr const char* PingRegionPref = "PingRegionPref"; ///< in the settings of the device, with the name
    /// The id of the text that names a cluster.
    static std::string NameOf(const std::string& cluster);

    static constexpr int32_t MaxSelectedBattleHosts = 3; ///< that the player may choose, by the screen
    static constexpr int32_t DefaultPing = 333;          ///< in milliseconds: nobody knows

    void Init(const BXList<std::string>& clusters);
    void DeInit();

    const BXList<std::string>& AvailableBattleHosts() const { return m_availableBattleHosts; }
    static const BXList<std::string>& SelectedBattleHosts();
    static bool UseBestAvailableCluster();
    /// Where a battle is looked for.
    const BXList<std::string>& BattleHostsToQueue() const;

    static bool IsClusterSelected(const std::string& cluster) { return SelectedBattleHosts().Contains(cluster); }
    static void ModifyClusterSelection(const std::string& cluster, bool isSelected);
    /// The nearest one that is free. Nothing else is chosen then.
    static void ModifyBestAvailableCluster(bool isSelected);
    static void DeselectAllClusters();

    /// The ping as it was last measured, in milliseconds.
    static int32_t GetCachedPing(const std::string& cluster);
    ActionNative<> EventPingsRefreshed;

private:
    void OnBattleHostsPinged();

    BXList<std::string> m_availableBattleHosts;
    Subscriptions m_subscriptions;
};
