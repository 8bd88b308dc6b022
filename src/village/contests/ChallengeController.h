#pragma once

#include "core/events/Event.h"
#include "game/data/metagame/Players.h"
#include "game/data/records/ChallengeRecords.h"
#include "village/contests/IChallengeSession.h"

/// The challenges that the player knows, and how he stands in them.
class ChallengeController : public base::Object {
public:
    ActionNative<const ChallengeDesc&, const PersonalChallengeResultDesc&> EventChallengeResultUpdated;
    ActionNative<int32_t, ChallengeSeasonType, int32_t> EventSeasonFinished; ///< year, season, the player's place

    virtual void Init(IChallengeSession& session, const ChallengesInitDesc& desc) {}
    virtual void PostInit() {}
    virtual void DeInit() {}
    virtual void Pack(ChallengesInitDesc& desc) const {}

    using AccountIDAndName = ZR::MetagameService::AccountIDAndName;
    virtual void OnReceiveChallengeAdvancingFriend(int32_t challengeID, const AccountIDAndName& leader) {}
    virtual void OnReceiveChallengeLeadershipLoss(int32_t challengeID, const AccountIDAndName& leader) {}
};
