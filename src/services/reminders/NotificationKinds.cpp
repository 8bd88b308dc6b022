#include "app/profile/Profile.h"
#include "app/texts/TextProvider.h"
#include "app/utils/DateTimeExtensions.h"
#include "base/Clock.h"
#include "base/Describe.h"
#include "core/utils/RandomUtils.h"
#include "game/balance/BalanceManager.h"
#include "services/reminders/IReminderVillage.h"
#include "services/reminders/NotificationSettings.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/UpgradeProcess.h"
#include "village/buildings/Videzevud.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/buildings/VillageController.h"
#include "village/session/GameTime.h"
#include "village/session/TutorialController.h"
#include "village/session/VillageSessionBase.h"
#include "village/tasks/ComeIntoGameTask.h"
#include "village/tasks/TaskController.h"
#include "village/trade/PersonalOffersController.h"

// The reminders for players and the conditions for them. Reminders have local times; the village's times are in UTC.

namespace ZR_Client::Notifications {

using base::DateTime;
using ZR_Core::Managers::BalanceManager;

namespace {
DateTime Now() { return base::Clock::Device().Now(); }
/// Returns when the clock shows this time next, but not before `earliest`.
DateTime NextTime(int32_t hour, int32_t minute = 0, DateTime earliest = Now()) {
    const DateTime sameDay = earliest.Date().AddHours(hour).AddMinutes(minute);
    return earliest > sameDay ? sameDay.AddDays(1) : sameDay;
}

const VillageSessionBase& Session() { return BX::Core::SingletonManual<IReminderVillage>::Instance()->Village(); }
const VillageBuildingsController& PlayerBuildings() { return *Session().VillageController->VillageBuildingsController; }

/// Returns the first matching task that asks the player to visit the game on a certain day.
template <class F> const Tasks::ComeIntoGameTask* FindComeIntoGameTask(F matches) {
    for (const auto& [id, task] : Session().TaskController->GeneralTasks()) {
        const auto* found = dynamic_cast<const Tasks::ComeIntoGameTask*>(task.Get());
        if (found && matches(*found)) return found;
    }
    return nullptr;
}
}

/// The base class of all reminders. Ignores times in the past.
class Reminder : public NotificationItem {
protected:
    void Remind(DateTime time, const std::optional<std::string>& body = {}) {
        if (time.ToUniversalTime() > base::Clock::Device().UtcNow()) Schedule(time, body);
    }
    void RemindWith(DateTime time, const char* bodyKey) { Remind(time, StringExt::Translate(bodyKey)); }
    void RemindWith(DateTime time, const char* bodyKey, int32_t number) {
        Remind(time, StringExt::SetMessageArgs(StringExt::Translate(bodyKey), number));
    }
};

// ---- Returning to the game

/// Players who left in the evening, when most people have time, are reminded the next evening. All others are reminded
/// a day later, and once more after that.
class NotificationComeBackTimed final : public Reminder {
    void ScheduleLocal() override {
        const DateTime now = Now(), decision = now.AddHours(_hoursToDecision), dayLater = now.AddDays(1);
        const DateTime begin = decision.Date().AddHours(_primeTimeBegin), end = decision.Date().AddHours(_primeTimeEnd);
        // True if the prime time begins or ends between `_hoursToDecision` and 24 hours from now. With the default
        // values, that is so for players who leave between 19:00 and 1:00.
        if (DateTimeExtensions::InRangeDaily(begin, decision, dayLater) ||
            DateTimeExtensions::InRangeDaily(end, decision, dayLater))
            return Remind(DateTimeExtensions::GetRandomTimeInRange(begin, end), RandomBody());

        const DateTime first = DateTimeExtensions::GetRandomTimeInRange(dayLater, _minutesInterval);
        Remind(first, RandomBody());
        const DateTime secondBegin = first.Date().AddHours(_primeTimeBegin);
        const bool isFarEnough = (secondBegin - dayLater).TotalHours() >= _minHoursBetweenReminders;
        Remind(isFarEnough ? DateTimeExtensions::GetRandomTimeInRange(secondBegin, first.Date().AddHours(_primeTimeEnd))
                           : DateTimeExtensions::GetRandomTimeInRange(dayLater, _minutesInterval).AddDays(1),
               RandomBody());
    }
    std::string RandomBody() const {
        const int32_t index = BX::Core::RandomUtils::GetRandomNumber(0, _countNotificationComeBack);
        return StringExt::Translate("notification_come_back_" + base::ToText(index));
    }

