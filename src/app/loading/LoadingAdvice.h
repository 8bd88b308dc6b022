#pragma once

#include "app/loading/LoadingScreen.h"

/// What players can read while a level loads. They get one piece after the other, so that they come to know all.
class LoadingAdvice {
public:
    struct BattleAdviceArenaSettings {
        ::ArenaType ArenaType{};
        BXList<::ArenaType> CombinedArenaTypes; ///< whose advice fits this arena too
        int32_t MaxAdviceNumber = 0;            ///< how many pieces it has of its own
        RECORD(BattleAdviceArenaSettings)
    };

    /// The id of the next text, or nothing for a level without advice.
    std::string Next(LoadingScreen::ViewType level, ArenaType arena) const;
    RECORD(LoadingAdvice)

private:
    std::string NextInVillage() const;
    /// Some that fits any arena, then some for this one.
    std::string NextInBattle(ArenaType arena) const;
    std::string AnyFor(const BattleAdviceArenaSettings& arena) const;
    const BattleAdviceArenaSettings* Find(ArenaType arena) const;

    // The last numbers. They begin with 0.
    int32_t m_maxLoadingVillageAdviceNumber = 25, m_maxLoadingBattleGenericAdviceNumber = 13;
    BXList<BattleAdviceArenaSettings> m_battleAdviceSettings;
    // What the ids begin with.
    std::string m_loadingVillageAdviceLabel = "loading_village_advice_";
    std::string m_loadingBattleAdviceLabel = "loading_battle_advice_";
    std::string m_loadingBattleGenericAdviceLabel = "loading_battle_advice_trollheim_";
};
