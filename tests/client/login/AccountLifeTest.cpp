#include "TestBrowser.h"
#include "WaitUntil.h"
#include "app/Program.h"
#include "app/profile/Profile.h"
#include "base/Base64.h"
#include "base/File.h"
#include "base/HttpClient.h"
#include "client/DisabledTutorial.h"
#include "client/IBattleSessionClient.h"
#include "client/connection/LocalServers.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/lobby/BattleSearch.h"
#include "client/login/AppleSignIn.h"
#include "client/presentation/quality/QualityManager.h"
#include "client/village/VillageSessionClient.h"
#include "client/village/actions/AccountActions.h"
#include "client/workflow/LauncherClient.h"
#include "client/workflow/MainManager.h"
#include "engine/Offscreen.h"
#include "engine/device/Device.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"
#include "logging/AotLog.h"
#include "screens/account/AuthorizationContainer.h"
#include "screens/account/AuthorizationPanels.h"
#include "screens/account/PasswordPanels.h"
#include "screens/shared/VillageOverlayUpperContainer.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "services/social/BXFacebook.h"
#include "ui/boards/UIMessageBoard.h"

#include <set>

#include <gmock/gmock.h>

namespace {

using testing::IsEmpty;
using namespace ZR_Client::UI::Authorization;

/// A new player who uses the complete program and its servers.
struct AccountLifeTest : testing::Test {
    AccountLifeTest() {
        engine::Device::Current().Facts.Language = engine::SystemLanguage::English;
        Program.emplace();
        // Replaces the application with one that has a window.
        Program->Application.reset();
        engine::Offscreen::Start(Program->Application, {64, 36});
        Account().IsPrivacyPolicyAccepted = true; // otherwise, the game asks first
        BX::Core::Engine::LocalPrefs().SetInt(QualityManager::SelectedQualitySettingsString, 1); // the fastest preset
        Program->Start();
    }
    ~AccountLifeTest() override {
        ZRApplication::BeginRestart();
        Program->StepUntil([] { return !QualityManager::Inited(); }); // the game has closed
        Program.reset();
    }

    // ---- Waiting

    void Step() {
        Program->Application->Step(0.1); // long frames, so that animations take few of them
        for (const std::string& secret : {Account().PlayerToken, Account().BattleExitToken, Account().SecretBattleKey})
            if (!secret.empty()) Secrets.insert(secret);
    }
    /// Waits until `find` returns something, and returns it.
    template <class F> auto WaitFor(const char* what, F find) {
        for (const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(2);;) {
            if (auto found = find()) {
                for (int i = 0; i < 6; ++i) Step(); // the panel may still be moving
                return found;
            }
            if (std::chrono::steady_clock::now() > end) throw std::runtime_error(std::string("No ") + what);
            Step();
        }
    }
    void WaitForVillage() {
        WaitFor("village", [] {
            return ZRApplication::Launched() && MainManager::Instance()->CurrentGameState() == GameState::Village &&
                   !MainManager::Instance()->Workflow().LevelLoadingTracker.IsTracking() && !UIManager::IsUIBlock();
        });
        if (UIManager::VillageIntroContainer) TapAt({32, 18}); // closes the intro
        WaitFor("end of the flight over the village", [] { return !UIManager::VillageIntroContainer; });
        for (int quietFrames = 0; quietFrames < 15; ++quietFrames) { // the player claims all rewards
            Step();
            const auto board = UIMessageBoard::Instance().CurrentMessage();
            if (board || UIManager::IsUIBlock()) quietFrames = 0;
            if (board) Press(*board, board->Buttons()[0]->GetObject());
        }
    }
    template <class P> engine::Handle<P> WaitForLogin() {
        return WaitFor("panel of the login", [] {
            const auto* const screens =
                ZRApplication::Launched() ? UIManager::AuthorizationContainer.As<AuthorizationContainer>() : nullptr;
            const bool isLoaded = screens && !screens->IsNextPanelLoading();
            return isLoaded ? engine::As<P>(screens->CurrentPanel()) : nullptr;
        });
    }
    engine::Handle<Panel> WaitForHalf(SubpanelType type) {
        return WaitFor("half", [=]() -> engine::Handle<Panel> {
            auto* const overlays = VillageOverlayUpperContainer::Current();
            if (overlays && overlays->CurrentPanel()) { // battle results may appear at any time
                overlays->HideAllPanels();
                return nullptr;
            }
            const auto* const subpanels = UIManager::IsUIBlock() ? nullptr : VillageSubpanels::Current();
            const auto half = subpanels ? subpanels->GetCurrentSubpanel(PanelSide::Right) : nullptr;
            return half && dynamic_cast<VillageBuildingSubpanel&>(*half).SubpanelType() == type ? half : nullptr;
        });
    }
    /// Waits for a board and presses one of its buttons.
    void AnswerBoard(UIMessageBoardType type, int32_t button = 0) {
        const auto board = WaitFor(base::EnumText(type).c_str(), [type] {
            const auto message = engine::As<ZRMessageBoardPanel>(UIMessageBoard::Instance().CurrentMessage());
            return message && message->MessageType() == type ? message : nullptr;
        });
        Press(*board, board->Buttons()[button]->GetObject());
    }

