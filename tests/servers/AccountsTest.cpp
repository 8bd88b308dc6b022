/*
 * Tests the player accounts in memory, from registration and login to tokens, bans, linked
 * networks and deletion, and the e-mails and web pages that replace a lost password or confirm an
 * address. One fixture has an account without e-mails; the other writes its letters to a temporary
 * folder, takes the links out of them and answers them through the account pages. Time comes from
 * a clock that the tests move by hand, so expiry after hours or days is checked at once. Much
 * depends on the device behind a token, because a new password spares just the device that chose
 * it.
 */
#include "servers/accounts/Accounts.h"

#include "Clocks.h"
#include "TempFolder.h"
#include "async/ThreadSyncContext.h"
#include "base/File.h"
#include "base/ManualClock.h"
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

    /// Returns the error, or None.
    TextMessage LogIn(AuthorizeType type, int32_t id, const std::string& mail, const std::string& credential) {
        // The credential goes into the field that matches the type, and the other one stays empty,
        // so a login can't succeed through the wrong field.
        ZR_MultiplayerCore::CmdAuthorizeDesc login;
        login.AuthorizeType = type;
        login.ID = id;
        login.Mail = mail;
        (type == AuthorizeType::Token ? login.Token : login.Password) = credential;
        return PlayerAccounts->LogIn(login).Error;
    }

    // Members are constructed in the order of their declaration, so the clock exists before the
    // accounts are created and Ann is registered.
    base::ManualClock Clock;
    // A single iteration keeps the many logins in these tests quick.
    const base::Ref<Accounts> PlayerAccounts =
        base::Make<Accounts>(base::Make<Store>(), Accounts::Settings{.HashIterations = 1});
    // The address has capitals on purpose: later logins use it in lower case. The token in this
    // result belongs to the device of the registration.
    const Accounts::Login Ann = PlayerAccounts->Register({.Name = "Ann", .Password = "secret", .Mail = "Ann@Mail.is"});
    const int32_t AccountID = Ann.Info.ID;
};

