#pragma once

#include "game/data/records/SocialRecords.h"

#include <set>
#include <string>
#include <vector>

/// A player's game in a separate process. ThreeGamesTest controls it: it sends a line of text for each command, and the
/// game answers with a line when the command has finished.
struct RemoteGame {
    /// Environment variable with the socket to ThreeGamesTest, the servers' address, the account and its token.
    static constexpr char EnvironmentVariable[] = "FRIENDS_GAME";
    /// The commands among which the test chooses. The more frequent ones are listed several times. The test adds a
    /// random player's account, which some commands need.
    static std::vector<std::string> CommandNames();

    /// What a client knows about the player's group and invitations.
    struct GroupView {
        ZR_Core::BattleGroupDesc Group;
        std::set<int32_t> InvitedPlayers; ///< players whom this one has invited
        std::set<int32_t> InvitingGroups; ///< groups that this player is invited to
        std::string Activity;             ///< the player "rests", "waits" for the group, or "searches" for a battle
        std::string Text() const;
    };
};
