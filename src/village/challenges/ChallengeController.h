#pragma once

#include "base/Cancellation.h"
#include "core/events/Event.h"
#include "game/data/metagame/GroupsAndMail.h"
#include "game/data/records/ChallengeRecords.h"
#include "village/challenges/IChallengeSession.h"

/// The player's challenges and results. The village host runs the challenges: it adds, closes and removes them, and
/// sends new results.
class ChallengeController : public base::Object {
public:
    using AccountIDAndName = ZR::MetagameService::AccountIDAndName;

    ActionNative<int32_t, const AccountIDAndName&> EventFriendLead;     ///< challenge, friend who has taken the lead
    ActionNative<int32_t, const AccountIDAndName&> EventLeadershipLoss; ///< the challenge, and its new leader
    ActionNative<const ChallengeDesc&, const PersonalChallengeResultDesc&> EventChallengeResultUpdated;
    /// Year, season, the player's rank. Raised by the client's derived class and the host's ChallengeNotifier.
    ActionNative<int32_t, ChallengeSeasonType, int32_t> EventSeasonFinished;

    virtual void Init(IChallengeSession& session, const ChallengesInitDesc& desc);
    /// Claims the rewards of challenges that were removed while the player was offline.
    virtual void PostInit();
    virtual void DeInit();
    bool IsInited() const { return m_session != nullptr; }
    void Pack(ChallengesInitDesc& desc) const;

    // ---- Queries. Those that return a reference throw KeyNotFoundException for an unknown challenge.

    const BXDictionary<int32_t, ChallengeDesc>& Challenges() const { return m_challenges; }
    /// The player's results in the challenges that they have joined.
    const BXDictionary<int32_t, PersonalChallengeResultDesc>& ChallengesResults() const { return m_results; }
    const ChallengeDesc& GetChallengeDesc(int32_t challengeID) const { return m_challenges[challengeID]; }
    const PersonalChallengeResultDesc& GetChallengeResultDesc(int32_t challengeID) const {
        return m_results[challengeID];
    }
    bool IsJoined(int32_t challengeID) const { return m_results.ContainsKey(challengeID); }
    /// Returns Success, or the first reason why the player can't join.
    ChallengeJoiningResult CanJoin(int32_t challengeID) const;

    /// True if the challenge is over and the player hasn't claimed its reward yet.
    bool CanTakeReward(int32_t challengeID) const;

    // ---- What the player does

    void PayJoiningCost(int32_t challengeID);
    /// `result` is the initial result from the host.
    void JoinChallenge(const PersonalChallengeResultDesc& result);
    /// Gives each reward only once.
    void TakeChallengeReward(int32_t challengeID) { TakeChallengeRewardInternal(m_results[challengeID]); }
    /// Asks the host. The callback isn't called after a cancellation.
    virtual void GetPlaceInSeasonLeaderboardAsync(int32_t year, ChallengeSeasonType seasonType,
                                                  const Handler<int32_t>& callback,
                                                  base::CancellationToken token = {}) = 0;

    // ---- Updates from the host

    virtual void AddChallenge(const ChallengeDesc& challenge);
    /// The status Removed also removes the challenge.
    virtual void ChangeChallengeStatus(int32_t challengeID, ChallengeStatus status,
                                       const ChallengeCloseAdditionalData& additionalData);
    /// First gives the player their reward, if they haven't claimed it yet.
    void RemoveChallenge(int32_t challengeID);
    /// A new result in a challenge that the player has joined.
    virtual void UpdateChallengeResult(const PersonalChallengeResultDesc& result);

    // These events are ignored for a challenge that the player doesn't know.

    void OnReceiveChallengeAdvancingFriend(int32_t challengeID, const AccountIDAndName& leader);
    void OnReceiveChallengeLeadershipLoss(int32_t challengeID, const AccountIDAndName& leader);

protected:
    using RemovedChallenges = BXList<ChallengesInitDesc::RemovedChallenge>;

    IChallengeSessionAdapter& Session() const { return *m_session; }
    virtual void TakeChallengeRewardInternal(PersonalChallengeResultDesc& result);
    virtual void TakeRewardForRemovedChallenges(RemovedChallenges& removed);

    virtual std::string_view LogPrefix() const { return "ChallengeController"; }
    void Log(std::string_view message) const;
    void LogWarning(std::string_view message) const;

    BXDictionary<int32_t, PersonalChallengeResultDesc> m_results;

private:
    base::Ptr<IChallengeSessionAdapter> m_session; // null before Init
    BXDictionary<int32_t, ChallengeDesc> m_challenges;
    RemovedChallenges m_removedChallenges; // PostInit claims their rewards
    // Challenges that are missing in the current balance. They may return.
    BXList<ChallengesInitDesc::KnownChallenge> m_unknownChallenges;
};
