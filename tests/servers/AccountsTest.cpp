#include "servers/accounts/Accounts.h"

#include "../Clocks.h"
#include "../TempFolder.h"
#include "../base/ManualClock.h"
#include "async/ThreadSyncContext.h"
#include "base/File.h"
#include "core/utils/DefaultCrypter.h"
#include "servers/program/ServerContent.h"
#include "servers/sites/AccountPages.h"

#include <gmock/gmock.h>

namespace GameServers {
namespace {

using testing::HasSubstr;
using ZR_MultiplayerCore::AuthorizeType;
using enum TextMessage;

struct AccountsTest : testing::Test {
    AccountsTest() { BX::Core::DefaultCrypter::Install(); }

    TextMessage LogIn(AuthorizeType type, int32_t id, const std::string& mail, const std::string& credential) {
        ZR_MultiplayerCore::CmdAuthorizeDesc login;
        login.AuthorizeType = type;
        login.ID = id;
        login.Mail = mail;
        (type == AuthorizeType::Token ? login.Token : login.Password) = credential;
        return Players->LogIn(login).Error;
    }

    base::ManualClock Clock;
    const base::Ref<Accounts> Players =
        base::Make<Accounts>(base::Make<Store>(), Accounts::Settings{.HashIterations = 1});
    const Accounts::Login Ann = Players->Register({.Name = "Ann", .Password = "secret", .Mail = "Ann@Mail.is"});
    const int32_t AccountID = Ann.Info.ID;
};

TEST_F(AccountsTest, AuthenticatedPlayersAreLoggedIn) {
    const struct {
        AuthorizeType Type;
        int32_t Id;
        std::string Mail, Proof;
        TextMessage Answer;
    } logins[] = {
        {AuthorizeType::PlayerID, AccountID, "", "secret", None},
        {AuthorizeType::PlayerID, AccountID, "", "Secret", WrongPassword},
        {AuthorizeType::PlayerID, AccountID + 1, "", "secret", NoSuchPlayerID},
        {AuthorizeType::PlayerEmail, -1, "ann@mail.is", "secret", None},
        {AuthorizeType::PlayerEmail, -1, "ann@mail.is", "", WrongPassword},
        {AuthorizeType::PlayerEmail, -1, "' OR 1=1 --", "secret", EmailNotRegistered},
        {AuthorizeType::Token, AccountID, "", Ann.Info.Token, None},
        {AuthorizeType::Token, AccountID + 1, "", Ann.Info.Token, TokenIsNotValid},
        {AuthorizeType::Token, AccountID, "", "", TokenIsNotValid},
    };
    for (const auto& [type, id, mail, proof, answer] : logins)
        EXPECT_EQ(LogIn(type, id, mail, proof), answer) << base::EnumText(type) << " " << proof;

    Players->Change(AccountID, [&](Account& ann) { ann.Info.LoginBanned = Clock.UtcNow() + std::chrono::hours(2); });
    EXPECT_EQ(LogIn(AuthorizeType::PlayerID, AccountID, "", "secret"), YouAccountBanned);
    EXPECT_EQ(Players->FindByToken(Ann.Info.Token), std::nullopt);
    Clock.Advance(std::chrono::hours(3));
    EXPECT_EQ(LogIn(AuthorizeType::PlayerID, AccountID, "", "secret"), None);
    Players->Delete(AccountID);
    EXPECT_EQ(LogIn(AuthorizeType::PlayerID, AccountID, "", "secret"), AccountDeleted);
}

TEST_F(AccountsTest, ASessionContinuesWhenTheClockJumps) {
    struct : base::Clock {
        base::DateTime UtcNow() const override { return Before.UtcNow().AddHours(3); }
        base::TimeSpan Elapsed() const override { return Before.Elapsed(); }
        const base::Clock& Before = Device();
    } later;
    base::Clock::SetDevice(&later);
    EXPECT_EQ(Players->FindByToken(Ann.Info.Token), AccountID);
    base::Clock::SetDevice(&Clock);
    Clock.Advance(std::chrono::hours(3));
    EXPECT_EQ(Players->FindByToken(Ann.Info.Token), std::nullopt);
}

/// Some tasks depend on the number of days since the registration.
TEST_F(AccountsTest, TheAgeOfAnAccountIsNeverNegative) {
    const auto ageAtLogin = [this] {
        Players->Time->Update(false);
        EXPECT_EQ(LogIn(AuthorizeType::PlayerID, AccountID, "", "secret"), None);
        return (Players->Time->UtcNow() - Players->Find(AccountID)->Info.CreateDate).Days();
    };
    Clock.Advance(std::chrono::days(3));
    Clock.ShiftDate(-std::chrono::days(40));
    EXPECT_EQ(ageAtLogin(), 3) << "the clock is wrong now";
    Clock.ShiftDate(std::chrono::days(40));
    EXPECT_EQ(ageAtLogin(), 3);
    Clock.ShiftDate(-std::chrono::days(400)); // or the clock was wrong before
    EXPECT_EQ(ageAtLogin(), 3);
    Clock.Advance(std::chrono::days(1));
    EXPECT_EQ(ageAtLogin(), 0);
    Clock.Advance(std::chrono::days(2));
    EXPECT_EQ(ageAtLogin(), 2);
}

TEST_F(AccountsTest, TokensExpireAndAreRenewed) {
    Clock.Advance(std::chrono::minutes(59));
    const std::string next = Players->Renew(AccountID).Info.Token;
    EXPECT_EQ(Players->FindByToken(Ann.Info.Token), AccountID); // the answer may have been lost
    Clock.Advance(std::chrono::minutes(2));
    EXPECT_EQ(Players->FindByToken(Ann.Info.Token), std::nullopt);
    EXPECT_EQ(Players->FindByToken(next), AccountID);
    EXPECT_EQ(LogIn(AuthorizeType::Token, AccountID, "", Ann.Info.Token), TokenIsExpired);
    Clock.Advance(std::chrono::days(40));
    const std::string last = Players->Renew(AccountID).Info.Token;
    EXPECT_EQ(LogIn(AuthorizeType::Token, AccountID, "", Ann.Info.Token), TokenIsNotValid);
    for (int i = 0; i < 200; ++i) Players->Renew(AccountID);
    EXPECT_EQ(Players->FindByToken(last), std::nullopt) << "old tokens would slow down all logins";
}

TEST_F(AccountsTest, ANewPasswordLogsOutAllOtherDevices) {
    const auto enter = [this](const std::string& token) {
        ZR_MultiplayerCore::CmdAuthorizeDesc login;
        login.AuthorizeType = AuthorizeType::PlayerID;
        login.ID = AccountID;
        login.Password = "secret";
        login.Token = token;
        return Players->LogIn(login).Info.Token;
    };
    const std::string thief = enter(""), annsToken = enter(Ann.Info.Token),
                      renewed = Players->Renew(AccountID, annsToken).Info.Token;
    EXPECT_EQ(Players->DeviceOf(AccountID, renewed), Players->DeviceOf(AccountID, Ann.Info.Token));
    EXPECT_EQ(Players->DeviceOf(AccountID + 1, renewed), std::nullopt);
    std::vector<std::pair<int32_t, int64_t>> loggedOut;
    Subscriptions subscriptions;
    subscriptions.Add(Players->EventLoggedOut, [&](int32_t id, int64_t device) { loggedOut.push_back({id, device}); });

    const int64_t device = *Players->DeviceOf(AccountID, renewed);
    EXPECT_EQ(Players->ChangePassword(AccountID, "wrong", "secret2", "secret2", {}, device), WrongOldPassword);
    EXPECT_EQ(LogIn(AuthorizeType::Token, AccountID, "", thief), None);
    EXPECT_EQ(Players->ChangePassword(AccountID, "secret", "secret2", "secret2", {}, device), None);
    EXPECT_EQ(LogIn(AuthorizeType::Token, AccountID, "", thief), TokenIsNotValid);
    for (const std::string& token : {annsToken, renewed}) EXPECT_EQ(Players->FindByToken(token), AccountID);
    EXPECT_EQ(loggedOut, (std::vector{std::pair(AccountID, device)}));
}

TEST_F(AccountsTest, ANewPasswordRemovesLinksMadeOnOtherDevices) {
    const Identity facebook{FindNetwork(AuthorizeType::Facebook), "1"},
        gameCenter{FindNetwork(AuthorizeType::GameCenter), "G:1"};
    const int64_t device = *Players->DeviceOf(AccountID, Ann.Info.Token);
    const int64_t another = *Players->DeviceOf(AccountID, Players->Renew(AccountID).Info.Token);
    EXPECT_EQ(Players->LinkNetwork(AccountID, facebook, another), None);
    EXPECT_EQ(Players->LinkNetwork(AccountID, gameCenter, device), None);
    EXPECT_EQ(Players->DeviceOf(AccountID, Players->LogIn(gameCenter).Info.Token), device)
        << "the device belongs to her too";
    const Identity old{FindNetwork(AuthorizeType::Apple), "A:1"}; // earlier versions didn't store the owner
    EXPECT_EQ(Players->LinkNetwork(AccountID, old), None);
    EXPECT_EQ(Players->ChangePassword(AccountID, "secret", "secret2", "secret2", {}, device), None);
    EXPECT_EQ(Players->LogIn(facebook).Error, FacebookAccoundNotExist);
    EXPECT_EQ(Players->Find(AccountID)->Info.FacebookID, "");
    EXPECT_EQ(Players->LogIn(gameCenter).Error, None);
    EXPECT_EQ(Players->LogIn(old).Error, None);
    Players->ChangePassword(AccountID, "secret2", "secret3", "secret3"); // as after a password reset by e-mail
    EXPECT_NE(Players->LogIn(old).Error, None);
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

    EXPECT_EQ(Players->ChangeName(AccountID, "Anna"), None);
    EXPECT_EQ(Players->Find(AccountID)->Player.Name, "Anna");
    EXPECT_EQ(Players->ChangePassword(AccountID, "wrong", "secret2", "secret2"), WrongOldPassword);
    EXPECT_EQ(Players->ChangePassword(AccountID, "secret", "secret2", "secret3"), PasswordConfirmFailed);
    EXPECT_EQ(Players->ChangePassword(AccountID, "secret", "secret2", "secret2"), None);
    EXPECT_EQ(Players->ChangeMail(AccountID, "anna@mail.is", "secret"), WrongPassword);
    EXPECT_EQ(Players->ChangeMail(AccountID, "anna@mail.is", "secret2"), None);
    EXPECT_EQ(join("Bob", "secret", "ann@mail.is"), None); // the address is available again
    EXPECT_EQ(Players->LinkMail(AccountID, "ann@mail.is", "secret4"), EmailAlreadyRegistered);
    EXPECT_EQ(Players->LinkMail(AccountID, "thief@mail.is", "secret4"), EmailAlreadyRegistered)
        << "without her password";
    const int32_t cid = Players->Register({.Name = "Cid", .Password = "made4device"}).Info.ID;
    EXPECT_EQ(Players->LinkMail(cid, "cid@mail.is", "secret4"), None);
    EXPECT_EQ(LogIn(AuthorizeType::PlayerEmail, -1, "cid@mail.is", "secret4"), None);
    EXPECT_EQ(Players->ForgotPassword("ann@mail.is"), CannotSendEmail);
    EXPECT_EQ(LogIn(AuthorizeType::PlayerEmail, -1, "anna@mail.is", "secret2"), None);
}

struct LettersTest : AccountsTest {
    LettersTest() {
        LetterStore->ServerUrl = "http://here";
        Players->Register({.Name = "Bob", .Password = "forgotten", .Mail = "bob@mail.is"});
    }
    /// Returns the link in an e-mail.
    std::string ReadLink(const std::string& file) const {
        const std::string letter = base::ReadTextFile(Folder / file);
        const size_t start = letter.find("href=\"http://here") + 17;
        return letter.substr(start, letter.find('"', start) - start);
    }
    std::string OpenPage(const std::string& url) {
        return std::string(Pages.Answer(base::HttpRequest::Get(url)).Text());
    }
    std::string ChoosePassword(const std::string& url, const std::string& password,
                               const std::string& repeatedPassword) {
        const std::string key = ReadParameters(url.substr(url.find('?') + 1))["key"];
        return std::string(Pages
                               .Answer(base::HttpRequest::Post(
                                   url, {{"key", key}, {"password", password}, {"again", repeatedPassword}}))
                               .Text());
    }

