#pragma once

#include "core/collections/BXList.h"
#include "game/data/kinds/Items.h"
#include "village/Forward.h"

#include <string>

/// The functions of the village that a player's challenges need.
struct IChallengeSessionAdapter {
    virtual ~IChallengeSessionAdapter() = default;
    virtual bool HasResourceCount(ResourceType type, int32_t count) const = 0;
    virtual bool ChangeResourceCount(ResourceType type, int32_t count, int32_t challengeBalanceID) = 0;
    /// Gives the rewards with these IDs in the balance. Logs rewards that the balance no longer has, or that the player
    /// can't have now.
    virtual void TakeReward(const BXList<int32_t>& rewardIDs, int32_t challengeID) = 0;
    virtual std::string Translate(const std::string& textID) const = 0;
    virtual ::ChallengeController& ChallengeController() const = 0;
    virtual int32_t AccountID() const = 0;
    virtual int32_t PlayerLevel() const = 0;
    virtual const std::string& PlayerName() const = 0;
};

struct IChallengeSession {
    virtual ~IChallengeSession() = default;
    virtual IChallengeSessionAdapter& ChallengeSessionAdapter() const = 0;
};