    int32_t _countNotificationComeBack = 4; // the number of texts
    int32_t _primeTimeBegin = 19, _primeTimeEnd = 21;
    int32_t _hoursToDecision = 20;
    int32_t _minutesInterval = 5;
    int32_t _minHoursBetweenReminders = 12;

public:
    RECORD(NotificationComeBackTimed)
};
DESCRIBE(NotificationComeBackTimed, Base<NotificationItem>, _countNotificationComeBack, _primeTimeBegin, _primeTimeEnd,
         _hoursToDecision, _minutesInterval, _minHoursBetweenReminders)

/// Sends a reminder at noon of each day until the day on which a task asks the player to visit the game.
class NotificationComeBackTasks final : public Reminder {
    void ScheduleLocal() override {
        const auto* task = FindComeIntoGameTask([](const Tasks::Task& task) { return !task.IsCompleted(); });
        if (!task) return;
        const DateTime firstNoon = DateTimeExtensions::UtcToLocal(Session().AccountDesc.CreateDate).Date().AddHours(12);
        const auto noonOf = [firstNoon](int32_t day) { return firstNoon.AddDays(day - 1); };
        const int32_t goalDay = task->GoalScore(), daysLeft = task->DaysLeft();
        for (int32_t days = daysLeft - 1; days >= 1; --days)
            RemindWith(noonOf(goalDay - days), "notification_task_come_into_game_after_n_days", days);
        RemindWith(noonOf(goalDay), "notification_task_come_into_game_today");
    }

public:
    RECORD(NotificationComeBackTasks)
};
DESCRIBE(NotificationComeBackTasks, Base<NotificationItem>)

/// Announces the blessing that players get when they return after a long absence.
class NotificationBlessingAction final : public Reminder {
    void ScheduleLocal() override {
        const auto& settings = Rules();
        const DateTime time = Now().AddDays(settings.FreeBlessingStartDay);
        if (settings.FreeBlessingCountDays == 1)
            RemindWith(time, "notification_task_stimulation_one_day");
        else
            RemindWith(time, "notification_task_stimulation_n_days", settings.FreeBlessingCountDays);
    }

public:
    RECORD(NotificationBlessingAction)
};
DESCRIBE(NotificationBlessingAction, Base<NotificationItem>)

/// Invites players to battle at a certain time of day: not today if they have fought more than once in the last 24
/// hours.
class NotificationFollowPathToValhalla final : public Reminder {
    void ScheduleLocal() override {
        const DateTime dayAgo = base::Clock::Device().UtcNow().AddDays(-1);
        const auto battles = std::ranges::count_if(Profile::Instance().MiscSettings.LastUtcBattleTimes,
                                                   [&](DateTime time) { return time > dayAgo; });
        const DateTime earliest = battles > 1 ? Now().Date().AddDays(1) : Now();
        RemindWith(NextTime(_localNotificationHourOffset, _localNotificationMinuteOffset, earliest),
                   "notification_follow_path_to_valhalla");
    }
    int32_t _localNotificationHourOffset = 18, _localNotificationMinuteOffset = 0;

public:
    RECORD(NotificationFollowPathToValhalla)
};
DESCRIBE(NotificationFollowPathToValhalla, Base<NotificationItem>, _localNotificationHourOffset,
         _localNotificationMinuteOffset)

// ---- Completed work

/// Schedules a reminder for each item that is being forged.
class NotificationItemCrafted : public Reminder {
    void ScheduleLocal() override {
        for (const auto& [index, process] : PlayerBuildings().Smithy().Processes()) {
            if (!process->IsRunning() || !IsMatchingType(process->Recipe.ItemType)) continue;
            const int32_t recipe = process->Recipe.ID;
            Remind(DateTimeExtensions::UtcToLocal(process->FinishTime()),
                   StringExt::SetMessageArgs(StringExt::Translate(Body()),
                                             TextProvider::GetEquipmentItem(recipe, /*isUnique*/ false),
                                             TextProvider::GetEquipmentTypeNotification(recipe)));
        }
    }
    virtual bool IsMatchingType(EquipmentItemType type) const = 0;
};
class NotificationArmorCrafted final : public NotificationItemCrafted {
    bool IsMatchingType(EquipmentItemType type) const override { return IsArmor(type); }

public:
    RECORD(NotificationArmorCrafted)
};
class NotificationWeaponCrafted final : public NotificationItemCrafted {
    bool IsMatchingType(EquipmentItemType type) const override { return IsWeapon(type); }

public:
    RECORD(NotificationWeaponCrafted)
};
DESCRIBE(NotificationArmorCrafted, Base<NotificationItem>)
DESCRIBE(NotificationWeaponCrafted, Base<NotificationItem>)

class NotificationBuildingUpgraded final : public Reminder {
    void ScheduleLocal() override {
        const auto& upgrade = PlayerBuildings().GetBuilding(_villageBuildingType).UpgradeProcess();
        if (upgrade && upgrade->IsRunning()) Remind(DateTimeExtensions::UtcToLocal(upgrade->FinishTime()));
    }
    VillageBuildingType _villageBuildingType{};

public:
    RECORD(NotificationBuildingUpgraded)
};
DESCRIBE(NotificationBuildingUpgraded, Base<NotificationItem>, _villageBuildingType)

/// The task to visit the game on a certain day is complete, and its reward can be claimed.
class NotificationTakeTaskReward final : public Reminder {
    void ScheduleLocal() override {
        if (FindComeIntoGameTask([](const Tasks::Task& task) { return task.IsCompleted(); }))
            Remind(DateTimeExtensions::UtcToLocal(GameTime().AddMinutes(1)));
    }

public:
    RECORD(NotificationTakeTaskReward)
};
DESCRIBE(NotificationTakeTaskReward, Base<NotificationItem>)

// ---- News

class NotificationDailyRewardUnclaimed final : public Reminder {
    void ScheduleLocal() override {
        const auto& rewards = Session().PlayerDesc.DailyRewardsDesc;
        if (!Session().TutorialController->IsGreatHallCompleted() || // the reward isn't offered yet
            rewards.RewardsTaken == BalanceManager::Instance().DailyRewards->Rewards.Count())
            return;
        const bool isTaken = rewards.RewardsTaken >= rewards.DaysPassed;
        // The village host counts days in UTC.
        const DateTime earliest = isTaken ? DateTimeExtensions::UtcToLocal(GameTime().Date().AddDays(1)) : Now();
        RemindWith(NextTime(_localNotificationHourOffset, _localNotificationMinuteOffset, earliest),
                   "notification_daily_reward_unclaimed");
    }
    int32_t _localNotificationHourOffset = 12, _localNotificationMinuteOffset = 35;

public:
    RECORD(NotificationDailyRewardUnclaimed)
};
DESCRIBE(NotificationDailyRewardUnclaimed, Base<NotificationItem>, _localNotificationHourOffset,
         _localNotificationMinuteOffset)

/// Announces new chests when they appear, or at the next 9 o'clock if that is later.
class NotificationVidezevudChests final : public Reminder {
    void ScheduleLocal() override {
        const DateTime refresh =
            DateTimeExtensions::UtcToLocal(PlayerBuildings().Videzevud().VidezevudOfferingsFinishTime());
        RemindWith(std::max(refresh, NextTime(_videzevudNotificationHourOffset)),
                   "notification_videzevud_chests_refreshed");
    }
    int32_t _videzevudNotificationHourOffset = 9;

public:
    RECORD(NotificationVidezevudChests)
};
DESCRIBE(NotificationVidezevudChests, Base<NotificationItem>, _videzevudNotificationHourOffset)

class NotificationWeekendOffer final : public Reminder {
    void ScheduleLocal() override {
        const DateTime start = Session().VillageController->PersonalOffersController->NextWeekendOfferStartTime();
        const DateTime now = GameTime();
        if (now < start && start < now.AddDays(7)) Remind(DateTimeExtensions::UtcToLocal(start));
    }

public:
    RECORD(NotificationWeekendOffer)
};
DESCRIBE(NotificationWeekendOffer, Base<NotificationItem>)

// ---- Expiring or idle

class NotificationPremiumWarning final : public Reminder {
    void ScheduleLocal() override {
        const auto& videzevud = PlayerBuildings().Videzevud();
        if (videzevud.IsPremiumAccount())
            Remind(
                DateTimeExtensions::UtcToLocal(videzevud.PremiumAccountEndTime().AddMinutes(-_premiumWarningMinutes)));
    }
    int32_t _premiumWarningMinutes = 60;

public:
    RECORD(NotificationPremiumWarning)
};
DESCRIBE(NotificationPremiumWarning, Base<NotificationItem>, _premiumWarningMinutes)

class NotificationSmithyWarning final : public Reminder {
    void ScheduleLocal() override {
        const DateTime now = Now();
        if ((now - Profile::Instance().MiscSettings.LastSmithTime).TotalDays() >= _smithIdleDays)
            Remind(now.AddDays(_smithDaysForReminder));
    }
    int32_t _smithIdleDays = 3, _smithDaysForReminder = 4;

public:
    RECORD(NotificationSmithyWarning)
};
DESCRIBE(NotificationSmithyWarning, Base<NotificationItem>, _smithIdleDays, _smithDaysForReminder)

}
