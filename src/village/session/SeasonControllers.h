#pragma once

#include "core/events/Event.h"
#include "game/balance/BalanceRecords.h"
#include "game/data/balance/Leagues.h"
#include "game/data/kinds/CharacterKinds.h"
#include "game/data/records/VillageRecords.h"
#include "village/Forward.h"

// Seasons with their league and battle pass. The values are in the classes that the client and the village host derive
// from these.

ENUM(MedalsGainReason, int32_t, None, Reward, BattleReward, DebugMenu)
/// Levels are locked until the calendar unlocks them, and closed until the player opens them.
ENUM(BattlePassError, int32_t, NoError, NotEnoughResources, LevelLocked = 3, AlreadyRewardTaken, NoPremium, LevelClosed)
/// NoTrophiesNeeded: the player doesn't have the trophies or battles that the reward needs.
ENUM(LeagueError, int32_t, NoError, AlreadyRewardTaken, NoTrophiesNeeded)

class BattlePassControllerBase : public base::Object {
public:
    virtual bool IsPremium() const = 0;
    virtual int32_t BattleVictoryMedalCount() const = 0;
    virtual void AddMedals(int32_t count, MedalsGainReason reason) = 0;
    virtual void SetPremium() = 0;

    /// Returns the reason why the player can't open the next level for resources, or NoError.
    BattlePassError CanOpenNextLevelByResources() const;
    /// Returns the reason why the player can't claim the reward, or NoError. Levels are numbered from 1. A lower number
    /// can throw ArgumentOutOfRangeException.
    BattlePassError CanTakeReward(int32_t level, bool isPremiumReward) const;

protected:
    /// The last level that the calendar has unlocked, and the last one that the player has opened.
    struct LastLevels {
        int32_t Unlocked = 0, Open = 0;
    };
    virtual LastLevels GetLastLevels() const = 0;
    virtual bool IsRewardTaken(int32_t level, bool isPremium) const = 0;
    virtual const VillageController& Owner() const = 0;
};

class LeagueControllerBase : public base::Object {
public:
    ActionNative<> EventTrophiesChanged; ///< raised by the derived class

    virtual int32_t Trophies() const = 0;
    virtual void SetTrophies(int32_t trophies) = 0;
    virtual int64_t TotalBattles() const = 0;
    /// Keeps the result between 0 and the maximum of the balance.
    virtual void AddTrophies(int32_t count);
    /// The trophies that are left when a season ends: no more than the minimum of the best league.
    static int32_t TrophiesAfterSeason(int32_t trophies);
    int32_t LeagueNumber() const;
    BalanceRecord<ILeagueSettings> League() const;

    /// The value that counts for the rewards of a league: battles for newcomers, and the maximum of this season's
    /// trophies for others, so that defeats don't take rewards away.
    int32_t GetReachedValue(const ILeagueSettings& league) const;
    /// Returns the reason why the player can't claim the reward, or NoError. Throws an exception for an unknown reward.
    LeagueError CanTakeReward(int32_t leagueNumber, int32_t rewardIndex) const;

protected:
    struct RewardState {
        int32_t Value = 0; ///< what the player has to reach
        bool IsTaken = false;
    };
    virtual RewardState GetRewardState(int32_t leagueNumber, int32_t rewardIndex) const = 0;
    virtual int32_t MaxSeasonTrophies() const = 0; ///< in this season
};

class SeasonControllerBase : public base::Object {
public:
    // Created by the constructor of the derived class.
    base::Ref<BattlePassControllerBase> BattlePassController;
    base::Ref<LeagueControllerBase> LeagueController;

    virtual int32_t SeasonNumber() const = 0;
    virtual void SetSeasonNumber(int32_t number) = 0;
    virtual void Init(VillageSessionBase& session, const BattlePassDesc& battlePassDesc, const LeagueDesc& leagueDesc,
                      const SeasonDesc& seasonDesc) {
        m_session = &session;
    }
    virtual void DeInit() { m_session = nullptr; }
    virtual void Tick() {}
    /// Players with the title of Jarl or higher get the premium pass (Jarl's way) in each season.
    void UnlockPremiumForJarls();
    /// Copies the season's data to `desc`. Does nothing on the client.
    virtual void Pack(VillageDesc& desc) const = 0;

    /// True if the hero comes with the current season.
    bool IsSeasonWithCharacter(CharacterType characterType) const;
    /// True if the hero comes with a later season.
    bool IsCharacterInNextSeasons(CharacterType characterType) const;

protected:
    base::Ptr<VillageSessionBase> m_session;
};
