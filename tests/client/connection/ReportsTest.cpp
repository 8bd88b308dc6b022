/*
 * Follows crash reports, device data, events and logs from the game to the servers and checks what
 * arrives, how often and without which secrets. ReportsTest adds handlers for reports to the host;
 * SupportTest also answers web requests and can break them with IsBroken. The tests write files as
 * an earlier run would have left them, log in or create the LogEventController, and step until
 * files appear or disappear. The last test covers the filter that decides which network messages
 * are logged.
 */
#include "servers/Reports.h"

#include "TextsIn.h"
#include "app/crashes/ZRCrashReporter.h"
#include "app/profile/Secrets.h"
#include "base/File.h"
#include "client/connection/MPLogFilter.h"
#include "client/connection/ServersTest.h"
#include "engine/app/Application.h"
#include "logging/AotLog.h"
#include "logging/Debug.h"
#include "logging/RecordingSink.h"
#include "net/core/BuiltInMessages.h"
#include "servers/sites/WebRoutes.h"
#include "services/support/HTTPUtils.h"
#include "services/support/LogEventController.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
namespace files = std::filesystem;

/// A player whose game has crashed, and the folders where the game and the server keep reports.
struct ReportsTest : ServersTest {
    // Reports are only sent after the player's consent, so it's given here, and tests without it
    // take it back.
    ReportsTest() {
        base::Make<GameServers::Reports>(Accounts->Store, ReceivedFolder)->RegisterHandlers(*Host->Server);
        Profile::Instance().AuthenticationSettings.IsPrivacyPolicyAccepted = true;
    }
    void SaveCrash(const std::string& name, const std::string& report) {
        files::create_directories(PendingFolder);
        base::WriteFile(PendingFolder / ("crash_report_" + name + ".log"), base::AsBytes(report));
    }
    // For checks that something does not happen, where there is no event to wait for.
    void RunManyFrames() {
        for (int i = 0; i < 200; ++i) TickServers();
    }
    const files::path PendingFolder = Folder / "Crashes", ReceivedFolder = Folder / "server";
};

TEST_F(ReportsTest, NothingIsSentBeforeThePlayerHasAgreed) {
    Profile::Instance().AuthenticationSettings.IsPrivacyPolicyAccepted = false;
    SaveCrash("1", "Oh no");
    EnterVillage();
    RunManyFrames();
    EXPECT_FALSE(files::exists(ReceivedFolder));
    // The report stays, so it can still be sent once the player agrees.
    EXPECT_EQ(ReadTextsIn(PendingFolder).size(), 1u);
}

/// Reports are saved without secrets: when they are sent, the game may no longer know these secrets.
TEST_F(ReportsTest, ReportsContainNoCurrentSecrets) {
    const std::string token = Profile::Instance().AuthenticationSettings.PlayerToken;
    ZRCrashReporter::InitInstance();
    // The token has to be known as a secret before the log is saved, because only known secrets
    // are replaced with ***.
    RememberSecrets();
    // Any thread may report an error.
    std::thread([&] { ZRCrashReporter::Instance().SaveClientCrashLog("Asked with " + token); }).join();
    EXPECT_THAT(ReadTextsIn(PendingFolder), ElementsAre(AllOf(HasSubstr("Asked with ***"), Not(HasSubstr(token)))));
}

