/*
 * Applies the static settings once and checks their effects: log files, folder permissions, the
 * configuration path and encryption. The settings belong to the whole process, so the test runs
 * once and restores the data folder and logger that others use. Messages are logged under a fixed
 * clock, then the logger is closed, and only then are the files read.
 */
#include "app/launch/EngineStaticSettings.h"

#include "TempFolder.h"
#include "base/File.h"
#include "base/ManualClock.h"
#include "engine/Headless.h"
#include "engine/device/Folders.h"
#include "game/data/util/Pathes.h"
#include "game/data/web/ZRCryptoUtils.h"
#include "logging/AotLog.h"
#include "logging/Logger.h"

#include <gmock/gmock.h>

namespace {

using testing::HasSubstr;

struct EngineStaticSettingsTest : engine::Headless {};

TEST_F(EngineStaticSettingsTest, TheFirstCallStartsLogsAndSetsFoldersAndKeys) {
    static bool hasRun = false;
    // Matters when tests are repeated within one process: the first pass gets the old value,
    // false, and later ones skip.
    if (std::exchange(hasRun, true)) GTEST_SKIP() << "The settings can only be applied once per process.";
    const TempFolder folder;
    // Starts with access for everybody, so the check at the end proves that Init restricts the
    // folder to its owner.
    std::filesystem::permissions(folder.Path, std::filesystem::perms::all);
    const auto previousFolder = std::exchange(engine::Folders::PersistentData, folder.Path);
    std::string engineLog;
    Subscriptions subscriptions;
    // The subscription ends before engineLog is destroyed, because it is declared after it.
    subscriptions.Add(engine::IEngineLog::EventMessageReceived,
                      [&](const std::string& message, const std::string&, engine::LogType type) {
                          engineLog += base::EnumText(type) + " " + message + "\n";
                      });
    {
        // File names contain local time. Converting from local time here gives the same names in
        // every time zone.
        const base::ManualClock clock(
            base::DateTime(2026, 3, 2, 15, 4, 5, base::DateTimeKind::Local).ToUniversalTime() +
            base::TimeSpan::FromMilliseconds(123));
        EngineStaticSettings::Init();
        // A second call must change nothing. If it added the outputs again, each message would
        // appear twice.
        EngineStaticSettings::Init();
        BX::Core::Logger::LogWarning("MPLogger", "slow host");
        BX::Core::Logger::Log("MPLogger", "a detail");
        BX::Core::Logger::LogError("no host");
    }
    // Closes the files, so that everything is written before they are read.
    Aldermoor::Logging::AotLog::Logger().Dispose();
    // Later code must not log through the logger that was just disposed.
    Aldermoor::Logging::AotLog::SetLogger({});
    engine::Folders::PersistentData = previousFolder;

    // The plain message "a detail" isn't passed on to the engine, and the prefix in brackets
    // appears only where a source was given.
    EXPECT_EQ(engineLog, "Warning [MPLogger] slow host\nError no host\n");
    // File names contain the hour of a 12-hour clock.
    const std::string log = base::ReadTextFile(folder / "logs/ZR_2026-03-02T030405.123.log");
    EXPECT_THAT(log, HasSubstr("Level: Warning\nSourceContext: MPLogger\nMessage: slow host\n"));
    // The first and last occurrence are at the same place only if there is just one.
    EXPECT_EQ(log.find("slow host"), log.rfind("slow host")) << "the message was logged twice";
    const std::string errors = base::ReadTextFile(folder / "logs/errors/ZR_errors_2026-03-02T030405.123.log");
    EXPECT_THAT(errors, HasSubstr("Message: no host\n"));
    EXPECT_THAT(errors, testing::Not(HasSubstr("slow host")));
    EXPECT_EQ(std::filesystem::status(folder.Path).permissions(), std::filesystem::perms::owner_all);
    EXPECT_TRUE(ZR_Core::PlatformUtils::Pathes::ConfigPath.ends_with("content/config"));
    EXPECT_TRUE(ZR_Core::ZRCryptoUtils::Encrypt(base::AsBytes("secret"), ZR_Core::DataType::Password));
}

}