TEST_F(AccountsTest, AuthenticatedPlayersAreLoggedIn) {
    // Ann is the only account, so AccountID + 1 is an ID that nobody has. Passwords are compared
    // with their case, addresses without it. A valid token is refused with another player's ID,
    // and logins by address need no ID, hence -1.
    const struct {
        AuthorizeType Type;
        int32_t Id;
        std::string Mail, Credential;
        TextMessage Error;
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
    for (const auto& [type, id, mail, credential, error] : logins)
        EXPECT_EQ(LogIn(type, id, mail, credential), error) << base::EnumText(type) << " " << credential;

    // The ban is a point in time, not a flag, so it ends by itself: it is set to 2 hours from now,
    // and the clock then advances by 3.
    PlayerAccounts->Change(AccountID,
                           [&](Account& ann) { ann.Info.LoginBanned = Clock.UtcNow() + std::chrono::hours(2); });
    EXPECT_EQ(LogIn(AuthorizeType::PlayerID, AccountID, "", "secret"), YouAccountBanned);
    // A ban also cuts off the token that was issued before it.
    EXPECT_EQ(PlayerAccounts->FindByToken(Ann.Info.Token), std::nullopt);
    Clock.Advance(std::chrono::hours(3));
    EXPECT_EQ(LogIn(AuthorizeType::PlayerID, AccountID, "", "secret"), None);
    PlayerAccounts->Delete(AccountID);
    // The ID of a deleted account is still recognized, and gives another error than an ID that
    // never existed.
    EXPECT_EQ(LogIn(AuthorizeType::PlayerID, AccountID, "", "secret"), AccountDeleted);
}

TEST_F(AccountsTest, ASessionContinuesWhenTheClockJumps) {
    // The date of this clock is 3 hours ahead, while the elapsed time stays the same, as if
    // somebody had corrected the device's date.
    struct : base::Clock {
        base::DateTime UtcNow() const override { return PreviousClock.UtcNow().AddHours(3); }
        base::TimeSpan Elapsed() const override { return PreviousClock.Elapsed(); }
        // Takes the current clock before this one is installed. Asking Device() later, in the
        // methods, would lead back to this object and never end.
        const base::Clock& PreviousClock = Device();
    } clockAfterJump;
    base::Clock::SetDevice(&clockAfterJump);
    EXPECT_EQ(PlayerAccounts->FindByToken(Ann.Info.Token), AccountID);
    // Must be restored before the local clock goes out of scope, and before the time is advanced
    // below.
    base::Clock::SetDevice(&Clock);
    Clock.Advance(std::chrono::hours(3)); // this time has really passed
    EXPECT_EQ(PlayerAccounts->FindByToken(Ann.Info.Token), std::nullopt);
}

/// Some tasks depend on the number of days since the registration.
TEST_F(AccountsTest, TheAgeOfAnAccountIsNeverNegative) {
    // Updates the servers' time, logs in, and only then calculates the age, so corrections made by
    // these steps are included. It uses the servers' own date, which may differ from that of the
    // clock.
    const auto ageAtLogin = [this] {
        PlayerAccounts->Time->Update(/*isAnybodyHere*/ false);
        EXPECT_EQ(LogIn(AuthorizeType::PlayerID, AccountID, "", "secret"), None);
        return (PlayerAccounts->Time->UtcNow() - PlayerAccounts->Find(AccountID)->Info.CreateDate).Days();
    };
    Clock.Advance(std::chrono::days(3));
    // Compared directly, the dates would now give 3 - 40 = -37 days.
    Clock.ShiftDate(-std::chrono::days(40));
    EXPECT_EQ(ageAtLogin(), 3) << "a wrong date that is soon corrected has no effect";
    Clock.ShiftDate(std::chrono::days(40));
    EXPECT_EQ(ageAtLogin(), 3);

    // The date was wrong when the account was created. The servers accept the correct one a day later.
    Clock.ShiftDate(-std::chrono::days(400));
    EXPECT_EQ(ageAtLogin(), 3);
    // The clock has gone back 400 days and forward 4, which would make the age -396 days. The
    // creation date must have followed, so that counting starts again at 0.
    Clock.Advance(std::chrono::days(1));
    EXPECT_EQ(ageAtLogin(), 0);
    Clock.Advance(std::chrono::days(2));
    EXPECT_EQ(ageAtLogin(), 2);
}

TEST_F(AccountsTest, TokensExpireAndAreRenewed) {
    // Together with the 2 minutes below, this places the end of a token's life between 59 and 61
    // minutes.
    Clock.Advance(std::chrono::minutes(59));
    const std::string secondToken = PlayerAccounts->Renew(AccountID).Info.Token;
    EXPECT_EQ(PlayerAccounts->FindByToken(Ann.Info.Token), AccountID); // the client may not have received the new token
    Clock.Advance(std::chrono::minutes(2));
    EXPECT_EQ(PlayerAccounts->FindByToken(Ann.Info.Token), std::nullopt);
    EXPECT_EQ(PlayerAccounts->FindByToken(secondToken), AccountID);
    // An expired token is remembered for some time, so the player learns that it is too old. More
    // than 40 days later it is unknown, and the error changes to TokenIsNotValid.
    EXPECT_EQ(LogIn(AuthorizeType::Token, AccountID, "", Ann.Info.Token), TokenIsExpired);
    Clock.Advance(std::chrono::days(40));
    const std::string thirdToken = PlayerAccounts->Renew(AccountID).Info.Token;
    EXPECT_EQ(LogIn(AuthorizeType::Token, AccountID, "", Ann.Info.Token), TokenIsNotValid);
    // No time passes here, so the third token can't have expired. It is pushed out because an
    // account keeps a limited number of tokens.
    for (int i = 0; i < 200; ++i) PlayerAccounts->Renew(AccountID);
    EXPECT_EQ(PlayerAccounts->FindByToken(thirdToken), std::nullopt) << "old tokens would slow down all logins";
}

TEST_F(AccountsTest, ANewPasswordLogsOutAllOtherDevices) {
    // Logs in with the password, on the device that has this token. Returns the new token.
    const auto logInOnDevice = [this](const std::string& token) {
        // The token identifies the device, while the password does the login. An empty token
        // stands for a device that isn't known yet.
        ZR_MultiplayerCore::CmdAuthorizeDesc login;
        login.AuthorizeType = AuthorizeType::PlayerID;
        login.ID = AccountID;
        login.Password = "secret";
        login.Token = token;
        return PlayerAccounts->LogIn(login).Info.Token;
    };
    // The first login creates a new device. The other two steps start from a token of Ann's
    // device, and therefore stay on it.
    const std::string thiefsToken = logInOnDevice(""), annsToken = logInOnDevice(Ann.Info.Token),
                      renewedToken = PlayerAccounts->Renew(AccountID, annsToken).Info.Token;
    EXPECT_EQ(PlayerAccounts->DeviceOf(AccountID, renewedToken), PlayerAccounts->DeviceOf(AccountID, Ann.Info.Token));
    // A token tells nothing about the device if it is asked for with another account's ID.
    EXPECT_EQ(PlayerAccounts->DeviceOf(AccountID + 1, renewedToken), std::nullopt);
    std::vector<std::pair<int32_t, int64_t>> loggedOut; // accounts, and the only device that stays logged in to each
    // Declared after the vector that the handler fills, so it is destroyed first, and no event can
    // reach a vector that is gone.
    Subscriptions subscriptions;
    subscriptions.Add(PlayerAccounts->EventLoggedOut, [&](int32_t id, int64_t device) {
        loggedOut.push_back({id, device});
    });

    const int64_t device = *PlayerAccounts->DeviceOf(AccountID, renewedToken);
    EXPECT_EQ(PlayerAccounts->ChangePassword(AccountID, "wrong", "secret2", "secret2", /*hashed*/ {}, device),
              WrongOldPassword);
    // A failed attempt to change the password must leave the other devices logged in.
    EXPECT_EQ(LogIn(AuthorizeType::Token, AccountID, "", thiefsToken), None);
    EXPECT_EQ(PlayerAccounts->ChangePassword(AccountID, "secret", "secret2", "secret2", /*hashed*/ {}, device), None);
    EXPECT_EQ(LogIn(AuthorizeType::Token, AccountID, "", thiefsToken), TokenIsNotValid);
    // The device that made the change keeps its older token as well as the renewed one.
    for (const std::string& token : {annsToken, renewedToken}) EXPECT_EQ(PlayerAccounts->FindByToken(token), AccountID);
    // Exactly one event is expected, so the failed attempt must not have sent one.
    EXPECT_EQ(loggedOut, (std::vector{std::pair(AccountID, device)}));
}

TEST_F(AccountsTest, ANewPasswordRemovesLinksMadeOnOtherDevices) {
    const Identity facebook{FindNetwork(AuthorizeType::Facebook), "1"},
        gameCenter{FindNetwork(AuthorizeType::GameCenter), "G:1"};
    const int64_t annsDevice = *PlayerAccounts->DeviceOf(AccountID, Ann.Info.Token);
    // Renewing without the old token gives a token of a new device, unlike the renewal with a
    // token in the test above.
    const int64_t otherDevice = *PlayerAccounts->DeviceOf(AccountID, PlayerAccounts->Renew(AccountID).Info.Token);
    EXPECT_EQ(PlayerAccounts->LinkNetwork(AccountID, facebook, otherDevice), None);
    EXPECT_EQ(PlayerAccounts->LinkNetwork(AccountID, gameCenter, annsDevice), None);
    EXPECT_EQ(PlayerAccounts->DeviceOf(AccountID, PlayerAccounts->LogIn(gameCenter).Info.Token), annsDevice)
        << "a login through a link counts as coming from the device that created the link";
    const Identity apple{FindNetwork(AuthorizeType::Apple), "A:1"};
    EXPECT_EQ(PlayerAccounts->LinkNetwork(AccountID, apple), None); // without a device, like links of earlier versions
    // Ann's device is passed, so her own link survives, and so does the one without a device. The
    // link made on the other device goes.
    EXPECT_EQ(PlayerAccounts->ChangePassword(AccountID, "secret", "secret2", "secret2", /*hashed*/ {}, annsDevice),
              None);
    EXPECT_EQ(PlayerAccounts->LogIn(facebook).Error, FacebookAccoundNotExist);
    // Besides refusing the login, the account must forget the ID of the network.
    EXPECT_EQ(PlayerAccounts->Find(AccountID)->Info.FacebookID, "");
    EXPECT_EQ(PlayerAccounts->LogIn(gameCenter).Error, None);
    EXPECT_EQ(PlayerAccounts->LogIn(apple).Error, None);

    // Without a device, as after a reset by e-mail.
    PlayerAccounts->ChangePassword(AccountID, "secret2", "secret3", "secret3");
    // No device is spared this time, so a link without a known device is removed too.
    EXPECT_NE(PlayerAccounts->LogIn(apple).Error, None);
}

TEST_F(AccountsTest, NewAccountsAndChangesFollowTheRules) {
    const auto registerPlayer = [&](const std::string& name, const std::string& password, const std::string& mail) {
        return PlayerAccounts->Register({.Name = name, .Password = password, .Mail = mail}).Error;
    };
    EXPECT_EQ(registerPlayer("", "made4device", ""), None); // the player gets a generated name
    EXPECT_EQ(registerPlayer("A", "secret", ""), WrongPlayerName);
    EXPECT_EQ(registerPlayer("Bob", "short", ""), WrongPasswordFormat);
    EXPECT_EQ(registerPlayer("Bob", "secret", "bob"), WrongEmailFormat);
    // The address is taken although Ann registered it with capitals.
    EXPECT_EQ(registerPlayer("Bob", "secret", "ann@mail.is"), EmailAlreadyRegistered);

    EXPECT_EQ(PlayerAccounts->ChangeName(AccountID, "Anna"), None);
    EXPECT_EQ(PlayerAccounts->Find(AccountID)->Player.Name, "Anna");
    EXPECT_EQ(PlayerAccounts->ChangePassword(AccountID, "wrong", "secret2", "secret2"), WrongOldPassword);
    EXPECT_EQ(PlayerAccounts->ChangePassword(AccountID, "secret", "secret2", "secret3"), PasswordConfirmFailed);
    EXPECT_EQ(PlayerAccounts->ChangePassword(AccountID, "secret", "secret2", "secret2"), None);
    // The old password is refused here, because it was replaced in the previous step.
    EXPECT_EQ(PlayerAccounts->ChangeMail(AccountID, "anna@mail.is", "secret"), WrongPassword);
    EXPECT_EQ(PlayerAccounts->ChangeMail(AccountID, "anna@mail.is", "secret2"), None);
    EXPECT_EQ(registerPlayer("Bob", "secret", "ann@mail.is"), None); // the address is available again
    EXPECT_EQ(PlayerAccounts->LinkMail(AccountID, "ann@mail.is", "secret4"), EmailAlreadyRegistered);
    // Nobody uses this address. The error means that Ann's account already has one, which LinkMail
    // must not replace.
    EXPECT_EQ(PlayerAccounts->LinkMail(AccountID, "thief@mail.is", "secret4"), EmailAlreadyRegistered)
        << "an address can only be changed with the password";
    // This account has no address yet, which is why LinkMail may set one, along with a new
    // password, without asking for the old one.
    const int32_t cid = PlayerAccounts->Register({.Name = "Cid", .Password = "made4device"}).Info.ID;
    EXPECT_EQ(PlayerAccounts->LinkMail(cid, "cid@mail.is", "secret4"), None); // the player chooses a password, too
    EXPECT_EQ(LogIn(AuthorizeType::PlayerEmail, -1, "cid@mail.is", "secret4"), None);
    EXPECT_EQ(PlayerAccounts->ForgotPassword("ann@mail.is"), CannotSendEmail); // there are no Letters in this test
    // The two refused calls of LinkMail must have left Ann's address and password as they were.
    EXPECT_EQ(LogIn(AuthorizeType::PlayerEmail, -1, "anna@mail.is", "secret2"), None);
}

/// Accounts that send e-mails.
struct LettersTest : testing::Test {
    // The server's address must be set before Bob registers, because registering already writes a
    // letter with a link, and ReadLink looks for this address.
    LettersTest() {
        BX::Core::DefaultCrypter::Install();
        LetterStore->ServerUrl = "http://here";
        PlayerAccounts->Register({.Name = "Bob", .Password = "forgotten", .Mail = "bob@mail.is"});
    }
    /// Returns the link in an e-mail, without the server's address.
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
        // Sends the key from the link along with the two passwords, as the form on the page does.
        const std::string key = ReadParameters(url.substr(url.find('?') + 1))["key"];
        return std::string(Pages
                               .Answer(base::HttpRequest::Post(
                                   url, {{"key", key}, {"password", password}, {"again", repeatedPassword}}))
                               .Text());
    }

    base::ManualClock Clock;
    // The order matters from here on: the letters need the folder and the content, the accounts
    // need the letters, and the pages need the accounts.
    const TempFolder Folder;
    const ServerContent Content{"content/server"};
    const base::Ref<Letters> LetterStore = base::Make<Letters>(Folder.Path, Content.Letters);
    const base::Ref<Accounts> PlayerAccounts =
        base::Make<Accounts>(base::Make<Store>(), Accounts::Settings{.HashIterations = 1, .Letters = LetterStore});
    const AccountPages Pages{PlayerAccounts};
    // The ID that the first account in a new store receives. It is also the start of the names of
    // the files with Bob's letters.
    const int32_t Bob = 20'001;
};

