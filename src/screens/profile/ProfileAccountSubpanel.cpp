#include "screens/profile/ProfileAccountSubpanel.h"

#include "app/launch/ZRApplication.h"
#include "app/profile/Profile.h"
#include "base/Describe.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageSessionClient.h"
#include "protocol/metagame/Account.h"
#include "screens/shared/MainScreen.h"
#include "screens/shared/halves/VillageSubpanels.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/manager/UIManager.h"

namespace ZR_Client::UI::Village {

DESCRIBE(ProfileAccountSubpanel, Base<VillageBuildingSubpanel>, m_emailAddedDummy, m_emailNotAddedDummy, m_email,
         m_taskArrow, OPERATION(OnConnectEmailClick), OPERATION(OnChangePasswordClick), OPERATION(OnChangeAccountClick),
         OPERATION(OnDeleteAccountClick))

void ProfileAccountSubpanel::OnInit() { SetAccount(PlayersVillage().AccountDesc); }

void ProfileAccountSubpanel::Show() {
    VillageBuildingSubpanel::Show();
    m_email->SetText(Desc->Mail);
    m_emailAddedDummy->SetActive(!Desc->Mail.empty());
    m_emailNotAddedDummy->SetActive(Desc->Mail.empty());
}

void ProfileAccountSubpanel::Hide() {
    VillageBuildingSubpanel::Hide();
    m_taskArrow->HideTaskArrow();
}

void ProfileAccountSubpanel::OnConnectEmailClick() { Container()->ShowChangePassword(ChangePasswordState::EnterEmail); }
void ProfileAccountSubpanel::OnChangePasswordClick() {
    Container()->ShowChangePassword(ChangePasswordState::ChangePassword);
}

/// The next start finds no login, and asks the player for one.
static void LeaveAccount() {
    Profile::Instance().ResetAccountData();
    Profile::Instance().Save();
    UIMessageBoard::Instance().HidePanel();
    ZRApplication::BeginRestart();
}

void ProfileAccountSubpanel::OnChangeAccountClick() {
    m_taskArrow->HideTaskArrow();
    UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::ChangeAccount, [] { LeaveAccount(); });
}

/// The answer of the host does the rest. The lock outlasts the board, which still goes.
static void DeleteAccount() {
    auto& boards = UIMessageBoard::Instance();
    const auto reason = dynamic_cast<IDeleteAccountBoard&>(*boards.CurrentMessage()).AccountDeletionReason();
    PlayersVillage().DeleteAccount(reason);
    boards.HidePanel();
    UIManager::BlockUI(UISpin::Mode::Default, true);
}

void ProfileAccountSubpanel::OnDeleteAccountClick() {
    UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::DeleteAccount, [] { DeleteAccount(); });
}

}
