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

/// Players see countdowns of some days.
void ExpectCurrent(base::DateTime from, base::DateTime to) {
    const base::DateTime now = base::Clock::Device().UtcNow();
    EXPECT_LT(from, now);
    EXPECT_GT(to, now.AddDays(2));
    EXPECT_LT(to, now.AddDays(30));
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

    ExpectCurrent(balance.TrialCharacters[0]->StartDate, balance.TrialCharacters[0]->EndDate);
    ExpectCurrent(balance.CharactersDiscounts[0]->StartDate, balance.CharactersDiscounts[0]->EndDate);
    const auto& task = dynamic_cast<const TimeLimitedTaskSettings&>(*balance.GeneralTaskDescs[9]->AdditionalSettings);
    ExpectCurrent(task.StartTime, task.FinishTime);
    const auto& yule = dynamic_cast<const ChallengeSpecificSettings&>(*balance.Challenges[3]->RegularitySettings);
    EXPECT_EQ(yule.Period.Start.Month(), 12); // whatever the day is
    const auto& seasons = balance.ChallengesSettings->CommonSettings.HallOfGlorySeasonsPeriods;
    EXPECT_EQ(seasons[ChallengeSeasonType::Winter].Start.Month(), 12);
    BalanceManager::FreeInstance();
}

}
}