    const TempFolder Folder;
    const ServerContent Content{"content/server"};
    const base::Ref<Letters> LetterStore = base::Make<Letters>(Folder.Path, Content.Letters);
    const base::Ref<Accounts> Players =
        base::Make<Accounts>(base::Make<Store>(), Accounts::Settings{.HashIterations = 1, .Letters = LetterStore});
    const AccountPages Pages{Players};
    const int32_t Bob = 20'001;
};

TEST_F(LettersTest, PlayersCanReplaceALostPassword) {
    const auto logIn = [&](const std::string& password) {
        ZR_MultiplayerCore::CmdAuthorizeDesc login;
        login.AuthorizeType = AuthorizeType::PlayerEmail;
        login.Mail = "bob@mail.is";
        login.Password = password;
        return Players->LogIn(login).Error;
    };
    EXPECT_EQ(Players->ForgotPassword("ann@mail.is"), EmailNotRegistered);
    EXPECT_EQ(Players->ForgotPassword("bob@mail.is"), None);
    const std::string link = ReadLink("20001_NewPassword.html");
    EXPECT_THAT(OpenPage(link), HasSubstr("<form"));
    EXPECT_THAT(OpenPage("/account/password?key=\"><script>"), Not(HasSubstr("<script")));
    EXPECT_THAT(ChoosePassword(link, "short", "short"), HasSubstr("6 to 20"));
    EXPECT_THAT(ChoosePassword(link, "longship", "Longship"), HasSubstr("don't match"));
    EXPECT_EQ(logIn("forgotten"), None);
    const Identity linked{FindNetwork(AuthorizeType::Facebook), "1"};
    Players->LinkNetwork(Bob, linked);
    EXPECT_THAT(ChoosePassword(link, "longship", "longship"), HasSubstr("Done"));
    EXPECT_EQ(logIn("longship"), None);
    EXPECT_EQ(Players->LogIn(linked).Error, FacebookAccoundNotExist) << "links of unknown origin are removed";
    EXPECT_THAT(ChoosePassword(link, "stolen1", "stolen1"), HasSubstr("has been used"));

    Players->ForgotPassword("bob@mail.is");
    Clock.Advance(std::chrono::hours(25));
    EXPECT_THAT(OpenPage(ReadLink("20001_NewPassword.html")), HasSubstr("has expired"));
}

TEST_F(LettersTest, RequestsByOthersDoNotInvalidateALetter) {
    const auto link = [this] { return ReadLink("20001_NewPassword.html"); };
    Players->ForgotPassword("bob@mail.is");
    const std::string first = link();
    for (int i = 0; i < 100; ++i) EXPECT_EQ(Players->ForgotPassword("bob@mail.is"), None);
    EXPECT_EQ(link(), first);
    Clock.Advance(std::chrono::hours(13));
    Players->ForgotPassword("bob@mail.is");
    EXPECT_NE(link(), first) << "a link that is about to expire is replaced";
    for (const std::string& each : {first, link()}) EXPECT_THAT(OpenPage(each), HasSubstr("<form"));
    std::filesystem::remove(Folder / "20001_NewPassword.html");
    EXPECT_EQ(Players->ForgotPassword("bob@mail.is"), None);
    EXPECT_THAT(OpenPage(link()), HasSubstr("<form")) << "the player has deleted the e-mail";
}

/// Hashing a password is slow on purpose.
TEST_F(LettersTest, ChoosingAPasswordDoesNotDelayOthers) {
    const auto thread = base::Make<Duskel::Async::ThreadSyncContext>();
    const auto players = base::Make<Accounts>(base::Make<Store>(Store::InMemory, thread),
                                              Accounts::Settings{.HashIterations = 300'000, .Letters = LetterStore});
    const double start = ThreadCpuSeconds();
    players->Register({.Name = "Cid", .Password = "forgotten", .Mail = "cid@mail.is"});
    const double cost = ThreadCpuSeconds() - start;
    players->ForgotPassword("cid@mail.is");
    const std::string url = ReadLink("20001_NewPassword.html"), key = url.substr(url.find('=') + 1);
    const auto page = AccountPages(players)(
        base::HttpRequest::Post(url, {{"key", key}, {"password", "longship"}, {"again", "longship"}}));
    for (; !page.IsCompleted(); base::Thread::Sleep(std::chrono::milliseconds(1))) thread->Tick();
    EXPECT_THAT(std::string(page.GetResult().Text()), HasSubstr("Done"));
    EXPECT_LT(ThreadCpuSeconds() - start - cost, cost / 2);
}

TEST_F(LettersTest, AnAddressIsConfirmedAndForgotten) {
    EXPECT_FALSE(Players->Find(Bob)->Info.Activated);
    const std::string link = ReadLink("20001_ConfirmAddress.html");
    Players->ChangeMail(Bob, "bobby@mail.is", "forgotten");
    OpenPage(link);
    EXPECT_FALSE(Players->Find(Bob)->Info.Activated) << "that was another address";
    Players->ChangeMail(Bob, "bob@mail.is", "forgotten");
    OpenPage(ReadLink("20001_ConfirmAddress.html"));
    EXPECT_TRUE(Players->Find(Bob)->Info.Activated) << "Bob has changed his mind";
    Players->ChangeMail(Bob, "bobby@mail.is", "forgotten");
    OpenPage(ReadLink("20001_ConfirmAddress.html"));
    EXPECT_TRUE(Players->Find(Bob)->Info.Activated);
    Players->Delete(Bob);
    EXPECT_TRUE(std::filesystem::is_empty(Folder.Path));
    EXPECT_EQ(Players->Find(Bob)->Player.Name, "");
}

}
}
