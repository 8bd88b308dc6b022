#pragma once

#include "async/TaskCompletionSource.h"
#include "client/village/Forward.h"
#include "net/core/CmdDesc.h"
#include "village/contests/ChallengeController.h"

namespace BX::Challenges::Core {
struct CmdJoinChallengeAnswerDesc;
struct CmdUpdateChallengesResultsDesc;
}

/// The player's challenges. Their host runs them, and is asked for leaderboards. What he is asked fails with a
/// CommandRequestException when he has gone. News of challenges that the player doesn't know are logged.
class ChallengeControllerClient final : public ChallengeController {
public:
    using Token = base::CancellationToken;
    template <class T> using Task = Duskel::Async::Task<T>;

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

    /// Pays when the host lets him, also after a cancellation.
    Task<ChallengeJoiningResult> JoinChallengeAsync(int32_t challengeID, Token token = {});
    /// The host does the same. Without his command, rewards are taken by the method of the base class.
    void TakeChallengeReward(int32_t challengeID);

    // ---- Leaderboards

    Task<BXList<ZR_Core::ZRChallengeLeaderboardDesc>> GetChallengeLeaderboardAsync(int32_t challengeID,
                                                                                   Token token = {});
    Task<BXList<ZR_Core::ZRChallengeLastChampionsLeadearboardDesc>> GetLastChampionsLeaderboardAsync(Token token = {});
    Task<BXList<ZR_Core::ZRChallengeSeasonLeaderboardDesc>> GetSeasonLeaderboardAsync(ChallengeSeasonType season,
                                                                                      int32_t year, Token token = {});
    /// Without an answer nobody is called.
    void GetPlaceInSeasonLeaderboardAsync(int32_t year, ChallengeSeasonType seasonType,
                                          const Handler<int32_t>& callback, Token token = {}) override;

    // ---- What he has looked at: each that is open, and each of his that has closed since. His profile keeps it.

    ActionNative<bool> EventChallengeViewChanged; ///< whether there is something to look at
    void ViewChallenges();
    void ViewChallenge(int32_t challengeID);
    /// Whether the player hasn't looked at a challenge yet.
    bool CheckViewChallenge(int32_t challengeID) const;
    bool HasChallengesToView() const;
    /// Tells it.
    void CheckViewedChallenges() const;

    /// The host won't answer any more.
    void OnHostGone();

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
        Duskel::Async::TaskCompletionSource<base::Ref<CmdDesc>> Answer;
    };
    void Send(base::Ref<CmdDesc> command) const;
    template <class TAnswer, class TIsAnswer>
    Task<base::Ref<TAnswer>> Ask(base::Ref<CmdDesc> question, TIsAnswer isAnswer, Token token);
    void OnAnswer(const base::Ref<CmdDesc>& message);

    void OnJoinChallengeAnswer(const base::Ref<BX::Challenges::Core::CmdJoinChallengeAnswerDesc>& answer);
    void OnUpdateChallengesResults(const base::Ref<BX::Challenges::Core::CmdUpdateChallengesResultsDesc>& results);
    void TellPoints(const PersonalChallengeResultDesc& former, const PersonalChallengeResultDesc& now) const;

    base::Ptr<VillageSessionClient> m_client; // none before Init
    BXList<Question> m_questions;             // not answered yet
    Subscriptions m_subscriptions;
};
