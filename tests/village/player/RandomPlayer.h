#pragma once

#include "core/collections/BXDictionary.h"
#include "village/Forward.h"
#include "village/player/IPlayersClient.h"

#include <string>

/// A player who does anything that he may, by chance:
///
///     TestVillage village;
///     TestHost host(village);
///     RandomPlayer player(village, host);
///     player.Act();
///     village.Wait(5min);
///
/// He decides with RandomUtils: after the same seed he does the same. Deeds.h says where all that he knows is listed.
class RandomPlayer {
public:
    RandomPlayer(VillageSessionBase& village, IPlayersClient& host);

    /// One thing of all that are allowed now. On two days of three he saves his money for buildings.
    void Act();
    /// How often he has done what, with a 0 for what was never allowed.
    const BXDictionary<std::string, int32_t>& Deeds() const { return m_deeds; }

private:
    VillageSessionBase& m_village;
    IPlayersClient& m_host;
    BXDictionary<std::string, int32_t> m_deeds;
};
