#include "standin/sites/BalanceSite.h"

#include "TempFolder.h"
#include "async/TaskFunctions.h"
#include "base/Clock.h"
#include "game/balance/BalanceManager.h"
#include "game/balance/GameSettingsLoader.h"
#include "game/balance/GameSettingsUpdater.h"
#include "game/data/balance/TaskSettings.h"
#include "game/data/web/HttpUtils.h"
#include "game/data/web/StaticSettings.h"
#include "logging/RecordingSink.h"
#include "standin/Gateway.h"

#include <gmock/gmock.h>

namespace ZR_Core {
namespace {

using Managers::BalanceManager;

/// What has begun on that day of January 2025 has done so again in the last four weeks, on the same day of a week.
void ExpectAgain(int32_t day, base::DateTime start) {
    const base::TimeSpan round = std::chrono::days(28);
    const base::DateTime first(2025, 1, 1), now = base::Clock::Device().UtcNow();
    const base::DateTime begin = start - std::chrono::days(day - 1); // of its round
    EXPECT_LE(begin, now);
    EXPECT_GT(begin + round, now);
    EXPECT_EQ((begin - first).Days() % round.Days(), 0);
}

TEST(BalanceSite, GivesTheGameItsBalanceWithCurrentOffers) {
    Utils::StaticSettings::Init({});
    const StandIn::BalanceSite site("content/balance");
    const StandIn::Gateway gateway({}, {{site.Path, site}});
    HTTP::Utils::UpdateServerUrl = gateway.Url() + "/support";
    const Aldermoor::Logging::RecordedLog log;
    BalanceManager& balance = BalanceManager::Instance();
    for (const bool isCompressed : {false, true}) {
        const TempFolder home;
        const auto update = GameSettingsUpdater::DownloadUpdateAsync(
            {.Version = site.Version(), .UpdatePath = home / "Json", .Compressed = isCompressed});
        Duskel::Async::Wait(update);
        update.GetResult();
        balance.Load(GameSettingsLoader(), home / "Json");
    }
    EXPECT_THAT(log.Sink->Events, testing::IsEmpty());

    ExpectAgain(-1, balance.TrialCharacters[0]->StartDate);
    ExpectAgain(10, balance.CharactersDiscounts[1]->StartDate);
    const auto& task =
        dynamic_cast<const TimeLimitedTaskSettings&>(*balance.GeneralTaskDescs[1302]->AdditionalSettings);
    ExpectAgain(7, task.StartTime);
    const auto& yule = dynamic_cast<const ChallengeSpecificSettings&>(*balance.Challenges[3]->RegularitySettings);
    EXPECT_EQ(yule.Period.Start.Month(), 12); // whatever the day is
    const auto& seasons = balance.ChallengesSettings->CommonSettings.HallOfGlorySeasonsPeriods;
    EXPECT_EQ(seasons[ChallengeSeasonType::Winter].Start.Month(), 12);
    BalanceManager::FreeInstance();
}

}
}
