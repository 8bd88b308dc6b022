/*
 * Declares the link between a player's challenges and the village session, which implements the
 * whole interface except Translate. The class therefore stays abstract, and the session type that
 * derives from it has to supply the texts.
 */
#pragma once

#include "base/Object.h"
#include "village/challenges/IChallengeSession.h"

/// Gives a player's challenges access to the village. Derived classes implement Translate.
class ChallengeSessionAdapter : public base::Object, public IChallengeSessionAdapter {
public:
    explicit ChallengeSessionAdapter(VillageSessionBase& session) : m_session(session) {}

    bool HasResourceCount(ResourceType type, int32_t count) const override;
    bool ChangeResourceCount(ResourceType type, int32_t count, int32_t challengeBalanceID) override;
    void TakeReward(const BXList<int32_t>& rewardIDs, int32_t challengeID) override;
    ::ChallengeController& ChallengeController() const override;
    int32_t AccountID() const override;
    int32_t PlayerLevel() const override;
    const std::string& PlayerName() const override;

protected:
    // A reference that this class doesn't own, so the session must outlive the adapter.
    VillageSessionBase& m_session;
};