TEST_F(ReportsTest, EachCrashReportArrivesOnceWithoutSecrets) {
    const std::string token = Profile::Instance().AuthenticationSettings.PlayerToken;
    // The received report takes its version and time from this text: 03/02/2026 is read with the
    // month first and becomes 2026-03-02, and 15:04:05 becomes 15.04.05.
    SaveCrash("1", "Asked with " + token + " and Password = \"open sesame\"\n" +
                       "------------------------------------------------------------------------------\n\nDeviceInfo:\n"
                       "UTC Time: 03/02/2026 15:04:05\nBuildVersion: 1.2.3\n");
    // The length is given because the text contains a zero byte, at which a plain literal would
    // end: 4 bytes before "damaged" and its 7 letters make 11.
    SaveCrash("2", std::string("\xFF\xFE\0 damaged", 11));
    // An empty report doesn't arrive: the four files lead to three received reports.
    SaveCrash("3", "");
    // A folder with the name of a report, which isn't empty and so can't be read or deleted like a
    // file. It must not keep the other reports from being sent.
    files::create_directories(PendingFolder / "crash_report_4.log" / "no file");
    // Has no DeviceInfo, so the version comes from the first line.
    SaveCrash("5", "Rimehold 0.0.7 was ended by SIGSEGV.\n");
    EnterVillage();
    RunUntil([&] { return ReadTextsIn(PendingFolder).empty(); });
    const auto receivedReports = ReadTextsIn(ReceivedFolder / "crashes");
    EXPECT_THAT(receivedReports,
                testing::UnorderedElementsAre(
                    AllOf(HasSubstr("Version: 1.2.3\nTime: 2026-03-02 15.04.05\n"), HasSubstr("Asked with ***"),
                          Not(HasSubstr(token)), Not(HasSubstr("sesame"))),
                    HasSubstr("damaged"), AllOf(HasSubstr("Version: 0.0.7\n"), HasSubstr("SIGSEGV"))));
}

TEST_F(ReportsTest, CredentialsReplacedByTheLoginStaySecret) {
    std::string& token = Profile::Instance().AuthenticationSettings.PlayerToken;
    const std::string previous = token;
    // Starting the login is enough to remember the token that it may replace, so texts that still
    // mention the old one stay censored.
    Servers().StartNetworking();
    token = "another one";
    EXPECT_EQ(WithoutSecrets("Asked with " + previous), "Asked with ***");
}

TEST_F(ReportsTest, AReportSurvivesTheEndOfItsConnection) {
    SaveCrash("1", "Oh no, Password = sesame");
    bool wasDisconnected = false;
    // Ends the connection for the first crash report only; everything else, including the second
    // attempt, just passes through.
    Host->Server->Connection->UseMiddleware([&](const auto& message, const BX::Network::HandleNetMessage& next) {
        if (!wasDisconnected && base::As<BX::Analytics::CmdSendCrashLogDesc>(message)) {
            wasDisconnected = true;
            // Waits for the result, so the host has handled the report before the connection ends.
            auto result = next(message).GetResult();
            (void)Host->Client().DisposeAsync(); // the host has received it, but the confirmation is lost
            return Duskel::Async::Task<BX::Network::NetMessageHandleResult>(std::move(result));
        }
        return next(message);
    });
    LogIn();
    RunUntil([&] { return SessionEnds > 0; });
    EXPECT_THAT(ReadTextsIn(PendingFolder), ElementsAre("Oh no, Password = ***"))
        << "the next run may not know the secrets";
    Restart();
    EnterVillage();
    RunUntil([&] { return ReadTextsIn(PendingFolder).empty(); });
    EXPECT_TRUE(wasDisconnected);
    // The host got the report twice but keeps one file.
    EXPECT_THAT(ReadTextsIn(ReceivedFolder / "crashes"), ElementsAre(HasSubstr("Oh no")));
}

TEST_F(ReportsTest, TheServiceRecognizesTheDevice) {
    EnterVillage();
    auto& device = Profile::Instance().DeviceInfoSettings;
    RunUntil([&] { return device.DeviceID > 0; });
    EXPECT_FALSE(device.Password.empty());
    // Only the number is lost, while the password stays. The service must give the device the same
    // number again and add no second file.
    const int32_t id = std::exchange(device.DeviceID, -1);
    const auto texts = ReadTextsIn(ReceivedFolder / "devices");
    ASSERT_EQ(texts.size(), 1u);
    EXPECT_THAT(texts[0], Not(HasSubstr(device.Password)));
    Restart();
    EnterVillage();
    RunUntil([&] { return device.DeviceID == id; });
    EXPECT_EQ(ReadTextsIn(ReceivedFolder / "devices").size(), 1u);
}

