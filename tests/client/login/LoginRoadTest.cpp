#include "app/launch/EngineStaticSettings.h"
#include "app/texts/StringUtils.h"
#include "client/connection/ApiGateway.h"
#include "client/connection/ServersTest.h"
#include "client/login/FindHostController.h"
#include "client/login/TrickyServers.h"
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
        Account().ServerSettings->ApiGatewayUrl = Door->Url();
        Forget();
    }
    ~LoginRoadTest() override {
        Await(MultiPlayerManager::DisposeInstanceAsync());
        Await(MultiPlayerManager::CreateInstanceAsync()); // waits for the end of the base class's instance
        Door.reset();
    }

    static AuthenticationSettings& Account() { return Profile::Instance().AuthenticationSettings; }
    static void Forget() {
        Account().ResetAccountData();
        Account().IsAutoRegistrationSkipped = false;
        Account().UpdateVersion = -1;
    }
    /// Tries to enter the village. The clock is stopped until a server fails.
    bool Enters(const std::shared_ptr<Plan>& server = {}) {
        Servers().StartNetworking();
        int seconds = 0;
        for (int patience = 300'000; patience > 0 && seconds < 110; --patience) {
            Frame();
            if (VillagesEntered > 0) return true;
            if (BoardsShown > 0) return false;
            if (!server || !server->HasBegun || patience % 10) continue;
            World->Clock.Advance(std::chrono::seconds(1));
            ++seconds;
        }
        return false;
    }
    /// Returns the current panel of the login, or null if it has another class.
    template <class P> P* Shown() {
        Frames(1);
        const auto* const screens = UIManager::AuthorizationContainer.As<AuthorizationContainer>();
        const bool isThere = screens && !screens->IsNextPanelLoading() && screens->CurrentPanel();
        return isThere ? dynamic_cast<P*>(&*screens->CurrentPanel()) : nullptr;
    }
    template <class P> P& WaitFor() {
        RunUntil([&] { return Shown<P>(); });
        Frames(30);
        return *Shown<P>();
    }
    /// Waits until the player has to log in or register.
    AuthorizationPanel& Arrive() {
        Account().IsAutoRegistrationSkipped = true;
        Servers().StartNetworking();
        return WaitFor<AuthorizationPanel>();
    }
    static void Write(const Panel& screen, std::initializer_list<const char*> texts) {
        const auto fields = screen.GetObject().GetAllBelow<InputFieldAdapter>(engine::Inactive::Included);
        for (int32_t i = 0; const char* text : texts) fields[i++]->SetText(text);
    }
    /// Returns the board with the error, or None if the player gets in.
    UIMessageBoardType ReadAnswer() {
        RunUntil([&] {
            Frames(1);
            return Boards().CurrentMessage() || VillagesEntered > 0;
        });
        const UIMessageBoardType board = BoardTest::Shown();
        if (Boards().CurrentMessage()) Hide();
        return board;
    }
    /// The player mustn't be stuck with a picture or a locked screen.
    void ExpectWayOut(const std::string& what) {
        for (int i = 0; i < 40; ++i) Frame();
        ASSERT_TRUE(Boards().CurrentMessage()) << what;
        EXPECT_FALSE(UIManager::IsUIBlock()) << what;
        const int before = Restarts;
        Tap(0);
        EXPECT_EQ(Restarts, before + 1) << what << ": " << base::EnumText(BoardTest::Shown());
    }

    /// The client's crypto keys.
    struct Keys {
        Keys() {
            EngineStaticSettings::Init();
            Aldermoor::Logging::AotLog::SetLogger({}); // the log isn't needed
        }
    };
    const Keys Client;
    StandIn::Servers All{{.Content = "content", .Accounts = {.HashIterations = 1}}};
    const std::shared_ptr<Plan> Master = std::make_shared<Plan>(), Village = std::make_shared<Plan>(),
                                Balance = std::make_shared<Plan>(), Web = std::make_shared<Plan>();
    const StandIn::BalanceSite Files{"content/balance"};
    std::optional<StandIn::Gateway> Door{
        std::in_place,
        StandIn::Gateway::Services{{StandIn::MasterServer::Path, base::Make<TrickyService>(All.Master, Master)},
                                   {StandIn::VillageServer::Path, base::Make<TrickyService>(All.Village, Village)}},
        StandIn::Gateway::Sites{
            {"/", TrickySite(All.Web, Web)},
            {StandIn::BalanceSite::Path,
             TrickySite([this](const base::HttpRequest& request) { return Duskel::Async::Task(Files(request)); },
                        Balance)}}};
};

TEST_F(LoginRoadTest, ANewPlayerGetsAnAccountAndFindsItAgain) {
    ASSERT_TRUE(Enters());
    const int32_t id = Account().PlayerID;
    EXPECT_GT(id, 0);
    EXPECT_EQ(Account().AvailableAuthorizeServices, AuthorizeType::PlayerID);
    EXPECT_EQ(Account().UpdateVersion, Files.Version());
    EXPECT_EQ(Servers().VillageSession()->AccountID, id);
    Restart();
    std::filesystem::remove(ZR_Client::Utils::StringUtils::GetUpdatePath() / "recipes.json");
    ASSERT_TRUE(Enters());
    EXPECT_EQ(Account().PlayerID, id);
    EXPECT_EQ(BoardsShown, 0);
}

