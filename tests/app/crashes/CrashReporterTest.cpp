/*
 * Checks how crashes are recorded, kept on disk and sent, using a headless application that works
 * in a temporary folder. The fixture itself plays the analytics service, so a test can see which
 * reports arrive and can make sending fail. State passes from one run to the next through the
 * settings file in that folder, and a manual clock makes the times in the reports exact. A kill is
 * imitated by putting back the settings as they were before the run ended normally.
 */
#include "TempFolder.h"
#include "WaitUntil.h"
#include "app/crashes/ZRCrashReporter.h"
#include "app/launch/EngineStaticSettings.h"
#include "app/profile/Secrets.h"
#include "base/File.h"
#include "base/ManualClock.h"
#include "base/Text.h"
#include "core/utils/Singleton.h"
#include "engine/Headless.h"
#include "engine/device/DeviceStore.h"
#include "engine/device/Folders.h"
#include "game/servers/CrashActions.h"
#include "logging/Debug.h"
#include "protocol/services/AnalyticsCommands.h"

#include <gmock/gmock.h>

namespace {

using BX::Analytics::CmdSendCrashLogDesc;
using BX::Analytics::Client::IAnalyticsService;
using testing::ElementsAre;
using testing::HasSubstr;
namespace files = std::filesystem;

struct CrashReporterTest : testing::Test, IAnalyticsService {
    // The members are initialized before this body runs, so DataFolder holds the temporary path
    // here. After the swap it keeps the previous path for the destructor.
    CrashReporterTest() { std::swap(engine::Folders::PersistentData, DataFolder); }
    ~CrashReporterTest() override {
        // A test may have registered the fixture as the service, so the pointer must be cleared
        // before the object is gone.
        BX::Core::SingletonManual<IAnalyticsService>::SetInstance(nullptr);
        std::swap(engine::Folders::PersistentData, DataFolder);
    }

    enum class End { Killed, Quit };
    /// Runs the game until it is killed or quits.
    void Run(End end) {
        engine::DeviceStore store(Folder.Path);
        engine::Application app({.IsHeadless = true});
        // Evaluates what the previous run left in the settings, so it comes before InitInstance
        // starts the records of this run.
        ZRCrashReporter::HandleMemoryCrashReport();
        ZRCrashReporter::InitInstance();
        const base::Bytes settingsAtStart = base::ReadFile(Folder / "settings");
        // 90 frames of 20 ms are 1.8 seconds, so one save falls due in each run, one second after
        // its start.
        for (int frame = 0; frame < 90; ++frame) {
            Clock.Advance(base::TimeSpan::FromMilliseconds(20));
            app.Step(0.02);
        }
        // The game saves the time every second, in the background.
        WaitUntil([&] { return base::ReadFile(Folder / "settings") != settingsAtStart; });
        // The copy must be made while the application still exists. Its destructor at the end of
        // this function is the normal quit, which would otherwise be part of the copy.
        if (end == End::Killed) files::copy_file(Folder / "settings", Folder / "copy");
    }
    /// In this test, the application always quits normally. So this restores the settings as they were before that.
    void RunAndKill() {
        Run(End::Killed);
        // Run has returned, so its store is closed and can't write over the restored file any
        // more.
        files::rename(Folder / "copy", Folder / "settings");
    }

    std::vector<std::string> Reports() const {
        std::vector<std::string> texts;
        // The order of the entries is unspecified, so a test with several reports can't rely on
        // their positions.
        for (const auto& entry : files::directory_iterator(Folder / "Crashes"))
            texts.push_back(base::ReadTextFile(entry.path()));
        return texts;
    }

    bool IsConnected() const override { return true; }
    Duskel::Async::Task<> SendAsync(base::Ref<BX::Network::CmdDesc> message) override {
        const std::string report = base::As<CmdSendCrashLogDesc>(message)->Message;
        // This is no coroutine, so the exception leaves the call itself instead of being stored in
        // the returned task.
        if (report.find("refused") != report.npos) throw base::FormatException();
        SentReports.push_back(report);
        return {};
    }