/// The support service, which records everything it receives.
struct SupportTest : ReportsTest {
    SupportTest() {
        const auto reports = base::Make<GameServers::Reports>(Accounts->Store, ReceivedFolder);
        // Counts each request, including those that fail. The question about log parameters is
        // answered here, so that the tests know the limits: an interval of 7 seconds and a total
        // time of 60.
        Web = [this, service = GameServers::WebService(Accounts, {GameServers::SupportRoutes(reports)})](
                  const auto& request) {
            ++RequestCount;
            if (IsBroken) return base::HttpResponse{.Code = 500};
            if (!request.Url.ends_with("get_log_parameters")) return service.Answer(request);
            const std::string logParameters =
                R"({"error":0,"MemoryLogInterval":7,"MemoryLogTime":60,"FileLogEnabled":true})";
            return base::HttpResponse{.Code = 200, .Body = base::ToBytes(base::AsBytes(logParameters))};
        };
        ZRCrashReporter::InitInstance();
        files::create_directories(Logs);
    }
    // Also runs after tests that never created the controller or have already freed it, so
    // FreeInstance must accept both.
    ~SupportTest() override { LogEventController::FreeInstance(); }
    // Counts files, not occurrences: a log that has the text twice counts once.
    size_t CountLogsWith(const std::string& text) const {
        return std::ranges::count_if(ReadTextsIn(ReceivedFolder / "logs"),
                                     [&](const auto& log) { return log.find(text) != log.npos; });
    }
    const files::path Logs = Folder / "Logs";
    std::atomic<bool> IsBroken = false;
    std::atomic<int> RequestCount = 0;
};

TEST_F(SupportTest, ReceivesNothingBeforeThePlayerHasAgreed) {
    Profile::Instance().AuthenticationSettings.IsPrivacyPolicyAccepted = false;
    base::WriteFile(Logs / "client_log_1.txt", base::AsBytes("An old log"));
    LogEventController::InitInstance();
    // Without consent, neither the old log nor new events or errors may cause a request, and the
    // log stays in its folder.
    HTTPUtils::LogNewPlayerEventAsync("OnNewPlayerClick");
    HTTPUtils::SendErrorDataAsync("Kicked", "short", "long");
    AdvanceTime(std::chrono::seconds(20));
    EXPECT_EQ(RequestCount, 0);
    EXPECT_EQ(ReadTextsIn(Logs).size(), 1u);
}

TEST_F(SupportTest, ReceivesTheLogsThatItRequests) {
    auto& profile = Profile::Instance();
    profile.MiscSettings.IsNeedSendDeviceInfo = true;
    base::WriteFile(Logs / "client_log_1.txt", base::AsBytes("An old log with token=abcdef in it"));
    LogEventController::InitInstance();
    RunUntil([&] { return CountLogsWith("An old log with token=*** in it") == 1; });
    RunUntil(
        [&] { return !profile.MiscSettings.IsNeedSendDeviceInfo && profile.MiscSettings.IsAcceptPrivacyPolicySent; });
    EXPECT_NE(profile.DeviceInfoSettings.PrivacyPolicyEventId, base::Guid());
    // Only the log of this run is left.
    RunUntil([&] { return !files::exists(Logs / "client_log_1.txt") && ReadTextsIn(Logs).size() == 1; });

    AdvanceTime(std::chrono::seconds(1));
    // While the service fails, messages have to be kept: "first" must still arrive once the
    // service works again, and each message must be in exactly one log.
    IsBroken = true;
    Debug::LogWarning("first");
    // 8 seconds are more than the interval of 7, so a log is due.
    AdvanceTime(std::chrono::seconds(8));
    EXPECT_EQ(CountLogsWith("first"), 0u);
    IsBroken = false;
    Debug::LogWarning("second");
    AdvanceTime(std::chrono::seconds(8));
    RunUntil([&] { return CountLogsWith("first") == 1 && CountLogsWith("second") == 1; });

    // The service has only requested the logs of the first 60 seconds.
    AdvanceTime(std::chrono::seconds(60));
    const int previousCount = RequestCount;
    Debug::LogWarning("too late");
    AdvanceTime(std::chrono::seconds(30));
    EXPECT_EQ(RequestCount, previousCount);
    // Freeing the controller completes the file, which also has the message that was never sent.
    LogEventController::FreeInstance();
    EXPECT_THAT(ReadTextsIn(Logs),
                ElementsAre(AllOf(HasSubstr("first"), HasSubstr("too late"), HasSubstr("End log at "))));
}

