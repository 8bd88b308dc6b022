/*
 * Sends the player's account commands to the host and applies the answers. Input types, avatar and
 * language change locally at once, while name, mail and password change only when the host has
 * agreed. Passwords wait in two queues, one for each kind of command, and each answer takes the
 * oldest entry, so answers have to come in the order of the commands. The statistic requests at
 * the end return their answer to the caller instead.
 */
#include "app/profile/Profile.h"
#include "client/village/VillageSessionClient.h"
#include "game/data/web/ZRCryptoUtils.h"
#include "protocol/metagame/Registration.h"
#include "services/analytics/IAnalytics.h"

using namespace ZR_MultiplayerCore;
using Duskel::Async::Task;

// ---- Passwords. The device keeps the one that the host has accepted, so each waits for the answer to its own command.

static base::Bytes Encrypted(std::string_view password) {
    // If the encryption fails, the field gets empty bytes.
    return ZR_Core::ZRCryptoUtils::Encrypt(base::AsBytes(password), ZR_Core::DataType::Password)
        .value_or(base::Bytes());
}
static std::string TakeFirst(std::deque<std::string>& passwords) {
    if (passwords.empty()) return {};
    std::string first = std::move(passwords.front());
    passwords.pop_front();
    return first;
}

void VillageSessionClient::ChangePassword(std::string_view oldPassword, std::string newPassword,
                                          std::string_view confirmation) {
    Tell<CmdChangePasswordDesc>([&](auto& message) {
        message.OldPassword = Encrypted(oldPassword);
        message.NewPassword = Encrypted(newPassword);
        message.ConfirmNewPassword = Encrypted(confirmation);
    });
    // Without a listening host no answer is expected, and a password left in the queue would be
    // paired with the answer to a later command. The move has to follow Tell, whose callback still
    // reads the password.
    if (IsHostListening()) m_newPasswords.push_back(std::move(newPassword));
}
void VillageSessionClient::OnChangePasswordAnswer(const Ref<CmdChangePasswordAnswerDesc>& answer) {
    // Taken out even if the host refused. If the first of two changes were refused and stayed in
    // the queue, the answer to the second would store the wrong password.
    std::string password = TakeFirst(m_newPasswords);
    if (answer->Answer == TextMessage::None) {
        Profile::Instance().AuthenticationSettings.PlayerPassword = std::move(password);
        Profile::Instance().Save();
    }
    Show(EventChangePasswordAnswer, answer->Answer);
}

void VillageSessionClient::LinkMail(std::string mail, std::string password) {
    Tell<CmdLinkMailDesc>([&](auto& message) {
        message.Mail = std::move(mail);
        message.NewPassword = Encrypted(password);
    });
    // Mail has its own queue, so that its answers can't take a password that waits for
    // ChangePassword.
    if (IsHostListening()) m_mailPasswords.push_back(std::move(password));
}
void VillageSessionClient::OnLinkMailAnswer(const Ref<CmdLinkMailAnswerDesc>& answer) {
    // As above, a refused password leaves the queue too.
    std::string password = TakeFirst(m_mailPasswords);
    if (answer->Error == TextMessage::None) {
        LogEvent(ZRFirebaseEvents::MailConfirmed);
        // The address comes from the answer, not from what the player typed. Account and profile
        // both get it, and Save keeps it for the next start.
        AccountDesc.Mail = answer->Mail;
        auto& account = Profile::Instance().AuthenticationSettings;
        account.PlayerEmail = answer->Mail;
        account.PlayerPassword = std::move(password);
        Profile::Instance().Save();
    }
    // Shown for success and failure alike, after the data is up to date.
    Show(EventLinkMailAnswer, answer);
}
void VillageSessionClient::ForgotPassword(std::string mail) {
    Tell<CmdForgotPasswordDesc>([&](auto& message) { message.Mail = std::move(mail); });
}

// ---- Name, looks and habits

