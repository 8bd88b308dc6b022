/*
 * Checks which settings survive a restart, a new build, a change of account, damaged data and
 * older formats. Most tests change the Profile instance, save it, and read it again after the
 * application and its DeviceStore have been rebuilt on the same temporary folder. The application
 * uses the store, so it is ended first and started last. Some facts about the device and the data
 * folder are global, and tests that change them put them back.
 */
#include "app/profile/Profile.h"

#include "TempFolder.h"
#include "app/device/BXInfoHelperCombo.h"
#include "app/profile/FriendLink.h"
#include "base/InviteKey.h"
#include "base/ManualClock.h"
#include "engine/Headless.h"
#include "engine/device/DeviceStore.h"
#include "engine/device/Folders.h"
#include "game/data/kinds/Arenas.h"

#include <gmock/gmock.h>

namespace {

using testing::HasSubstr;
using testing::Not;

struct ProfileTest : engine::Headless {
    // App belongs to the base class and would outlive the members below. It has to end before the
    // store and the folder go.
    ~ProfileTest() override { App.reset(); }
    /// Ends the program without saving the profile, and starts it again.
    void KillAndRestart() {
        // Only what has reached the folder survives, because both the application and the store
        // are built anew.
        App.reset();
        Store.reset();
        Store.emplace(Folder.Path);
        App.emplace(engine::ApplicationOptions{.IsHeadless = true});
    }
    // The order matters: the store opens this folder when it is constructed, and it is destroyed
    // before the folder.
    TempFolder Folder;
    base::ManualClock Clock;
    std::optional<engine::DeviceStore> Store{Folder.Path};
};

TEST_F(ProfileTest, IsLoadedAsItWasSaved) {
    {
        Profile& profile = Profile::Instance();
        EXPECT_EQ(profile.AuthenticationSettings.BattlePort, -1);
        EXPECT_TRUE(profile.MiscSettings.IsNeedSendDeviceInfo);
        profile.AuthenticationSettings.PlayerToken = "T0ken";
        profile.AuthenticationSettings.PlayerName = "Ulf";
        profile.AuthenticationSettings.UpdateVersion = 12;
        profile.AuthenticationSettings.LastMods = {.ArenaType = ArenaType::Paris};
        // The largest value shows that the whole unsigned range is kept. It wouldn't fit into a
        // signed 64-bit number.
        profile.DeviceInfoSettings.TimeStamp = UINT64_MAX;
        profile.DeviceInfoSettings.Password = "Passw0rd";
        profile.SoundSettings.MusicVolume = 0.5f;
        profile.DebugSettings.SetButton("chat", {1.5f, -2});
        // The 300 milliseconds are there to get lost: the time read back below has none.
        profile.MiscSettings.LastSmithTime = Clock.UtcNow().AddMilliseconds(300);
        profile.MiscSettings.ViewedNews = {4, 5};
        profile.SaveMiscSettings(); // the first save of a new profile includes all settings
        const std::string savedData(base::AsText(profile.ToByteArray()));
        // The length is needed because the text contains zero bytes: 5 characters of 2 bytes make
        // 10. Without it, the string would end after the "T".
        const std::string tokenInUtf16("T\0000\0k\0e\0n\0", 10); // "\0000" is a zero byte and the digit 0
        EXPECT_THAT(savedData, Not(HasSubstr(tokenInUtf16))) << "secrets are stored separately";
        // This change must not reach the storage, since the next save is only for another group of
        // settings. After the restart the volume is 0.5 again.
        profile.SoundSettings.MusicVolume = 1;
        profile.SaveAuthenticationSettings();
    }
    // The restart creates a new Profile, so the reference to the old one is confined to the block
    // above.
    KillAndRestart();
    const Profile& profile = Profile::Instance();
    EXPECT_EQ(profile.AuthenticationSettings.PlayerToken, "T0ken");
    EXPECT_EQ(profile.AuthenticationSettings.PlayerName, "Ulf");
    EXPECT_EQ(profile.AuthenticationSettings.UpdateVersion, 12);
    EXPECT_EQ(profile.AuthenticationSettings.LastMods->ArenaType, ArenaType::Paris);
    EXPECT_EQ(profile.AuthenticationSettings.ApiGatewayUrl(), "http://127.0.0.1:8470/");
    EXPECT_EQ(profile.DeviceInfoSettings.TimeStamp, UINT64_MAX);
    EXPECT_EQ(profile.DeviceInfoSettings.Password, "Passw0rd");
    EXPECT_EQ(profile.SoundSettings.MusicVolume, 0.5f) << "the last save was only for the authentication settings";
    // OffsetX is the second of the two values given to SetButton, after 1.5.
    EXPECT_EQ(profile.DebugSettings.TryGetButton("chat")->OffsetX, -2);
    // This time is saved in whole seconds and without its kind.
    EXPECT_EQ(profile.MiscSettings.LastSmithTime, Clock.UtcNow().WithKind(base::DateTimeKind::Unspecified));
    EXPECT_EQ(profile.MiscSettings.ViewedNews, (BXList<int32_t>{4, 5}));
    EXPECT_TRUE(profile.MiscSettings.IsNeedSendDeviceInfo) << "the first save includes the defaults of a new profile";
    // The test doesn't set this field. The profile fills it in by itself.
    EXPECT_EQ(profile.PlayerLastBundleVersion, BXInfoHelperCombo::BundleVersion());
}

TEST_F(ProfileTest, APlayerHasASeparateProfileForEachFriendsServers) {
    // The folder is a global setting, restored at the end for the tests that follow.
    const auto previousFolder = engine::Folders::PersistentData;
    // Restarts the game with a link, as if the player had entered it. The folder is first set back
    // to the common one, then Choose picks the folder for the link, and only then may the store
    // open it. The returned reference is valid until the next call, which ends the application.
    const auto startWith = [&](const std::string& server) -> const AuthenticationSettings& {
        App.reset();
        Store.reset();
        engine::Folders::PersistentData = Folder.Path;
        FriendLink::Choose(server);
        Store.emplace(engine::Folders::PersistentData);
        App.emplace(engine::ApplicationOptions{.IsHeadless = true});
        return Profile::Instance().AuthenticationSettings;
    };
    // The key consists of 32 equal bytes, so its number alone tells friends apart: 1 is Bob, 2 is
    // someone else.
    const auto makeLink = [](const std::string& address, uint8_t key) {
        return "https://" + address + base::InviteKey{base::Bytes(32, key), base::Bytes(16, 7)}.ToPath();
    };
    const std::string bobsLink = makeLink("192.168.1.20:8470", 1);

    // The player's own servers, those of two friends, and Bob's again.
    startWith("");
    Profile::Instance().AuthenticationSettings.PlayerToken = "Home";
    Profile::Instance().Save();
    // Spaces, a final slash and a line break around a pasted link are ignored.
    EXPECT_EQ(startWith(" " + bobsLink + "/\n").ApiGatewayUrl(), bobsLink);
    EXPECT_EQ(Profile::Instance().AuthenticationSettings.PlayerToken, "");
    Profile::Instance().AuthenticationSettings.PlayerToken = "At Bob's";
    Profile::Instance().Save();
    EXPECT_EQ(startWith(makeLink("eve.example:8470", 2)).PlayerToken, "");
    EXPECT_EQ(startWith(makeLink("10.0.0.5:8470", 1)).PlayerToken, "At Bob's")
        << "Bob's servers have a new address, but the same key";
    EXPECT_EQ(startWith("").ApiGatewayUrl(), makeLink("10.0.0.5:8470", 1))
        << "without a link, the last one is used again";

    // The connection to a battle: on a friend's servers, on this machine, and on another one.
    const auto configuration = startWith("").BattleConnectionConfig("rudp://192.168.1.20:8472/", "key");
    EXPECT_EQ(configuration.Url + " " + configuration.Secret, "rudp://10.0.0.5:8472 key")
        << "the IP address is the one in the friend's link";
    // The word "none" leads back to the player's own servers, where the token saved at the
    // beginning is still stored. The choice lasts, so the two checks below are made without a
    // friend's link.
    EXPECT_EQ(startWith("none").PlayerToken, "Home");
    EXPECT_EQ(startWith("").BattleConnectionConfig("rudp://127.0.0.1:40123", "key").Secret, "")
        << "connections on this machine need no secret";
    EXPECT_EQ(startWith("").BattleConnectionConfig("rudp://192.168.1.20:8472", "key").Secret, "key");

    // In order: http instead of https, a key that lacks its last character, an additional path, no
    // key at all, and a port above 65535.
    for (const std::string& invalidLink :
         {std::string("http") + bobsLink.substr(5), bobsLink.substr(0, bobsLink.size() - 1), bobsLink + "/x",
          std::string("https://192.168.1.20:8470"), makeLink("192.168.1.20:99999", 1)})
        EXPECT_THROW(FriendLink::Choose(invalidLink), base::Exception) << invalidLink;
    engine::Folders::PersistentData = previousFolder;
}

TEST_F(ProfileTest, ANewBuildDropsDataOfTheOldOne) {
    Profile::Instance().AuthenticationSettings.UpdateVersion = 12;
    Profile::Instance().AuthenticationSettings.LogEventsToSend = {"{}"};
    Profile::Instance().AuthenticationSettings.PlayerID = 7;
    Profile::Instance().Save();
    // One more character is enough to make this another build. It is removed again at the end,
    // because the facts about the device outlive this test.
    engine::Device::Current().Facts.ApplicationVersion += "1";
    KillAndRestart();
    const auto& settings = Profile::Instance().AuthenticationSettings;
    EXPECT_EQ(settings.UpdateVersion, -1);
    EXPECT_TRUE(settings.LogEventsToSend.empty());
    // Only data tied to the build is dropped. The player remains the same.
    EXPECT_EQ(settings.PlayerID, 7);
    EXPECT_EQ(settings.ClientVersion, BXInfoHelperCombo::GetBuildVersion());
    engine::Device::Current().Facts.ApplicationVersion.pop_back();
}

/// The e-mail address and the port stay: the login form shows the address, and ClearBH resets the port.
TEST_F(ProfileTest, AnotherAccountDoesNotInheritAccountData) {
    Profile& profile = Profile::Instance();
    profile.AuthenticationSettings.PlayerEmail = "ulf@example.org";
    profile.AuthenticationSettings.PlayerToken = "T";
    profile.AuthenticationSettings.BattleExitToken = "E";
    profile.AuthenticationSettings.BattlePort = 7000;
    profile.MiscSettings.BloodEnabled = false;
    profile.MiscSettings.WinsInRowCount = 3;
    // The two groups of settings are each reset in part: the choice about blood belongs to the
    // device and stays, while the count of wins belongs to the account and goes back to 0.
    profile.ResetAccountData();
    EXPECT_EQ(profile.AuthenticationSettings.PlayerEmail, "ulf@example.org");
    EXPECT_EQ(profile.AuthenticationSettings.PlayerToken, "");
    EXPECT_TRUE(profile.AuthenticationSettings.IsAutoRegistrationSkipped);
    EXPECT_EQ(profile.AuthenticationSettings.BattlePort, 7000);
    EXPECT_FALSE(profile.MiscSettings.BloodEnabled);
    EXPECT_EQ(profile.MiscSettings.WinsInRowCount, 0);
    // MaxValue stands for a missing time, as it does after damaged data.
    EXPECT_EQ(profile.MiscSettings.LastSmithTime, base::DateTime::MaxValue);
    profile.AuthenticationSettings.ClearBH(); // forgets the battle
    EXPECT_EQ(profile.AuthenticationSettings.BattlePort, -1);
    EXPECT_EQ(profile.AuthenticationSettings.BattleExitToken, "E") << "the next login sends it";
}

TEST_F(ProfileTest, AnEmptyStorageHasItsOwnDefaults) {
    MiscSettings misc;
    std::vector<bool> censorStates;
    // Subscribed before loading, because Load itself raises the event, and exactly once.
    misc.EventObsceneCensorEnabledChanged += [&](bool isEnabled) { censorStates.push_back(isEnabled); };
    misc.Load(BX::Core::Engine::BinaryStorageLocalPrefs("none"));
    EXPECT_THAT(censorStates, testing::ElementsAre(true));
    // A new profile has true here. False is the value for a storage without this key, so the two
    // sets of defaults must not be merged.
    EXPECT_FALSE(misc.IsNeedSendDeviceInfo);
    EXPECT_EQ(misc.CurrentGroupChannelId, 0);
    EXPECT_EQ(misc.CurrentControlType, InputType::Third);
    // The clock moves only when a test moves it, so the times are exactly equal.
    EXPECT_EQ(misc.CreateDate, Clock.UtcNow());
    EXPECT_EQ(misc.LastLoadingBattleAdviceWasGeneric.Count(), 7); // one for each arena
}

TEST_F(ProfileTest, DamagedDataCountsAsMissing) {
    Profile::Instance().AuthenticationSettings.PlayerName = "Ulf";
    Profile::Instance().Save();
    // Opens the storage that the profile has just saved. It is loaded first, so that values which
    // aren't overwritten, such as the name, are still there after Save.
    BX::Core::Engine::BinaryStorageLocalPrefs storage("save");
    storage.Load();
    // The text is neither a number, a time nor a list, so each of these keys fails in its own way.
    // Loading must go on regardless.
    for (const char* key : {"DeviceInfo_TimeStamp", "DeviceInfo_PrivacyPolicyEventId", "BattleStartTime",
                            "LastSmithTime", "ViewedNews", "AccountExtra"})
        storage.SetString(key, "yesterday");
    storage.Save();
    Profile::Instance().Load();
    EXPECT_EQ(Profile::Instance().AuthenticationSettings.PlayerName, "Ulf");
    EXPECT_EQ(Profile::Instance().AuthenticationSettings.BattleEndTime, base::DateTime::MinValue)
        << "its key is BattleStartTime";
    // The defaults differ: a damaged end of a battle becomes the earliest time, but a damaged
    // smith time the latest.
    EXPECT_EQ(Profile::Instance().MiscSettings.LastSmithTime, base::DateTime::MaxValue);
}

TEST_F(ProfileTest, OlderFormatsAreUpdated) {
    // Version 0 stored the number of the last login service; 0 could also mean Game Center. Later versions store a set
    // with a bit for each service.
    struct Case {
        // The first four fields describe the stored data, the last two what the update must make
        // of it.
        int32_t Version, LastService;
        const char *Password, *GameCenter;
        int32_t Services, NewVersion;
    };
    constexpr int32_t SavedValue = 77;
    // Service 3 becomes 1 << 3 = 8. Service 0 becomes 1 << 0 = 1 where the password "P" is stored,
    // even beside a Game Center name, and 16 in the case before it. From version 1 on the saved
    // set is kept. Version 3 is newer than the update's target and isn't lowered to 2.
    const Case cases[] = {{0, 3, "", "", 8, 2},          {0, 0, "", "G", 16, 2},        {0, 0, "P", "G", 1, 2},
                          {1, 3, "", "", SavedValue, 2}, {2, 3, "", "", SavedValue, 2}, {3, 3, "", "", SavedValue, 3}};
    for (const Case& stored : cases) {
        SCOPED_TRACE(stored.Version);
        BX::Core::Engine::BinaryStorageLocalPrefs storage("old");
        storage.SetString("PlayerLastBundleVersion", "1.0.1");
        // Version 0 is recognised by the absence of this key.
        if (stored.Version) storage.SetInt("ProfileVersion", stored.Version);
        // Written for version 0 as well, where the update has to replace it.
        storage.SetInt("AvailableAuthorizeServices", SavedValue);
        storage.SetInt("LastAuthorizeService", stored.LastService);
        storage.SetString("PlayerGameCenter", stored.GameCenter);
        // The password is a secret, so it lies in the device store and not in the storage passed
        // to the update. Each case overwrites that of the case before.
        Store->SetSecret("PlayerPassword", stored.Password);
        Profile::UpdateToLatestVersion(storage);
        EXPECT_EQ(storage.GetInt("AvailableAuthorizeServices"), stored.Services);
        EXPECT_EQ(storage.GetInt("ProfileVersion"), stored.NewVersion);
        // The update to version 2 writes this key, to mark the last battle as over.
        EXPECT_EQ(storage.HasKey("BattleStartTime"), stored.Version < 2);
    }
}

}
