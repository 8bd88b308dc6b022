/*
 * Gets the leaderboards of players and past leaders through the player's session, and those of
 * clans by web request. Only GetLeaderboardsAsync keeps what it receives, in one of four places
 * chosen by its two flags.
 */
#include "client/village/LeaderboardControllerClient.h"

#include "client/connection/ApiGateway.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "protocol/metagame/LeaderboardCommands.h"
#include "village/session/GameTime.h"

using namespace ZR_MultiplayerCore;
using BX::Network::CmdDesc;
using Duskel::Async::Task;

std::string LeaderboardControllerClient::Url() const { return ApiGateway::Url("metagame/ratings"); }

Task<LeaderboardControllerClient::Players>
LeaderboardControllerClient::GetLeaderboardsAsync(bool isGlobal, bool isTrophy, Token token) {
    Leaderboard& leaderboard = m_leaderboards[isGlobal][isTrophy];
    // With an answer at 12:00:00, a call at 12:00:59 gets the kept list, and one at 12:01:00 sends
    // a request again.
    if (leaderboard.NextUpdate <= GameTime()) {
        leaderboard.Players = co_await GetLeaderboardAsync(isGlobal, isTrophy, std::move(token));
        // Counted from the answer, not from the request. If the request throws, this line isn't
        // reached, so the next call tries again.
        leaderboard.NextUpdate = GameTime() + UpdateInterval;
    }
    co_return leaderboard.Players;
}

Task<LeaderboardControllerClient::Players>
LeaderboardControllerClient::GetLeaderboardAsync(bool isGlobal, bool isTrophy, Token token) {
    auto request = CmdDesc::Get<CmdGetLeaderboardDesc>();
    request->IsGlobal = isGlobal;
    request->IsTrophies = isTrophy;
    // Holds the session during the wait, since it is still needed afterwards for the account and
    // the statistics.
    const base::Ref session(&PlayerSession());
    const auto answer = co_await session->RequestAsync(std::move(request), std::move(token));
    // Other leaderboards must not touch this statistic. If the player isn't in the list, the
    // earlier rank stays.
    if (isGlobal && !isTrophy)
        if (const auto* ownEntry = answer->Leaderboard.Find(
                [&](const auto& player) { return player.BaseInfo.AccountId == session->AccountID; }))
            session->VillageController->PlayerVillageStatisticDesc.SetStatisticValue(
                VillageStatisticsActionType::TotalBestGeneralRank, // the latest, despite its name
                ownEntry->CurrentPosition);
    co_return answer->Leaderboard;
}

// Both requests have answers with PreviousSeasonLeaders, so only the type of the message differs.
template <class TRequest> static Task<LeaderboardControllerClient::Leaders> GetLeaders(base::CancellationToken token) {
    const auto answer = co_await PlayerSession().RequestAsync(CmdDesc::Get<TRequest>(), std::move(token));
    co_return answer->PreviousSeasonLeaders;
}
Task<LeaderboardControllerClient::Leaders> LeaderboardControllerClient::GetPreviousSeasonLeadersAsync(Token token) {
    return GetLeaders<CmdGetPreviousSeasonLeadersDesc>(std::move(token));
}
Task<LeaderboardControllerClient::Leaders>
LeaderboardControllerClient::GetLocalPreviousSeasonLeadersAsync(Token token) {
    return GetLeaders<CmdGetLocalPreviousSeasonLeadersDesc>(std::move(token));
}

// Without current, the clans of the previous season are meant. Nothing is kept here between calls.
Task<LeaderboardControllerClient::Clans> LeaderboardControllerClient::GetClanLeaderboard(bool current, bool isGlobal,
                                                                                         Token token) {
    return GetRequest<Clans>("/seasons/clans-leaderboard", std::move(token),
                             {{"current", base::ToText(current)}, {"isGlobal", base::ToText(isGlobal)}});
}
