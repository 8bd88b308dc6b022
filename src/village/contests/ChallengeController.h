#pragma once

#include "base/Cancellation.h"
#include "core/events/Event.h"
#include "game/data/metagame/GroupsAndMail.h"
#include "game/data/records/ChallengeRecords.h"
#include "village/contests/IChallengeSession.h"

/// The challenges that the player knows, and how he stands in them. The village host runs them: it adds them, closes
/// and removes them, and tells of new results.
class ChallengeController : public base::Object {
public:
    using AccountIDAndName = ZR::MetagameService::AccountIDAndName;

    ActionNative<int32_t, const AccountIDAndName&> EventFriendLead;     ///< the challenge, and who has passed others
    ActionNative<int32_t, const AccountIDAndName&> EventLeadershipLoss; ///< the challenge, and who leads it now
    // Raised by the derived class.
    ActionNative<const ChallengeDesc&, const PersonalChallengeResultDesc&> EventChallengeResultUpdated;
    ActionNative<int32_t, ChallengeSeasonType, int32_t> EventSeasonFinished; ///< year, season, the player's place

    virtual void Init(IChallengeSession& session, const ChallengesInitDesc& desc);
    /// Takes the rewards of challenges that have gone meanwhile.
    virtual void PostInit();
    virtual void DeInit();
    bool IsInited() const { return m_session != nullptr; }
    void Pack(ChallengesInitDesc& desc) const;

    // ---- Questions. Those that return a reference throw KeyNotFoundException when there is none.

    const BXDictionary<int32_t, ChallengeDesc>& Challenges() const { return m_challenges; }
    /// The player's results in those that he has joined.
    const BXDictionary<int32_t, PersonalChallengeResultDesc>& ChallengesResults() const { return m_results; }
    const ChallengeDesc& GetChallengeDesc(int32_t challengeID) const { return m_challenges[challengeID]; }
    const PersonalChallengeResultDesc& GetChallengeResultDesc(int32_t challengeID) const {
        return m_results[challengeID];
    }
    bool IsJoined(int32_t challengeID) const { return m_results.ContainsKey(challengeID); }
    /// Success, or the first reason why he can't.
    ChallengeJoiningResult CanJoin(int32_t challengeID) const;

    /// The challenge is over, and hasn't paid him yet.
    bool CanTakeReward(int32_t challengeID) const;

    // ---- What the player does

    void PayJoiningCost(int32_t challengeID);
    /// With the result that the host begins for him.
    void JoinChallenge(const PersonalChallengeResultDesc& result);
    /// Each reward once.
    void TakeChallengeReward(int32_t challengeID) { TakeChallengeRewardInternal(m_results[challengeID]); }
    /// Asks the host. The callback is skipped after a cancellation.
    virtual void GetPlaceInSeasonLeaderboardAsync(int32_t year, ChallengeSeasonType seasonType,
                                                  const Handler<int32_t>& callback,
                                                  base::CancellationToken token = {}) = 0;

    // ---- What the host has decided

    virtual void AddChallenge(const ChallengeDesc& challenge);
    /// One that is removed gives its rewards.
    virtual void ChangeChallengeStatus(int32_t challengeID, ChallengeStatus status,
                                       const ChallengeCloseAdditionalData& additionalData);
    void RemoveChallenge(int32_t challengeID);
    /// A new result of one that he has joined.
    virtual void UpdateChallengeResult(const PersonalChallengeResultDesc& result);

    // News of a challenge that he doesn't know are ignored.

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
    base::Ptr<IChallengeSessionAdapter> m_session; // none before Init
    BXDictionary<int32_t, ChallengeDesc> m_challenges;
    RemovedChallenges m_removed; // whose rewards PostInit takes
    BXList<ChallengesInitDesc::KnownChallenge>
        m_lost; // the balance has no such challenges now, but may have them again
};
