/*
 * Checks how the notification manager queues, numbers, sends and remembers notifications.
 * TestPlatform writes down what it is given, and a manual clock decides what is due. A test
 * creates a manager in one of the modes, schedules notifications, and then leaves the game with
 * OnApplicationForeground(false), calls Tick after moving the clock, or lets the platform report a
 * delivery. A further CreateManager stands for the next run, since it uses the same file in
 * Folder. The last test pins down the bytes of that file.
 */
#include "TempFolder.h"
#include "base/File.h"
#include "base/Hex.h"
#include "base/ManualClock.h"
#include "base/RecordJson.h"
#include "services/reminders/DefaultNotificationStorage.h"
#include "services/reminders/NotificationPlatformAndroid.h"
#include "services/reminders/NotificationPlatformManager.h"

#include <gmock/gmock.h>

namespace ZR_Client::Notifications {
namespace {

using namespace std::chrono_literals;
using Common::INotification;
using Common::Android::NotificationAndroid;
using testing::ElementsAre;
using testing::IsEmpty;

/// Records the notifications that it receives, but gives them no IDs.
struct TestPlatform final : Common::INotificationPlatform {
    std::vector<std::string> SentNotifications; // "title badge"
    base::Ref<INotification> CreateNotification() override {
        const auto notification = base::Make<NotificationAndroid>("channel");
        notification->SetBadgeNumber({}); // the default is 0, which would prevent automatic numbers
        return notification;
    }
    std::string GetLastNotificationEventId() override { return ""; }
    void ScheduleNotification(const base::Ref<INotification>& notification) override {
        // A missing badge number is written as -1, as in "plain -1".
        SentNotifications.push_back(notification->Title() + " " +
                                    base::ToText(notification->BadgeNumber().value_or(-1)));
        base::As<NotificationAndroid>(notification)->OnScheduled();
    }
    void CancelNotification(int32_t) override {}
    void DismissNotification(int32_t) override {}
    // Goes into the same list as the sent titles, so a test that expects exact titles also proves
    // that nothing was cancelled.
    void CancelAllScheduledNotifications() override { SentNotifications.push_back("cancelled all"); }
    void DismissAllDisplayedNotifications() override {}
    void OnForeground() override {}
    void OnBackground() override {}
    void Dispose() override {}
};

// Platform outlives the successive managers of a test, as the system outlives the runs of a game.
// Manager comes last and is therefore destroyed before the folder with its file.
struct PlatformManagerTest : testing::Test {
    base::ManualClock Clock;
    TempFolder Folder;
    const base::Ref<TestPlatform> Platform = base::Make<TestPlatform>();
    base::Ref<NotificationPlatformManager> Manager;

    void CreateManager(const char* mode, bool isStored = false) {
        const auto settings = base::Make<NotificationSettings>();
        // The doubled braces are literal ones for Format, which fills in {0} and {1}. The minimum
        // time of five seconds decides which notifications are too soon to be sent.
        base::Populate(*settings, base::Format(R"({{"_handleMode":"{0}","_storageEnabled":{1},
            "_minimumNotificationTime":"00:00:05"}})",
                                               mode, isStored ? "true" : "false"));
        // Cleared before the manager is created, so that whatever it sends at its start would be
        // noticed.
        Platform->SentNotifications.clear();
        // The new manager is built before the old one is released. Tests that want new
        // notifications stored therefore call OnApplicationForeground(false) first.
        Manager = base::Make<NotificationPlatformManager>(
            settings, base::Make<DefaultNotificationStorage>(Folder / "notifications"), Platform);
    }
    // The delay counts from the manual clock's present time. The result refers to the notification
    // that the manager keeps, so a caller can still change its ID.
    base::Ref<Common::PendingNotification> Schedule(const char* title, base::TimeSpan delay) {
        const auto notification = Manager->CreateNotification();
        notification->SetTitle(title);
        notification->SetDeliveryTime(Clock.Now() + delay);
        return Manager->ScheduleNotification(notification);
    }
    std::vector<std::string> Titles() const {
        std::vector<std::string> titles;
        for (const auto& pending : Manager->PendingNotifications()) titles.push_back(pending->Notification->Title());
        return titles;
    }
};

TEST_F(PlatformManagerTest, AQueueIsSentAndNumberedWhenThePlayerLeaves) {
    // In this mode nothing reaches the platform until the game goes to the background.
    CreateManager("Queue");
    for (const auto& [title, delay] :
         {std::pair<const char*, base::TimeSpan>("ten", 10h), {"nine", 9h}, {"eleven", 11h}, {"soon", 4s}})
        Schedule(title, delay);
    // The platform gives no IDs, so the manager has to. Equal or missing ones would collapse in
    // the set and make it smaller than 4.
    std::set<std::optional<int32_t>> ids;
    for (const auto& pending : Manager->PendingNotifications()) ids.insert(pending->Notification->Id());
    EXPECT_EQ(ids.size(), 4) << "each notification needs its own ID";
    EXPECT_THAT(Platform->SentNotifications, IsEmpty());

    Manager->OnApplicationForeground(false);
    // Numbers follow the delivery time, so nine hours gets 1, ten gets 2 and eleven gets 3, while
    // the sending runs from the latest to the earliest.
    EXPECT_THAT(Platform->SentNotifications, ElementsAre("eleven 3", "ten 2", "nine 1")); // 4 seconds is too soon
    EXPECT_FALSE(Manager->PendingNotifications()[0]->Notification->BadgeNumber())
        << "a number that remains would prevent the numbering of later notifications";

    std::string expired;
    Manager->EventLocalNotificationExpired += [&](auto& pending) { expired += pending.Notification->Title(); };
    // One second past the first delivery: "nine" has expired and "ten" hasn't. "soon" isn't
    // reported, so it was already dropped when the player left.
    Clock.Advance(9h + 1s);
    Manager->Tick();
    EXPECT_EQ(expired, "nine");

    const auto numbered = Manager->CreateNotification();
    numbered->SetTitle("numbered");
    numbered->SetBadgeNumber(7);
    numbered->SetDeliveryTime(Clock.Now() + 1h);
    Manager->ScheduleNotification(numbered);
    Schedule("plain", 2h);
    // "ten" and "eleven" went out the first time and aren't sent again, so the list below holds
    // the two new ones alone.
    Platform->SentNotifications.clear();
    Manager->OnApplicationForeground(false);
    // If one has its own number, the others get none.
    EXPECT_THAT(Platform->SentNotifications, ElementsAre("plain -1", "numbered 7"));
}

