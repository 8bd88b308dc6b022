/*
 * Keeps the player's challenges and results in two maps with the same IDs; a challenge counts as
 * joined exactly while it has a result. Init fills the maps, PostInit then pays what is owed for
 * removed challenges, and Pack writes everything back for the next Init. Resources, level and
 * rewards go through the session adapter, so those calls need Init first. Rewards claimed by the
 * player, on removal or in PostInit pass through TakeChallengeRewardInternal.
 */
#include "village/challenges/ChallengeController.h"

#include "game/balance/BalanceManager.h"
#include "logging/Logger.h"
#include "village/session/GameTime.h"

using BX::Core::Logger;
using ZR_Core::Managers::BalanceManager;

// ---- From login to logout

void ChallengeController::Init(IChallengeSession& session, const ChallengesInitDesc& desc) {
    m_session = &session.ChallengeSessionAdapter();
    for (const auto& entry : desc.Challenges) {
        const ChallengeDesc& challenge = entry.ChallengeDesc;
        if (!BalanceManager::Instance().Challenges.ContainsKey(challenge.BalanceID)) {
            LogWarning("The balance no longer contains the challenge " + base::ToText(challenge.BalanceID));
            // Kept whole, with the player's result, so that Pack can store it again. It stays out
            // of m_challenges, whose entries must have a balance.
            m_unknownChallenges.Add(entry);
            continue;
        }
        m_challenges.Add(challenge.ID, challenge);
        if (entry.Result) m_results.Add(challenge.ID, *entry.Result);
    }
    m_removedChallenges = desc.ChallengesToTakeReward;
}

void ChallengeController::PostInit() {
    // Empties the member before claiming, so a second call finds nothing and a later Pack doesn't
    // store these rewards as still owed.
    RemovedChallenges removed = std::exchange(m_removedChallenges, {});
    if (!removed.empty()) TakeRewardForRemovedChallenges(removed);
}

void ChallengeController::DeInit() {
    m_removedChallenges.Clear();
    m_unknownChallenges.Clear();
    m_results.Clear();
    m_challenges.Clear();
    m_session = nullptr;
}

void ChallengeController::Pack(ChallengesInitDesc& desc) const {
    // This assignment replaces the old list, so it must come before the loop that adds the known
    // challenges.
    desc.Challenges = m_unknownChallenges;
    for (const auto& [id, challenge] : m_challenges) {
        const auto* result = m_results.Find(id);
        desc.Challenges.Add({challenge, result ? std::optional(*result) : std::nullopt});
    }
    // Not empty if PostInit hasn't run yet; the rewards are then claimed after the next Init.
    desc.ChallengesToTakeReward = m_removedChallenges;
}

// ---- What the player does

ChallengeJoiningResult ChallengeController::CanJoin(int32_t challengeID) const {
    const ChallengeDesc* challenge = m_challenges.Find(challengeID);
    if (!challenge) return ChallengeJoiningResult::NoSuchChallenge;
    if (challenge->Status != ChallengeStatus::Active) return ChallengeJoiningResult::InvalidStatus;
    if (IsJoined(challengeID)) return ChallengeJoiningResult::AlreadyJoined;
    const ChallengeBalanceDesc& balance = challenge->BalanceDesc();
    // Checked before the level, so a player who lacks both is told about the resources.
    if (!m_session->HasResourceCount(balance.JoiningCost.Type, balance.JoiningCost.Cost))
        return ChallengeJoiningResult::NotEnoughResources;
    if (m_session->PlayerLevel() < balance.PlayerMinimalNecessaryLevel) return ChallengeJoiningResult::NotEnoughLevel;
    // With a limit of 30 minutes, 29.5 minutes left is too late, while exactly 30 still passes.
    if ((challenge->FinishDate - GameTime()).TotalMinutes() < balance.EstimatedMinutesToStopJoining)
        return ChallengeJoiningResult::TooLeastTime;
    return ChallengeJoiningResult::Success;
}