    // ---- The player's actions

    void TapAt(Vector2f position) {
        engine::Input::Current().Report(engine::FingerDown{1, position});
        for (int i = 0; i < 3; ++i) Step();
        engine::Input::Current().Report(engine::FingerUp{1});
        for (int i = 0; i < 3; ++i) Step();
    }
    void Press(const Panel& panel, const engine::SceneObject& widget) {
        const Vector3f at = panel.Camera()->WorldToScreen(widget.Position());
        TapAt({at.X, at.Y});
    }
    void Press(const Panel& panel, std::string_view path) { Press(panel, *panel.GetObject().Find(path)); }
    void TypeInto(const Panel& panel, std::string_view path, const std::string& text) {
        Press(panel, path);
        engine::Input::Current().Report(engine::TypedText{text});
        Step();
    }
    engine::Handle<Panel> OpenAccountPage() {
        VillageSubpanels::Open(
            [](VillageSubpanels& subpanels) { subpanels.ForceShowAccount(/*showWithMailArrow*/ false); });
        return WaitForHalf(SubpanelType::ProfileAccount);
    }
    /// Returns the page that the player's browser gets.
    std::string RequestPage(base::HttpRequest request) {
        const auto answer = base::HttpClient::SendAsync(std::move(request));
        WaitUntil([&] { return answer.IsCompleted(); }, [&] { Step(); });
        return std::string(base::AsText(answer.GetResult().Body));
    }

    static std::string ExtractBetween(const std::string& text, std::string_view start, std::string_view end) {
        const size_t begin = text.find(start) + start.size();
        return text.substr(begin, text.find(end, begin) - begin);
    }

    // ---- Stored data

    static AuthenticationSettings& Account() { return Profile::Instance().AuthenticationSettings; }
    /// Returns the files that contain the secret, as plain text or as Base64.
    static std::set<std::string> FindFilesWith(const std::string& secret) {
        std::vector<std::string> forms{secret};
        for (size_t start = 0; start < 3; ++start) { // the preceding bytes shift the Base64 characters
            const std::string text = base::ToBase64(base::AsBytes(std::string(start, ' ') + secret));
            forms.push_back(text.substr(4 * ((start + 2) / 3), 4 * ((start + secret.size()) / 3 - (start + 2) / 3)));
        }
        std::set<std::string> files;
        const auto dataFolder = engine::Folders::PersistentData.parent_path(); // including the servers' files
        for (const auto& file : std::filesystem::recursive_directory_iterator(dataFolder)) {
            if (!file.is_regular_file()) continue;
            try {
                const std::string text = base::ReadTextFile(file.path());
                if (std::ranges::any_of(forms, [&](const auto& form) { return text.find(form) != text.npos; }))
                    files.insert(file.path().lexically_relative(dataFolder));
            } catch (const base::FileNotFoundException&) { // renamed by the servers in the meantime
            }
        }
        return files;
    }

    /// Signs in as the given person, on the page that the game opens.
    void SignInAs(const std::string& person) {
        std::string page;
        WaitFor("page", [&] { return !(page = Browser.PopPage()).empty(); });
        const auto answer = TestBrowser::SubmitFormAsync(page, {{"person", person}});
        WaitUntil([&] { return answer.IsCompleted(); }, [&] { Step(); });
    }

