#include "client/village/ChallengeControllerClient.h"

#include "app/profile/Profile.h"
#include "async/TaskFunctions.h"
#include "client/village/VillageSessionClient.h"
#include "game/balance/BalanceManager.h"
#include "protocol/metagame/ChallengeCommands.h"
#include "ui/panels/PanelExtentions.h"

using namespace BX::Challenges::Core;
using ZR_Core::Managers::BalanceManager;

// ---- From login to logout

void ChallengeControllerClient::Init(IChallengeSession& session, const ChallengesInitDesc& desc) {
    ChallengeController::Init(session, desc);
    m_client = &static_cast<VillageSessionClient&>(session);

    const auto onAnswer = [this](const auto& answer) { OnAnswer(answer); };
    m_subscriptions.Add(CmdGetChallengeLeaderboardAnswer::EventExecute, onAnswer);
    m_subscriptions.Add(CmdGetLastChampionsLeaderboardAnswer::EventExecute, onAnswer);
    m_subscriptions.Add(CmdGetSeasonLeaderboardAnswer::EventExecute, onAnswer);
    m_subscriptions.Add(CmdGetPlaceInSeasonLeaderboardAnswer::EventExecute, onAnswer);
    m_subscriptions.Add(CmdJoinChallengeAnswer::EventExecute,
                        Method<&ChallengeControllerClient::OnJoinChallengeAnswer>(this));
    m_subscriptions.Add(CmdUpdateChallengesResults::EventExecute,
                        Method<&ChallengeControllerClient::OnUpdateChallengesResults>(this));
    m_subscriptions.Add(CmdAddChallenge::EventExecute,
                        [this](const auto& message) { AddChallenge(message->ChallengeDesc); });
    m_subscriptions.Add(CmdChangeChallengeStatus::EventExecute, [this](const auto& message) {
        ChangeChallengeStatus(message->ChallengeID, message->ChallengeStatus, message->AdditionalData);
    });
    m_subscriptions.Add(CmdChallengeSeasonFinishedClient::EventExecute, [this](const auto& message) {
        OnlineVillage::NotifyScreens(EventSeasonFinished, message->Year, message->SeasonType, message->Place);
    });
}
void ChallengeControllerClient::DeInit() {
    m_subscriptions.Clear();
    OnHostDisconnected();
    m_client = nullptr;
    ChallengeController::DeInit();
}

// ---- Requests to the host

void ChallengeControllerClient::Send(base::Ref<CmdDesc> command) const {
    m_client->ImplementationCmdDescHandler.SafeInvoke(std::move(command));
}

template <class TAnswer, class TIsAnswer>
ChallengeControllerClient::Task<base::Ref<TAnswer>>
ChallengeControllerClient::SendRequestAsync(base::Ref<CmdDesc> request, TIsAnswer isAnswer, Token token) {
    if (!m_client || !m_client->NetworkSession || !m_client->NetworkSession->Connected())
        throw BX::Network::CommandRequestException("Not connected to the village host.");
    const Duskel::Async::TaskCompletionSource<base::Ref<CmdDesc>> source;
    m_pendingRequests.Add({[=](const CmdDesc& message) {
                               const auto* answer = dynamic_cast<const TAnswer*>(&message);
                               return answer && isAnswer(*answer);
                           },
                           source});
    Send(std::move(request));
    const base::Ref<CmdDesc> answer = co_await Duskel::Async::WithCancellation(source.Task(), token);
    co_return base::Ref(static_cast<TAnswer*>(answer.Get()));
}

void ChallengeControllerClient::OnAnswer(const base::Ref<CmdDesc>& message) {
    const auto isAnswered = [&](const PendingRequest& request) { return request.IsAnswer(*message); };
    const BXList<PendingRequest> answered = m_pendingRequests.FindAll(isAnswered);
    m_pendingRequests.RemoveAll(isAnswered); // first, because the recipients may send new requests
    for (const PendingRequest& request : answered) request.Answer.TrySetResult(message);
}
void ChallengeControllerClient::OnHostDisconnected() {
    for (const PendingRequest& request : std::exchange(m_pendingRequests, {}))
        request.Answer.TrySetException(BX::Network::CommandRequestException("The village host has disconnected."));
}

