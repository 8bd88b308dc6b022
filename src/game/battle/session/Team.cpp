/*
 * Tracks the players of one side, tells whether the side has surrendered or lost its ships, and
 * works out what each player earns. Each player entry listens to the drakar manager and remembers
 * the ship of its account, which the surrender check then reads. Profit and trophies are stored in
 * the player entries. Both depend on IsTeamWin, so it must be set before they are calculated.
 */
#include "game/battle/session/Team.h"

#include "base/Rounding.h"
#include "core/diagnostics/Assert.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/IMainManager.h"
#include "game/battle/loot/LootController.h"
#include "game/battle/score/ScoreController.h"
#include "game/battle/score/StatisticsController.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/world/Drakar.h"
#include "game/characters/Character.h"

namespace ZR_Core {

// ---- A player

void Team::TeamPlayerInfo::Init() {
    GameProgram().BattleController()->DrakarManager->StartObjectCollection(
        Method<&TeamPlayerInfo::OnDrakarRegistered>(this), Method<&TeamPlayerInfo::OnDrakarDeregistered>(this));
}

void Team::TeamPlayerInfo::DeInit() {
    GameProgram().BattleController()->DrakarManager->StopObjectCollection(
        Method<&TeamPlayerInfo::OnDrakarRegistered>(this), Method<&TeamPlayerInfo::OnDrakarDeregistered>(this));
    // The deregistration callback can no longer clear the pointer once the entry has stopped
    // listening.
    m_playerDrakar = nullptr;
}

void Team::TeamPlayerInfo::OnDrakarRegistered(Drakar& drakar) {
    if (drakar.AccountID == SessionInfo->AccountID) m_playerDrakar = &drakar;
}

void Team::TeamPlayerInfo::OnDrakarDeregistered(Drakar& drakar) {
    // Ships of other accounts are reported here too, so only the remembered one clears the
    // pointer.
    if (m_playerDrakar.Get() == &drakar) m_playerDrakar = nullptr;
}

// Players who are disconnected, still loading, without a ship or with a fully dead crew don't hold
// up a surrender.
bool Team::TeamPlayerInfo::IsValidForSurrender() const {
    return SessionInfo->CurrentState() == SessionInfoPlayer::State::Loaded && m_playerDrakar &&
           !m_playerDrakar->IsAllCharactersDead();
}

// ---- The whole team

void Team::AddPlayer(SessionInfoPlayer& player, ::AccountGameplayInfo& gameplayInfo) {
    // Add throws for an account that is already in the team, before the new entry starts to
    // listen.
    Players.Add(player.AccountID, base::Make<TeamPlayerInfo>(player, gameplayInfo))->Init();
    EventCharacterAdded.SafeInvoke(player);
}

void Team::RemovePlayer(SessionInfoPlayer& player) {
    // The callbacks are bound to the entry, so it stops listening before it is removed.
    Players[player.AccountID]->DeInit();
    Players.Remove(player.AccountID);
    EventCharacterRemoved.SafeInvoke(player);
}

int32_t Team::GetTeamCharacterIndex(const Character& character) const {
    const int32_t index = Players.Keys().IndexOf(character.AccountID());
    if (index < 0) BX::Core::Assert::Throw("Wrong characterIndex!");
    return index;
}

bool Team::IsTeamSurrendered(bool ignoresBots) const {
    bool hasAnySurrendered = false;
    for (const auto& [account, player] : Players) {
        if (ignoresBots && player->SessionInfo->IsBot()) continue;
        // A vote counts even if the player can no longer fight. With one player surrendered, one
        // dead and one fighting, the result is false until the last one surrenders or can't fight
        // either. Without any vote it stays false, even if all are dead.
        if (player->IsSurrendered)
            hasAnySurrendered = true;
        else if (player->IsValidForSurrender())
            return false;
    }
    return hasAnySurrendered;
}

bool Team::IsAllTeamDrakarsBurned(const BattleController& battle) const {
    return std::ranges::all_of(Players, [&](const auto& player) { return battle.IsPlayerDrakkarBurned(player.Key); });
}

// Not the opposite of IsAllTeamDrakarsBurned: with one of two ships burned, both are false, and
// for an empty team both are true.
bool Team::IsAllTeamDrakarsAlive(const BattleController& battle) const {
    return std::ranges::none_of(Players, [&](const auto& player) { return battle.IsPlayerDrakkarBurned(player.Key); });
}

bool Team::IsAllTeamPlayersDead(const BattleController& battle) const {
    return std::ranges::all_of(Players, [&](const auto& player) {
        return battle.DrakarManager->GetCharacterDrakar(player.Key)->IsAllCharactersDead();
    });
}

int64_t Team::GetBurnedDrakarsCount(const BattleController& battle) const {
    int64_t count = 0;
    // Only covers current members, so burns by a removed player no longer count.
    for (const auto& [account, player] : Players)
        count += battle.StatisticsController->GetTotalStatisticsForAllAccountCharacters(
            account, StatisticsActionType::TotalDrakarsBurns);
    return count;
}

// ---- Rewards

namespace {

float WinnerProfitCoeff() { return Rules().WinnerProfitCoeff; }

}

// Gold is kept in full whatever the outcome; only silver depends on it. After a draw IsTeamWin is
// true for both teams, so both get the bonus and neither pays the penalty.
void Team::CalcProfit(const BattleController& battle, const Team& anotherTeam) {
    const LootController& loot = *battle.LootController;
    const int32_t anotherTeamLooted = loot.GetTotalLootedSilverByTeam(anotherTeam);
    for (const auto& [account, player] : Players) {
        player->GoldProfit = loot.GetCountTotalGold(account);
        player->SilverProfit = IsTeamWin ? CalcWinLoot(battle, account, anotherTeamLooted)
                                         : CalcLooseLoot(loot.GetCountTotalSilver(account));
    }
}

// With a coefficient of 0.5, 100 silver of their own, 200 looted by the other team and 30 of the
// team's 60 points, a player gets 100 + 0.5 * 200 * 30 / 60 = 150.
int32_t Team::CalcWinLoot(const BattleController& battle, int32_t accountID, int32_t anotherTeamLooted) const {
    return battle.LootController->GetCountTotalSilver(accountID) +
           GetWinSilverBonus(battle, accountID, anotherTeamLooted);
}

/// Winners also get a part of the other team's loot. Each player's share of it equals their share of the team's score.
int32_t Team::GetWinSilverBonus(const BattleController& battle, int32_t accountID, int32_t anotherTeamLooted) const {
    const auto score = static_cast<float>(battle.ScoreController->GetTotalScoreByAccount(accountID));
    // At least 1, to avoid a division by zero when the team hasn't scored.
    const auto teamScore = static_cast<float>(std::max(battle.ScoreController->GetScoresByTeam(TeamUID), 1));
    return base::Rounded(WinnerProfitCoeff() * static_cast<float>(anotherTeamLooted) * score / teamScore);
}

// Uses the same coefficient as the winners' bonus: at 0.5, a loser with 200 silver loses 100.
int32_t Team::GetLooseSilverPenalty(int32_t lootedSilverCount) const {
    return base::Rounded(WinnerProfitCoeff() * static_cast<float>(lootedSilverCount));
}

void Team::CalcTrophies(bool isDraw) {
    for (const auto& [account, player] : Players) {
        const auto& info = *GameProgram().Session()->PlayersGameplayInfo[account];
        // The draw has to be checked first, because IsTeamWin is also true then.
        player->ReceivedTrophies = isDraw ? 0 : IsTeamWin ? info.DeltaTrophiesWin : info.DeltaTrophiesDefeat;
    }
}

}