    const DisabledTutorial NoTutorial;
    const TestBrowser Browser;
    std::optional<::Program<ZR_EngineLauncher::Client::LauncherClient>> Program;
    std::set<std::string> Secrets; // passwords and tokens
};

TEST_F(AccountLifeTest, NoFileContainsSecretsAndADeletedAccountLeavesNoData) {
    const std::string name = "Sigrunhild", mail = "sigrun@longhall.is";
    const char *const password1 = "Longship77", *const password2 = "Drakkar88", *const password3 = "Runestone99";
    Secrets = {password1, password2, password3};

    WaitForVillage();
    const int32_t id = Account().PlayerID;
    const auto village = VillageSessionClient::Current();
    PlayerActions::ChangeName(name);
    WaitFor("name", [&] { return village->PlayerName() == name; });
    Secrets.insert(Account().PlayerPassword); // generated for the player
    auto page = OpenAccountPage();
    Press(*page, "content/ready/without_mail/connect");
    page = WaitForHalf(SubpanelType::ProfileChangePassword);
    TypeInto(*page, "content/ready/enter/mail", mail);
    TypeInto(*page, "content/ready/enter/password", password1);
    TypeInto(*page, "content/ready/enter/again", password1);
    Press(*page, "content/ready/send");
    AnswerBoard(UIMessageBoardType::ConfirmationEmailSended);
    page = WaitForHalf(SubpanelType::ProfileAccount);
    Press(*page, "content/ready/with_mail/password");
    page = WaitForHalf(SubpanelType::ProfileChangePassword);
    TypeInto(*page, "content/ready/change/old", password1);
    TypeInto(*page, "content/ready/change/new", password2);
    TypeInto(*page, "content/ready/change/again", password2);
    Press(*page, "content/ready/send");
    AnswerBoard(UIMessageBoardType::PasswordChanged);

    // A multiplayer battle.
    Subscriptions search;
    auto& servers = MultiPlayerManager::Instance();
    search.Add(servers.EventTeamsCreated, [&](bool areReady) {
        if (!areReady) servers.BattleSearch().ReadyForBattle(true);
    });
    servers.BattleSearch().StartFindBattle({}, BattleMode::RealtimeMultiplayer);
    WaitFor("battle", [] {
        return IsBattle(GameProgram().CurrentGameState()) && GameProgram().Session() &&
               GameProgram().Session()->SessionState() == BattleSessionState::Battle;
    });
    search.Clear();
    BattleClient().LeaveBattle(GameProgram().Session()->GetLocalPlayerSessionInfo());
    Press(*WaitForLogin<ConfirmEmailPanel>(), "window/go_on"); // the player hasn't opened the e-mail yet
    WaitForVillage();

    // The player logs out, and has forgotten the password.
    page = OpenAccountPage();
    Press(*page, "content/ready/ways/change");
    AnswerBoard(UIMessageBoardType::ChangeAccount);
    Press(*WaitForLogin<AuthorizationPanel>(), "window/log_in");
    EXPECT_EQ(Account().PlayerID, -1);
    Press(*WaitForLogin<LogInPanel>(), "window/forgot");
    const auto request = WaitForLogin<ForgotPasswordPanel>();
    TypeInto(*request, "window/email", mail);
    Press(*request, "window/send");
    AnswerBoard(UIMessageBoardType::PasswordChangeInstructionSended);
    const std::string letter =
        base::ReadTextFile(LocalServers::Folder() / "letters" / (std::to_string(id) + "_NewPassword.html"));
    const std::string link = ExtractBetween(letter, "href=\"", "\"");
    const std::string form = RequestPage(base::HttpRequest::Get(link)), key = ExtractBetween(form, "value=\"", "\"");
    Secrets.insert(key);
    EXPECT_THAT(RequestPage(base::HttpRequest::Post(link.substr(0, link.find('?')),
                                                    {{"key", key}, {"password", password3}, {"again", password3}})),
                testing::HasSubstr("Done."));
    const auto login = WaitForLogin<LogInPanel>();
    TypeInto(*login, "window/password", password3); // the e-mail address is still filled in
    Press(*login, "window/buttons/log_in");
    WaitForVillage();
    EXPECT_EQ(Account().PlayerID, id);

    page = OpenAccountPage();
    Press(*page, "content/ready/ways/delete");
    const auto board = WaitFor("board", [] { return UIMessageBoard::Instance().CurrentMessage(); });
    Press(*board, *board->GetObject().FindInChildren("field"));
    engine::Input::Current().Report(engine::TypedText{"DELETE"});
    AnswerBoard(UIMessageBoardType::DeleteAccount);
    WaitForLogin<AuthorizationPanel>();

    const std::string process = "/proc/" + std::to_string(LocalServers::Instance().ProcessId());
    LocalServers::Instance().Stop();
    WaitFor("end of the servers", [&] { return !std::filesystem::exists(process); });
    // Once this line is in the log file, the earlier ones are there, too.
    Aldermoor::Logging::AotLog::Warning("This account is deleted.");
    WaitFor("log", [] { return !FindFilesWith("This account is deleted.").empty(); });
    // The battle's host deletes its order a moment after the end of the servers.
    WaitFor("end of the battle", [] { return !std::filesystem::exists(LocalServers::Folder() / "battles/1/order"); });
    for (const std::string& secret : Secrets) EXPECT_THAT(FindFilesWith(secret), IsEmpty()) << secret;
    for (const std::string& trace : {name, mail}) EXPECT_THAT(FindFilesWith(trace), IsEmpty()) << trace;
}

TEST_F(AccountLifeTest, ThePlayerLogsInWithFacebookAndApple) {
    using ZR_MultiplayerCore::AuthorizeType;
    const std::string astrid = "100200300400501", erik = "100200300400502";
    const auto pressFacebook = [this] {
        OpenAccountPage();
        const auto half = VillageSubpanels::Current()->GetCurrentSubpanel(PanelSide::Left);
        Press(*half, "content/ready/facebook");
    };
    const auto changeAccount = [this] {
        Press(*OpenAccountPage(), "content/ready/ways/change");
        AnswerBoard(UIMessageBoardType::ChangeAccount);
    };
    WaitForVillage();
    const int32_t id = Account().PlayerID;
    pressFacebook();
    for (int i = 0; i < 3; ++i) { // the player closes the page three times
        WaitFor("page", [this] { return !Browser.PopPage().empty(); });
        AnswerBoard(UIMessageBoardType::SignInInBrowser, i / 2); // opens it again twice, and then gives up
    }
    AnswerBoard(UIMessageBoardType::FacebookAuthorizationProblem);
    EXPECT_EQ(Account().PlayerFacebook, "");
    pressFacebook();
    SignInAs(astrid);
    WaitFor("link", [&] { return Account().PlayerFacebook == astrid && !UIManager::IsUIBlock(); });
    EXPECT_EQ(VillageSessionClient::Current()->AccountDesc.FacebookID, astrid);
    Secrets.insert(BXFacebook::Instance().AccessToken());

    // Another person plays on this device, and gets a new village.
    changeAccount();
    Press(*WaitForLogin<AuthorizationPanel>(), "window/services/facebook");
    SignInAs(erik);
    WaitForVillage();
    EXPECT_NE(Account().PlayerID, id);
    EXPECT_EQ(Account().PlayerFacebook, erik);
    Secrets.insert(BXFacebook::Instance().AccessToken());

    changeAccount();
    Press(*WaitForLogin<AuthorizationPanel>(), "window/services/facebook");
    SignInAs(astrid);
    WaitForVillage();
    EXPECT_EQ(Account().PlayerID, id);
    Secrets.insert(BXFacebook::Instance().AccessToken());

    ZRApplication::BeginRestart(); // the player stays logged in
    WaitFor("restart", [] { return !ZRApplication::Launched(); });
    WaitForVillage();
    EXPECT_EQ(Account().PlayerID, id);
    EXPECT_EQ(Browser.PopPage(), "");

    const auto apple = base::Make<AppleSignIn>(); // the game only offers this login while the object exists
    changeAccount();
    Press(*WaitForLogin<AuthorizationPanel>(), "window/services/apple");
    SignInAs("700100");
    WaitForVillage();
    EXPECT_NE(Account().PlayerID, id);
    // After a login with Apple, the next ones use a token.
    EXPECT_NE(Account().AvailableAuthorizeServices & AuthorizeType::Token, AuthorizeType());
    for (const std::string& secret : Secrets) EXPECT_THAT(FindFilesWith(secret), IsEmpty()) << secret;
}

TEST_F(AccountLifeTest, ThePlayerCanContinueWhenTheServersEndDuringABrowserLogin) {
    Account().IsAutoRegistrationSkipped = true;
    Press(*WaitForLogin<AuthorizationPanel>(), "window/services/facebook");
    WaitFor("page", [this] { return !Browser.PopPage().empty(); });
    LocalServers::Instance().Stop();
    AnswerBoard(UIMessageBoardType::Disconnected);
    SignInAs("100200300400503"); // the game has opened the page again
    WaitForVillage();
}

}