TEST_F(LoginRoadTest, HisTokenOrHisPasswordLeadsHimIn) {
    ASSERT_TRUE(Enters());
    const int32_t id = Account().PlayerID;
    const std::string password = std::exchange(Account().PlayerPassword, "not asked for");
    Restart();
    ASSERT_TRUE(Enters());
    Account().PlayerPassword = password;
    Account().PlayerToken = "forgotten";
    Restart();
    ASSERT_TRUE(Enters());
    EXPECT_EQ(Account().PlayerID, id);
    EXPECT_EQ(BoardsShown, 0);
}

TEST_F(LoginRoadTest, AGuestOfAFriendHearsWhyTheyDontMeet) {
    const auto key = base::Make<WebSockets::ServerKey>(Folder / "key.pem");
    Door->OpenToFriends("127.0.0.2", 0, key);
    const auto enters = [&](const std::string& place, const base::InviteKey& shown) {
        Account().ServerSettings->ApiGatewayUrl = place + shown.ToPath();
        return Enters();
    };
    const auto hears = [&] {
        ExpectWayOut(Account().ApiGatewayUrl());
        const UIMessageBoardType board = BoardTest::Shown();
        Restart();
        return board;
    };
    base::InviteKey former = key->Invite(), others = key->Invite();
    former.Secret[0] ^= 1;
    others.Server[0] ^= 1;
    ASSERT_TRUE(enters(Door->UrlForFriends(), key->Invite()));
    Restart();
    for (const auto& wrong : {former, others}) {
        EXPECT_FALSE(enters(Door->UrlForFriends(), wrong));
        EXPECT_EQ(hears(), UIMessageBoardType::LinkExpired);
    }
    EXPECT_FALSE(enters("https://127.0.0.2:9", key->Invite()));
    EXPECT_EQ(hears(), UIMessageBoardType::FriendNotReached);
}

TEST_F(LoginRoadTest, HeHearsWhateverGoesWrongAndCanGoOn) {
    struct Step {
        const char* Name;
        std::shared_ptr<Plan> Server;
        int Answers;         // the number of answers during the login
        bool CanHang = true; // if the test's clock drives its timeouts
    };
    for (const Step& step : {Step{"master", Master, 6}, Step{"balance", Balance, 2}, Step{"village", Village, 8},
                             Step{"web service", Web, 3, false}}) {
        const auto begin = [&](const Plan& plan) {
            Forget();
            if (step.Server == Balance) MultiPlayerManager::ClearUpdatesFolder(); // to download it again
            *step.Server = plan;
        };
        for (const Trouble trouble : {Trouble::Dies, Trouble::Hangs, Trouble::SendsRubbish})
            for (int answer = 0; answer < step.Answers; ++answer) {
                if (trouble == Trouble::Hangs && !step.CanHang) break;
                const std::string what =
                    base::Format("{0} {1} with answer {2}", step.Name, base::EnumText(trouble), answer);
                begin({.What = trouble, .Answer = answer});
                if (!Enters(step.Server)) ExpectWayOut(what);
                *step.Server = {};
                Restart();
                if (HasFatalFailure()) return;
            }
        for (const int64_t status : {302, 400, 401, 403, 404, 426, 429, 500, 502, 503, 504}) {
            begin({.Status = status});
            EXPECT_FALSE(Enters(step.Server));
            for (int i = 0; i < 40; ++i) Frame();
            EXPECT_TRUE(Boards().CurrentMessage()) << step.Name << " " << status;
            Hide();
            *step.Server = {};
            Restart();
        }
        if (!step.CanHang) continue;
        begin({.IsDeaf = true});
        EXPECT_FALSE(Enters(step.Server));
        ExpectWayOut(step.Name);
        *step.Server = {};
        Restart();
    }
}

TEST_F(LoginRoadTest, WhatHeAsksForByHandEndsToo) {
    using Button = std::function<void()>;
    const std::pair<const char*, std::function<Button()>> wishes[] = {
        {"a new account", [this] { return [&screen = Arrive()] { screen.OnNewPlayerClick(); }; }},
        {"his account",
         [this] {
             Arrive().OnLogInMailClick();
             auto& screen = WaitFor<LogInPanel>();
             Write(screen, {"ann@rimehold.test", "secret1"});
             return [&screen] { screen.OnLogInClick(); };
         }},
        {"another password",
         [this] {
             Arrive();
             AuthorizationContainer::Current().ShowPanel("ForgotPasswordPanel");
             auto& screen = WaitFor<ForgotPasswordPanel>();
             Write(screen, {"ann@rimehold.test"});
             return [&screen] { screen.OnForgotPassword(); };
         }},
    };
    for (const auto& [name, open] : wishes)
        for (const Trouble trouble : {Trouble::Dies, Trouble::Hangs, Trouble::SendsRubbish}) {
            Forget();
            const Button press = open();
            *Master = {.What = trouble, .Answer = 0};
            press();
            for (int seconds = 0; seconds < 110 && BoardsShown == 0; ++seconds) Pass(std::chrono::seconds(1));
            ExpectWayOut(base::Format("{0}, {1}", name, base::EnumText(trouble)));
            if (HasFatalFailure()) return;
            *Master = {};
            UIManager::Instance().TryHideAuthorization();
            Restart();
        }
}

