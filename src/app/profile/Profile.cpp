#include "app/profile/Profile.h"

#include "app/device/BXInfoHelperCombo.h"
#include "app/profile/FriendLink.h"
#include "base/Describe.h"
#include "engine/device/DeviceStore.h"

using BX::Core::IStorage;
using ZR_MultiplayerCore::AuthorizeType;

DESCRIBE(Profile, Base<engine::Component>, m_defaultServerSettings)

static const std::string KeyProfileVersion = "ProfileVersion";
static const std::string KeyPlayerLastBundleVersion = "PlayerLastBundleVersion";

void Profile::Init() {
    SingletonSceneObject::Init();
    if (m_defaultServerSettings) AuthenticationSettings.SetDefaultServerSettings(m_defaultServerSettings->Settings());
    if (const std::string link = FriendLink::Current(); !link.empty()) {
        const auto friendServer = base::Make<ServerSettings>();
        friendServer->ApiGatewayUrl = link;
        AuthenticationSettings.SetDefaultServerSettings(friendServer);
    }
    if (m_storage.IsAvailable())
        Load();
    else
        Reset();
}

void Profile::DeInit() {
    Save();
    SingletonSceneObject::DeInit();
}

void Profile::OnPause(bool isPaused) {
    if (isPaused) Save();
}

template <class F> void Profile::ForEachGroup(F action) {
    action(DeviceInfoSettings);
    action(DebugSettings);
    action(SoundSettings);
    action(LocalizationSettings);
    action(MiscSettings);
    action(SelectedStorage);
    action(AuthenticationSettings);
}

void Profile::Load() {
    m_storage.Load();
    UpdateToLatestVersion(m_storage);
    ForEachGroup([this](auto& group) { group.Load(m_storage); });
    PlayerLastBundleVersion = m_storage.GetString(KeyPlayerLastBundleVersion);
    m_wasReset = false;
}

void Profile::Save() {
    ForEachGroup([this](auto& group) { group.Save(m_storage); });
    m_storage.SetString(KeyPlayerLastBundleVersion, PlayerLastBundleVersion);
    m_storage.SetInt(KeyProfileVersion, ProfileVersion);
    m_storage.Save();
    m_wasReset = false;
}

template <class Group> void Profile::SaveOnly(const Group& group) {
    if (m_wasReset) return Save(); // otherwise the reset of the other groups would be lost if the program is killed
    group.Save(m_storage);
    m_storage.Save();
}
void Profile::SaveAuthenticationSettings() { SaveOnly(AuthenticationSettings); }
void Profile::SaveMiscSettings() { SaveOnly(MiscSettings); }

void Profile::Reset() {
    ForEachGroup([](auto& group) { group.Reset(); });
    PlayerLastBundleVersion = BXInfoHelperCombo::BundleVersion();
    m_wasReset = true;
}

void Profile::ResetAccountData() {
    MiscSettings.ResetAccountData();
    AuthenticationSettings.ResetAccountData();
    SelectedStorage.Reset();
    m_wasReset = true;
}

void Profile::OnVillageLoad() {
    MiscSettings.CurrentLeagueUntakenRewardValueNotified = 0;
    MiscSettings.NextLeagueUntakenRewardValueNotified = 0;
    AuthenticationSettings.IsAutoRegistrationSkipped = false;
    Save();
}

base::Bytes Profile::ToByteArray() {
    Save();
    return m_storage.GetAsByteArray();
}

// ---- Migration of older profiles

/// Replaces the bit number of the last login service with the flags of the available services. A missing number is 0,
/// which means Game Center if the player has an ID there and no password, and otherwise PlayerID.
static void UpdateTo001(IStorage& storage) {
    const int32_t last = storage.GetInt("LastAuthorizeService");
    const bool hasPassword = !engine::DeviceStore::Current().GetSecret("PlayerPassword").empty();
    const bool isGameCenter = last == 0 && !hasPassword && !storage.GetString("PlayerGameCenter").empty();
    storage.SetInt("AvailableAuthorizeServices",
                   isGameCenter ? static_cast<int32_t>(AuthorizeType::GameCenter) : int32_t(1u << (last & 31)));
    storage.DeleteKey("LastAuthorizeService");
}

/// Marks the last battle as over, so that the game doesn't try to return to it. Despite its name, the key stores the
/// time when the battle ends.
static void UpdateTo002(IStorage& storage) { storage.SetDateTime("BattleStartTime", base::DateTime::MinValue); }

void Profile::UpdateToLatestVersion(IStorage& storage) {
    static constexpr void (*steps[ProfileVersion])(IStorage&) = {&UpdateTo001, &UpdateTo002};
    int32_t version = storage.GetInt(KeyProfileVersion);
    if (version == 0 && !storage.HasKey(KeyPlayerLastBundleVersion)) return; // there is no stored profile yet
    for (; version >= 0 && version < ProfileVersion; storage.SetInt(KeyProfileVersion, version))
        steps[version++](storage);
}
