#pragma once

#include "core/events/Event.h"
#include "game/balance/BalanceRecords.h"
#include "game/data/balance/Leagues.h"
#include "game/data/kinds/CharacterKinds.h"
#include "game/data/records/VillageRecords.h"
#include "village/Forward.h"

// Seasons with their league and battle pass. The client and the village host derive from these, and have the figures.

ENUM(MedalsGainReason, int32_t, None, Reward, BattleReward, DebugMenu)
ENUM(BattlePassError, int32_t, NoError, NotEnoughResources, LevelLocked = 3, AlreadyRewardTaken, NoPremium, LevelClosed)
ENUM(LeagueError, int32_t, NoError, AlreadyRewardTaken, NoTrophiesNeeded)

class BattlePassControllerBase : public base::Object {
public:
    virtual bool IsPremium() const = 0;
    virtual int32_t BattleVictoryMedalCount() const = 0;
    virtual void AddMedals(int32_t count, MedalsGainReason reason) = 0;
    virtual void SetPremium() = 0;

    /// Why the player can't open the next level for resources, or NoError.
    BattlePassError CanOpenNextLevelByResources() const;
    /// Why the player can't take the reward, or NoError. Levels count from 1; one that doesn't exist throws
    /// ArgumentOutOfRangeException.
    BattlePassError CanTakeReward(int32_t level, bool isPremium) const;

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
    /// Nobody has less than none, or more than the balance allows.
    virtual void AddTrophies(int32_t count);
    /// What is left of them when a season ends: nobody keeps more than the best league begins with.
    static int32_t TrophiesAfterSeason(int32_t trophies);
    int32_t LeagueNumber() const;
    BalanceRecord<ILeagueSettings> League() const;

    /// What counts for the rewards of a league: battles for novices, and the most trophies of this season for others.
    /// Defeats take no reward away.
    int32_t ReachedIn(const ILeagueSettings& league) const;
    /// Why the player can't take the reward, or NoError. One that doesn't exist throws an exception.
    LeagueError CanTakeReward(int32_t leagueNumber, int32_t rewardIndex) const;

protected:
    struct RewardState {
        int32_t Value = 0; ///< what the player has to reach
        bool IsTaken = false;
    };
    virtual RewardState GetRewardState(int32_t leagueNumber, int32_t rewardIndex) const = 0;
    virtual int32_t MostTrophies() const = 0; ///< in this season
};

class SeasonControllerBase : public base::Object {
public:
    // Made by the constructor of the derived class.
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
    /// Who carries the title of Jarl, or a higher one, walks Jarl's way in each season.
    void OpenJarlsWay();
    /// The derived class packs what it has.
    virtual void Pack(VillageDesc& desc) const = 0;

    /// It comes with the present season.
    bool IsSeasonWithCharacter(CharacterType characterType) const;
    /// It comes with a later one.
    bool IsCharacterInNextSeasons(CharacterType characterType) const;

protected:
    base::Ptr<VillageSessionBase> m_session;
};
