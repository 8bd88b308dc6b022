#pragma once

#include "game/data/records/SocialRecords.h"

#include <set>
#include <string>
#include <vector>

/// The game of a player whom another test tells what to do, a line for each deed. It plays in a process of its own, and
/// answers each line when that is done.
struct FriendsGame {
    /// In the environment: his line to that test, the servers, his account and its token.
    static constexpr char Way[] = "FRIENDS_GAME";
    /// What he can do, besides "Come", "Look" and "Pass". Some need a player, whose account follows.
    static std::vector<std::string> Deeds();

    /// What a player knows of his group and its invitations.
    struct Knowledge {
        ZR_Core::BattleGroupDesc Group;
        std::set<int32_t> Invited; ///< by him
        std::set<int32_t> Groups;  ///< that he is invited to
        std::string Does;          ///< in his group: "rests", "waits" for others, or "searches" for a battle
        std::string Text() const;
    };
};
