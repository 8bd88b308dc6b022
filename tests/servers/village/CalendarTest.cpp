/*
 * Logs players in while the clock moves, and checks after each login that chests, tasks, goods and
 * the season pass suit the current time. EnterVillage builds a host from the stored description
 * and server data, ticks it and writes both back, so each visit continues from the one before.
 * What a test changes on a host afterwards is lost unless it assigns StoredDesc again. One test
 * walks forward a day at a time; the other moves the clock both ways and compares the medals.
 */
#include "game/balance/BalanceManager.h"
#include "servers/program/ServerContent.h"
#include "servers/village/HostClient.h"
#include "servers/village/Transactions.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/Videzevud.h"
#include "village/buildings/VillageController.h"
#include "village/cards/CardsControllerBase.h"
#include "village/heroes/Arsenal.h"
#include "village/items/InventoryEquip.h"
#include "village/session/GameTime.h"
#include "village/tasks/Task.h"
#include "village/tasks/TaskController.h"
#include "village/trade/StoreController.h"

#include <gmock/gmock.h>

// Villages on every day of the calendar, and after a wrong clock.

namespace GameServers::test {
namespace {

using namespace std::chrono_literals;
using ZR_Core::Managers::BalanceManager;

/// The village of a player who logs in and out.
struct CalendarTest : testing::Test, TestServers {
    /// Here, the villages use the machine's clock. In the game they use the servers' time, which usually doesn't go
    /// back when the clock does.
    CalendarTest() { BX::Core::SingletonManual<ITimeController>::SetInstance(m_clockVillage.Environment.get()); }

    int32_t LastID = 1'000'000;
    VillageSessionDesc StoredDesc = TestVillage::LoadStored();
    HostVillageData ServerData;

