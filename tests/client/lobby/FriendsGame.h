#pragma once

#include "game/data/records/SocialRecords.h"

#include <set>
#include <string>
#include <vector>

/// The game of a player that another test controls, with a line of text for each command. It runs in a separate
/// process, and answers each line when the command has finished.
struct FriendsGame {
    /// Environment variable with the socket to that test, the servers' address, the account and its token.
    static constexpr char Way[] = "FRIENDS_GAME";
    /// The player's commands, besides "Come", "Look" and "Pass". Some are followed by the account of another player.
    static std::vector<std::string> Deeds();

    /// What a client knows about the player's group and invitations.
    struct Knowledge {
        ZR_Core::BattleGroupDesc Group;
        std::set<int32_t> Invited; ///< players whom this one has invited
        std::set<int32_t> Groups;  ///< groups that this player is invited to
        std::string Does;          ///< in the group: "rests", "waits" for others, or "searches" for a battle
        std::string Text() const;
    };
};
