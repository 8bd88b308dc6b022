#pragma once

#include "client/workflow/LegalShortcutsSettings.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/touch/Control.h"

namespace ZR_Client::UI {

/// Opens the legal documents from buttons on any screen. Not used by any template yet.
class LegalShortcutsBehaviour final : public engine::Component {
public:
    void OnUserAgreementClick();
    void OnPrivacyPolicyClick();
    RECORD(LegalShortcutsBehaviour)

private:
    base::Ref<LegalShortcutsSettings> _settings;
};

}

/// Opens a web page when its control is clicked. Not used by any template yet.
class OpenURLBehaviour : public UIBehaviourBase {
public:
    void OnInit() override {
        m_subscriptions.Add(Control()->EventClick, [this] { OpenUrl(); });
    }
    virtual void OpenUrl();
    RECORD(OpenURLBehaviour)

private:
    std::string m_url;
};
