#pragma once

#include "game/data/records/ChallengeRecords.h"

#include <string_view>

/// Columns of a player table that the village host adds to each row of a leaderboard.
struct LeaderboardSelectInfoDesc {
    std::string_view TableName;
    std::string_view ColumnAccountIDName;
    std::initializer_list<std::string_view> SelectColumnNames;
};

/// The three challenge leaderboards: the records of their rows, and the fields that come from player tables.
struct ChallengeLeaderboardSettings {
    using ChallengeLeaderboardType = ZR_Core::ZRChallengeLeaderboardDesc;
    // Doesn't select p_id, because these rows already contain the account's ID.
    static constexpr LeaderboardSelectInfoDesc ChallengeLeaderboardAdditionalFields[] = {
        {"player_data.players", "p_id", {"p_name", "p_avatar", "p_avatar_url", "p_current_ring_type"}}};

    using LastChampionsLeaderboardType = ZR_Core::ZRChallengeLastChampionsLeadearboardDesc;
    static constexpr LeaderboardSelectInfoDesc LastChampionsLeaderboardAdditionalFields[] = {
        {"player_data.players", "p_id", {"p_id", "p_name", "p_avatar", "p_avatar_url", "p_current_ring_type"}}};

    using SeasonLeaderboardType = ZR_Core::ZRChallengeSeasonLeaderboardDesc;
    static constexpr const auto& SeasonLeaderboardAdditionalFields = LastChampionsLeaderboardAdditionalFields;
};
