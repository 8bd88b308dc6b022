/*
 * Sends the player's changes to their account to the host and applies the answers. The functions
 * fill a message and pass it to the session's SendAction. Where the host decides, as with
 * passwords, e-mail, name and deletion, a handler struct changes the village or the profile once
 * the answer arrives, and most of them then raise an event for the screens. The avatar and the
 * input types are applied at once, without waiting. Passwords wait in the session's queues between
 * the two halves, so sending and answering have to stay in step.
 */
#include "client/village/actions/AccountActions.h"

#include "app/launch/ZRApplication.h"
#include "app/profile/Profile.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "client/village/actions/Answers.h"
#include "game/balance/BalanceManager.h"
#include "game/data/web/ZRCryptoUtils.h"
#include "protocol/metagame/Registration.h"
#include "services/analytics/IAnalytics.h"
#include "ui/boards/UIMessageBoard.h"

namespace PlayerActions {

using namespace ZR_MultiplayerCore;

// ---- Passwords. The device saves a password when the host has accepted it. Until then, it waits in a queue.

static base::Bytes EncryptPassword(std::string_view password) {
    // If encryption yields no value, the field is left empty and the message is still sent.
    return ZRCryptoUtils::Encrypt(base::AsBytes(password), DataType::Password).value_or(base::Bytes());
}
static void EnqueuePassword(std::deque<std::string>& passwords, std::string password) {
    if (VillageSession().IsHostListening()) passwords.push_back(std::move(password)); // otherwise no answer removes it
}
// Answers are matched to passwords by order alone. After changes to A and then B the queue is [A,
// B]: the first answer takes A, the second B. An empty queue gives an empty string.
static std::string PopPassword(std::deque<std::string>& passwords) {
    if (passwords.empty()) return {};
    std::string first = std::move(passwords.front());
    passwords.pop_front();
    return first;
}

void ChangePassword(std::string_view oldPassword, std::string newPassword, std::string_view confirmation) {
    VillageSession().SendAction<CmdChangePasswordDesc>([&](auto& message) {
        message.OldPassword = EncryptPassword(oldPassword);
        message.NewPassword = EncryptPassword(newPassword);
        message.ConfirmNewPassword = EncryptPassword(confirmation);
    });
    // Has to come after SendAction: the lambda reads newPassword by reference, and this call moves
    // it away.
    EnqueuePassword(VillageSession().NewPasswords, std::move(newPassword));
}
struct CmdChangePasswordAnswer : BX::Network::CmdHandler<CmdChangePasswordAnswerDesc> {
    void Execute() override {
        // Taken before the answer is checked, because a refused password must leave the queue too.
        // Otherwise the next answer would be paired with it.
        std::string password = PopPassword(VillageSession().NewPasswords);
        if (Desc->Answer == TextMessage::None) {
            Profile::Instance().AuthenticationSettings.PlayerPassword = std::move(password);
            Profile::Instance().Save();
        }
        // Raised for refusals as well, and after saving, so that listeners find the profile up to
        // date.
        OnlineVillage::NotifyScreens(VillageSession().EventChangePasswordAnswer, Desc->Answer);
    }
};

void LinkMail(std::string mail, std::string password) {
    VillageSession().SendAction<CmdLinkMailDesc>([&](auto& message) {
        message.Mail = std::move(mail);
        message.NewPassword = EncryptPassword(password);
    });
    // A queue of its own, so that an answer to a password change can't take a password that
    // belongs to an e-mail address.
    EnqueuePassword(VillageSession().MailPasswords, std::move(password));
}
struct CmdLinkMailAnswer : BX::Network::CmdHandler<CmdLinkMailAnswerDesc> {
    void Execute() override {
        std::string password = PopPassword(VillageSession().MailPasswords);
        if (Desc->Error == TextMessage::None) {
            LogEvent(ZRFirebaseEvents::MailConfirmed);
            // The address comes from the answer, as only the password is kept on the device while
            // waiting.
            VillageSession().AccountDesc.Mail = Desc->Mail;
            auto& account = Profile::Instance().AuthenticationSettings;
            account.PlayerEmail = Desc->Mail;
            account.PlayerPassword = std::move(password);
            Profile::Instance().Save();
        }
        OnlineVillage::NotifyScreens(VillageSession().EventLinkMailAnswer, Desc);
    }
};

void ForgotPassword(std::string mail) {
    VillageSession().SendAction<CmdForgotPasswordDesc>([&](auto& message) { message.Mail = std::move(mail); });
}
/// The login uses this message too, before there is a village.
struct CmdForgotPasswordAnswerClient : CmdForgotPasswordAnswer {
    void Execute() override {
        // VillageSession() requires a logged-in player, hence the check. The base handler runs in
        // both cases.
        if (HasVillage()) OnlineVillage::NotifyScreens(VillageSession().EventForgotPasswordAnswer, Desc);
        CmdForgotPasswordAnswer::Execute();
    }
};

// ---- Accounts at other services

void LinkFacebook(std::string id, std::string token) {
    // The lambda can move the parameters out through its references because SendAction calls it
    // exactly once, before returning.
    VillageSession().SendAction<CmdLinkFacebookDesc>([&](auto& message) {
        message.FacebookID = std::move(id);
        message.Token = std::move(token);
    });
}
void LinkGameCenter(ZR_Core::GameCenterData player) {
    VillageSession().SendAction<CmdLinkGameCenterDesc>(
        [&](auto& message) { message.GameCenterData = std::move(player); });
}
void LinkApple(ZR_Core::AppleCredentialsData credentials) {
    VillageSession().SendAction<CmdLinkAppleDesc>(
        [&](auto& message) { message.AppleCredentials = std::move(credentials); });
}

// ---- Deleting the account

void DeleteAccount(AccountDeletionReason reason) {
    VillageSession().SendAction<CmdDeleteAccountDesc>([&](auto& message) { message.AccountDeletionReason = reason; });
}
struct CmdDeleteAccountAnswer : BX::Network::CmdHandler<CmdDeleteAccountAnswerDesc> {
    void Execute() override {
        auto& boards = UIMessageBoard::Instance();
        // Only None erases the local account. The other two reasons show a message and leave the
        // profile untouched.
        switch (Desc->DisallowReason) {
        case DeleteAccountDisallowReason::None: return ResetAndRestart();
        case DeleteAccountDisallowReason::InBattleGroup:
            return boards.ShowMessage(UIMessageBoardType::FailedToDeleteAccountBattleGroup);
        case DeleteAccountDisallowReason::ClanLeader:
            return boards.ShowMessage(UIMessageBoardType::FailedToDeleteAccountClanLeader);
        }
    }

private:
    /// Restarts the game without an account. The player can log in manually, or quit.
    static void ResetAndRestart() {
        Profile& profile = Profile::Instance();
        profile.Reset();
        // Set after Reset, which could otherwise overwrite it, and before Save, so that the
        // restarted game finds it in the profile.
        profile.AuthenticationSettings.IsAutoRegistrationSkipped = true;
        profile.Save();
        ZRApplication::BeginRestart();
    }
};

// ---- Name, appearance and settings

void ChangeName(std::string newName) {
    // Without the means to pay, nothing is sent, so no answer event follows either.
    if (!VillageSession().CanPayForRename()) return;
    VillageSession().SendAction<CmdChangeNameDesc>([&](auto& message) { message.NewName = std::move(newName); });
}
struct CmdChangeNameAnswer : BX::Network::CmdHandler<CmdChangeNameAnswerDesc> {
    void Execute() override {
        // Name and price are applied only now, with the resource and amount that the host reports.
        if (Desc->Answer == TextMessage::None)
            VillageSession().ChangeName(Desc->NewName, Desc->CostResourceType, Desc->Cost, /*fromCard*/ false);
        OnlineVillage::NotifyScreens(VillageSession().EventChangeNameAnswer, Desc->Answer, Desc->NewName);
    }
};

void ChangeAvatar(AvatarType type, std::string avatarUrl) {
    PlayerDesc& player = VillageSession().PlayerDesc;
    // An unchanged avatar costs no message and raises no event.
    if (type == player.Avatar && avatarUrl == player.AvatarUrl) return;
    if (!VillageSessionClient::IsAvatarAllowed(type, avatarUrl)) return;
    VillageSession().SendAction<CmdChangeAvatarDesc>([&](auto& message) {
        message.Type = type;
        // Copied, not moved, because the player's own record still needs the URL below.
        message.AvatarUrl = avatarUrl;
    });
    player.Avatar = type;
    player.AvatarUrl = std::move(avatarUrl);
    // Raised last, so that listeners receive the record with both new values.
    VillageSession().EventAvatarChanged.SafeInvoke(player);
}

void ChangeInputType(InputType type) {
    VillageSession().SendAction<CmdChangeInputTypeDesc>([&](auto& message) { message.Type = type; });
    // Assigns from right to left: the profile's setting first, then the village's copy, so the two
    // agree.
    VillageSession().PlayerDesc.InputType = Profile::Instance().MiscSettings.CurrentControlType = type;
}
void ChangeCameraInputType(CameraInputType type) {
    VillageSession().SendAction<CmdChangeCameraInputTypeDesc>([&](auto& message) { message.Type = type; });
    VillageSession().PlayerDesc.CameraInputType = Profile::Instance().MiscSettings.CurrentCameraType = type;
}

// ---- Registration

void Answers::RegisterAccount() {
    // A new answer handler has to be added to this list, since nothing else here refers to these
    // structs.
    BX::Network::CmdHandlerContainer::RegisterHandlers<CmdChangePasswordAnswer, CmdLinkMailAnswer,
                                                       CmdForgotPasswordAnswerClient, CmdDeleteAccountAnswer,
                                                       CmdChangeNameAnswer>();
}

}
