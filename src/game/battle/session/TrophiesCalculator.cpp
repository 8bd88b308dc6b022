/*
 * Computes the trophies at stake from the gap between a player and the strongest enemy. The
 * expected score gives a share of K, which L scales for wins and M for defeats. The longer
 * overloads wrap this formula in the rules for bots, new players and leagues. SetStakes runs them
 * for each contender who has something at stake and stores both results in the contender's account
 * info.
 */
#include "game/battle/session/TrophiesCalculator.h"

#include "base/Rounding.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/session/AccountGameplayInfo.h"

#include <cmath>
#include <numeric>

namespace ZR_Core {

using Managers::BalanceManager;

namespace {

const TrophiesBalanceDesc& Settings() { return Rules().TrophiesCalculator; }

/// The probability, from 0 to 1, that a player with these trophies would beat the strongest enemy.
float ExpectedScore(int32_t trophies, const BXList<float>& enemies) {
    if (enemies.empty()) throw base::InvalidOperationException("Trophies can't be calculated without enemies.");
    const float strongest = *std::ranges::max_element(enemies);
    // Equal trophies give 1 / (1 + 1) = 0.5. An enemy who is D trophies stronger gives 1 / (10 +
    // 1), about 0.09.
    return 1 / (static_cast<float>(std::pow(10, (strongest - static_cast<float>(trophies)) / Settings().D)) + 1);
}

void CheckTrophies(float trophies) {
    if (trophies < 0) throw base::Exception(base::Format("Invalid trophies {0} < 0", trophies));
    if (trophies > Settings().T3)
        throw base::Exception(base::Format("Invalid trophies {0} > {1}", trophies, Settings().T3));
}

}

/// Compares the sums of both teams. D is meant for single players, so it is multiplied by the usual team size, 3.
int32_t TrophiesCalculator::CalcWinChance(const BXList<float>& team1, const BXList<float>& team2) {
    // Positive if team2 is stronger, which pushes the result below 50.
    const float difference =
        std::accumulate(team2.begin(), team2.end(), 0.0f) - std::accumulate(team1.begin(), team1.end(), 0.0f);
    // The fraction is cut off, so the chances of both teams may add up to 99: a lead of 3 * D
    // gives 90 for one team and 9 for the other.
    return base::TowardZero(100 / (static_cast<float>(std::pow(10, difference / (3 * Settings().D))) + 1));
}

float TrophiesCalculator::K() { return BalanceManager::Instance().LeagueDesc->TrophiesK; }

float TrophiesCalculator::L(float trophies) {
    CheckTrophies(trophies);
    const auto& s = Settings();
    // A line from L1 at 0 trophies to 1 at T1, so it meets the flat middle part without a jump.
    if (trophies < s.T1) return s.L1 - (s.L1 - 1) / s.T1 * trophies;
    return trophies < s.T2 ? 1 : (s.T3 - trophies) / (s.T3 - s.T2);
}

float TrophiesCalculator::M(float trophies) {
    CheckTrophies(trophies);
    const auto& s = Settings();
    if (trophies < s.T1) return trophies / s.T1;
    // The upper line passes through 1 at T2 and M1 at T3. The offset below is chosen so that slope
    // * T3 cancels out there.
    const float slope = (s.M1 - 1) / (s.T3 - s.T2);
    return trophies < s.T2 ? 1 : slope * trophies + (s.M1 - slope * s.T3);
}

int32_t TrophiesCalculator::CalcDeltaTrophiesWin(int32_t trophies, const BXList<float>& enemies) {
    // A win that was already expected brings little. With L = 1 and K = 30, equal players win 30 *
    // (1 - 0.5) = 15.
    return base::TowardZero(L(static_cast<float>(trophies)) * (K() * (1 - ExpectedScore(trophies, enemies))));
}

int32_t TrophiesCalculator::CalcDeltaTrophiesDefeat(int32_t trophies, const BXList<float>& enemies) {
    // The result is negative or 0. Rounding toward zero favors the player here: -12.7 becomes -12.
    return base::TowardZero(M(static_cast<float>(trophies)) * (K() * (0 - ExpectedScore(trophies, enemies))));
}

int32_t TrophiesCalculator::CalcDeltaTrophiesWin(int32_t trophies, int64_t totalBattles, const BXList<float>& enemies,
                                                 int32_t metascore, bool forBot) {
    if (forBot) return CalcDeltaTrophiesWin(trophies, enemies);
    const auto& balance = BalanceManager::Instance();
    const auto league = balance.GetLeagueSettings(totalBattles, trophies);
    // The type of the league's settings marks a new player. This comes before the metascore check,
    // so that check doesn't limit the fixed reward.
    if (const auto* novice = dynamic_cast<const NewPlayerLeagueSettingsDesc*>(league.Get()))
        return novice->TrophiesPerBattle;
    const int32_t allowedLeague = balance.GetLeagueNumberByMetascore(metascore);
    if (league->Number < allowedLeague) return 0; // already above that league: better ones have lower numbers
    const int32_t delta = CalcDeltaTrophiesWin(trophies, enemies);
    // A gain that would cross into a league above the allowed one ends one trophy short of
    // newLeague's minimum: with 990 trophies, a delta of 20 and a MinCount of 1000, the player
    // gets 9.
    const int32_t newLeague = balance.GetLeagueNumber(trophies + delta);
    return newLeague < allowedLeague ? balance.GetLeagueSettingsByNumber(newLeague)->Value.MinCount - trophies - 1
                                     : delta;
}

int32_t TrophiesCalculator::CalcDeltaTrophiesDefeat(int32_t trophies, int64_t totalBattles,
                                                    const BXList<float>& enemies, int32_t metascore, bool forBot) {
    if (forBot) return CalcDeltaTrophiesDefeat(trophies, enemies);
    const auto& balance = BalanceManager::Instance();
    const auto league = balance.GetLeagueSettings(totalBattles, trophies);
    if (const auto* novice = dynamic_cast<const NewPlayerLeagueSettingsDesc*>(league.Get()))
        return novice->TrophiesPerBattle; // new players gain trophies even if they lose
    const int32_t allowedLeague = balance.GetLeagueNumberByMetascore(metascore);
    if (allowedLeague < league->Number) return 0; // still below that league
    const int32_t delta = CalcDeltaTrophiesDefeat(trophies, enemies);
    // With 1010 trophies, a delta of -20 and a MaxCount of 1000 in the league below, the player
    // loses 10 instead of 20.
    const int32_t newLeague = balance.GetLeagueNumber(trophies + delta);
    // The loss stops at newLeague's MaxCount, which is the minimum of the league above it.
    return allowedLeague < newLeague ? balance.GetLeagueSettingsByNumber(newLeague)->Value.MaxCount - trophies : delta;
}

void TrophiesCalculator::SetStakes(BattleMode mode, const std::vector<Contender>& contenders) {
    // Info is a reference, so the results land in the caller's account data although the list is
    // const.
    for (const auto& [team, info, isBot] : contenders) {
        // Cleared first, so that a contender skipped below has nothing at stake instead of old
        // values.
        info.DeltaTrophiesWin = info.DeltaTrophiesDefeat = 0;
        if (mode != BattleMode::Rating && !BalanceManager::Instance().IsPlayerNovice(info.PlayerTotalBattles)) continue;
        // If nobody is on another team, this list stays empty, and ExpectedScore throws as soon as
        // the formula is reached.
        BXList<float> enemies;
        for (const Contender& other : contenders)
            if (other.Team != team) enemies.Add(float(other.Info.PlayerTrophies));
        info.DeltaTrophiesWin =
            CalcDeltaTrophiesWin(info.PlayerTrophies, info.PlayerTotalBattles, enemies, info.Metascore, isBot);
        // Losses are calculated without the metascore, so that players who lose drop back to enemies they can beat, no
        // matter how strong their characters are.
        info.DeltaTrophiesDefeat =
            CalcDeltaTrophiesDefeat(info.PlayerTrophies, info.PlayerTotalBattles, enemies, 0, isBot);
    }
}

}
