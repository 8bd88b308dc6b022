/*
 * Checks which reminders wait in the notice folder once the player has left the game, and when
 * they are due. The tests set up the village, the profile and the clock, then raise the focus,
 * pause or quit event of Program. The notification manager reacts by writing notices, which are
 * read back from Folder. Gaining the focus removes them again, so a test can leave and return
 * several times. Tests that change the time zone compare the fire times in UTC.
 */
#include "RemindersTestBase.h"
#include "app/utils/DateTimeExtensions.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/UpgradeProcess.h"
#include "village/buildings/Videzevud.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/buildings/VillageController.h"
#include "village/tasks/Task.h"
#include "village/tasks/TaskController.h"
#include "village/trade/PersonalOffersController.h"

#include <gmock/gmock.h>

namespace {

using namespace std::chrono_literals;
using base::DateTime;
using testing::ElementsAre;
using testing::IsEmpty;
using ZR_Client::Notifications::LocalNotificationManager;
using ZR_Core::Managers::BalanceManager;
using State = NoticeFolder::State;

struct RemindersTest : RemindersTestBase {
    /// Adds a task to log in on this day.
    Tasks::Task& StartLoginTask(int32_t id, int32_t day) {
        // This is a copy, so the new ID and goal leave the original description as it was. The
        // copy joins the balance under its new ID first; then the task is created from it and
        // fetched by that ID.
        auto desc = *BalanceManager::Instance().GeneralTaskDescs[1240]; // a daily login
        desc.ID = id;
        desc.GoalScore = day;
        const auto shared = ZR_Core::MakeRecord(std::move(desc));
        Player.Environment->ChangeBalance(&BalanceManager::GeneralTaskDescs, [&](auto& all) { all.Add(id, shared); });
        Player.TaskController->CreateTask(Player.TaskController->CreateProgress(*shared, /*premium*/ false));
        // A reference, so that a test can complete the task by setting its score to the goal.
        return *Player.TaskController->GetTaskByID(id);
    }
};

/// Returns a recipe of the smithy that every player has the materials for.
RecipeDesc FindRecipe(const Smithy& smithy, bool (*isWanted)(EquipmentItemType)) {
    const auto& recipes = smithy.Recipes();
    // Needs a smithy with at least one wanted recipe that takes a material. The recipe is copied,
    // so the quality changes in the copy only.
    RecipeDesc recipe =
        **std::ranges::find_if(recipes, [&](const auto& candidate) { return isWanted(candidate->ItemType); });
    recipe.Materials[0].Quality = MaterialQuality::Trash;
    return recipe;
}

TEST_F(RemindersTest, EachTypeIsShownAtItsTime) {
    const DateTime now = Player.Environment->UtcNow();
    Player.AccountDesc.CreateDate = now.AddHours(-50); // on 12 March at 13:09, which is day 1
    // 12 March is day 1, so day 5 is 16 March, the date of the last ComeBackTasks reminder. The
    // second task already has its goal of 3, which leads to TakeTaskReward.
    StartLoginTask(90001, 5);
    StartLoginTask(90002, 3).SetCurrentScore(3);
    auto& smithy = Owner.Smithy();
    smithy.StartProductionProcess(FindRecipe(smithy, IsWeapon), now, /*discount*/ 0);
    smithy.StartProductionProcess(FindRecipe(smithy, IsArmor), now, /*discount*/ 0);
    auto& shrine = Owner.VillageBuildingsController->GetBuilding(VillageBuildingType::Shrine);
    shrine.StartUpgrade();
    Player.PlayerDesc.DailyRewardsDesc = {.DaysPassed = 2, .RewardsTaken = 1};
    auto& offerings = Owner.VillageBuildingsController->Videzevud();
    // Ends at 20:09, and the warning is expected one hour earlier, at 19:09.
    offerings.PurchasePremiumAccountTime(now.AddHours(5));
    // Ends at 01:09 in the night, but the reminder is expected at 09:00 that morning.
    offerings.SetVidezevudOfferingsFinishTime(now.AddHours(10));
    // Weekend offers have no reminder, since no screen shows them.
    Owner.PersonalOffersController->UpdateNextWeekendOfferStartTime(now);
    // This is 11 March at 15:09. SmithyWarning is expected seven days after it, on 18 March, while
    // BlessingAction comes seven days after the player leaves.
    Profile::Instance().MiscSettings.LastSmithTime = now.AddDays(-3);

    auto plan = GetPlannedNotices();
    // These are at random times, up to five minutes before or after 15:09.
    for (const std::string& minute : plan["ComeBackTimed"]) EXPECT_THAT(minute, testing::ContainsRegex(" 15:[01]"));
    // The loop above checks nothing if the list is empty, so the count is needed too. Random times
    // can't be in the exact comparison below, hence the removal.
    EXPECT_EQ(plan["ComeBackTimed"].size(), 2);
    plan.erase("ComeBackTimed");
    // The whole map is compared, so a type that is missing, unexpected or planned twice fails as
    // well. The times of crafts and the upgrade are read from the processes, so the test holds for
    // other durations.
    const std::map<std::string, std::vector<std::string>> expected{
        {"ArmorCrafted", {FormatMinute(smithy.Processes()[1]->FinishTime())}},
        {"BlessingAction", {"03-21 15:09"}},
        {"ComeBackTasks", {"03-15 12:00", "03-16 12:00"}},
        {"DailyRewardUnclaimed", {"03-15 12:35"}},
        {"FollowPathToValhalla", {"03-14 18:00"}},
        {"PremiumWarning", {"03-14 19:09"}},
        {"ShrineUpgraded", {FormatMinute(shrine.UpgradeProcess()->FinishTime())}},
        {"SmithyWarning", {"03-18 15:09"}},
        {"TakeTaskReward", {"03-14 15:10"}},
        {"VidezevudChests", {"03-15 09:00"}},
        {"WeaponCrafted", {FormatMinute(smithy.Processes()[0]->FinishTime())}},
    };
    EXPECT_EQ(plan, expected);
    for (const auto& [event, text] : Texts) { // no text is missing (">name<") or lacks a parameter
        EXPECT_THAT(text, testing::Not(testing::AnyOf(testing::HasSubstr(">"), testing::HasSubstr("{")))) << event;
        if (std::getenv("SHOW")) std::printf("%s\n", text.c_str()); // to proofread the texts
    }
}

/// Summer time starts or ends at 01:00 UTC, two hours after the player leaves.
TEST_F(RemindersTest, AreOnTimeWhenDaylightSavingTimeChanges) {
    // Local time is UTC+1 in winter and UTC+2 in summer. In October, 00:30 and 01:30 UTC are both
    // 02:30 on local clocks, so a reminder kept as a bare local time could be an hour off.
    setenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3", 1);
    tzset();
    for (const DateTime night : {DateTime(2026, 3, 28, 23, 0), DateTime(2026, 10, 24, 23, 0)})
        for (const int32_t minutes : {90, 150, 210}) {
            // Moves the clock by the difference, which sets it to the given night wherever the
            // previous round left it.
            Player.Environment->Clock.ShiftDate(night - Player.Environment->UtcNow());
            auto& smithy = Owner.Smithy();
            smithy.StartProductionProcess(FindRecipe(smithy, IsWeapon), night.AddMinutes(minutes), /*discount*/ 0);
            const DateTime finish = smithy.Processes().begin()->Value->FinishTime();
            Program.EventApplicationFocus.SafeInvoke(false);
            std::vector<DateTime> notifications;
            for (const int32_t id : Folder.GetIds(State::Waiting))
                if (const auto notice = Folder.Read(id, State::Waiting); notice->IntentData == "WeaponCrafted")
                    notifications.push_back(notice->FireTime.ToUniversalTime());
            EXPECT_THAT(notifications, ElementsAre(finish)) << finish.ToString();
            Program.EventApplicationFocus.SafeInvoke(true);
            // The next round reads the first process and expects a single reminder, so this one
            // has to go.
            smithy.CancelProductionProcess(smithy.Processes().begin()->Key);
        }
}

/// The host's days start at midnight UTC.
TEST_F(RemindersTest, AnnounceAGiftOnceItIsAvailable) {
    // The rewards taken have caught up with the days passed, so the next gift comes with the next
    // day of the host, 15 March at 00:00 UTC.
    Player.PlayerDesc.DailyRewardsDesc = {.DaysPassed = 2, .RewardsTaken = 2};
    const DateTime newDay = Player.Environment->UtcNow().Date().AddDays(1);
    // The sign in TZ is reversed: PST8 is UTC-8 and NZST-12 is UTC+12, where it is already 15
    // March when the test starts. A reminder at 12:35 local time on that date would be at 20:35
    // UTC in the first zone and at 00:35 UTC in the second, both within the host's day.
    for (const char* zone : {"EST5", "PST8", "NZST-12", "UTC0"}) {
        setenv("TZ", zone, 1);
        tzset();
        Program.EventApplicationFocus.SafeInvoke(false);
        std::vector<DateTime> reminders;
        for (const int32_t id : Folder.GetIds(State::Waiting))
            if (const auto notice = Folder.Read(id, State::Waiting); notice->IntentData == "DailyRewardUnclaimed")
                reminders.push_back(notice->FireTime.ToUniversalTime());
        EXPECT_THAT(reminders, ElementsAre(testing::AllOf(testing::Ge(newDay), testing::Lt(newDay.AddDays(1)))))
            << zone;
        Program.EventApplicationFocus.SafeInvoke(true);
    }
}

TEST_F(RemindersTest, DependOnThePlayersActivity) {
    auto& daily = Player.PlayerDesc.DailyRewardsDesc;
    auto& offerings = Owner.VillageBuildingsController->Videzevud();
    const DateTime now = Player.Environment->UtcNow();
    // One hour before this end has already passed, so no warning is due.
    offerings.PurchasePremiumAccountTime(now.AddMinutes(59));
    daily.RewardsTaken = BalanceManager::Instance().DailyRewards->Rewards.Count();
    Player.AccountDesc.CreateDate = now.AddHours(-19); // yesterday, so today is already day 2
    StartLoginTask(90001, 2).SetCurrentScore(2);
    // Battles at 13:09 and 14:09 today move FollowPathToValhalla from 18:00 today, as in the first
    // test, to 18:00 tomorrow.
    Profile::Instance().MiscSettings.LastUtcBattleTimes = {now.AddHours(-2), now.AddHours(-1)};
    auto plan = GetPlannedNotices();
    // Looking up a missing type adds an empty list, so plan can't be const.
    for (const char* event :
         {"PremiumWarning", "DailyRewardUnclaimed", "SmithyWarning", "ComeBackTasks", "ArmorCrafted"})
        EXPECT_THAT(plan[event], IsEmpty()) << event;
    EXPECT_THAT(plan["FollowPathToValhalla"], ElementsAre("03-15 18:00"));

    Player.Environment->Clock.Advance(8h); // to 23:09: players who leave in the evening are reminded the next evening
    const std::string evening = GetPlannedNotices()["ComeBackTimed"].at(0);
    // The time is random and may fall on either side of 20:00.
    EXPECT_THAT(evening, testing::AnyOf(testing::StartsWith("03-15 19:"), testing::StartsWith("03-15 20:")));
}

TEST_F(RemindersTest, AreScheduledWhenThePlayerLeavesAndRemovedWhenTheyReturn) {
    const auto count = [&] { return Folder.GetIds(State::Waiting).size(); };
    // A reference into the profile, so it shows the stored IDs after each event below.
    auto& ids = Profile::Instance().MiscSettings.LocalNotificationIdentifiers;
    VillageRegistration.reset(); // the player isn't in the village yet
    Program.EventApplicationPause.SafeInvoke(true);
    EXPECT_EQ(count(), 0);
    Program.EventApplicationPause.SafeInvoke(false);
    VillageRegistration.emplace(*this);

    Program.EventApplicationFocus.SafeInvoke(false);
    const size_t reminders = count();
    EXPECT_GT(reminders, 3);
    EXPECT_EQ(ids.size(), reminders);
    // Leaving can raise several events in a row. Those after the first must not schedule the
    // reminders again.
    Program.EventApplicationPause.SafeInvoke(true);
    Program.EventApplicationQuit.SafeInvoke();
    EXPECT_EQ(count(), reminders);
    Program.EventApplicationPause.SafeInvoke(false);
    EXPECT_EQ(count(), reminders); // the game runs again, but another window has the focus
    Program.EventApplicationFocus.SafeInvoke(true);
    EXPECT_EQ(count(), 0);
    EXPECT_THAT(ids, IsEmpty());

    // Quitting while connecting plans nothing, but quitting from the village does so even without
    // a loss of focus before it.
    Program.State = GameState::Connecting;
    Program.EventApplicationQuit.SafeInvoke();
    EXPECT_EQ(count(), 0);
    Program.State = GameState::Village;
    Program.EventApplicationQuit.SafeInvoke();
    EXPECT_EQ(count(), reminders);
}

TEST_F(RemindersTest, TheHostIsNotifiedOnceOfAClickedReminder) {
    const auto click = [&] {
        const int32_t id = Folder.GetIds(State::Waiting).at(0);
        Folder.SetShown(id);
        Folder.SetClicked(id);
    };
    Program.EventApplicationQuit.SafeInvoke();
    // The manager is gone while the reminder is clicked, as when the game isn't running. The new
    // manager has to find the click in the folder when it starts.
    End();
    click();
    Start();
    EXPECT_THAT(Folder.GetIds(State::Waiting), IsEmpty());
    // Takes the events out of the list, so each call returns only what was sent since the previous
    // one.
    const auto notify = [&] {
        LocalNotificationManager::Instance().SendClickedNotificationEvents();
        return std::exchange(Events, {});
    };
    EXPECT_THAT(notify(), ElementsAre("notification_received messageId ComeBackTimed"));
    EXPECT_THAT(notify(), IsEmpty());

    Program.EventApplicationFocus.SafeInvoke(false);
    click(); // the same type, which was already counted
    Program.EventApplicationFocus.SafeInvoke(true);
    EXPECT_THAT(notify(), IsEmpty());
    // The last reported type is kept in this static field. With another value in it, a click on
    // ComeBackTimed counts as new.
    LocalNotificationManager::LastNotificationIntentEvent = "another";
    Program.EventApplicationFocus.SafeInvoke(false);
    click();
    Program.EventApplicationFocus.SafeInvoke(true);
    EXPECT_THAT(notify(), ElementsAre("notification_received messageId ComeBackTimed"));
}

}
