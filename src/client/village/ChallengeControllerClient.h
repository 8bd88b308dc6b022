#pragma once

#include "client/village/Forward.h"
#include "net/core/CmdDesc.h"
#include "village/contests/ChallengeController.h"

namespace BX::Challenges::Core {
struct CmdJoinChallengeAnswerDesc;
struct CmdUpdateChallengesResultsDesc;
}

/// The player's challenges. Their host runs them, and is asked for leaderboards; he answers by a callback, unless the
/// token was cancelled or the village has ended. News of challenges that the player doesn't know are logged.
class ChallengeControllerClient final : public ChallengeController {
public:
    using Token = base::CancellationToken;
    template <class T> using ListCallback = Handler<const BXList<T>&>;

    void Init(IChallengeSession& session, const ChallengesInitDesc& desc) override;
    void DeInit() override;

    BXList<ChallengeDesc> GetChallengeDescs() const { return Challenges().Values(); }

    ActionNative<int32_t> EventChallengeCreated;
    /// The challenge, its number in the balance, whether he had joined it, and what it is now. It may have gone.
    ActionNative<int32_t, int32_t, bool, ChallengeStatus> EventChallengeStatusChanged;
    ActionNative<const RemovedChallenges&> EventsRewardTakenForRemovedChallenges;
    ActionNative<int32_t, int32_t> EventChallengeAttemptChanged;         ///< a result that is among his best now
    ActionNative<int32_t, int32_t> EventChallengeGuaranteePointsChanged; ///< the score of the reward that he has now

    // ---- What the player does

    /// Pays when the host lets him.
    void JoinChallengeAsync(int32_t challengeID, Handler<ChallengeJoiningResult> callback, Token token = {});
    /// The host does the same. Without his command, rewards are taken by the method of the base class.
    void TakeChallengeReward(int32_t challengeID);

    // ---- Leaderboards

    void GetChallengeLeaderboardAsync(int32_t challengeID, ListCallback<ZR_Core::ZRChallengeLeaderboardDesc> callback,
                                      Token token = {});
    void GetLastChampionsLeaderboardAsync(ListCallback<ZR_Core::ZRChallengeLastChampionsLeadearboardDesc> callback,
                                          Token token = {});
    void GetSeasonLeaderboardAsync(ChallengeSeasonType season, int32_t year,
                                   ListCallback<ZR_Core::ZRChallengeSeasonLeaderboardDesc> callback, Token token = {});
    void GetPlaceInSeasonLeaderboardAsync(int32_t year, ChallengeSeasonType seasonType,
                                          const Handler<int32_t>& callback, Token token = {}) override;

    // ---- What he has looked at: each that is open, and each of his that has closed since. His profile keeps it.

    ActionNative<bool> EventChallengeViewChanged; ///< whether there is something to look at
    void ViewChallenges();
    void ViewChallenge(int32_t challengeID);
    /// He hasn't looked at it yet.
    bool CheckViewChallenge(int32_t challengeID) const;
    /// Tells it.
    void CheckViewedChallenges() const;

    // ---- What the host has decided

    void AddChallenge(const ChallengeDesc& challenge) override;
    void ChangeChallengeStatus(int32_t challengeID, ChallengeStatus status,
                               const ChallengeCloseAdditionalData& additionalData) override;
    void UpdateChallengeResult(const PersonalChallengeResultDesc& result) override;

protected:
    void TakeRewardForRemovedChallenges(RemovedChallenges& removed) override;
    std::string_view LogPrefix() const override { return "ChallengeControllerClient"; }

private:
    using CmdDesc = BX::Network::CmdDesc;
    struct Question {
        std::function<bool(const CmdDesc& message)> IsAnswer;
        std::function<void(const CmdDesc& answer)> Tell;
        Token Token;
    };
    void Send(base::Ref<CmdDesc> command) const;
    template <class TAnswer, class TIsAnswer, class TTell>
    void Ask(base::Ref<CmdDesc> question, TIsAnswer isAnswer, TTell tell, Token token);
    void OnAnswer(const CmdDesc& message);

    void OnJoinChallengeAnswer(const base::Ref<BX::Challenges::Core::CmdJoinChallengeAnswerDesc>& answer);
    void OnUpdateChallengesResults(const base::Ref<BX::Challenges::Core::CmdUpdateChallengesResultsDesc>& results);
    void TellPoints(const PersonalChallengeResultDesc& former, const PersonalChallengeResultDesc& now) const;

    base::Ptr<VillageSessionClient> m_client; // none before Init
    BXList<Question> m_questions;             // not answered yet
    Subscriptions m_subscriptions;
};
