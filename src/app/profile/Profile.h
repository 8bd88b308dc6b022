#pragma once

#include "app/profile/AuthenticationSettings.h"
#include "app/profile/MiscSettings.h"
#include "app/profile/SmallSettings.h"
#include "app/singletons/SingletonSceneObject.h"
#include "core/storage/BinaryStorageLocalPrefs.h"

/// What the client remembers between runs. Callers change the fields of a group directly, and then call a Save. The
/// profile is also saved whenever the application is paused; quitting writes nothing by itself.
///
///     Profile::Instance().SoundSettings.MusicEnabled = false;
///     Profile::Instance().Save();
class Profile : public BX::Core::Engine::SingletonSceneObject<Profile> {
public:
    static constexpr int32_t ProfileVersion = 2; ///< of the stored form

    ::DeviceInfoSettings DeviceInfoSettings;
    ::DebugSettings DebugSettings;
    ::SoundSettings SoundSettings;
    ::LocalizationSettings LocalizationSettings;
    ::MiscSettings MiscSettings;
    ZR_Client::UI::Common::SelectedStorage SelectedStorage;
    ::AuthenticationSettings AuthenticationSettings;
    std::string PlayerLastBundleVersion; ///< the application's version when the profile was last reset

    void Load();
    void Save();
    // Only that group, with the others as they were last loaded or saved. After a reset everything is saved.
    void SaveAuthenticationSettings();
    void SaveMiscSettings();

    // Neither writes anything.
    void Reset();
    void ResetAccountData();

    /// Called for each village that arrives.
    void OnVillageLoad();
    /// Saves, and gives the stored image, which has no secrets in it.
    base::Bytes ToByteArray();

    /// Brings what an older version has stored into the present form.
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
    bool m_wasReset = false; // since the last full save
};
