#pragma once

#include "screens/shared/ItemSelector.h"
#include "screens/shared/subpanels/Subpanels.h"
#include "ui/texts/ZRText.h"

namespace ZR_Client::UI::Village {

/// The player's account: e-mail address, password, logout and deletion.
class ProfileAccountSubpanel final : public VillageBuildingSubpanel, public IProfileAccountSubpanel {
public:
    void Show() override;
    void Hide() override;
    void SetAccount(const ZR_Core::AccountDesc& account) override { Desc = &account; }
    void ShowTaskArrow() override { m_taskArrow->ShowTaskArrow(); }

    void OnConnectEmailClick();
    void OnChangePasswordClick();
    void OnChangeAccountClick();
    void OnDeleteAccountClick();
    RECORD(ProfileAccountSubpanel)

private:
    void OnInit() override;
    /// Returns the accounts that the player can log in with to get back to this village, such as "Facebook (Ann Berg)".
    std::string LinkedAccounts() const;
    void ShowLinkedAccounts();

    engine::Handle<engine::SceneObject> m_emailAddedDummy, m_emailNotAddedDummy;
    engine::Handle<ZRText> m_email, m_waysHome; // m_waysHome shows the linked accounts
    engine::Handle<TaskArrow> m_taskArrow;      // points at the e-mail button

    const ZR_Core::AccountDesc* Desc = nullptr; // owned by the village session
    Subscriptions m_shownSubscriptions;
};

}
