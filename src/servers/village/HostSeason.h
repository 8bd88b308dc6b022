#pragma once

#include "game/data/balance/BattlePass.h"
#include "protocol/metagame/SeasonCommands.h"
#include "village/session/SeasonControllers.h"

// A season lasts a month. It has its own battle pass, and resets the league. There are as many battle passes as months
// in a year.

namespace GameServers {

/// The battle pass on the server. Levels are unlocked on certain weekdays, and opened with medals.
class HostBattlePass final : public BattlePassControllerBase {
public:
    explicit HostBattlePass(const VillageSessionBase& session) : m_session(session) {}
    BattlePassDesc Desc;

    bool IsPremium() const override { return Desc.IsPremium; }
    void SetPremium() override { Desc.IsPremium = true; }
    int32_t BattleVictoryMedalCount() const override;
    /// Adds medals. Once all levels are open, medals fill the stash, which records call Cache.
    void AddMedals(int32_t count, MedalsGainReason reason) override;

    /// Returns the ID of the season's battle pass. Records call it SeasonID. The passes repeat in the same order.
    static int32_t IdFor(int32_t season);
    /// Starts a new season, and takes over the stash of the previous one.
    void Begin(int32_t season);
    void UnlockLevels(base::DateTime seasonStart, base::DateTime seasonEnd);
    /// Returns the reward of the level, and marks it as claimed.
    RewardDesc TakeReward(int32_t level, bool isPremium);
    BattlePassCommandDesc ForClient(int32_t season, base::DateTime seasonEnd) const;
    /// Returns the name of a reward.
    std::string NameOf(int32_t level, bool isPremium) const;

private:
    LastLevels GetLastLevels() const override { return {Desc.LastUnlockedLevel, Desc.LastOpenLevel}; }
    bool IsRewardTaken(int32_t level, bool isPremium) const override;
    const VillageController& Owner() const override;

    const BattlePassSeasonBalanceDesc& Balance() const;
    void OpenLevels();

    const VillageSessionBase& m_session;
};

class HostLeague final : public LeagueControllerBase {
public:
    explicit HostLeague(VillageSessionBase& session) : m_session(session) {}
    LeagueDesc Desc;

    int32_t Trophies() const override { return Desc.Trophies; }
    void SetTrophies(int32_t trophies) override;
    int64_t TotalBattles() const override;

    /// Returns a reward by its league and its index there, or null. The rewards differ from season to season.
    const RewardDesc* FindReward(int32_t league, int32_t index) const;
    void SetRewardTaken(int32_t league, int32_t index);
    /// Returns the name of a reward.
    std::string NameOf(int32_t league, int32_t index) const;
    /// Makes all rewards available again, except those for a new player's first battles.
    void BeginSeason();
    LeagueCommandDesc ForClient() const;

private:
    RewardState GetRewardState(int32_t leagueNumber, int32_t rewardIndex) const override;
    int32_t MaxSeasonTrophies() const override { return Desc.MaxTrophies; }

    bool IsTaken(int32_t league, int32_t index) const;
    VillageSessionBase& m_session;
};

RewardDesc MoneyReward(ResourceType type, int32_t count);

/// A player's progress in a season.
struct SeasonProgress {
    SeasonDesc Season;
    BattlePassDesc BattlePass;
    LeagueDesc League;
    RECORD(SeasonProgress)
};

class HostSeason final : public SeasonControllerBase {
public:
    /// `previous` stores the player's progress in the previous season. But if a wrong clock has started a future season
    /// and was then corrected, `previous` stores the progress in the future season until that really begins.
    HostSeason(VillageSessionBase& session, SeasonProgress& previous);
    const base::Ref<HostBattlePass> BattlePass;
    const base::Ref<HostLeague> League;
    SeasonDesc Desc;

    int32_t SeasonNumber() const override { return Desc.Number; }
    void SetSeasonNumber(int32_t number) override { Desc.Number = number; }
    void Init(VillageSessionBase& session, const BattlePassDesc& battlePass, const LeagueDesc& league,
              const SeasonDesc& season) override;
    void Tick() override;
    void Pack(VillageDesc& desc) const override;

    /// Returns the number of the current season.
    static int32_t CurrentNumber();
    base::DateTime End() const;
    /// True if the next tick starts another season.
    bool IsOver() const { return BattlePass->Desc.SeasonID != 0 && Desc.Number != CurrentNumber(); }
    /// Claims everything that the player has earned in this season and not claimed yet. Returns the rewards with their
    /// names.
    std::vector<std::pair<std::string, RewardDesc>> ClaimAllRewards();
    /// Returns the player's rank at the end of the season, which is shown in the next one.
    std::function<int32_t()> RankAtEnd = [] { return 0; };
    void FillAnswer(ZR_MultiplayerCore::CmdGetSeasonAnswerDesc& answer) const;

private:
    void Begin(int32_t season);
    SeasonProgress& m_previous;
};

}
