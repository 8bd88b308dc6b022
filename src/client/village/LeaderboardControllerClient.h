#pragma once

#include "client/connection/WebRequestControllerBase.h"
#include "game/data/metagame/ClanRecords.h"
#include "game/data/records/SocialRecords.h"

/// The best players and clans. If a server can't be reached, the task throws an exception.
class LeaderboardControllerClient final : public ZR_Client::WebRequestControllerBase {
public:
    using Token = base::CancellationToken;
    using Players = BXList<ZR_Core::LeaderboardPlayerInfo>;
    using Leaders = BXList<ZR_Core::PreviousSeasonLeader>;
    using Clans = BXList<ZR::MetagameService::Clans::ClanLeaderboardData>;
    static constexpr base::TimeSpan UpdateInterval = std::chrono::seconds(60);

    std::string Url() const override;

    // Leaderboards of the world or the player's country, by trophies or rating.

    /// Sends at most one request per UpdateInterval for each leaderboard.
    Task<Players> GetLeaderboardsAsync(bool isGlobal, bool isTrophy, Token token);
    /// Always sends a request. The world's leaderboard by rating also updates the rank in the player's statistics.
    static Task<Players> GetLeaderboardAsync(bool isGlobal, bool isTrophy, Token token);

    static Task<Leaders> GetPreviousSeasonLeadersAsync(Token token);      ///< of the world
    static Task<Leaders> GetLocalPreviousSeasonLeadersAsync(Token token); ///< of the player's country

    Task<Clans> GetCurrentClanLeaderboard(bool isGlobal, Token token) {
        return GetClanLeaderboard(/*current*/ true, isGlobal, std::move(token));
    }
    Task<Clans> GetPreviousClanLeaderboard(bool isGlobal, Token token) {
        return GetClanLeaderboard(/*current*/ false, isGlobal, std::move(token));
    }
    Task<Clans> GetClanLeaderboard(bool current, bool isGlobal, Token token);

private:
    struct Leaderboard {
        Players Players;
        base::DateTime NextUpdate;
    };
    Leaderboard m_leaderboards[2][2]; // by isGlobal and isTrophy
};
