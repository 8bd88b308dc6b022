#pragma once

#include "app/loading/LoadingScreen.h"

/// Advice for players on the loading screen. General advice is shown in order, so that players get to know all of it.
/// Advice about an arena is random.
class LoadingAdvice {
public:
    struct BattleAdviceArenaSettings {
        ::ArenaType ArenaType{};
        BXList<::ArenaType> CombinedArenaTypes; ///< other arenas whose advice is also valid for this one
        int32_t MaxAdviceNumber = 0;            ///< how many texts this arena has, not the number of the last one
        RECORD(BattleAdviceArenaSettings)
    };

    /// Returns the ID of the next text, or an empty string if this loading screen has no advice.
    std::string Next(LoadingScreen::ViewType screen, ArenaType arena) const;
    RECORD(LoadingAdvice)

private:
    std::string NextInVillage() const;
    /// Alternates between generic advice and advice for this arena.
    std::string NextInBattle(ArenaType arena) const;
    std::string PickRandomAdvice(const BattleAdviceArenaSettings& arena) const;
    const BattleAdviceArenaSettings* FindSettings(ArenaType arena) const;

    // The number of the last text. The first text has the number 0.
    int32_t m_maxLoadingVillageAdviceNumber = 25, m_maxLoadingBattleGenericAdviceNumber = 13;
    BXList<BattleAdviceArenaSettings> m_battleAdviceSettings;
    // The prefixes of the text IDs.
    std::string m_loadingVillageAdviceLabel = "loading_village_advice_";
    std::string m_loadingBattleAdviceLabel = "loading_battle_advice_";
    std::string m_loadingBattleGenericAdviceLabel = "loading_battle_advice_trollheim_"; // valid for all arenas
};
