/*
 * Checks that a village has its daily content on each day of ten years, and that it recovers from
 * clocks that were wrong. Enter builds a HostVillage from the stored state, ticks it and stores it
 * again, so that one player's village passes from login to login. The World's clock is the game's
 * clock too, and the tests move it by Pass and Jump between the logins. What a test changes in a
 * village after Enter is lost unless it packs it again.
 */
#include "game/balance/BalanceManager.h"
#include "standin/program/ServerContent.h"
#include "standin/village/Bargains.h"
#include "standin/village/HostClient.h"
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

namespace StandIn::test {
namespace {

using namespace std::chrono_literals;
using ZR_Core::Managers::BalanceManager;

/// The village of a player who logs in and out.
struct CalendarTest : testing::Test, World {
    /// The servers have no better clock than this one.
    CalendarTest() { BX::Core::SingletonManual<ITimeController>::SetInstance(m_keepsClock.World.get()); }

    // The first ID given out is 1,000,001. The count goes on from one village to the next, so no
    // ID repeats within a test.
    int32_t LastID = 1'000'000;
    VillageSessionDesc Stored = TestVillage::Stored();
    HostNotes Notes;

    // Starts a village without keeping what becomes of it, which suits a newcomer who must not
    // change the stored one.
    base::Ref<HostVillage> Begin(const VillageSessionDesc& village, HostNotes notes) {
        const auto host = base::Make<HostVillage>(
            village, std::move(notes), [this] { return ++LastID; }, [](auto...) { return 0; });
        host->Tick();
        return host;
    }
    base::Ref<HostVillage> Enter() {
        const auto host = Begin(Stored, Notes);
        // Stored after the tick, so it includes what the new day has brought. The notes belong to
        // it and must be kept together with it.
        Stored = host->Packed();
        Notes = host->Notes;
        return host;
    }
    void Jump(base::TimeSpan time) const { m_keepsClock.World->Clock.Jump(time); }
};

/// Checks that all daily content exists, and that the next renewal is due within a day.
void ExpectToday(const HostVillage& village) {
    const DayEnds ends = village.Ends();
    for (const base::DateTime end : {ends.Chests, ends.Tasks, ends.Goods}) {
        EXPECT_GT(end, GameTime());
        EXPECT_LE(end, GameTime() + 24h);
    }
    EXPECT_FALSE(village.VillageController->Videzevud().AllChests().empty());
    EXPECT_FALSE(village.TaskController->DailyTasks().empty());
    EXPECT_FALSE(village.CardsController().StoreCards().empty());
    const BattlePassDesc& pass = village.Season->BattlePass->Desc;
    // A season is a calendar month, so its ID goes from 1 to 12.
    EXPECT_EQ(pass.SeasonID, GameTime().Month());
    EXPECT_GT(pass.LastUnlockedLevel, 0);
    EXPECT_GT(pass.NextLevelUnlockTime, GameTime());
}

TEST_F(CalendarTest, LetsPlayersInOnEachDayOfTenYears) {
    const VillageSessionDesc newcomer = ServerContent("content/server", true).Village;
    int32_t discounts = 0, trials = 0, feasts = 0;
    // Ten years with three leap days: 3650 + 3.
    for (int32_t day = 0; day < 3653; ++day, Pass(24h)) {
        SCOPED_TRACE(GameTime().ToString());
        const auto village = Enter();
        ExpectToday(*village);
        // Somebody who begins on this day must get in as well, not just the player with a long
        // past.
        Begin(newcomer, {});
        const ::VillageController& owner = *village->VillageController;
        int32_t percent = 0;
        discounts += owner.StoreController->GetCharacterOfferPercentTry(PremiumCharacterType::Rurik, percent);
        const auto isAdorned = [](const auto& item) { return item.Value.HasAnyGlyph(); };
        // Counts the days on which a hero on trial wears at least one item with a glyph.
        trials += std::ranges::any_of(owner.Arsenal().Characters(), [&](const auto& hero) {
            return hero.Value->IsTrial() && std::ranges::any_of(owner.InventoryEquip->ItemsOf(hero.Key), isAdorned);
        });
        feasts += std::ranges::any_of(village->TaskController->GeneralTasks(), [](auto& task) {
            return task.Value->TaskType() == ZR_Core::TaskType::TimeLimitedYule;
        });
    }
    // The offers repeat every 28 days: 3653 / 28 gives 130 whole rounds, and 13 days are left
    // over. So 390 days with a discount and 2080 with an adorned trial are expected, and the
    // tolerance covers the rest. The feast follows the year instead, with 43 days in each of ten.
    constexpr int32_t Rounds = 3653 / 28;
    EXPECT_NEAR(discounts, Rounds * 3, 3);
    EXPECT_NEAR(trials, Rounds * (9 + 7), 9);
    EXPECT_NEAR(feasts, 10 * 43, 2);
}

/// The device's battery was empty, or somebody has changed its clock.
TEST_F(CalendarTest, GoesOnAfterAClockThatWasWrong) {
    Contests& contests = *Servers->Realm->Contests;
    const auto isRegular = [](const auto& kind) {
        return !kind.Value->IsDisabled && kind.Value->RegularityType() == ChallengeRegularityType::Regular;
    };
    const auto regular = std::ranges::count_if(BalanceManager::Instance().Challenges, isRegular);
    const auto medalsOf = [](const HostVillage& village) {
        const BattlePassDesc& pass = village.Season->BattlePass->Desc;
        return std::pair(pass.LastOpenLevel, pass.Medals);
    };
    const auto rich = Enter();
    Enrich(*rich);
    rich->Season->BattlePass->Desc.IsPremium = false; // premium players keep the tasks of a day
    Stored = rich->Packed();
    for (const base::TimeSpan wrong : {base::TimeSpan(5h), base::TimeSpan(72h), base::TimeSpan(469 * 24h)})
        for (const base::TimeSpan jump : {wrong, -wrong, -wrong, wrong}) {
            SCOPED_TRACE(jump.ToString());
            const auto before = Enter();
            Smithy& smithy = before->VillageController->Smithy();
            // Something must be in production, or the check of the remaining times would have
            // nothing to look at.
            if (smithy.Processes().empty()) smithy.StartProductionProcess(ItemToForge(*before), GameTime(), 0);
            before->Season->BattlePass->AddMedals(1, {});
            const auto medals = medalsOf(*before);
            // The medal and the production came after Enter had stored the village, so it is
            // packed again.
            Stored = before->Packed();
            Jump(jump);
            const auto after = Enter();
            ExpectToday(*after);
            for (const auto& [place, item] : after->VillageController->Smithy().Processes())
                EXPECT_LE(item->TimeRemaining(), item->ProcessTime());
            contests.Tick();
            int32_t coming = 0;
            // Counts the contests that haven't ended and begin within a day. There must be one for
            // each regular kind: fewer would be a gap, and more would be left from the other time.
            for (const auto& [known, result] : contests.Of(1).Challenges)
                coming += known.FinishDate > GameTime() && known.StartDate <= GameTime() + 24h;
            EXPECT_EQ(coming, regular);

            Jump(-jump);
            // Back at the former time, the level and the medals must be what they were before the
            // jump. The jump is then made again, so that the next round goes on from there.
            EXPECT_EQ(medalsOf(*Enter()), medals) << "his season's pass";
            Jump(jump);
        }
}

}
}
