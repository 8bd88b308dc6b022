/*
 * Keeps a copy of the player's raids and estimates the chance to win one. The estimate for a raid
 * takes the Metascore of both sides, sorts each side from the strongest down and passes the lists
 * to the static overload, which caps their length and calls ChanceToWin. That function plays the
 * fight round by round and adds up the weighted chances of the outcomes. The estimate for a raid
 * reads the session, so it works only between Init and DeInit.
 */
#include "village/session/RaidController.h"

#include "game/balance/BalanceManager.h"
#include "village/buildings/VillageController.h"
#include "village/heroes/Arsenal.h"
#include "village/session/DeepCopy.h"
#include "village/session/VillageSessionBase.h"

#include <span>

void RaidController::Init(VillageSessionBase& villageSession, const RaidProgressListDesc& progressDesc) {
    m_session = &villageSession;
    // Comes after the session is set, because SetProgress raises an event whose handlers may ask
    // for a chance to win, and that reads m_session.
    SetProgress(progressDesc);
}
void RaidController::DeInit() {
    ProgressDesc = {};
    m_session = nullptr;
}

void RaidController::SetProgress(const RaidProgressListDesc& progressDesc) {
    ProgressDesc = DeepCopy(progressDesc);
    EventProgressChanged.SafeInvoke();
}

bool RaidController::CanSetCurrentRaidProgress(int32_t raidBalanceID) {
    return raidBalanceID <= 0 || ZR_Core::Managers::BalanceManager::Instance().RaidDescs.ContainsKey(raidBalanceID);
}

const RaidProgressDesc& RaidController::GetProgressByDescID(int32_t raidProgressDescID) const {
    const auto* progress = ProgressDesc.RaidProgressDescs.Find(
        [&](const RaidProgressDesc& desc) { return desc.DescID == raidProgressDescID; });
    if (progress) return *progress;
    throw base::NullReferenceException("Can't find progress with DescID = " + base::ToText(raidProgressDescID));
}

// ---- The chance to win

namespace {
using Squad = std::span<const float>;

/// The chance that the first one wins.
float DuelWinChance(float first, float second) { return first + second > 0 ? first / (first + second) : 0.5f; }

/// The chance that a fighter beats all opponents, one after another.
float ChanceAgainstAll(float fighter, Squad opponents) {
    float chance = 1;
    for (const float opponent : opponents) chance *= DuelWinChance(fighter, opponent);
    return chance;
}

/// The fighters who have survived a round, or had no opponent.
struct Survivors {
    // Large enough because a side never grows from round to round, and the public overload cuts
    // both sides to MaxFighters before the first one.
    std::array<float, RaidController::MaxFighters> Fighters;
    size_t Count = 0;
    void Add(float fighter) { Fighters[Count++] = fighter; }
    void Add(Squad fighters) {
        for (const float fighter : fighters) Add(fighter);
    }
    operator Squad() const { return {Fighters.data(), Count}; }
};

// Recursive: each round pairs fighters by position, and the winners go on, followed by those who
// had no opponent. Strengths {2, 1} against {1, 1} give duel chances of 2/3 and 1/2. Winning both
// adds 1/3, the first alone 1/3 * 2/3, the second alone 1/6 * 1/2 and neither 0, so about 0.64 in
// all.
float ChanceToWin(Squad player, Squad raid) {
    if (player.empty()) return 0;
    if (raid.empty()) return 1;
    if (player.size() == 1) return ChanceAgainstAll(player[0], raid);
    // The last raid fighter has to beat the whole squad in a row, so the player wins in all other
    // cases.
    if (raid.size() == 1) return 1 - ChanceAgainstAll(raid[0], player);

    const size_t pairs = std::min(player.size(), raid.size());
    float chance = 0;
    for (uint32_t outcome = 0; outcome < 1u << pairs; ++outcome) { // a bit for each duel, set if the player wins
        float weight = 1;
        Survivors nextPlayer, nextRaid;
        for (size_t k = 0; k < pairs; ++k) {
            const bool isWon = outcome >> k & 1;
            weight *= isWon ? DuelWinChance(player[k], raid[k]) : DuelWinChance(raid[k], player[k]);
            isWon ? nextPlayer.Add(player[k]) : nextRaid.Add(raid[k]);
        }
        nextPlayer.Add(player.subspan(pairs));
        nextRaid.Add(raid.subspan(pairs));
        chance += weight * ChanceToWin(nextPlayer, nextRaid);
    }
    return chance;
}

BXList<float> StrongestFirst(BXList<float> strengths) {
    std::ranges::sort(strengths, std::greater());
    return strengths;
}
}

float RaidController::GetPlayerChanceToWin(const BXList<float>& playerCharacters, const BXList<float>& raidCharacters) {
    const auto fighters = [](const BXList<float>& squad) {
        return Squad(squad.data(), std::min<size_t>(squad.size(), MaxFighters));
    };
    return ChanceToWin(fighters(playerCharacters), fighters(raidCharacters));
}

float RaidController::GetPlayerChanceToWin(int32_t raidProgressDescID) const {
    BXList<float> player;
    for (const auto& [id, character] : m_session->VillageController->Arsenal().RaidCharacters())
        player.Add(static_cast<float>(character->Metascore));
    const auto& raid = GetProgressByDescID(raidProgressDescID).RaidCharacters;
    // Sorting comes before the cut to MaxFighters, so the strongest fighters are the ones that
    // count.
    return GetPlayerChanceToWin(StrongestFirst(player), StrongestFirst(raid.ConvertAll([](const auto& character) {
                                    return static_cast<float>(character.Metascore);
                                })));
}