TEST_F(LoginRoadTest, DISABLED_AGuestKeepsHisAccountWhenHeGetsNoNewOne) {
    TextMessage login{}, registration = TextMessage::InternalServerError;
    All.Master->Connection->UseMiddleware([&](const base::Ref<CmdDesc>& message, const HandleNetMessage& next) {
        const auto refuse = [&]<class T>(base::Ref<T> answer, TextMessage error) {
            answer->Error = error;
            message->ReceiveInfo().Connection.Lock()->Send(std::move(answer));
            return Duskel::Async::Task<NetMessageHandleResult>(NetMessageHandleResult::Handled);
        };
        if (login != TextMessage::None && base::As<CmdAuthorizeDesc>(message))
            return refuse(CmdDesc::Get<CmdAuthorizeAnswerDesc>(), login);
        if (login != TextMessage::None && base::As<CmdRegisterAccountDesc>(message))
            return refuse(CmdDesc::Get<CmdRegisterAccountAnswerDesc>(), registration);
        return next(message);
    });
    const auto read = [&](int32_t answer) {
        RunUntil([&] {
            Frames(1);
            return Boards().CurrentMessage();
        });
        Wait();
        const UIMessageBoardType board = BoardTest::Shown();
        Tap(answer);
        if (Boards().CurrentMessage()) Hide();
        return board;
    };
    ASSERT_TRUE(Enters());
    const int32_t id = Account().PlayerID;
    Restart();

    login = TextMessage::InternalServerError;
    Servers().StartNetworking();
    EXPECT_EQ(read(0), UIMessageBoardType::InternalServerError);
    WaitFor<AuthorizationPanel>().OnNewPlayerClick();
    EXPECT_EQ(read(0), UIMessageBoardType::InternalServerError);

    login = TextMessage::EmailNotRegistered;
    WaitFor<AuthorizationPanel>().OnLogInMailClick();
    auto& panel = WaitFor<LogInPanel>();
    Write(panel, {"ann@rimehold.test", "secret1"});
    panel.OnLogInClick();
    EXPECT_EQ(read(0), UIMessageBoardType::RegisterNewAccountEmail);
    EXPECT_EQ(read(0), UIMessageBoardType::InternalServerError);

    login = TextMessage::None;
    UIManager::Instance().TryHideAuthorization();
    Restart();
    ASSERT_TRUE(Enters());
    EXPECT_EQ(Account().PlayerID, id);
}

TEST_F(LoginRoadTest, HeLogsInWithHisMailAddress) {
    const auto known = All.Accounts->Register({.Name = "Ann", .Password = "secret1", .Mail = "ann@rimehold.test"});
    auto& start = Arrive();
    TakePicture("AuthorizationPanel");
    start.OnLogInMailClick();
    auto& panel = WaitFor<LogInPanel>();
    const auto tryWith = [&](const char* name, const char* password) {
        Write(panel, {name, password});
        panel.OnLogInClick();
        return ReadAnswer();
    };
    EXPECT_EQ(tryWith("ann@rimehold.test", ""), UIMessageBoardType::AnyFieldEmpty);
    EXPECT_EQ(tryWith("bob@rimehold.test", "secret1"), UIMessageBoardType::RegisterNewAccountEmail);
    EXPECT_EQ(tryWith("ann@rimehold.test", "secret2"), UIMessageBoardType::WrongPassword);
    TakePicture("LogInPanel");
    tryWith("ann@rimehold.test", "secret1");
    EXPECT_EQ(VillagesEntered, 1);
    EXPECT_EQ(Account().PlayerID, known.Info.ID);
    EXPECT_EQ(Account().PlayerPassword, "secret1");
    EXPECT_FALSE(UIManager::AuthorizationContainer);
}

TEST_F(LoginRoadTest, WhoMistypesHisAddressCanAskForAPasswordOnceMore) {
    All.Accounts->Register({.Name = "Ann", .Password = "secret1", .Mail = "ann@rimehold.test"});
    Arrive();
    AuthorizationContainer::Current().ShowPanel("ForgotPasswordPanel");
    auto& screen = WaitFor<ForgotPasswordPanel>();
    const auto ask = [&](const char* mail) {
        Write(screen, {mail});
        screen.OnForgotPassword();
        return ReadAnswer();
    };
    EXPECT_EQ(ask("an@rimehold.test"), UIMessageBoardType::EmailNotRegistered);
    EXPECT_EQ(ask("ann@rimehold.test"), UIMessageBoardType::CannotSendEmail)
        << "it is hers; no letters are written here";
}

}
