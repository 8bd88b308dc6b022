#pragma once

#include "async/TaskCompletionSource.h"
#include "client/village/Forward.h"
#include "net/core/CmdDesc.h"
#include "village/challenges/ChallengeController.h"

namespace BX::Challenges::Core {
struct CmdJoinChallengeAnswerDesc;
struct CmdUpdateChallengesResultsDesc;
}

/// The player's challenges. The host runs them and provides the leaderboards. Requests throw CommandRequestException if
/// the host is disconnected. Updates for unknown challenges are logged.
class ChallengeControllerClient final : public ChallengeController {
public:
    using Token = base::CancellationToken;
    template <class T> using Task = Duskel::Async::Task<T>;

    void Init(IChallengeSession& session, const ChallengesInitDesc& desc) override;
    void DeInit() override;

    BXList<ChallengeDesc> GetChallengeDescs() const { return Challenges().Values(); }

    ActionNative<int32_t> EventChallengeCreated;
    /// The challenge, its ID in the balance, whether the player had joined it, and its new status. The challenge may
    /// already have been removed.
    ActionNative<int32_t, int32_t, bool, ChallengeStatus> EventChallengeStatusChanged;
    /// Raised just before, since the rewards depend on what the player has.
    ActionNative<const RemovedChallenges&> EventsRewardTakenForRemovedChallenges;
    /// The challenge, and a result that is now one of the player's best.
    ActionNative<int32_t, int32_t> EventChallengeAttemptChanged;
    /// Raised when a player with a guaranteed reward reaches a higher one, or falls below the current one: the
    /// challenge, and the score that the higher reward requires, or 0 after a fall.
    ActionNative<int32_t, int32_t> EventChallengeGuaranteePointsChanged;

    // ---- What the player does

    /// The player pays when the host admits them, even if the request was cancelled.
    Task<ChallengeJoiningResult> JoinChallengeAsync(int32_t challengeID, Token token = {});
    /// Also makes the host claim the reward in its copy of the village. Not needed for challenges that the host
    /// removes: their rewards are claimed automatically.
    void TakeChallengeReward(int32_t challengeID);

    // ---- Leaderboards

    Task<BXList<ZR_Core::ZRChallengeLeaderboardDesc>> GetChallengeLeaderboardAsync(int32_t challengeID,
                                                                                   Token token = {});
    Task<BXList<ZR_Core::ZRChallengeLastChampionsLeadearboardDesc>> GetLastChampionsLeaderboardAsync(Token token = {});
    Task<BXList<ZR_Core::ZRChallengeSeasonLeaderboardDesc>> GetSeasonLeaderboardAsync(ChallengeSeasonType season,
                                                                                      int32_t year, Token token = {});
    /// If there is no answer, the callback isn't called.
    void GetPlaceInSeasonLeaderboardAsync(int32_t year, ChallengeSeasonType seasonType,
                                          const Handler<int32_t>& callback, Token token = {}) override;

    // ---- Challenges that the player should view: new ones, and joined ones again after they have closed

    ActionNative<bool> EventChallengeViewChanged; ///< whether there is something to view
    void ViewChallenges();
    void ViewChallenge(int32_t challengeID);
    /// True if the player should view the challenge.
    bool CheckViewChallenge(int32_t challengeID) const;
    /// Raises EventChallengeViewChanged.
    void CheckViewedChallenges() const;

    /// Called when the host won't answer any more.
    void OnHostDisconnected();

    // ---- Decisions of the host

    void AddChallenge(const ChallengeDesc& challenge) override;
    void ChangeChallengeStatus(int32_t challengeID, ChallengeStatus status,
                               const ChallengeCloseAdditionalData& additionalData) override;
    void UpdateChallengeResult(const PersonalChallengeResultDesc& result) override;

protected:
    void TakeRewardForRemovedChallenges(RemovedChallenges& removed) override;
    std::string_view LogPrefix() const override { return "ChallengeControllerClient"; }

private:
    using CmdDesc = BX::Network::CmdDesc;
    struct PendingRequest {
        std::function<bool(const CmdDesc& message)> IsAnswer;
        Duskel::Async::TaskCompletionSource<base::Ref<CmdDesc>> Answer;
    };
    void Send(base::Ref<CmdDesc> command) const;
    template <class TAnswer, class TIsAnswer>
    Task<base::Ref<TAnswer>> SendRequestAsync(base::Ref<CmdDesc> request, TIsAnswer isAnswer, Token token);
    void OnAnswer(const base::Ref<CmdDesc>& message);

    void OnJoinChallengeAnswer(const base::Ref<BX::Challenges::Core::CmdJoinChallengeAnswerDesc>& answer);
    void OnUpdateChallengesResults(const base::Ref<BX::Challenges::Core::CmdUpdateChallengesResultsDesc>& results);
    void NotifyGuaranteedPoints(const PersonalChallengeResultDesc& previous,
                                const PersonalChallengeResultDesc& current) const;

    base::Ptr<VillageSessionClient> m_client; // null before Init
    BXList<PendingRequest> m_pendingRequests; // not answered yet
    Subscriptions m_subscriptions;
};