TEST_F(PlatformManagerTest, WithoutAQueueEachIsSentAtOnceAndPendingUntilItIsDelivered) {
    CreateManager("NoQueue");
    // The ID is set after the sending, on the manager's own object, so that the report below can
    // be matched to it.
    Schedule("axe", 1h)->Notification->SetId(5);
    EXPECT_THAT(Platform->SentNotifications, ElementsAre("axe -1"));
    Clock.Advance(2h);
    // The axe was due an hour ago, yet Tick leaves it pending: here it takes the platform's report
    // to remove it.
    Manager->Tick();
    EXPECT_THAT(Titles(), ElementsAre("axe"));

    int delivered = 0;
    Manager->EventLocalNotificationDelivered += [&](auto&) { ++delivered; };
    // A separate object, as a platform would deliver it; the ID 5 is what connects it to the axe.
    NotificationAndroid received("channel");
    received.SetId(5);
    // A report in the background raises no event and leaves the axe pending, so the second report
    // in the foreground can still deliver and remove it.
    Manager->InForeground = false;
    Platform->EventNotificationReceived.SafeInvoke(received);
    EXPECT_EQ(delivered, 0);
    Manager->InForeground = true;
    Platform->EventNotificationReceived.SafeInvoke(received);
    EXPECT_EQ(delivered, 1);
    EXPECT_THAT(Titles(), IsEmpty());
}

TEST_F(PlatformManagerTest, TheNextRunKnowsPendingNotifications) {
    CreateManager("NoQueue", /*isStored*/ true);
    Schedule("axe", 1h);
    Schedule("shield", 3h);
    Manager->OnApplicationForeground(false);
    // Between the two delivery times: the axe is over after one hour, and the shield has one more
    // to go.
    Clock.Advance(2h);
    CreateManager("NoQueue", /*isStored*/ true);
    EXPECT_THAT(Titles(), ElementsAre("shield"));
    // The platform got the shield in the first run, so the next run mustn't send it again.
    EXPECT_THAT(Platform->SentNotifications, IsEmpty());

    CreateManager("QueueClearAndReschedule", /*isStored*/ true); // the file still contains the shield
    EXPECT_THAT(Titles(), ElementsAre("shield"));
    Schedule("once", 1h); // not marked for rescheduling, unlike the shield from the file
    Manager->OnApplicationForeground(false);
    // "once" is still in the future, but only the shield was marked for rescheduling and returns.
    CreateManager("QueueClearAndReschedule", /*isStored*/ true);
    EXPECT_THAT(Titles(), ElementsAre("shield"));

    // An unreadable file counts as an empty one, and the manager starts without an error.
    base::WriteFile(Folder / "notifications", base::AsBytes("damaged"));
    CreateManager("NoQueue", /*isStored*/ true);
    EXPECT_THAT(Titles(), IsEmpty());
}

TEST_F(PlatformManagerTest, TheStoredFormIsFixed) {
    DefaultNotificationStorage storage(Folder / "notifications");
    // Reads the raw file instead of loading it with the storage class, since a change made to both
    // writing and reading would go unnoticed otherwise.
    const auto stored = [&](const Common::PendingNotifications& all) {
        storage.Serialize(all);
        return base::ToHex(base::ReadFile(storage.FileName));
    };
    // One byte for the version and four for a count of zero make ten hex digits.
    EXPECT_EQ(stored({}), "0000000000");
    const auto notification = Platform->CreateNotification();
    notification->SetId(7);
    notification->SetTitle("A");
    notification->SetGroup("");
    // Eight different bytes make their order visible: the file has them reversed, with the lowest
    // first.
    notification->SetDeliveryTime(base::DateTime(0x0102030405060708));
    // Numbers have their lowest byte first, so the ID 7 becomes 07000000. A text is its length and
    // its bytes, "A" being 01 and 41, and an empty one is a single 00. Optional values start with
    // a flag: the ID has 01 and four bytes, the absent badge number just 00.
    EXPECT_EQ(stored({base::Make<Common::PendingNotification>(notification)}), "00"       // version
                                                                               "01000000" // count
                                                                               "01"       // has an ID
                                                                               "07000000"
                                                                               "0141" // title
                                                                               "00"   // body
                                                                               "00"   // subtitle
                                                                               "00"   // group
                                                                               "00"   // has no badge number
                                                                               "0807060504030201");
}

}
}
