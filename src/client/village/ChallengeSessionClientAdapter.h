#pragma once

#include "client/village/Forward.h"
#include "village/contests/IChallengeSession.h"

/// What the challenges ask the player's village.
class ChallengeSessionClientAdapter : public base::Object, public IChallengeSessionAdapter {
public:
    explicit ChallengeSessionClientAdapter(VillageSessionClient& session) : m_session(session) {}

    bool HasResourceCount(ResourceType type, int32_t count) const override;
    bool ChangeResourceCount(ResourceType type, int32_t count, int32_t challengeID) override;
    std::string Translate(const std::string& textID) const override;
    ::ChallengeController& ChallengeController() const override;
    int32_t AccountID() const override;
    int32_t PlayerLevel() const override;
    const std::string& PlayerName() const override;

private:
    VillageSessionClient& m_session;
};