    base::Ref<HostVillage> LoadVillage(const VillageSessionDesc& village, HostVillageData data) {
        const auto host = base::Make<HostVillage>(
            village, std::move(data), [this] { return ++LastID; }, [](auto...) { return 0; });
        host->Tick();
        return host;
    }
    base::Ref<HostVillage> EnterVillage() {
        const auto host = LoadVillage(StoredDesc, ServerData);
        StoredDesc = host->Packed();
        ServerData = host->ServerData;
        return host;
    }
    void ShiftClock(base::TimeSpan time) const { m_clockVillage.Environment->Clock.ShiftDate(time); }
};

/// Checks that all daily content exists, and that the next renewal is due within a day.
void ExpectTodaysContent(const HostVillage& village) {
    const RenewalTimes times = village.GetRenewalTimes();
    // A time equal to now would mean that a renewal is overdue. Exactly 24 hours is allowed, for
    // content that was renewed at this very moment.
    for (const base::DateTime end : {times.Chests, times.Tasks, times.Goods}) {
        EXPECT_GT(end, GameTime());
        EXPECT_LE(end, GameTime() + 24h);
    }
    EXPECT_FALSE(village.VillageController->Videzevud().AllChests().empty());
    EXPECT_FALSE(village.TaskController->DailyTasks().empty());
    EXPECT_FALSE(village.CardsController().StoreCards().empty());
    const BattlePassDesc& pass = village.Season->BattlePass->Desc;
    EXPECT_EQ(pass.SeasonID, GameTime().Month());
    EXPECT_GT(pass.LastUnlockedLevel, 0);
    EXPECT_GT(pass.NextLevelUnlockTime, GameTime());
}

TEST_F(CalendarTest, LetsPlayersInOnEachDayOfTenYears) {
    const VillageSessionDesc newPlayer = ServerContent("content/server", /*teachesNewcomers*/ true).Village;
    int32_t discounts = 0, trials = 0, feasts = 0;
    // Ten years with three leap days have 3653 days. The time advances only after the checks, so
    // the first day is covered too.
    for (int32_t day = 0; day < 3653; ++day, AdvanceTime(24h)) {
        SCOPED_TRACE(GameTime().ToString());
        const auto village = EnterVillage();
        ExpectTodaysContent(*village);
        // A newcomer starts with empty server data each day. Nothing is written back, so this
        // visit leaves the stored player alone.
        LoadVillage(newPlayer, {});
        const ::VillageController& owner = *village->VillageController;
        int32_t percent = 0;
        discounts += owner.StoreController->GetCharacterOfferPercentTry(PremiumCharacterType::Rurik, percent);
        const auto hasGlyph = [](const auto& item) { return item.Value.HasAnyGlyph(); };
        // Adds 0 or 1, so the sum counts days: two trial heroes with glyphs on the same day count
        // once.
        trials += std::ranges::any_of(owner.Arsenal().Characters(), [&](const auto& hero) {
            return hero.Value->IsTrial() &&
                   std::ranges::any_of(owner.InventoryEquip->GetCharacterItems(hero.Key), hasGlyph);
        });
        feasts += std::ranges::any_of(village->TaskController->GeneralTasks(), [](auto& task) {
            return task.Value->TaskType() == ZR_Core::TaskType::TimeLimitedYule;
        });
    }
    // Every 28 days, Rurik is cheaper for 3 days, and two trial heroes with glyphs come, for 9 and 7 days. Yule lasts
    // 43 days.
    constexpr int32_t Rounds = 3653 / 28;
    // The division gives 130 rounds and leaves 13 days, so 390 discount days are expected. The
    // tolerance of 3 covers one more discount in the incomplete round.
    EXPECT_NEAR(discounts, Rounds * 3, 3);
    EXPECT_NEAR(trials, Rounds * (9 + 7), 9);
    EXPECT_NEAR(feasts, 10 * 43, 2);
}

/// The device's battery was empty, or somebody has changed its clock.
TEST_F(CalendarTest, ContinuesAfterAClockThatWasWrong) {
    ChallengeService& challenges = *Servers->Realm->Challenges;
    const auto isRegular = [](const auto& kind) {
        return !kind.Value->IsDisabled && kind.Value->RegularityType() == ChallengeRegularityType::Regular;
    };
    const auto regularCount = std::ranges::count_if(BalanceManager::Instance().Challenges, isRegular);
    const auto medalsOf = [](const HostVillage& village) {
        const BattlePassDesc& pass = village.Season->BattlePass->Desc;
        return std::pair(pass.LastOpenLevel, pass.Medals);
    };
    const auto firstVillage = EnterVillage();
    MakeRich(*firstVillage);
    firstVillage->Season->BattlePass->Desc.IsPremium = false; // the tasks of premium players don't end with the day
    StoredDesc = firstVillage->Packed();
    // The four jumps add up to zero. With 5 hours, the clock is 5 hours ahead, right, 5 hours
    // behind and right again, so the next error starts from a right clock.
    for (const base::TimeSpan clockError : {base::TimeSpan(5h), base::TimeSpan(72h), base::TimeSpan(469 * 24h)})
        for (const base::TimeSpan jump : {clockError, -clockError, -clockError, clockError}) {
            SCOPED_TRACE(jump.ToString());
            const auto before = EnterVillage();
            Smithy& smithy = before->VillageController->Smithy();
            if (smithy.Processes().empty())
                smithy.StartProductionProcess(ItemToForge(*before), GameTime(), /*discount*/ 0);
            // Another medal in each pass makes a village restored from an earlier pass fail the
            // comparison.
            before->Season->BattlePass->AddMedals(1, {});
            const auto medals = medalsOf(*before);
            StoredDesc = before->Packed();
            ShiftClock(jump);
            const auto after = EnterVillage();
            ExpectTodaysContent(*after);
            // After a jump back, the start of the work lies in the future. The remaining time
            // still mustn't exceed the whole duration.
            for (const auto& [slot, item] : after->VillageController->Smithy().Processes())
                EXPECT_LE(item->TimeRemaining(), item->ProcessTime());
            challenges.Tick();
            int32_t challengeCount = 0;
            for (const auto& [challenge, result] : challenges.GetPlayerChallenges(1).Challenges)
                challengeCount += challenge.FinishDate > GameTime() && challenge.StartDate <= GameTime() + 24h;
            EXPECT_EQ(challengeCount, regularCount);

            // Looks at the village at the time before the jump, where its medals must be the same,
            // and then restores the jump for the next pass.
            ShiftClock(-jump);
            EXPECT_EQ(medalsOf(*EnterVillage()), medals) << "the player has lost medals of the season";
            ShiftClock(jump);
        }
}

}
}