auto ChallengeControllerClient::GetChallengeLeaderboardAsync(int32_t challengeID, Token token)
    -> Task<BXList<ZR_Core::ZRChallengeLeaderboardDesc>> {
    auto request = CmdDesc::Get<CmdGetChallengeLeaderboardDesc>();
    request->ChallengeID = challengeID;
    const auto isAnswer = [=](const auto& answer) { return answer.ChallengeID == challengeID; };
    const auto answer =
        co_await SendRequestAsync<CmdGetChallengeLeaderboardAnswerDesc>(std::move(request), isAnswer, token);
    co_return answer->ChallengeResults;
}
auto ChallengeControllerClient::GetLastChampionsLeaderboardAsync(Token token)
    -> Task<BXList<ZR_Core::ZRChallengeLastChampionsLeadearboardDesc>> {
    const auto answer = co_await SendRequestAsync<CmdGetLastChampionsLeaderboardAnswerDesc>(
        CmdDesc::Get<CmdGetLastChampionsLeaderboardDesc>(), [](const auto&) { return true; }, token);
    co_return answer->LastChampionsDescs;
}
auto ChallengeControllerClient::GetSeasonLeaderboardAsync(ChallengeSeasonType season, int32_t year, Token token)
    -> Task<BXList<ZR_Core::ZRChallengeSeasonLeaderboardDesc>> {
    auto request = CmdDesc::Get<CmdGetSeasonLeaderboardDesc>();
    request->Season = season;
    request->Year = year;
    const auto isAnswer = [=](const auto& answer) { return answer.Season == season && answer.Year == year; };
    const auto answer =
        co_await SendRequestAsync<CmdGetSeasonLeaderboardAnswerDesc>(std::move(request), isAnswer, token);
    co_return answer->SeasonLeaderboardDescs;
}

static Duskel::Async::Task<>
NotifyRank(Duskel::Async::Task<base::Ref<CmdGetPlaceInSeasonLeaderboardAnswerDesc>> request, Handler<int32_t> callback,
           base::CancellationToken token) {
    const auto answer = co_await request;
    token.ThrowIfCancellationRequested();
    OnlineVillage::NotifyScreens(callback, answer->Place);
}
void ChallengeControllerClient::GetPlaceInSeasonLeaderboardAsync(int32_t year, ChallengeSeasonType seasonType,
                                                                 const Handler<int32_t>& callback, Token token) {
    auto request = CmdDesc::Get<CmdGetPlaceInSeasonLeaderboardDesc>();
    request->Year = year;
    request->SeasonType = seasonType;
    const auto isAnswer = [=](const auto& answer) { return answer.SeasonType == seasonType && answer.Year == year; };
    const auto rank = SendRequestAsync<CmdGetPlaceInSeasonLeaderboardAnswerDesc>(std::move(request), isAnswer, token);
    PanelExtentions::RunQuietly([=] { return NotifyRank(rank, callback, token); });
}

// ---- Taking part

auto ChallengeControllerClient::JoinChallengeAsync(int32_t challengeID, Token token) -> Task<ChallengeJoiningResult> {
    auto request = CmdDesc::Get<CmdJoinChallengeDesc>();
    request->ChallengeID = challengeID;
    const auto isAnswer = [=](const auto& answer) { return answer.ChallengeID == challengeID; };
    const auto answer = co_await SendRequestAsync<CmdJoinChallengeAnswerDesc>(std::move(request), isAnswer, token);
    co_return answer->JoiningResult;
}
void ChallengeControllerClient::OnJoinChallengeAnswer(const base::Ref<CmdJoinChallengeAnswerDesc>& answer) {
    const int32_t id = answer->ChallengeID;
    if (answer->JoiningResult == ChallengeJoiningResult::Success && Challenges().ContainsKey(id) && !IsJoined(id)) {
        PayJoiningCost(id);
        JoinChallenge(answer->ChallengeResultDesc);
    }
    OnAnswer(answer);
}

void ChallengeControllerClient::TakeChallengeReward(int32_t challengeID) {
    auto command = CmdDesc::Get<CmdTakeChallengeRewardDesc>();
    command->ChallengeID = challengeID;
    Send(std::move(command));
    ChallengeController::TakeChallengeReward(challengeID);
}
void ChallengeControllerClient::TakeRewardForRemovedChallenges(RemovedChallenges& removed) {
    OnlineVillage::NotifyScreens(EventsRewardTakenForRemovedChallenges, removed);
    ChallengeController::TakeRewardForRemovedChallenges(removed);
}

// ---- Decisions of the host

void ChallengeControllerClient::AddChallenge(const ChallengeDesc& challenge) {
    if (Challenges().ContainsKey(challenge.ID) ||
        !BalanceManager::Instance().Challenges.ContainsKey(challenge.BalanceID))
        return LogWarning(base::Format("The challenge {0} can't be added.", challenge.ID));
    ChallengeController::AddChallenge(challenge);
    OnlineVillage::NotifyScreens(EventChallengeCreated, challenge.ID);
    CheckViewedChallenges();
}

