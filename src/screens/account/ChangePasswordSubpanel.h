#pragma once

#include "game/data/kinds/TextMessage.h"
#include "screens/shared/subpanels/Subpanels.h"
#include "ui/inputs/InputFieldAdapter.h"

namespace ZR_MultiplayerCore {
struct CmdForgotPasswordAnswerDesc;
struct CmdLinkMailAnswerDesc;
}

namespace ZR_Client::UI::Village {

/// Sets the e-mail address and password of the player's account, changes the password, or resets a forgotten one.
class ChangePasswordSubpanel final : public VillageBuildingSubpanel, public IChangePasswordSubpanel {
public:
    void Show() override;
    void Hide() override;
    void SetCurrentState(ChangePasswordState state) override { CurrentState = state; }

    void OnChangeClick();
    void OnForgotPasswordClick();
    void OnBackClick();
    RECORD(ChangePasswordSubpanel)

private:
    using Field = engine::Handle<InputFieldAdapter>;
    void Refresh(); ///< shows the fields for the current state, and clears them
    void LinkMail();
    void OnForgotPasswordAnswer(const base::Ref<ZR_MultiplayerCore::CmdForgotPasswordAnswerDesc>& answer);
    void OnLinkMailAnswer(const base::Ref<ZR_MultiplayerCore::CmdLinkMailAnswerDesc>& answer);
    void OnChangePasswordAnswer(TextMessage error);
    Handler<> MakeReturnHandler(); ///< hides the message board and returns to the account page

    engine::Handle<engine::SceneObject> m_enterEmailDummy, m_changePasswordDummy, m_resetPasswordDummy;
    Field m_enterEmail, m_enterPassword, m_enterConfirmPassword;
    Field m_changeOldPassword, m_changeNewPassword, m_changeConfirmNewPassword;
    Field m_resetEmail;

    ChangePasswordState CurrentState{};
    Subscriptions m_shownSubscriptions;
};

}
