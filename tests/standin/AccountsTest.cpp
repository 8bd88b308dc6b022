#include "standin/accounts/Accounts.h"

#include "../base/ManualClock.h"
#include "core/utils/DefaultCrypter.h"

#include <gmock/gmock.h>

namespace StandIn {
namespace {

using ZR_MultiplayerCore::AuthorizeType;
using enum TextMessage;

struct AccountsTest : testing::Test {
    AccountsTest() { BX::Core::DefaultCrypter::Install(); }

    TextMessage LogIn(AuthorizeType type, int32_t id, const std::string& mail, const std::string& proof) {
        ZR_MultiplayerCore::CmdAuthorizeDesc login;
        login.AuthorizeType = type;
        login.ID = id;
        login.Mail = mail;
        (type == AuthorizeType::Token ? login.Token : login.Password) = proof;
        return Players->LogIn(login).Error;
    }

    base::ManualClock Clock;
    const base::Ref<Accounts> Players =
        base::Make<Accounts>(base::Make<Store>(), Accounts::Settings{.HashIterations = 1});
    const Accounts::Login Ann = Players->Register({.Name = "Ann", .Password = "secret", .Mail = "Ann@Mail.is"});
    const int32_t Id = Ann.Info.ID;
};

TEST_F(AccountsTest, WhoProvesAnAccountGetsIn) {
    const struct {
        AuthorizeType Type;
        int32_t Id;
        std::string Mail, Proof;
        TextMessage Answer;
    } logins[] = {
        {AuthorizeType::PlayerID, Id, "", "secret", None},
        {AuthorizeType::PlayerID, Id, "", "Secret", WrongPassword},
        {AuthorizeType::PlayerID, Id + 1, "", "secret", NoSuchPlayerID},
        {AuthorizeType::PlayerEmail, -1, "ann@mail.is", "secret", None},
        {AuthorizeType::PlayerEmail, -1, "ann@mail.is", "", WrongPassword},
        {AuthorizeType::PlayerEmail, -1, "' OR 1=1 --", "secret", EmailNotRegistered},
        {AuthorizeType::Token, Id, "", Ann.Info.Token, None},
        {AuthorizeType::Token, Id + 1, "", Ann.Info.Token, TokenIsNotValid},
        {AuthorizeType::Token, Id, "", "", TokenIsNotValid},
        {AuthorizeType::Apple, Id, "", "", AppleIdentityTokenIsNotValid},
    };
    for (const auto& [type, id, mail, proof, answer] : logins)
        EXPECT_EQ(LogIn(type, id, mail, proof), answer) << base::EnumText(type) << " " << proof;

    Players->Change(Id, [&](Account& ann) { ann.Info.LoginBanned = Clock.UtcNow() + std::chrono::hours(2); });
    EXPECT_EQ(LogIn(AuthorizeType::PlayerID, Id, "", "secret"), YouAccountBanned);
    Clock.Advance(std::chrono::hours(3));
    EXPECT_EQ(LogIn(AuthorizeType::PlayerID, Id, "", "secret"), None);
    Players->Delete(Id);
    EXPECT_EQ(LogIn(AuthorizeType::PlayerID, Id, "", "secret"), AccountDeleted);
}

TEST_F(AccountsTest, TokensEndAndAreRenewed) {
    Clock.Advance(std::chrono::minutes(59));
    const std::string next = Players->Renew(Id).Info.Token;
    EXPECT_EQ(Players->FindByToken(Ann.Info.Token), Id); // the answer may have been lost
    Clock.Advance(std::chrono::minutes(2));
    EXPECT_EQ(Players->FindByToken(Ann.Info.Token), std::nullopt);
    EXPECT_EQ(Players->FindByToken(next), Id);
    EXPECT_EQ(LogIn(AuthorizeType::Token, Id, "", Ann.Info.Token), TokenIsExpired);
    Clock.Advance(std::chrono::days(40));
    Players->Renew(Id);
    EXPECT_EQ(LogIn(AuthorizeType::Token, Id, "", Ann.Info.Token), TokenIsNotValid);
}

TEST_F(AccountsTest, NewAccountsAndChangesFollowTheRules) {
    const auto join = [&](const std::string& name, const std::string& password, const std::string& mail) {
        return Players->Register({.Name = name, .Password = password, .Mail = mail}).Error;
    };
    EXPECT_EQ(join("", "made4device", ""), None);
    EXPECT_EQ(join("A", "secret", ""), WrongPlayerName);
    EXPECT_EQ(join("Bob", "short", ""), WrongPasswordFormat);
    EXPECT_EQ(join("Bob", "secret", "bob"), WrongEmailFormat);
    EXPECT_EQ(join("Bob", "secret", "ann@mail.is"), EmailAlreadyRegistered);

    EXPECT_EQ(Players->ChangeName(Id, "Anna"), None);
    EXPECT_EQ(Players->Find(Id)->Player.Name, "Anna");
    EXPECT_EQ(Players->ChangePassword(Id, "wrong", "secret2", "secret2"), WrongOldPassword);
    EXPECT_EQ(Players->ChangePassword(Id, "secret", "secret2", "secret3"), PasswordConfirmFailed);
    EXPECT_EQ(Players->ChangePassword(Id, "secret", "secret2", "secret2"), None);
    EXPECT_EQ(Players->ChangeMail(Id, "anna@mail.is", "secret"), WrongPassword);
    EXPECT_EQ(Players->ChangeMail(Id, "anna@mail.is", "secret2"), None);
    EXPECT_EQ(join("Bob", "secret", "ann@mail.is"), None); // nobody has it now
    EXPECT_EQ(Players->LinkMail(Id, "ann@mail.is", "secret4"), EmailAlreadyRegistered);
    EXPECT_EQ(Players->ForgotPassword("ann@mail.is"), CannotSendEmail);
    EXPECT_EQ(LogIn(AuthorizeType::PlayerEmail, -1, "anna@mail.is", "secret2"), None);
}

}
}