void ChallengeControllerClient::ChangeChallengeStatus(int32_t challengeID, ChallengeStatus status,
                                                      const ChallengeCloseAdditionalData& additionalData) {
    const ChallengeDesc* challenge = Challenges().Find(challengeID);
    if (!challenge) return LogWarning(base::Format("Unknown challenge {0}.", challengeID));
    const int32_t balanceID = challenge->BalanceID;
    const bool wasJoined = IsJoined(challengeID);
    if (status == ChallengeStatus::Removed && wasJoined && !m_results[challengeID].RewardTaken())
        OnlineVillage::NotifyScreens(EventsRewardTakenForRemovedChallenges,
                                     RemovedChallenges{{balanceID, m_results[challengeID]}});
    ChallengeController::ChangeChallengeStatus(challengeID, status, additionalData);
    OnlineVillage::NotifyScreens(EventChallengeStatusChanged, challengeID, balanceID, wasJoined, status);
    CheckViewedChallenges();
}

void ChallengeControllerClient::OnUpdateChallengesResults(const base::Ref<CmdUpdateChallengesResultsDesc>& results) {
    for (const auto& result : results->ChallengesResultsDescs)
        if (IsJoined(result.ChallengeID))
            UpdateChallengeResult(result);
        else
            LogWarning(base::Format("The player hasn't joined the challenge {0}.", result.ChallengeID));
}

void ChallengeControllerClient::UpdateChallengeResult(const PersonalChallengeResultDesc& result) {
    const PersonalChallengeResultDesc previous = std::exchange(m_results[result.ChallengeID], result);
    if (const int32_t* best =
            result.BestResults.Find([&](int32_t score) { return !previous.BestResults.Contains(score); }))
        OnlineVillage::NotifyScreens(EventChallengeAttemptChanged, result.ChallengeID, *best);
    NotifyGuaranteedPoints(previous, result);
    OnlineVillage::NotifyScreens(EventChallengeResultUpdated, GetChallengeDesc(result.ChallengeID), result);
}

/// Reports when the score reaches another reward: the points needed for it, or 0 after a loss of points. Reaching the
/// first reward isn't reported.
void ChallengeControllerClient::NotifyGuaranteedPoints(const PersonalChallengeResultDesc& previous,
                                                       const PersonalChallengeResultDesc& current) const {
    const auto& rewards = GetChallengeDesc(current.ChallengeID).BalanceDesc().GuaranteedReward;
    const auto findReachedPoints = [&](int32_t score) {
        std::optional<int32_t> highest;
        for (const auto& [points, reward] : rewards)
            if (points <= score && points >= highest.value_or(points)) highest = points;
        return highest;
    };
    const auto previousPoints = findReachedPoints(previous.TotalScore);
    const auto currentPoints = findReachedPoints(current.TotalScore);
    if (previousPoints && currentPoints != previousPoints)
        OnlineVillage::NotifyScreens(EventChallengeGuaranteePointsChanged, current.ChallengeID,
                                     currentPoints > previousPoints ? *currentPoints : 0);
}

// ---- What the player has viewed

/// The active challenges that the player has viewed. A challenge stays in the list after it has closed, until the
/// player views it again.
static BXList<int32_t>& ViewedChallengeIds() { return Profile::Instance().MiscSettings.ViewedActiveChallenges; }

bool ChallengeControllerClient::CheckViewChallenge(int32_t challengeID) const {
    switch (GetChallengeDesc(challengeID).Status) {
    case ChallengeStatus::Active: return !ViewedChallengeIds().Contains(challengeID);
    case ChallengeStatus::Closed: return ViewedChallengeIds().Contains(challengeID) && IsJoined(challengeID);
    default: return false;
    }
}
void ChallengeControllerClient::CheckViewedChallenges() const {
    const bool hasNews = Challenges().Keys().Exists([this](int32_t id) { return CheckViewChallenge(id); });
    OnlineVillage::NotifyScreens(EventChallengeViewChanged, hasNews);
}

static void MarkViewed(const ChallengeDesc& challenge) {
    if (challenge.Status == ChallengeStatus::Active && !ViewedChallengeIds().Contains(challenge.ID))
        ViewedChallengeIds().Add(challenge.ID);
    if (challenge.Status == ChallengeStatus::Closed) ViewedChallengeIds().Remove(challenge.ID);
}
void ChallengeControllerClient::ViewChallenge(int32_t challengeID) {
    MarkViewed(GetChallengeDesc(challengeID));
    CheckViewedChallenges();
}
void ChallengeControllerClient::ViewChallenges() {
    for (const auto& [id, challenge] : Challenges()) MarkViewed(challenge);
    CheckViewedChallenges();
}
