#pragma once

#include "client/workflow/LegalShortcutsSettings.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/touch/Control.h"

namespace ZR_Client::UI {

/// For buttons of any screen that lead to the rules of the game. No template has one yet.
class LegalShortcutsBehaviour final : public engine::Component {
public:
    void OnUserAgreementClick();
    void OnPrivacyPolicyClick();
    RECORD(LegalShortcutsBehaviour)

private:
    base::Ref<LegalShortcutsSettings> _settings;
};

}

/// Opens a page in the web when its control is clicked. No template has one yet.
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
