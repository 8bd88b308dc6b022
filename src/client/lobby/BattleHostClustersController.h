#pragma once

#include "base/Object.h"
#include "core/collections/BXList.h"

#include <string>

/// The clusters of battle hosts that the player can choose from.
class BattleHostClustersController : public base::Object {
public:
    void Init(const BXList<std::string>& clusters);
    void DeInit() { m_availableBattleHosts.Clear(); }
    const BXList<std::string>& AvailableBattleHosts() const { return m_availableBattleHosts; }

private:
    BXList<std::string> m_availableBattleHosts;
};
