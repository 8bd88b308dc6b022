/*
 * Shows by which e-mail address and linked services the player can return to the account, and
 * starts the actions that change it. OnInit sets the account that Show and LinkedAccounts read,
 * and answers to link commands refresh the text while the panel is shown. The buttons open the
 * page for e-mail and password, or a message board whose callback does the work: logging out with
 * a restart, or asking the host to delete the account.
 */
#include "screens/profile/ProfileAccountSubpanel.h"

#include "app/launch/ZRApplication.h"
#include "app/profile/Profile.h"
#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/actions/AccountActions.h"
#include "protocol/metagame/Account.h"
#include "protocol/metagame/Registration.h"
#include "screens/shared/MainScreen.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "services/social/SocialNetwork.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/manager/UIManager.h"

namespace ZR_Client::UI::Village {

DESCRIBE(ProfileAccountSubpanel, Base<VillageBuildingSubpanel>, m_emailAddedDummy, m_emailNotAddedDummy, m_email,
         m_waysHome, m_taskArrow, OPERATION(OnConnectEmailClick), OPERATION(OnChangePasswordClick),
         OPERATION(OnChangeAccountClick), OPERATION(OnDeleteAccountClick))

void ProfileAccountSubpanel::OnInit() { SetAccount(PlayerSession().AccountDesc); }

void ProfileAccountSubpanel::Show() {
    VillageBuildingSubpanel::Show();
    m_email->SetText(Desc->Mail);
    // Exactly one of the two objects is visible, depending on whether the account has an e-mail
    // address.
    m_emailAddedDummy->SetActive(!Desc->Mail.empty());
    m_emailNotAddedDummy->SetActive(Desc->Mail.empty());
    ShowLinkedAccounts();
    using namespace ZR_MultiplayerCore;
    // One handler serves all four answers and ignores their content, because the text is rebuilt
    // from the current data each time.
    const auto refresh = [this](const auto&) { ShowLinkedAccounts(); };
    m_shownSubscriptions.Add(CmdLinkFacebookAnswer::EventExecute, refresh);
    m_shownSubscriptions.Add(CmdLinkVKAnswer::EventExecute, refresh);
    m_shownSubscriptions.Add(CmdLinkGameCenterAnswer::EventExecute, refresh);
    m_shownSubscriptions.Add(CmdLinkAppleAnswer::EventExecute, refresh);
}

void ProfileAccountSubpanel::Hide() {
    VillageBuildingSubpanel::Hide();
    // Show adds these handlers each time, so without clearing they would pile up.
    m_shownSubscriptions.Clear();
    m_taskArrow->HideTaskArrow();
}

// ---- Linked accounts

std::string ProfileAccountSubpanel::LinkedAccounts() const {
    using enum SocialNetwork::AuthorizeType;
    // An empty ID means that the service isn't linked. Apple's ID comes from the profile, the
    // other three from the account.
    const std::tuple<SocialNetwork::AuthorizeType, const char*, const std::string&> services[] = {
        {Facebook, "Facebook", Desc->FacebookID},
        {Vkontakte, "VK", Desc->VKID},
        {GameCenter, "Game Center", Desc->GameCenterID},
        {Apple, "Apple", Profile::Instance().AuthenticationSettings.AppleCredentialsData.AppleUserId}};
    std::string accounts = Desc->Mail;
    for (const auto& [type, service, playerID] : services) {
        if (playerID.empty()) continue;
        const auto network = SocialNetwork::Find(type);
        // A network that isn't found gives an empty player, whose ID can't match a linked one. The
        // service is then listed without a name.
        const auto account = network ? network->CurrentPlayer() : SocialNetwork::Player();
        accounts += (accounts.empty() ? "" : ", ") + std::string(service);
        // The network may be logged in with a different account, so the name is added only if the
        // IDs match. A linked Facebook account then reads "Facebook (name)", otherwise just
        // "Facebook".
        if (account.ID == playerID) accounts += " (" + account.Name + ")";
    }
    return accounts;
}

void ProfileAccountSubpanel::ShowLinkedAccounts() {
    const std::string accounts = LinkedAccounts();
    m_waysHome->SetText(accounts.empty() ? StringExt::Translate("lbl_no_email")
                                         : base::Format(StringExt::Translate("lbl_village_is_safe"), accounts));
}

// ---- Buttons

void ProfileAccountSubpanel::OnConnectEmailClick() { Container()->ShowChangePassword(ChangePasswordState::EnterEmail); }
void ProfileAccountSubpanel::OnChangePasswordClick() {
    Container()->ShowChangePassword(ChangePasswordState::ChangePassword);
}

/// Clears the login, so that the next start asks for one.
static void LogOut() {
    Profile::Instance().ResetAccountData();
    // The cleared data has to be saved before the restart, or the next start could load the old
    // login again.
    Profile::Instance().Save();
    using enum SocialNetwork::AuthorizeType;
    for (const auto type : {Facebook, Vkontakte, GameCenter})
        // Otherwise the network would log the player in to this account again. Apple's login is only in the profile.
        if (const auto network = SocialNetwork::Find(type)) network->Logout();
    UIMessageBoard::Instance().HidePanel();
    ZRApplication::BeginRestart();
}

void ProfileAccountSubpanel::OnChangeAccountClick() {
    m_taskArrow->HideTaskArrow();
    // The same list chooses the warning: if it is empty, the player has no way back to this
    // account after changing it.
    const std::string accounts = LinkedAccounts();
    UIMessageBoard::Instance().ShowMessage(
        UIMessageBoardType::ChangeAccount,
        {.FirstButtonCallback = [] { LogOut(); },
         .Args = {accounts.empty() ? StringExt::Translate("lbl_no_way_back")
                                   : base::Format(StringExt::Translate("lbl_way_back"), accounts)}});
}

/// The host's answer restarts the game, or opens a board with the reason why the account can't be deleted. Until then,
/// input stays blocked.
static void DeleteAccount() {
    auto& boards = UIMessageBoard::Instance();
    // The reason is read from the open board, so this has to happen before HidePanel. The cast to
    // a reference throws std::bad_cast if the current board is of another kind.
    const auto reason = dynamic_cast<IDeleteAccountBoard&>(*boards.CurrentMessage()).AccountDeletionReason();
    PlayerActions::DeleteAccount(reason);
    boards.HidePanel();
    UIManager::BlockUI(UISpin::Mode::Default, /*isLocked*/ true);
}

void ProfileAccountSubpanel::OnDeleteAccountClick() {
    // The callback captures nothing, so it doesn't depend on this panel still being there.
    UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::DeleteAccount, [] { DeleteAccount(); });
}

}