TEST_F(LettersTest, PlayersCanReplaceALostPassword) {
    const auto logIn = [&](const std::string& password) {
        ZR_MultiplayerCore::CmdAuthorizeDesc login;
        login.AuthorizeType = AuthorizeType::PlayerEmail;
        login.Mail = "bob@mail.is";
        login.Password = password;
        return PlayerAccounts->LogIn(login).Error;
    };
    EXPECT_EQ(PlayerAccounts->ForgotPassword("ann@mail.is"), EmailNotRegistered);
    EXPECT_EQ(PlayerAccounts->ForgotPassword("bob@mail.is"), None);
    const std::string link = ReadLink("20001_NewPassword.html");
    EXPECT_THAT(OpenPage(link), HasSubstr("<form"));
    // The key is taken from the address of the page, so if it appears in the answer, its markup
    // must be escaped.
    EXPECT_THAT(OpenPage("/account/password?key=\"><script>"), Not(HasSubstr("<script")));
    EXPECT_THAT(ChoosePassword(link, "short", "short"), HasSubstr("6 to 20"));
    // The two entries differ only in the case of the first letter, and that is enough to refuse
    // them.
    EXPECT_THAT(ChoosePassword(link, "longship", "Longship"), HasSubstr("don't match"));
    // Refused attempts change nothing: the old password still works, and the link can be used
    // again below.
    EXPECT_EQ(logIn("forgotten"), None);
    const Identity facebook{FindNetwork(AuthorizeType::Facebook), "1"};
    // Linked without a device, so its origin is unknown. A reset by e-mail must remove it.
    PlayerAccounts->LinkNetwork(Bob, facebook);
    EXPECT_THAT(ChoosePassword(link, "longship", "longship"), HasSubstr("Done"));
    EXPECT_EQ(logIn("longship"), None);
    EXPECT_EQ(PlayerAccounts->LogIn(facebook).Error, FacebookAccoundNotExist) << "links of unknown origin are removed";
    // A link works for one successful change. Afterwards it must not set yet another password.
    EXPECT_THAT(ChoosePassword(link, "stolen1", "stolen1"), HasSubstr("has been used"));

    PlayerAccounts->ForgotPassword("bob@mail.is");
    // After 25 hours the link is too old. The next test shows that it still works after 13.
    Clock.Advance(std::chrono::hours(25));
    EXPECT_THAT(OpenPage(ReadLink("20001_NewPassword.html")), HasSubstr("has expired"));
}

