#include "client/village/ChallengeSessionClientAdapter.h"

#include "app/texts/StringExt.h"
#include "client/village/ChallengeControllerClient.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"

bool ChallengeSessionClientAdapter::HasResourceCount(ResourceType type, int32_t count) const {
    return m_session.VillageController->HasResourceCount(type, count);
}
bool ChallengeSessionClientAdapter::ChangeResourceCount(ResourceType type, int32_t count, int32_t challengeID) {
    return m_session.VillageController->ChangeResourceCount(type, count, ResourceChangeReason::Challenge,
                                                            base::ToText(challengeID));
}
std::string ChallengeSessionClientAdapter::Translate(const std::string& textID) const {
    return BX::Core::Engine::StringExt::Translate(textID);
}
ChallengeController& ChallengeSessionClientAdapter::ChallengeController() const {
    return *m_session.ChallengeController;
}
int32_t ChallengeSessionClientAdapter::AccountID() const { return m_session.AccountID; }
int32_t ChallengeSessionClientAdapter::PlayerLevel() const { return m_session.VillageController->Level(); }
const std::string& ChallengeSessionClientAdapter::PlayerName() const { return m_session.PlayerName(); }
