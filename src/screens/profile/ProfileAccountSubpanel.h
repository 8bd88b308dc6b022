#pragma once

#include "screens/shared/ItemSelector.h"
#include "screens/shared/halves/Halves.h"
#include "ui/texts/ZRText.h"

namespace ZR_Client::UI::Village {

/// The player's account: its mail address and password, and the ways out of it.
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
    /// The accounts with which he comes back to this village, such as "Facebook (Ann Berg)".
    std::string WaysHome() const;
    void ShowWaysHome();

    engine::Handle<engine::SceneObject> m_emailAddedDummy, m_emailNotAddedDummy;
    engine::Handle<ZRText> m_email, m_waysHome;
    engine::Handle<TaskArrow> m_taskArrow; // over the button of the mail address

    const ZR_Core::AccountDesc* Desc = nullptr; // that of the village's session
    Subscriptions m_whileShown;
};

}
