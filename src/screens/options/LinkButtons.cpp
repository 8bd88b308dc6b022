/*
 * Opens web pages from buttons: one component takes two addresses from shared settings, the other
 * keeps its own and subscribes to its control's click in OnInit().
 */
#include "screens/options/LinkButtons.h"

#include "base/Describe.h"
#include "engine/web/Links.h"

namespace ZR_Client::UI {

DESCRIBE(LegalShortcutsBehaviour, Base<engine::Component>, _settings, OPERATION(OnUserAgreementClick),
         OPERATION(OnPrivacyPolicyClick))

void LegalShortcutsBehaviour::OnUserAgreementClick() { engine::OpenLink(_settings->UserAgreementUrl()); }
void LegalShortcutsBehaviour::OnPrivacyPolicyClick() { engine::OpenLink(_settings->PrivacyUrl()); }

}

DESCRIBE(OpenURLBehaviour, Base<UIBehaviourBase>, m_url)

void OpenURLBehaviour::OpenUrl() { engine::OpenLink(m_url); }
