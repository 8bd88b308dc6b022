/*
 * Sends the player's account changes to the host and applies its answers to the session and the
 * profile on the device. Password, mail and name changes take effect only when the host has
 * accepted them, whereas avatar and control settings change at once. Passwords wait in two queues
 * of the session, one for password changes and one for mail links, and each answer removes the
 * oldest entry of its queue. This relies on answers arriving in the order of the requests.
 * Deleting the account resets the profile and restarts the application.
 */
#include "client/village/deeds/AccountDeeds.h"

#include "app/launch/ZRApplication.h"
#include "app/profile/Profile.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "client/village/deeds/Answers.h"
#include "game/balance/BalanceManager.h"
#include "game/data/web/ZRCryptoUtils.h"
#include "protocol/metagame/Registration.h"
#include "services/analytics/IAnalytics.h"
#include "ui/boards/UIMessageBoard.h"

namespace Deeds {

using namespace ZR_MultiplayerCore;

// ---- Passwords. The device saves the one that the host has accepted, so each waits for the answer to its own message.

static base::Bytes Encrypted(std::string_view password) {
    // If encryption gives no value, the field is left empty and the message is still sent.
    return ZRCryptoUtils::Encrypt(base::AsBytes(password), DataType::Password).value_or(base::Bytes());
}
static void KeepFor(std::deque<std::string>& passwords, std::string password) {
    // A password is kept only if an answer can be expected. Suppose "A" were queued while the host
    // isn't listening and "B" after it is back: the answer to "B" would then take "A", and the
    // device would save the wrong password.
    if (VillageSession().IsHostListening()) passwords.push_back(std::move(password));
}
static std::string TakeFirst(std::deque<std::string>& passwords) {
    // Calling front() on an empty deque is undefined behaviour, so an answer without a waiting
    // password gets an empty string.
    if (passwords.empty()) return {};
    std::string first = std::move(passwords.front());
    passwords.pop_front();
    return first;
}

void ChangePassword(std::string_view oldPassword, std::string newPassword, std::string_view confirmation) {
    VillageSession().Tell<CmdChangePasswordDesc>([&](auto& message) {
        message.OldPassword = Encrypted(oldPassword);
        message.NewPassword = Encrypted(newPassword);
        message.ConfirmNewPassword = Encrypted(confirmation);
    });
    // Has to come after Tell, because the message is filled from `newPassword` and the move
    // empties it.
    KeepFor(VillageSession().NewPasswords, std::move(newPassword));
}
struct CmdChangePasswordAnswer : BX::Network::CmdHandler<CmdChangePasswordAnswerDesc> {
    void Execute() override {
        // Taken before the answer is examined, because a refused password must leave the queue
        // too. If "first" is refused and "second" accepted, the refusal removes "first", and the
        // next answer correctly finds "second".
        std::string password = TakeFirst(VillageSession().NewPasswords);
        if (Desc->Answer == TextMessage::None) {
            Profile::Instance().AuthenticationSettings.PlayerPassword = std::move(password);
            Profile::Instance().Save();
        }
        OnlineVillage::Show(VillageSession().EventChangePasswordAnswer, Desc->Answer);
    }
};

void LinkMail(std::string mail, std::string password) {
    VillageSession().Tell<CmdLinkMailDesc>([&](auto& message) {
        message.Mail = std::move(mail);
        message.NewPassword = Encrypted(password);
    });
    // Mail links have a queue of their own, so an answer to a password change in between can't
    // take this password.
    KeepFor(VillageSession().MailPasswords, std::move(password));
}
struct CmdLinkMailAnswer : BX::Network::CmdHandler<CmdLinkMailAnswerDesc> {
    void Execute() override {
        std::string password = TakeFirst(VillageSession().MailPasswords);
        if (Desc->Error == TextMessage::None) {
            LogEvent(ZRFirebaseEvents::MailConfirmed);
            // The address comes from the answer and not from what the player typed. Session and
            // profile both get it, so the two agree.
            VillageSession().AccountDesc.Mail = Desc->Mail;
            auto& account = Profile::Instance().AuthenticationSettings;
            account.PlayerEmail = Desc->Mail;
            account.PlayerPassword = std::move(password);
            Profile::Instance().Save();
        }
        OnlineVillage::Show(VillageSession().EventLinkMailAnswer, Desc);
    }
};

void ForgotPassword(std::string mail) {
    VillageSession().Tell<CmdForgotPasswordDesc>([&](auto& message) { message.Mail = std::move(mail); });
}
/// The login uses this message too, before there is a village.
struct CmdForgotPasswordAnswerClient : CmdForgotPasswordAnswer {
    void Execute() override {
        // VillageSession() needs a village, which doesn't exist yet during login. The base class's
        // Execute runs in both cases.
        if (HasVillage()) OnlineVillage::Show(VillageSession().EventForgotPasswordAnswer, Desc);
        CmdForgotPasswordAnswer::Execute();
    }
};

// ---- Accounts at other services

void LinkFacebook(std::string id, std::string token) {
    VillageSession().Tell<CmdLinkFacebookDesc>([&](auto& message) {
        message.FacebookID = std::move(id);
        message.Token = std::move(token);
    });
}
void LinkGameCenter(ZR_Core::GameCenterData player) {
    VillageSession().Tell<CmdLinkGameCenterDesc>([&](auto& message) { message.GameCenterData = std::move(player); });
}
void LinkApple(ZR_Core::AppleCredentialsData credentials) {
    VillageSession().Tell<CmdLinkAppleDesc>([&](auto& message) { message.AppleCredentials = std::move(credentials); });
}

// ---- Deleting the account

void DeleteAccount(AccountDeletionReason reason) {
    VillageSession().Tell<CmdDeleteAccountDesc>([&](auto& message) { message.AccountDeletionReason = reason; });
}
struct CmdDeleteAccountAnswer : BX::Network::CmdHandler<CmdDeleteAccountAnswerDesc> {
    void Execute() override {
        auto& boards = UIMessageBoard::Instance();
        switch (Desc->DisallowReason) {
        case DeleteAccountDisallowReason::None: return BeginAnew();
        case DeleteAccountDisallowReason::InBattleGroup:
            return boards.ShowMessage(UIMessageBoardType::FailedToDeleteAccountBattleGroup);
        case DeleteAccountDisallowReason::ClanLeader:
            return boards.ShowMessage(UIMessageBoardType::FailedToDeleteAccountClanLeader);
        }
    }

private:
    /// The player logs in manually, or quits.
    static void BeginAnew() {
        Profile& profile = Profile::Instance();
        profile.Reset();
        // Set after the reset, which could otherwise undo it, and saved before the restart, so
        // that the next start finds it.
        profile.AuthenticationSettings.IsAutoRegistrationSkipped = true;
        profile.Save();
        ZRApplication::BeginRestart();
    }
};

// ---- Name, appearance and settings

void ChangeName(std::string newName) {
    // Only the payment is checked here. The name itself is left to the host, and nothing is spent
    // until its answer arrives.
    if (!VillageSession().CanPayForRename()) return;
    VillageSession().Tell<CmdChangeNameDesc>([&](auto& message) { message.NewName = std::move(newName); });
}
struct CmdChangeNameAnswer : BX::Network::CmdHandler<CmdChangeNameAnswerDesc> {
    void Execute() override {
        // Name, currency and cost all come from the answer, so the client pays what the host
        // charged. After a refusal nothing changes, but the screens are still told the reason.
        if (Desc->Answer == TextMessage::None)
            VillageSession().ChangeName(Desc->NewName, Desc->CostResourceType, Desc->Cost, false);
        OnlineVillage::Show(VillageSession().EventChangeNameAnswer, Desc->Answer, Desc->NewName);
    }
};

void ChangeAvatar(AvatarType type, std::string avatarUrl) {
    PlayerDesc& player = VillageSession().PlayerDesc;
    // Both must match for the request to be dropped: the same type with another URL is still a
    // change.
    if (type == player.Avatar && avatarUrl == player.AvatarUrl) return;
    if (!VillageSessionClient::IsAvatarAllowed(type, avatarUrl)) return;
    // The URL is copied into the message, not moved, because the player's record needs it
    // afterwards.
    VillageSession().Tell<CmdChangeAvatarDesc>([&](auto& message) {
        message.Type = type;
        message.AvatarUrl = avatarUrl;
    });
    player.Avatar = type;
    player.AvatarUrl = std::move(avatarUrl);
    // Raised last, so that listeners receive the record with the new type and URL.
    VillageSession().EventAvatarChanged.SafeInvoke(player);
}

void ChangeInputType(InputType type) {
    VillageSession().Tell<CmdChangeInputTypeDesc>([&](auto& message) { message.Type = type; });
    // One chained assignment sets the profile's value and the session's, so the two can't differ.
    // The host's answer isn't awaited.
    VillageSession().PlayerDesc.InputType = Profile::Instance().MiscSettings.CurrentControlType = type;
}
void ChangeCameraInputType(CameraInputType type) {
    VillageSession().Tell<CmdChangeCameraInputTypeDesc>([&](auto& message) { message.Type = type; });
    VillageSession().PlayerDesc.CameraInputType = Profile::Instance().MiscSettings.CurrentCameraType = type;
}

// ---- Registration

void Answers::RegisterAccount() {
    BX::Network::CmdHandlerContainer::RegisterHandlers<CmdChangePasswordAnswer, CmdLinkMailAnswer,
                                                       CmdForgotPasswordAnswerClient, CmdDeleteAccountAnswer,
                                                       CmdChangeNameAnswer>();
}

}