void VillageSessionClient::ChangeName(std::string newName) {
    Tell<CmdChangeNameDesc>([&](auto& message) { message.NewName = std::move(newName); });
}
void VillageSessionClient::OnChangeNameAnswer(const Ref<CmdChangeNameAnswerDesc>& answer) {
    // Name and price come from the answer, so nothing is changed before the host agrees. The base
    // class has to be named, because ChangeName of this class would send a command.
    if (answer->Answer == TextMessage::None)
        VillageSessionBase::ChangeName(answer->NewName, answer->CostResourceType, answer->Cost, false);
    Show(EventChangeNameAnswer, answer->Answer, answer->NewName);
}

void VillageSessionClient::ChangeInputType(InputType type) {
    Tell<CmdChangeInputTypeDesc>([&](auto& message) { message.Type = type; });
    // Set without waiting for an answer, in the player's data and in the settings of the device,
    // so that the two agree.
    PlayerDesc.InputType = Profile::Instance().MiscSettings.CurrentControlType = type;
}
void VillageSessionClient::ChangeCameraInputType(CameraInputType type) {
    Tell<CmdChangeCameraInputTypeDesc>([&](auto& message) { message.Type = type; });
    PlayerDesc.CameraInputType = Profile::Instance().MiscSettings.CurrentCameraType = type;
}

void VillageSessionClient::ChangeAvatar(AvatarType type, std::string avatarUrl) {
    // Choosing the present avatar again sends nothing and raises no event.
    if (type == PlayerDesc.Avatar && avatarUrl == PlayerDesc.AvatarUrl) return;
    Tell<CmdChangeAvatarDesc>([&](auto& message) {
        message.Type = type;
        // A copy, because the address is moved into PlayerDesc below.
        message.AvatarUrl = avatarUrl;
    });
    PlayerDesc.Avatar = type;
    PlayerDesc.AvatarUrl = std::move(avatarUrl);
    // Comes last, so that listeners see the new avatar.
    EventAvatarChanged.SafeInvoke(PlayerDesc);
}

void VillageSessionClient::OnLanguageChange(const std::string& language) {
    auto message = CmdDesc::Get<CmdChangeLanguageDesc>();
    message->Language = language;
    SendToHost(std::move(message)); // also while the tutorial takes what the player does
    PlayerDesc.Language = language;
}

void VillageSessionClient::DeleteAccount(AccountDeletionReason reason) {
    // Only asks the host; nothing on the device is removed here.
    Tell<CmdDeleteAccountDesc>([&](auto& message) { message.AccountDeletionReason = reason; });
}

// ---- What players can see of each other

void VillageSessionClient::GetPlayerInfo(int32_t accountID) {
    Tell<CmdGetPlayerInfoDesc>([&](auto& message) { message.AccountID = accountID; });
}
Task<base::Ref<CmdGetPlayerStatisticInfoAnswerDesc>> VillageSessionClient::GetPlayerStatisticInfo(int32_t accountID,
                                                                                                  Token token) {
    // Unlike GetPlayerInfo, which only sends, this lets the caller await the answer that belongs
    // to its request.
    auto request = CmdDesc::Get<CmdGetPlayerStatisticInfoDesc>();
    request->AccountID = accountID;
    return RequestAsync(std::move(request), std::move(token));
}
Task<base::Ref<CmdUpdatePlayerStatisticAnswerDesc>> VillageSessionClient::UpdatePlayerStatistic(int32_t playerID,
                                                                                                Token token) {
    auto request = CmdDesc::Get<CmdUpdatePlayerStatisticDesc>();
    request->PlayerID = playerID;
    // The last answer is also kept for later readers. It is replaced only when the new one has
    // arrived, so if the request throws, the previous one remains.
    LastPlayerStatisticAnswer = co_await RequestAsync(std::move(request), std::move(token));
    co_return LastPlayerStatisticAnswer;
}
