/*
 * Passes the requests of a player's challenges on to that player's village session. Resources go
 * through the village controller, rewards through RewardFacade, and the rest is read from the
 * session at each call, so nothing is cached here.
 */
#include "village/challenges/ChallengeSessionAdapter.h"

#include "game/balance/BalanceManager.h"
#include "village/buildings/VillageController.h"
#include "village/challenges/ChallengeController.h"
#include "village/rewards/RewardFacade.h"
#include "village/session/VillageSessionBase.h"

using ZR_Core::Managers::BalanceManager;

bool ChallengeSessionAdapter::HasResourceCount(ResourceType type, int32_t count) const {
    return m_session.VillageController->HasResourceCount(type, count);
}
bool ChallengeSessionAdapter::ChangeResourceCount(ResourceType type, int32_t count, int32_t challengeBalanceID) {
    // The reason and the challenge's balance ID, as text, go along with the change to tell where
    // it came from.
    return m_session.VillageController->ChangeResourceCount(type, count, ResourceChangeReason::Challenge,
                                                            base::ToText(challengeBalanceID));
}

void ChallengeSessionAdapter::TakeReward(const BXList<int32_t>& rewardIDs, int32_t challengeID) {
    // Applies the rewards one by one in the order of the list; an empty list does nothing.
    for (const int32_t id : rewardIDs)
        RewardFacade::TryApplyReward(m_session, id, ResourceChangeReason::ChallengeReward, base::ToText(challengeID));
}

// Dereferences the session's pointer, so the session must have its challenge controller before
// this is called.
ChallengeController& ChallengeSessionAdapter::ChallengeController() const { return *m_session.ChallengeController; }
int32_t ChallengeSessionAdapter::AccountID() const { return m_session.AccountID; }
int32_t ChallengeSessionAdapter::PlayerLevel() const {
    // The level isn't stored here: it follows from the battle points and the balance at the moment
    // of the call.
    return BalanceManager::Instance().GetPlayerLevelByPoints(m_session.VillageController->BattlePoints());
}
const std::string& ChallengeSessionAdapter::PlayerName() const { return m_session.PlayerName(); }
