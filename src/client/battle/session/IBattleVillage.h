#pragma once

#include "game/battle/score/BattleResultCalculator.h"
#include "game/battle/session/AccountGameplayInfo.h"

/// The parts of the player's village and the tutorial that a local battle needs. The class that has the village
/// registers itself as SingletonManual<IBattleVillage>.
struct IBattleVillage {
    virtual ~IBattleVillage() = default;

    struct Player {
        int32_t AccountID = 0;
        std::string Name;
        bool IsBattlePassPremium = false;
        base::Ref<ZR_Core::AccountGameplayInfo> GameplayInfo; ///< heroes, equipment, locket and ship
    };
    virtual Player LocalPlayer() const = 0;
    virtual int32_t SeasonNumber() const = 0;
    virtual int32_t LeagueNumber() const = 0;

    // The tutorial.
    virtual bool IsFirstTutorialPackagePlaying() const { return false; }
    virtual bool IsBattleWithRewardsPlaying() const { return false; } ///< no lesson has such a battle yet

    virtual void OnBattleFinished(const ZR_Core::Analytics::BattleResultCalculator& results) {}
};