TEST_F(SupportTest, AnEventIsSentUpToThreeTimes) {
    IsBroken = true;
    HTTPUtils::LogNewPlayerEventAsync("OnNewPlayerClick");
    // The first attempt has reached the broken service, so it can work again for the next one.
    // Together, that makes 2 requests.
    RunUntil([&] { return RequestCount == 1; });
    IsBroken = false;
    const files::path events = ReceivedFolder / "events.log";
    RunUntil([&] { return files::exists(events) && !files::is_empty(events); });
    EXPECT_EQ(RequestCount, 2);
    EXPECT_THAT(base::ReadTextFile(events), HasSubstr("event_name: newplayer_OnNewPlayerClick"));
    IsBroken = true;
    std::string error;
    HTTPUtils::LogEventAsync("x", [&](const auto& failure, const auto&) { error = base::ErrorText(failure); });
    RunUntil([&] { return !error.empty(); });
    EXPECT_EQ(RequestCount, 5); // three more attempts
    EXPECT_THAT(error, HasSubstr("isHttpError. ResponseCode: 500"));
}

TEST_F(SupportTest, TheGameContinuesIfNothingCanBeWritten) {
    files::remove_all(Logs);
    base::WriteFile(Logs, {}); // a file where the folder should be
    LogEventController::InitInstance();
    RunUntil([&] { return RequestCount >= 3; }); // one of them asks which logs the service wants
    AdvanceTime(std::chrono::seconds(5));
    ZRCrashReporter::Instance().CheckForNewCrashLogs();
    EXPECT_FALSE(engine::Application::IsQuitting());
}

/// IsTrap... returns true if a line isn't logged.
TEST_F(ServersTest, TheFilterChoosesWhichMessagesAreLogged) {
    using enum BX::Core::LogType;
    using BX::Network::Engine::MPLogFilter;
    Await(MPLogFilter::CreateInstanceAsync());
    MPLogFilter& filter = MPLogFilter::Instance();
    const auto ping = BX::Network::CmdDesc::Get<BX::Network::CmdPingDesc>();
    const auto village = BX::Network::CmdDesc::Get<ZR_MultiplayerCore::CmdGetVillageDesc>();
    filter.EnabledInfo = false;
    EXPECT_TRUE(filter.IsTrapCmdExecute(Info, *ping)) << "only warnings and errors are logged";
    EXPECT_FALSE(filter.IsTrapCmdExecute(Error, *ping));
    filter.EnabledInfo = true;
    EXPECT_FALSE(filter.IsTrapCmdExecute(Info, *ping) || filter.IsTrapCmdSended(*ping));
    EXPECT_TRUE(filter.IsTrapCmdExecute(Assert, *ping)); // the filter never shows assertions
    EXPECT_FALSE(filter.IsTrapCmdReceived(*village));
    // Pings count as spam: receiving them is hidden here, although warnings about executing them
    // still pass.
    filter.EnableAllCommandsWithoutSpam();
    EXPECT_TRUE(filter.IsTrapCmdReceived(*ping));
    EXPECT_FALSE(filter.IsTrapCmdReceived(*village) || filter.IsTrapCmdExecute(Warning, *ping));
    filter.ClearAllCmdToShow();
    filter.AddCmdToShow("CmdGetVillageDesc");
    // An unknown name must not disturb the known one.
    filter.AddCmdToShow("nothing");
    EXPECT_FALSE(filter.IsTrapCmdReceived(*village));
    // Overrides everything else: even an error of a command that was added above is trapped.
    filter.Enabled = false;
    EXPECT_TRUE(filter.IsTrapCmdValidate(Error, *village));

    using BX::Network::MPLogger;
    MPLogger::SetFilter(base::Ref(&filter));
    filter.EnableAllCommands();
    for (const bool isShown : {true, false}) {
        filter.Enabled = isShown;
        // A new log in each round, so the messages of the first can't count in the second.
        Aldermoor::Logging::RecordedLog log(Aldermoor::Logging::LogEventLevel::Information);
        EnterVillage();
        Restart();
        EXPECT_EQ(
            std::ranges::count(log.Events(), "Received message.", &Aldermoor::Logging::LogEvent::MessageTemplate) > 0,
            isShown);
    }
    // The logger still refers to the filter, so it gets its default back before the instance is
    // disposed of.
    MPLogger::SetFilter(BX::Network::DefaultMPLogFilter::Shared());
    Await(MPLogFilter::DisposeInstanceAsync());
}

}
