/*
 * Tests a site that offers the game's balance to clients. One test sends an update all the way
 * from the site, through a gateway, to the updater and the loader, and takes an empty log as
 * success. The other compares version numbers of two folders on different dates.
 */
#include "servers/sites/BalanceSite.h"

#include "TempFolder.h"
#include "async/TaskFunctions.h"
#include "base/File.h"
#include "base/ManualClock.h"
#include "game/balance/BalanceManager.h"
#include "game/balance/GameSettingsLoader.h"
#include "game/balance/GameSettingsUpdater.h"
#include "game/data/web/HttpUtils.h"
#include "game/data/web/StaticSettings.h"
#include "logging/RecordingSink.h"
#include "servers/Gateway.h"

#include <gmock/gmock.h>

namespace ZR_Core {
namespace {

using Managers::BalanceManager;

TEST(BalanceSite, ServesTheBalance) {
    Utils::StaticSettings::Init({});
    const GameServers::BalanceSite site("content/balance");
    const GameServers::Gateway gateway({}, {{site.Path, site}});
    // The settings of the download name no server, so its address has to be set here first.
    HTTP::Utils::UpdateServerUrl = gateway.Url() + "/support";
    const Aldermoor::Logging::RecordedLog log;
    BalanceManager& balance = BalanceManager::Instance();
    for (const bool isCompressed : {false, true}) {
        // A new folder, so that files of the first round can't help the second.
        const TempFolder folder;
        const auto update = GameSettingsUpdater::DownloadUpdateAsync(
            {.Version = site.Version(), .UpdatePath = folder / "Json", .Compressed = isCompressed});
        Duskel::Async::Wait(update);
        update.GetResult();
        balance.Load(GameSettingsLoader(), folder / "Json");
    }
    EXPECT_THAT(log.Sink->Events, testing::IsEmpty());

    // The instance is shared by the whole process, and would otherwise keep this balance for later
    // tests.
    BalanceManager::FreeInstance();
}

/// Replays can only be watched with the version that they were recorded with, so it mustn't change each day.
TEST(BalanceSite, HasANewVersionOnlyIfMoreThanTheDateHasChanged) {
    Utils::StaticSettings::Init({});
    const auto versionOf = [](base::DateTime day, const std::filesystem::path& folder) {
        const base::ManualClock clock(day);
        return GameServers::BalanceSite(folder).Version();
    };
    const TempFolder balanceCopy;
    std::filesystem::copy("content/balance", balanceCopy.Path, std::filesystem::copy_options::recursive);
    const int32_t version = versionOf({2027, 1, 1}, "content/balance");
    EXPECT_EQ(versionOf({2032, 2, 29}, balanceCopy.Path), version);
    base::WriteFile(balanceCopy / "season.json", base::AsBytes("[{}]"));
    // The date is that of the first version again, so the difference comes from the changed file.
    EXPECT_NE(versionOf({2027, 1, 1}, balanceCopy.Path), version);
}

}
}