TEST_F(LettersTest, RequestsByOthersDoNotInvalidateALetter) {
    const auto readLink = [this] { return ReadLink("20001_NewPassword.html"); };
    PlayerAccounts->ForgotPassword("bob@mail.is");
    const std::string firstLink = readLink();
    // Anybody who knows the address can ask for a letter, so repeated requests succeed but leave
    // the first link in place.
    for (int i = 0; i < 100; ++i) EXPECT_EQ(PlayerAccounts->ForgotPassword("bob@mail.is"), None);
    EXPECT_EQ(readLink(), firstLink);
    Clock.Advance(std::chrono::hours(13));
    PlayerAccounts->ForgotPassword("bob@mail.is");
    EXPECT_NE(readLink(), firstLink) << "a link that is about to expire is replaced";
    // The new letter doesn't cancel the earlier one: for a while both links open the form.
    for (const std::string& url : {firstLink, readLink()}) EXPECT_THAT(OpenPage(url), HasSubstr("<form"));
    // Stands for a player who no longer has the letter. The file must be written again even though
    // the last link is still fresh.
    std::filesystem::remove(Folder / "20001_NewPassword.html");
    EXPECT_EQ(PlayerAccounts->ForgotPassword("bob@mail.is"), None);
    EXPECT_THAT(OpenPage(readLink()), HasSubstr("<form")) << "the player has deleted the e-mail, and needs another";
}

