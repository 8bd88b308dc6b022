#pragma once

#include "village/contests/ChallengeController.h"

/// The player's challenges. Their host is asked for leaderboards.
class ChallengeControllerClient : public ChallengeController {
public:
    void GetPlaceInSeasonLeaderboardAsync(int32_t year, ChallengeSeasonType seasonType,
                                          const Handler<int32_t>& callback, base::CancellationToken token) override;
};
