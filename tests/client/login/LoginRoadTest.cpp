#include "app/launch/EngineStaticSettings.h"
#include "app/texts/StringUtils.h"
#include "client/connection/ApiGateway.h"
#include "client/connection/ServersTest.h"
#include "client/login/FaultyServers.h"
#include "client/login/FindHostController.h"
#include "logging/AotLog.h"
#include "screens/account/AuthorizationContainer.h"
#include "screens/account/AuthorizationPanels.h"
#include "screens/account/PasswordPanels.h"

#include <filesystem>

namespace {

using namespace ZR_Client::UI::Authorization;
using namespace BX::Network;
using namespace ZR_MultiplayerCore;

/// A new player on the way from the start of the game to the village, with all the servers that this needs.
struct LoginRoadTest : ServersTest {
    LoginRoadTest() {
        MultiPlayerAsync::FindHostController::Install();
        Account().ServerSettings->ApiGatewayUrl = FaultyGateway->Url();
        ResetClient();
    }
    ~LoginRoadTest() override {
        Await(MultiPlayerManager::DisposeInstanceAsync());
        Await(MultiPlayerManager::CreateInstanceAsync()); // for the base class's destructor
        FaultyGateway.reset();
    }

    static AuthenticationSettings& Account() { return Profile::Instance().AuthenticationSettings; }
    static void ResetClient() {
        Account().ResetAccountData();
        Account().IsAutoRegistrationSkipped = false;
        Account().UpdateVersion = -1;
    }
    /// Tries to enter the village. The clock is stopped until the server with this plan fails.
    bool TryEnterVillage(const std::shared_ptr<FaultPlan>& plan = {}) {
        Servers().StartNetworking();
        int seconds = 0;
        for (int framesLeft = 300'000; framesLeft > 0 && seconds < 110; --framesLeft) {
            TickServers();
            if (VillagesEntered > 0) return true;
            if (BoardsShown > 0) return false;
            if (!plan || !plan->HasBegun || framesLeft % 10) continue;
            Environment->Clock.Advance(std::chrono::seconds(1));
            ++seconds;
        }
        return false;
    }
    /// Returns the current panel of the login, or null if it has another class.
    template <class P> P* FindPanel() {
        RunFrames(1);
        const auto* const screens = UIManager::AuthorizationContainer.As<AuthorizationContainer>();
        const bool isLoaded = screens && !screens->IsNextPanelLoading() && screens->CurrentPanel();
        return isLoaded ? dynamic_cast<P*>(&*screens->CurrentPanel()) : nullptr;
    }
    template <class P> P& WaitFor() {
        RunUntil([&] { return FindPanel<P>(); });
        RunFrames(30);
        return *FindPanel<P>();
    }
    /// Waits until the player has to log in or register.
    AuthorizationPanel& WaitForAuthorization() {
        Account().IsAutoRegistrationSkipped = true;
        Servers().StartNetworking();
        return WaitFor<AuthorizationPanel>();
    }
    static void FillFields(const Panel& screen, std::initializer_list<const char*> texts) {
        const auto fields = screen.GetObject().GetAllInChildren<InputFieldAdapter>(engine::Inactive::Included);
        for (int32_t i = 0; const char* text : texts) fields[i++]->SetText(text);
    }
    /// Waits for a board and closes it. Returns its type, or nullopt if the player gets in.
    std::optional<UIMessageBoardType> WaitForAndCloseBoard() {
        RunUntil([&] {
            RunFrames(1);
            return Boards().CurrentMessage() || VillagesEntered > 0;
        });
        const auto board = BoardTest::GetShownType();
        if (board) Hide();
        return board;
    }
    /// Checks that the player sees a board and can restart the login. `what` describes the failure.
    void ExpectCanContinue(const std::string& what) {
        for (int i = 0; i < 40; ++i) TickServers();
        ASSERT_TRUE(Boards().CurrentMessage()) << what;
        EXPECT_FALSE(UIManager::IsUIBlock()) << what;
        const int previousRestarts = Restarts;
        Tap(0);
        EXPECT_EQ(Restarts, previousRestarts + 1) << what << ": " << BoardTest::GetShownTypeName();
    }

