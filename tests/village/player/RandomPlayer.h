#pragma once

#include "core/collections/BXDictionary.h"
#include "village/Forward.h"
#include "village/player/IPlayerClient.h"

#include <string>

/// A player who randomly does anything that is possible:
///
///     TestVillage village;
///     TestHost host(village);
///     RandomPlayer player(village, host);
///     player.DoRandomAction();
///     village.AdvanceTime(5min);
///
/// The decisions use RandomUtils, so the same seed leads to the same actions. All possible actions are listed in
/// HeroActions.cpp, TaskActions.cpp, TradeActions.cpp and WorkshopActions.cpp.
class RandomPlayer {
public:
    RandomPlayer(VillageSessionBase& village, IPlayerClient& client);

    /// Carries out one of the currently possible actions. On two of three days, the player saves money for buildings.
    void DoRandomAction();
    /// Returns how often each action was carried out; 0 if never.
    const BXDictionary<std::string, int32_t>& GetActionCounts() const { return m_actionCounts; }

private:
    VillageSessionBase& m_village;
    IPlayerClient& m_client;
    BXDictionary<std::string, int32_t> m_actionCounts;
};