/// Hashing a password is slow on purpose, so it mustn't happen on the thread that serves all players.
TEST_F(LettersTest, ChoosingAPasswordDoesNotDelayOthers) {
    // Its work runs when this thread calls Tick, so whatever the accounts do on the servers'
    // thread is included in the CPU time measured here.
    const auto serversThread = base::Make<Duskel::Async::ThreadSyncContext>();
    // With this many iterations, the time for one hash dwarfs everything else, which makes the
    // comparison at the end reliable.
    const auto accounts = base::Make<Accounts>(base::Make<Store>(Store::InMemory, serversThread),
                                               Accounts::Settings{.HashIterations = 300'000, .Letters = LetterStore});
    const double start = ThreadCpuSeconds();
    accounts->Register({.Name = "Cid", .Password = "forgotten", .Mail = "cid@mail.is"});
    // Registering hashes one password on this thread, so this is the cost of a single hash on the
    // machine that runs the test.
    const double hashingTime = ThreadCpuSeconds() - start;
    accounts->ForgotPassword("cid@mail.is");
    // This store is new as well, so Cid has the same ID as Bob. Bob hasn't asked for a password
    // here, so the file is Cid's.
    const std::string url = ReadLink("20001_NewPassword.html"), key = url.substr(url.find('=') + 1);
    const auto page = AccountPages(accounts)(
        base::HttpRequest::Post(url, {{"key", key}, {"password", "longship"}, {"again", "longship"}}));
    // Sleeping uses no CPU time, so waiting for the other thread doesn't spoil the measurement.
    for (; !page.IsCompleted(); base::Thread::Sleep(std::chrono::milliseconds(1))) serversThread->Tick();
    EXPECT_THAT(std::string(page.GetResult().Text()), HasSubstr("Done"));
    // If one hash takes 0.2 seconds, the rest must take less than 0.1. Hashing the new password on
    // this thread would add about 0.2 and fail.
    EXPECT_LT(ThreadCpuSeconds() - start - hashingTime, hashingTime / 2);
}

TEST_F(LettersTest, OnlyTheCurrentAddressCanBeConfirmed) {
    EXPECT_FALSE(PlayerAccounts->Find(Bob)->Info.Activated);
    // The letter was written at registration, for the address that Bob had then.
    const std::string link = ReadLink("20001_ConfirmAddress.html");
    PlayerAccounts->ChangeMail(Bob, "bobby@mail.is", "forgotten");
    OpenPage(link);
    EXPECT_FALSE(PlayerAccounts->Find(Bob)->Info.Activated) << "the link belongs to another address";
    // Returning to the old address writes a new letter, and its link is the one opened next.
    PlayerAccounts->ChangeMail(Bob, "bob@mail.is", "forgotten");
    OpenPage(ReadLink("20001_ConfirmAddress.html"));
    EXPECT_TRUE(PlayerAccounts->Find(Bob)->Info.Activated);
    PlayerAccounts->ChangeMail(Bob, "bobby@mail.is", "forgotten"); // resets Activated
    OpenPage(ReadLink("20001_ConfirmAddress.html"));
    EXPECT_TRUE(PlayerAccounts->Find(Bob)->Info.Activated);

    // The e-mails and the player's name are deleted with the account.
    PlayerAccounts->Delete(Bob);
    // Letters of both kinds must be gone, or the address would outlive the account.
    EXPECT_TRUE(std::filesystem::is_empty(Folder.Path));
    // The record itself can still be found, but without the name.
    EXPECT_EQ(PlayerAccounts->Find(Bob)->Player.Name, "");
}

}
}