    /// The client's crypto keys.
    struct Keys {
        Keys() {
            EngineStaticSettings::Init();
            Aldermoor::Logging::AotLog::SetLogger({}); // Init has started the log, which isn't needed
        }
    };
    const Keys ClientKeys;
    /// The servers themselves. Servers() returns the client's connections to them.
    GameServers::Servers AllServers{{.Content = "content", .Accounts = {.HashIterations = 1}}};
    const std::shared_ptr<FaultPlan> MasterPlan = std::make_shared<FaultPlan>(),
                                     VillagePlan = std::make_shared<FaultPlan>(),
                                     BalancePlan = std::make_shared<FaultPlan>(),
                                     WebPlan = std::make_shared<FaultPlan>();
    const GameServers::BalanceSite Files{"content/balance"};
    std::optional<GameServers::Gateway> FaultyGateway{
        std::in_place,
        GameServers::Gateway::Services{
            {GameServers::MasterServer::Path, base::Make<FaultyService>(AllServers.Master, MasterPlan)},
            {GameServers::VillageServer::Path, base::Make<FaultyService>(AllServers.Village, VillagePlan)}},
        GameServers::Gateway::Sites{
            {"/", MakeFaultySite(AllServers.Web, WebPlan)},
            {GameServers::BalanceSite::Path,
             MakeFaultySite([this](const base::HttpRequest& request) { return Duskel::Async::Task(Files(request)); },
                            BalancePlan)}}};
};

TEST_F(LoginRoadTest, ANewPlayerGetsAnAccountAndFindsItAgain) {
    ASSERT_TRUE(TryEnterVillage());
    const int32_t id = Account().PlayerID;
    EXPECT_GT(id, 0);
    EXPECT_EQ(Account().AvailableAuthorizeServices, AuthorizeType::PlayerID);
    EXPECT_EQ(Account().UpdateVersion, Files.Version());
    EXPECT_EQ(Servers().VillageSession()->AccountID, id);
    Restart();
    // If a file is missing, the game downloads the balance again.
    std::filesystem::remove(ZR_Client::Utils::StringUtils::GetUpdatePath() / "recipes.json");
    ASSERT_TRUE(TryEnterVillage());
    EXPECT_EQ(Account().PlayerID, id);
    EXPECT_EQ(BoardsShown, 0);
}

TEST_F(LoginRoadTest, ThePlayerLogsInWithATokenOrPassword) {
    ASSERT_TRUE(TryEnterVillage());
    const int32_t id = Account().PlayerID;
    const std::string password = std::exchange(Account().PlayerPassword, "not asked for");
    Restart();
    ASSERT_TRUE(TryEnterVillage());
    Account().PlayerPassword = password;
    Account().PlayerToken = "forgotten";
    Restart();
    ASSERT_TRUE(TryEnterVillage());
    EXPECT_EQ(Account().PlayerID, id);
    EXPECT_EQ(BoardsShown, 0);
}

TEST_F(LoginRoadTest, InvitedPlayersAreToldWhyTheyCannotConnect) {
    const auto key = base::Make<WebSockets::ServerKey>(Folder / "key.pem");
    FaultyGateway->OpenToFriends("127.0.0.2", 0, key);
    const auto tryEnter = [&](const std::string& url, const base::InviteKey& inviteKey) {
        Account().ServerSettings->ApiGatewayUrl = url + inviteKey.ToPath();
        return TryEnterVillage();
    };
    const auto getBoard = [&] {
        ExpectCanContinue(Account().ApiGatewayUrl());
        const auto board = BoardTest::GetShownType();
        Restart();
        return board;
    };
    base::InviteKey expiredKey = key->Invite(), keyOfOtherServer = key->Invite();
    expiredKey.Secret[0] ^= 1;
    keyOfOtherServer.Server[0] ^= 1;
    ASSERT_TRUE(tryEnter(FaultyGateway->UrlForFriends(), key->Invite()));
    Restart();
    for (const auto& wrongKey : {expiredKey, keyOfOtherServer}) {
        EXPECT_FALSE(tryEnter(FaultyGateway->UrlForFriends(), wrongKey));
        EXPECT_EQ(getBoard(), UIMessageBoardType::LinkExpired);
    }
    EXPECT_FALSE(tryEnter("https://127.0.0.2:9", key->Invite()));
    EXPECT_EQ(getBoard(), UIMessageBoardType::FriendNotReached);
}

TEST_F(LoginRoadTest, ThePlayerIsToldAboutEveryFailureAndCanContinue) {
    struct LoginStep {
        const char* Name;
        std::shared_ptr<FaultPlan> Plan;
        int AnswerCount;     // the number of answers during the login
        bool CanHang = true; // if the test's clock drives its timeouts
    };
    for (const LoginStep& step : {LoginStep{"master", MasterPlan, 6}, LoginStep{"balance", BalancePlan, 2},
                                  LoginStep{"village", VillagePlan, 8}, LoginStep{"web service", WebPlan, 3, false}}) {
        const auto resetAndBreak = [&](const FaultPlan& plan) {
            ResetClient();
            if (step.Plan == BalancePlan) MultiPlayerManager::ClearUpdatesFolder(); // to download it again
            *step.Plan = plan;
        };
        for (const FaultType fault : {FaultType::Dies, FaultType::Hangs, FaultType::SendsRubbish})
            for (int answer = 0; answer < step.AnswerCount; ++answer) {
                if (fault == FaultType::Hangs && !step.CanHang) break;
                const std::string what =
                    base::Format("{0} {1} with answer {2}", step.Name, base::EnumText(fault), answer);
                resetAndBreak({.Fault = fault, .FaultyAnswer = answer});
                if (!TryEnterVillage(step.Plan)) ExpectCanContinue(what);
                *step.Plan = {};
                Restart();
                if (HasFatalFailure()) return;
            }
        for (const int64_t status : {302, 400, 401, 403, 404, 426, 429, 500, 502, 503, 504}) {
            resetAndBreak({.Status = status});
            EXPECT_FALSE(TryEnterVillage(step.Plan));
            for (int i = 0; i < 40; ++i) TickServers();
            EXPECT_TRUE(Boards().CurrentMessage()) << step.Name << " " << status;
            Hide();
            *step.Plan = {};
            Restart();
        }
        if (!step.CanHang) continue;
        resetAndBreak({.IsSilent = true});
        EXPECT_FALSE(TryEnterVillage(step.Plan));
        ExpectCanContinue(step.Name);
        *step.Plan = {};
        Restart();
    }
}

TEST_F(LoginRoadTest, ThePlayerCanContinueAfterAFailedManualLogin) {
    using Button = std::function<void()>;
    // What the player requests, and functions that open its screen and return the button that sends the request.
    const std::pair<const char*, std::function<Button()>> requests[] = {
        {"a new account", [this] { return [&screen = WaitForAuthorization()] { screen.OnNewPlayerClick(); }; }},
        {"the player's account",
         [this] {
             WaitForAuthorization().OnLogInMailClick();
             auto& screen = WaitFor<LogInPanel>();
             FillFields(screen, {"ann@rimehold.test", "secret1"});
             return [&screen] { screen.OnLogInClick(); };
         }},
        {"another password",
         [this] {
             WaitForAuthorization();
             AuthorizationContainer::Current().ShowPanel("ForgotPasswordPanel");
             auto& screen = WaitFor<ForgotPasswordPanel>();
             FillFields(screen, {"ann@rimehold.test"});
             return [&screen] { screen.OnForgotPassword(); };
         }},
    };
    for (const auto& [name, open] : requests)
        for (const FaultType fault : {FaultType::Dies, FaultType::Hangs, FaultType::SendsRubbish}) {
            ResetClient();
            const Button press = open();
            *MasterPlan = {.Fault = fault, .FaultyAnswer = 0};
            press();
            for (int seconds = 0; seconds < 110 && BoardsShown == 0; ++seconds) AdvanceTime(std::chrono::seconds(1));
            ExpectCanContinue(base::Format("{0}, {1}", name, base::EnumText(fault)));
            if (HasFatalFailure()) return;
            *MasterPlan = {};
            UIManager::Instance().TryHideAuthorization();
            Restart();
        }
}

TEST_F(LoginRoadTest, PlayersKeepTheirAccountIfTheyGetNoNewOne) {
    TextMessage loginError{}; // while this is set, registrations fail as well
    AllServers.Master->Connection->UseMiddleware([&](const base::Ref<CmdDesc>& message, const HandleNetMessage& next) {
        const auto refuse = [&]<class T>(base::Ref<T> answer, TextMessage error) {
            answer->Error = error;
            message->ReceiveInfo().Connection.Lock()->Send(std::move(answer));
            return Duskel::Async::Task<NetMessageHandleResult>(NetMessageHandleResult::Handled);
        };
        if (loginError != TextMessage::None && base::As<CmdAuthorizeDesc>(message))
            return refuse(CmdDesc::Get<CmdAuthorizeAnswerDesc>(), loginError);
        if (loginError != TextMessage::None && base::As<CmdRegisterAccountDesc>(message))
            return refuse(CmdDesc::Get<CmdRegisterAccountAnswerDesc>(), TextMessage::InternalServerError);
        return next(message);
    });
    const auto answerBoard = [&](int32_t button) {
        RunUntil([&] {
            RunFrames(1);
            return Boards().CurrentMessage();
        });
        WaitForBoard();
        const auto board = BoardTest::GetShownType();
        Tap(button);
        if (Boards().CurrentMessage()) Hide();
        return board;
    };
    ASSERT_TRUE(TryEnterVillage());
    const int32_t id = Account().PlayerID;
    Restart();

    loginError = TextMessage::InternalServerError;
    Servers().StartNetworking();
    EXPECT_EQ(answerBoard(0), UIMessageBoardType::InternalServerError);
    WaitFor<AuthorizationPanel>().OnNewPlayerClick();
    EXPECT_EQ(answerBoard(0), UIMessageBoardType::InternalServerError);

    loginError = TextMessage::EmailNotRegistered;
    WaitFor<AuthorizationPanel>().OnLogInMailClick();
    auto& panel = WaitFor<LogInPanel>();
    FillFields(panel, {"ann@rimehold.test", "secret1"});
    panel.OnLogInClick();
    EXPECT_EQ(answerBoard(0), UIMessageBoardType::RegisterNewAccountEmail);
    EXPECT_EQ(answerBoard(0), UIMessageBoardType::InternalServerError);

    loginError = TextMessage::None;
    UIManager::Instance().TryHideAuthorization();
    Restart();
    ASSERT_TRUE(TryEnterVillage());
    EXPECT_EQ(Account().PlayerID, id);
}

TEST_F(LoginRoadTest, ThePlayerLogsInWithTheirMailAddress) {
    const auto existingAccount =
        AllServers.Accounts->Register({.Name = "Ann", .Password = "secret1", .Mail = "ann@rimehold.test"});
    auto& authorization = WaitForAuthorization();
    SavePicture("AuthorizationPanel");
    authorization.OnLogInMailClick();
    auto& panel = WaitFor<LogInPanel>();
    const auto logIn = [&](const char* name, const char* password) {
        FillFields(panel, {name, password});
        panel.OnLogInClick();
        return WaitForAndCloseBoard();
    };
    EXPECT_EQ(logIn("ann@rimehold.test", ""), UIMessageBoardType::AnyFieldEmpty);
    EXPECT_EQ(logIn("bob@rimehold.test", "secret1"), UIMessageBoardType::RegisterNewAccountEmail);
    EXPECT_EQ(logIn("ann@rimehold.test", "secret2"), UIMessageBoardType::WrongPassword);
    SavePicture("LogInPanel");
    logIn("ann@rimehold.test", "secret1");
    EXPECT_EQ(VillagesEntered, 1);
    EXPECT_EQ(Account().PlayerID, existingAccount.Info.ID);
    EXPECT_EQ(Account().PlayerPassword, "secret1");
    EXPECT_FALSE(UIManager::AuthorizationContainer);
}

TEST_F(LoginRoadTest, APasswordCanBeRequestedAgainAfterAWrongAddress) {
    AllServers.Accounts->Register({.Name = "Ann", .Password = "secret1", .Mail = "ann@rimehold.test"});
    WaitForAuthorization();
    AuthorizationContainer::Current().ShowPanel("ForgotPasswordPanel");
    auto& screen = WaitFor<ForgotPasswordPanel>();
    const auto requestPassword = [&](const char* mail) {
        FillFields(screen, {mail});
        screen.OnForgotPassword();
        return WaitForAndCloseBoard();
    };
    EXPECT_EQ(requestPassword("an@rimehold.test"), UIMessageBoardType::EmailNotRegistered);
    EXPECT_EQ(requestPassword("ann@rimehold.test"), UIMessageBoardType::CannotSendEmail)
        << "the address is correct, but this server sends no e-mails";
}

}
