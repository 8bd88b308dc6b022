#pragma once

#include "app/profile/AuthenticationSettings.h"
#include "app/profile/MiscSettings.h"
#include "app/profile/SmallSettings.h"
#include "app/singletons/SingletonSceneObject.h"
#include "core/storage/BinaryStorageLocalPrefs.h"

/// The settings that the client keeps between runs. Callers change the fields of a group directly, then call one of the
/// Save functions. The profile is also saved when the application is paused and when it quits.
///
///     Profile::Instance().SoundSettings.MusicEnabled = false;
///     Profile::Instance().Save();
class Profile : public BX::Core::Engine::SingletonSceneObject<Profile> {
public:
    static constexpr int32_t ProfileVersion = 2; ///< of the stored format

    ::DeviceInfoSettings DeviceInfoSettings;
    ::DebugSettings DebugSettings;
    ::SoundSettings SoundSettings;
    ::LocalizationSettings LocalizationSettings;
    ::MiscSettings MiscSettings;
    ZR_Client::UI::Common::SelectedStorage SelectedStorage;
    ::AuthenticationSettings AuthenticationSettings;
    std::string PlayerLastBundleVersion; ///< the application version at the last reset of the profile

    void Load();
    void Save();
    // These save only their group; the other groups keep their stored values. After a reset, everything is saved.
    void SaveAuthenticationSettings();
    void SaveMiscSettings();

    // These don't save anything.
    void Reset();
    void ResetAccountData();

    /// Called after each login, when the player's village has been received.
    void OnVillageLoad();
    /// Saves the profile and returns the saved data, without the passwords and tokens, which are stored elsewhere.
    base::Bytes ToByteArray();

    /// Converts data stored by an older version to the current format.
    static void UpdateToLatestVersion(BX::Core::IStorage& storage);

    RECORD(Profile)

protected:
    void Init() override;
    void DeInit() override;

private:
    void OnPause(bool isPaused) override;
    template <class F> void ForEachGroup(F action);
    template <class Group> void SaveOnly(const Group& group);

    base::Ref<DefaultServerSettingsContainer> m_defaultServerSettings;
    BX::Core::Engine::BinaryStorageLocalPrefs m_storage{"save"};
    bool m_wasReset = false; // since the last complete save
};
