#pragma once

#include "game/data/balance/BattlePass.h"
#include "protocol/metagame/SeasonCommands.h"
#include "village/session/SeasonControllers.h"

// A season is a month. Each has its battle pass, of which there are as many as months in a year, and a new start in the
// league.

namespace StandIn {

/// The battle pass as its host keeps it. The days of the week unlock levels, and medals open them.
class HostBattlePass final : public BattlePassControllerBase {
public:
    explicit HostBattlePass(const VillageSessionBase& session) : m_session(session) {}
    BattlePassDesc Desc;

    bool IsPremium() const override { return Desc.IsPremium; }
    void SetPremium() override { Desc.IsPremium = true; }
    int32_t BattleVictoryMedalCount() const override;
    /// Adds medals. Once all levels are open, they fill the stash.
    void AddMedals(int32_t count, MedalsGainReason reason) override;

    /// The pass of a season: they come again in the same order.
    static int32_t IdFor(int32_t season);
    /// Begins a season anew, with the stash of the last one.
    void Begin(int32_t season);
    void UnlockLevels(base::DateTime seasonStart, base::DateTime seasonEnd);
    /// Returns the reward of the level, and marks it as taken.
    RewardDesc TakeReward(int32_t level, bool isPremium);
    BattlePassCommandDesc ForClient(int32_t season, base::DateTime seasonEnd) const;
    std::string NameOf(int32_t level, bool isPremium) const; ///< of a reward

private:
    LastLevels GetLastLevels() const override { return {Desc.LastUnlockedLevel, Desc.LastOpenLevel}; }
    bool IsRewardTaken(int32_t level, bool isPremium) const override;
    const VillageController& Owner() const override;

    const BattlePassSeasonBalanceDesc& Balance() const;
    void OpenLevels();
    bool IsOwned(const RewardDesc& reward) const;
    RewardDesc InExchange(const RewardDesc& reward) const;

    const VillageSessionBase& m_session;
};

class HostLeague final : public LeagueControllerBase {
public:
    explicit HostLeague(VillageSessionBase& session) : m_session(session) {}
    LeagueDesc Desc;

    int32_t Trophies() const override { return Desc.Trophies; }
    void SetTrophies(int32_t trophies) override;
    int64_t TotalBattles() const override;

    /// A reward by the number of its league, and its place in that. Each season gives another one; or null.
    const RewardDesc* FindReward(int32_t league, int32_t index) const;
    void SetRewardTaken(int32_t league, int32_t index);
    std::string NameOf(int32_t league, int32_t index) const; ///< of a reward
    /// All rewards can be had again, but those for a newcomer's battles.
    void BeginSeason();
    LeagueCommandDesc ForClient() const;

private:
    RewardState GetRewardState(int32_t leagueNumber, int32_t rewardIndex) const override;
    int32_t MostTrophies() const override { return Desc.MaxTrophies; }

    bool IsTaken(int32_t league, int32_t index) const;
    VillageSessionBase& m_session;
};

RewardDesc MoneyReward(ResourceType type, int32_t count);

/// What a player has of a season.
struct SeasonProgress {
    SeasonDesc Season;
    BattlePassDesc BattlePass;
    LeagueDesc League;
    RECORD(SeasonProgress)
};

class HostSeason final : public SeasonControllerBase {
public:
    /// `former` is the season that the player was in before, which the host keeps for him. One that had begun too early
    /// is kept until it comes.
    HostSeason(VillageSessionBase& session, SeasonProgress& former);
    const base::Ref<HostBattlePass> BattlePass;
    const base::Ref<HostLeague> League;
    SeasonDesc Desc;

    int32_t SeasonNumber() const override { return Desc.Number; }
    void SetSeasonNumber(int32_t number) override { Desc.Number = number; }
    void Init(VillageSessionBase& session, const BattlePassDesc& battlePass, const LeagueDesc& league,
              const SeasonDesc& season) override;
    void Tick() override;
    void Pack(VillageDesc& desc) const override;

    /// The number of the present one.
    static int32_t Now();
    base::DateTime End() const;
    /// Whether the next tick begins another one.
    bool IsOver() const { return BattlePass->Desc.SeasonID != 0 && Desc.Number != Now(); }
    /// All that he has earned in it and not taken yet, by its names.
    std::vector<std::pair<std::string, RewardDesc>> TakeAllRewards();
    /// Whoever is among the legendary leaves his place to the next season.
    std::function<int32_t()> PlaceAtEnd = [] { return 0; };
    void FillAnswer(ZR_MultiplayerCore::CmdGetSeasonAnswerDesc& answer) const;

private:
    void Begin(int32_t season);
    SeasonProgress& m_former;
};

}