    const TempFolder Folder;
    // Initialized from Folder, so it has to be declared after it.
    files::path DataFolder = Folder.Path;
    base::ManualClock Clock{base::DateTime(2026, 3, 2, 15, 4, 5, base::DateTimeKind::Utc)};
    std::vector<std::string> SentReports;
};

TEST_F(CrashReporterTest, StartsEvenIfNoReportCanBeWritten) {
    base::WriteFile(Folder / "Crashes", {}); // a file where the folder should be
    // Run also waits until the time is saved, so the game must keep working without the folder,
    // not just start.
    Run(End::Quit);
}

TEST_F(CrashReporterTest, ReportsRunsThatWereKilledInTheForeground) {
    const auto getReportCount = [&] {
        // Opens the store anew for each call, to read what the finished run has left on disk.
        return engine::DeviceStore(Folder.Path).GetInt(EngineStaticSettings::ReportsCountString);
    };
    Run(End::Quit);
    Run(End::Quit);
    EXPECT_EQ(getReportCount(), 0);
    RunAndKill();
    EXPECT_EQ(getReportCount(), 0) << "only the next run reports it";
    RunAndKill();
    EXPECT_EQ(getReportCount(), 1);
    engine::DeviceStore(Folder.Path).SetString("ZRCrashReporterLastSaveGeneralTime", "yesterday"); // not a time
    // The start of this run reports the kill before it, with the unreadable time. The kill of this
    // run is reported by the next start, and the last run has nothing to report, which makes three
    // reports in all.
    RunAndKill();
    Run(End::Quit);
    Run(End::Quit);

    engine::DeviceStore store(Folder.Path);
    const auto time = [&](const char* key, int number) { return store.GetString(key + base::ToText(number)); };
    EXPECT_EQ(store.GetInt(EngineStaticSettings::ReportsCountString), 3);
    // Three runs of 1.8 seconds came before that start: 5 + 5.4 = 10.4 seconds.
    EXPECT_EQ(time(EngineStaticSettings::ReportTimeHasFocusString, 0), "03/02/2026 15:04:10"); // the next start
    // The killed run began at 8.6 seconds and saved the time one second later, at 9.6.
    EXPECT_EQ(time(EngineStaticSettings::ReportLastSaveTimeString, 0), "03/02/2026 15:04:09");
    // A saved time that can't be parsed becomes the earliest date, and the report is still
    // counted.
    EXPECT_EQ(time(EngineStaticSettings::ReportLastSaveTimeString, 1), "01/01/0001 00:00:00");
    // The third killed run began at 12.2 seconds and saved at 13.2.
    EXPECT_EQ(time(EngineStaticSettings::ReportLastSaveTimeString, 2), "03/02/2026 15:04:13");
}

TEST_F(CrashReporterTest, AnUncaughtErrorEndsTheGameWithAReport) {
    const engine::DeviceStore store(Folder.Path);
    engine::Application app({.IsHeadless = true});
    ZRCrashReporter::InitInstance();
    Debug::LogError("no crash");
    ZRCrashReporter::Instance().OnGameAction("opened {0}", "the forge");
    const auto fail = [] { Debug::LogException(std::make_exception_ptr(base::TimeoutException("Late."))); };
    std::thread(fail).join();
    // Joining both threads ensures that both errors are logged before the checks. The second one
    // must not lead to a second report.
    std::thread(fail).join();
    EXPECT_FALSE(engine::Application::IsQuitting());
    // The errors came from other threads, and the application starts to quit only in its next
    // frame.
    app.Step(0.02);
    EXPECT_TRUE(engine::Application::IsQuitting());

    ASSERT_EQ(Reports().size(), 1u);
    const std::string report = Reports()[0];
    EXPECT_TRUE(report.starts_with("Log:\nException at 03/02/2026 15:04:05\nbase.TimeoutException: Late.\n")) << report;
    EXPECT_THAT(report, HasSubstr("------\n\nDeviceInfo:\nUTC Time: 03/02/2026 15:04:05\nGameName: Rimehold\n"));
#ifndef NDEBUG // release builds don't record the player's actions
    EXPECT_THAT(report, HasSubstr("\n\nPlayer actions:\n1) 2026-03-02 15.04.05 000 : opened the forge\n"));
#endif
    EXPECT_THAT(report, testing::Not(HasSubstr("no crash")));
}

TEST_F(CrashReporterTest, ReportsWaitUntilTheyAreSent) {
    const engine::DeviceStore store(Folder.Path);
    const engine::Application app({.IsHeadless = true});
    ZRCrashReporter& reporter = ZRCrashReporter::Instance();
    reporter.SetMaximumLogLength(100); // so that reports don't repeat the text of earlier ones
    for (const char* text : {"refused", "first crash", "second crash"}) reporter.SaveClientCrashLog(text);
    reporter.CheckForNewCrashLogs();
    // No service is registered yet, so the check must leave all three reports on disk.
    EXPECT_EQ(Reports().size(), 3u);
    BX::Core::SingletonManual<IAnalyticsService>::SetInstance(this);
    reporter.CheckForNewCrashLogs();
    // The second check shows that sent reports aren't sent twice, and that the refused one is kept
    // after another failure.
    reporter.CheckForNewCrashLogs();
    EXPECT_THAT(Reports(), ElementsAre(HasSubstr("refused")));
    EXPECT_THAT(SentReports, testing::UnorderedElementsAre(HasSubstr("first crash\n"), HasSubstr("second crash\n")));
}

TEST_F(CrashReporterTest, FindsTheLogsOfTheGameLogic) {
    const engine::DeviceStore store(Folder.Path);
    const engine::Application app({.IsHeadless = true});
    const ZRCrashReporter& reporter = ZRCrashReporter::Instance();
    ZR_Core::CrashActions::EnableFileLogs("Extra", {}, BX::Core::LogType::All);
    // The file must still be found after it has been closed.
    ZR_Core::CrashActions::CloseFileLogs();
    EXPECT_THAT(reporter.GetAllLogsAndCrashes(), ElementsAre(HasSubstr("/Extra_")));
}

TEST(Secrets, AreRemovedFromTexts) {
    // The value is replaced but its quotes, escaped or not, are kept. Names match in either case
    // and also as the end of a longer name, as in PlayerToken. A name without a separator right
    // after it, or without a value, leaves the text as it is.
    for (const auto& [text, expected] : std::initializer_list<std::pair<const char*, const char*>>{
             {"Authorization: Bearer abc.def/g= next", "Authorization: Bearer *** next"},
             {R"({"PlayerToken":"a b","Name":"Ann"})", R"({"PlayerToken":"***","Name":"Ann"})"},
             {R"({\"Password\":\"abc\"})", R"({\"Password\":\"***\"})"},
             {"?token=abc&page=2, SECRET = 'x y'", "?token=***&page=2, SECRET = '***'"},
             {"The password is wrong: try again", "The password is wrong: try again"},
             {"CancellationToken was cancelled\ntoken:", "CancellationToken was cancelled\ntoken:"},
             {"Apple, Token", "Apple, Token"},
             {"İpek, Token=abc", "İpek, Token=***"}}) // in lower case, the first letter has fewer bytes
        EXPECT_EQ(WithoutSecrets(text), expected);
}

}
