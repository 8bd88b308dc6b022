/*
 * Provides the fixture for reminder tests: a village, a main program whose events tests raise by
 * hand, and a temporary data folder in which the notices are written. The fixture itself plays the
 * village that the notification manager asks for its data, and records the log events sent to the
 * host. Its constructor sets the time zone and starts the manager, and its destructor stops it
 * while Program and Player still exist.
 */
#pragma once

#include "TempFolder.h"
#include "app/AsyncHeadless.h"
#include "app/launch/MainManagerBase.h"
#include "app/profile/Profile.h"
#include "engine/device/DeviceStore.h"
#include "engine/device/Folders.h"
#include "services/reminders/IReminderVillage.h"
#include "services/reminders/LocalNotificationManager.h"
#include "services/reminders/Notice.h"
#include "village/TestVillage.h"

struct TestProgram final : Vevozu::Engine::MainManagerCore {
    TestProgram() { BX::Core::SingletonManual<IMainManager>::SetInstance(this); }
    GameState State = GameState::Village;
    GameState CurrentGameState() const override { return State; }
    bool IsHost() const override { return false; }
    bool IsLocalBattleLogic() const override { return true; }
    bool IsRemoteBattleLogic() const override { return false; }
    bool IsReplay() const override { return false; }
    void Tick() override {}
    void LateTick() override {}
};

// Points the persistent data folder to a temporary one for as long as this lives. As the first
// base of the fixture it is built before the others and destroyed after them, so they see only the
// temporary path.
struct TestDataFolder {
    TempFolder Data;
    // After the swap m_path holds the previous path, which the same swap in the destructor puts
    // back.
    TestDataFolder() { std::swap(engine::Folders::PersistentData, m_path); }
    ~TestDataFolder() { std::swap(engine::Folders::PersistentData, m_path); }

private:
    std::filesystem::path m_path = Data.Path;
};

/// A player in the village on Saturday, 14 March, at 15:09:26.
struct RemindersTestBase : TestDataFolder, AsyncHeadless, ZR_Client::Notifications::IReminderVillage {
    RemindersTestBase() {
        setenv("TZ", "UTC", 1);
        tzset();
        // This field is static, so a value from an earlier test would otherwise remain.
        ZR_Client::Notifications::LocalNotificationManager::LastNotificationIntentEvent.clear();
        Start();
    }
    ~RemindersTestBase() override {
        End();
        Profile::FreeInstance();
    }
    void Start() { Await(ZR_Client::Notifications::LocalNotificationManager::CreateInstanceAsync(&Program)); }
    void End() { Await(ZR_Client::Notifications::LocalNotificationManager::DisposeInstanceAsync()); }

    const VillageSessionBase& Village() const override { return Player; }
    void SendLogEventToHost(const std::string& name, const std::string& key, const std::string& value) override {
        Events.push_back(name + " " + key + " " + value);
    }

    static std::string FormatMinute(base::DateTime time) { return time.ToString("MM-dd HH:mm"); }
    /// Returns the planned notifications and their times, if the player leaves now.
    std::map<std::string, std::vector<std::string>> GetPlannedNotices() {
        // Losing the focus makes the manager write the notices, and gaining it below removes them.
        // So this can be called repeatedly, with the clock or the player changed in between.
        Program.EventApplicationFocus.SafeInvoke(false);
        std::map<std::string, std::vector<std::string>> plan;
        for (const int32_t id : Folder.GetIds(NoticeFolder::State::Waiting)) {
            const auto notice = Folder.Read(id, NoticeFolder::State::Waiting);
            plan[notice->IntentData].push_back(FormatMinute(notice->FireTime));
            Texts[notice->IntentData] = notice->Title + ": " + notice->Text;
        }
        Program.EventApplicationFocus.SafeInvoke(true);
        return plan;
    }

    engine::DeviceStore Store{Data.Path};
    TestVillage Player;
    VillageController& Owner = *Player.VillageController;
    TestProgram Program;
    const NoticeFolder Folder{Data / "reminders"};
    std::vector<std::string> Events;
    std::map<std::string, std::string> Texts;
    // Optional, so that a test can take the player out of the village and back.
    std::optional<BX::Core::Registered<IReminderVillage>> VillageRegistration{*this};
};
