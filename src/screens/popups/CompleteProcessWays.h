#pragma once

#include "client/village/CompleteProcessArgs.h"

/// Where a click on a pop-up leads the player.
ENUM(CompleteProcessMoveType, int32_t, None, Building = 11, Squad = 21, Glyphs, Cards, Drakkar, RegionSelection,
     MailClanInfo, DailyTasks = 31, ChallengeRewards = 41, ChallengeLeaders, Profile = 50, Friends)

struct CompleteProcessWays {
    /// False for None, and for what he may not do.
    static bool Exists(CompleteProcessMoveType type);
    /// Leads the player there from wherever he is.
    static void Go(CompleteProcessMoveType type, const CompleteProcessArgs& popup);
};