bool ChallengeController::CanTakeReward(int32_t challengeID) const {
    const auto* result = m_results.Find(challengeID);
    // Without a result this stops before the lookup in m_challenges, so an unknown ID gives false.
    return result && !result->RewardTaken() && m_challenges[challengeID].Status == ChallengeStatus::Closed;
}

// Only takes the payment. It neither checks CanJoin nor marks the challenge as joined;
// JoinChallenge does the latter by storing a result.
void ChallengeController::PayJoiningCost(int32_t challengeID) {
    const ChallengeBalanceDesc& balance = m_challenges[challengeID].BalanceDesc();
    m_session->ChangeResourceCount(balance.JoiningCost.Type, -balance.JoiningCost.Cost, balance.ID);
}

void ChallengeController::JoinChallenge(const PersonalChallengeResultDesc& result) {
    m_results.Add(result.ChallengeID, result);
}

void ChallengeController::TakeChallengeRewardInternal(PersonalChallengeResultDesc& result) {
    const int32_t challengeID = result.ChallengeID;
    m_session->TakeReward(result.TakeReward(), challengeID);
}
void ChallengeController::TakeRewardForRemovedChallenges(RemovedChallenges& removed) {
    // These results come from the list itself and aren't in m_results, so TakeChallengeReward
    // couldn't find them by ID.
    for (auto& challenge : removed) TakeChallengeRewardInternal(challenge.Result);
}

// ---- Updates from the host

void ChallengeController::AddChallenge(const ChallengeDesc& challenge) {
    challenge.BalanceDesc(); // throws if the balance doesn't have it
    // Comes after the check, so a challenge without a balance never gets into the map, just as in
    // Init.
    m_challenges.Add(challenge.ID, challenge);
}

void ChallengeController::ChangeChallengeStatus(int32_t challengeID, ChallengeStatus status,
                                                const ChallengeCloseAdditionalData&) {
    m_challenges[challengeID].Status = status;
    if (status == ChallengeStatus::Removed) RemoveChallenge(challengeID);
}

void ChallengeController::RemoveChallenge(int32_t challengeID) {
    // Must come before the result is removed, because the reward is looked up there. CanTakeReward
    // isn't asked, so the challenge needn't be closed.
    if (IsJoined(challengeID)) TakeChallengeReward(challengeID);
    m_results.Remove(challengeID);
    m_challenges.Remove(challengeID);
}

void ChallengeController::UpdateChallengeResult(const PersonalChallengeResultDesc& result) {
    // Stored before the event, so that listeners who query the controller already get the new
    // result.
    m_results[result.ChallengeID] = result;
    EventChallengeResultUpdated.SafeInvoke(m_challenges[result.ChallengeID], result);
}

void ChallengeController::OnReceiveChallengeAdvancingFriend(int32_t challengeID, const AccountIDAndName& leader) {
    if (!m_challenges.ContainsKey(challengeID)) return;
    Log(base::Format("Friend ID = {0}, name = {1} advanced in challenge ID = {2}", leader.ID, leader.Name,
                     challengeID));
    // Nothing is stored here; listeners are the only ones to learn of the new leader.
    EventFriendLead.SafeInvoke(challengeID, leader);
}
void ChallengeController::OnReceiveChallengeLeadershipLoss(int32_t challengeID, const AccountIDAndName& leader) {
    if (!m_challenges.ContainsKey(challengeID)) return;
    Log(base::Format("Account ID = {0}, name = {1} take your leader place in challenge ID = {2}", leader.ID,
                     leader.Name, challengeID));
    EventLeadershipLoss.SafeInvoke(challengeID, leader);
}

void ChallengeController::Log(std::string_view message) const {
    // The prefix is virtual, so messages from a derived class can carry its own name.
    Logger::Log(base::Format("{0}:{1}", LogPrefix(), message));
}
void ChallengeController::LogWarning(std::string_view message) const {
    Logger::LogWarning(base::Format("{0}:{1}", LogPrefix(), message));
}
