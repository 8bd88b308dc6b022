#pragma once

#include "client/village/CompleteProcessArgs.h"

/// The destination of a click on one of the village's pop-ups, which the code calls CompleteProcess.
ENUM(CompleteProcessMoveType, int32_t, None, Building = 11, Squad = 21, Glyphs, Cards, Drakkar, RegionSelection,
     MailClanInfo, DailyTasks = 31, ChallengeRewards = 41, ChallengeLeaders, Profile = 50, Friends)

struct CompleteProcessNavigation {
    /// Returns false for None, and for targets that aren't available to the player.
    static bool Exists(CompleteProcessMoveType type);
    /// Takes the player to the target from any screen.
    static void NavigateTo(CompleteProcessMoveType type, const CompleteProcessArgs& popup);
};
