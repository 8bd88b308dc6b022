/*
 * Loads, saves and resets the settings for the chosen server, the account and the last battle.
 * Three tables link storage keys to members, so that the same rows serve every operation, and a
 * new setting usually needs only a new row. The tables differ in lifetime: server data survives
 * only while build and default server stay the same, whereas account and battle data are loaded in
 * any case. The server choice, ClientVersion and TokenExpires are in no table, so the methods
 * handle them one by one.
 */
#include "app/profile/AuthenticationSettings.h"

#include "app/device/BXInfoHelperCombo.h"
#include "app/profile/SettingsTable.h"
#include "base/Format.h"
#include "logging/Debug.h"
#include "net/core/Uri.h"

using BX::Core::IStorage;

/// Data that belongs to the chosen server. A new build or another default server resets it.
static const SettingsTable<AuthenticationSettings>& ServerDataTable() {
    using A = AuthenticationSettings;
    // Built once, at the first call, and shared by all instances; the rows hold pointers to
    // members and no values.
    static const SettingsTable<A> table{
        {"UpdateVersion", &A::UpdateVersion, {.Absent = -1}},
        {"TutorialFinishData", &A::TutorialFinishData, {.ResetAccountData = {{}}}},
        {"LogEventsToSend", &A::LogEventsToSend, {.ResetAccountData = {{}}}},
    };
    return table;
}

// Data of the player's account. Load reads it even after a change of build or default server, so
// an update doesn't log the player out.
static const SettingsTable<AuthenticationSettings>& AccountTable() {
    using A = AuthenticationSettings;
    constexpr auto Secret = SettingFormat::Secret;
    static const SettingsTable<A> table{
        {"PlayerID", &A::PlayerID, {.Absent = -1, .ResetAccountData = -1}},
        {"PlayerName", &A::PlayerName, {.Absent = "Player", .ResetAccountData = "Player"}},
        {"PlayerPassword", &A::PlayerPassword, {.ResetAccountData = ""}, Secret},
        {"PlayerToken", &A::PlayerToken, {.ResetAccountData = ""}, Secret},
        {"PlayerEmail", &A::PlayerEmail},
        {"PlayerEmailActivated", &A::PlayerEmailActivated},
        {"PlayerFacebook", &A::PlayerFacebook, {.ResetAccountData = ""}},
        {"PlayerVK", &A::PlayerVK, {.ResetAccountData = ""}},
        {"PlayerGameCenter", &A::PlayerGameCenter, {.ResetAccountData = ""}},
        {"SentNotificationRequest", &A::SentNotificationRequest},
        {"AcceptNotifications", &A::AcceptNotifications},
        {"AvailableAuthorizeServices",
         &A::AvailableAuthorizeServices,
         {.ResetAccountData = ZR_MultiplayerCore::AuthorizeType{}}},
        {"IsPrivacyPolicyAccepted_V2", &A::IsPrivacyPolicyAccepted},
        {"IsAutoRegistrationSkipped", &A::IsAutoRegistrationSkipped, {.ResetAccountData = true}},
        {"AppleCredentialsData",
         &A::AppleCredentialsData,
         {.ResetAccountData = ZR_Core::AppleCredentialsData()},
         Secret},
        {"BattleExitToken", &A::BattleExitToken, {}, Secret},
    };
    return table;
}

// Data of the last battle. ResetAccountData leaves it alone; ClearBH and Reset clear it.
static const SettingsTable<AuthenticationSettings>& BattleTable() {
    using A = AuthenticationSettings;
    static const SettingsTable<A> table{
        {"BattleID", &A::BattleID, {.Reset = -1}},
        {"BattleIP", &A::BattleIP},
        {"BattleDomainName", &A::BattleDomainName},
        {"BattlePort", &A::BattlePort, {.Reset = -1}},
        {"BattleStartTime", &A::BattleEndTime, {}, SettingFormat::Ticks}, // the key still has an old name
        {"BattleArenaType", &A::LastArenaType},
        {"LastBattleMode", &A::LastBattleMode},
        {"LastMods", &A::LastMods},
        {"BattleConnectAttempsCount", &A::BattleConnectAttempsCount},
        {"BalancePublicKey", &A::BalancePublicKey},
        {"SecretBattleKey", &A::SecretBattleKey, {}, SettingFormat::Secret},
    };
    return table;
}

// ---- The chosen server

static base::Ref<ServerSettings> ReadServerSettings(const IStorage& storage,
                                                    base::Ref<ServerSettings> defaultSettings) {
    const std::string text = storage.GetString("ServerGatewaySettings");
    // Covers both a missing key and an empty value.
    if (text.empty()) return defaultSettings;
    try {
        // Fills a new object, so that text which fails halfway can't leave the default settings
        // partly overwritten.
        const auto settings = base::Make<ServerSettings>();
        JsonSerializer::Populate(*settings, text);
        return settings;
    } catch (const base::FormatException& error) {
        Debug::LogWarning("Server settings deserialization is failed with error: " + error.Message());
        return defaultSettings;
    }
}

// The choice and the data that depends on it are reset together, as the data would be meaningless
// for another server.
void AuthenticationSettings::ResetServerChoice() {
    ServerSettings = m_defaultServer;
    ServerDataTable().Reset(*this);
}

// ---- All settings

void AuthenticationSettings::Load(const IStorage& storage) {
    // HasKey tells a store that was never written from one whose saved name happens to be empty.
    const bool isSameServer = storage.HasKey("DefaultServerGatewaySettingsName") &&
                              storage.GetString("DefaultServerGatewaySettingsName") == m_defaultServer->Name();
    // Both must match. If the saved build was 10 and this one is 11, the player's choice of server
    // is dropped and the default applies; -1 stands for a missing number.
    if (isSameServer && storage.GetInt("ClientVersion", -1) == BXInfoHelperCombo::GetBuildVersion()) {
        ServerSettings = ReadServerSettings(storage, m_defaultServer);
        ServerDataTable().Load(*this, storage);
    } else {
        ResetServerChoice();
    }
    AccountTable().Load(*this, storage);
    BattleTable().Load(*this, storage);
    // The next Save stores this number, after which the same build accepts its server data again.
    ClientVersion = BXInfoHelperCombo::GetBuildVersion();
}

void AuthenticationSettings::Save(IStorage& storage) const {
    // Stores the name of the default server, not of the chosen one, because Load must detect that
    // the default has changed.
    storage.SetString("DefaultServerGatewaySettingsName", m_defaultServer->Name());
    storage.SetString("ServerGatewaySettings", JsonSerializer::ToJson(*ServerSettings));
    ServerDataTable().Save(*this, storage);
    AccountTable().Save(*this, storage);
    BattleTable().Save(*this, storage);
    storage.SetInt("ClientVersion", ClientVersion);
}

void AuthenticationSettings::Reset() {
    ResetServerChoice();
    AccountTable().Reset(*this);
    ClearBH();
    // Not part of any table, so it has to be cleared by hand here and in ResetAccountData.
    TokenExpires = {};
    ClientVersion = BXInfoHelperCombo::GetBuildVersion();
}

// Keeps the chosen server, unlike Reset, so that the player can log in there with another account.
void AuthenticationSettings::ResetAccountData() {
    ServerDataTable().ResetAccountData(*this);
    AccountTable().ResetAccountData(*this);
    TokenExpires = {};
}

// Returns the address and the secret for connecting to a battle.
BX::Network::Rudp::RudpConfiguration AuthenticationSettings::BattleConnectionConfig(std::string url,
                                                                                    std::string key) const {
    using BX::Network::Uri;
    const bool isFriendServer = ServerSettings->IsFriendServer();
    if (isFriendServer) url = base::Format("rudp://{0}:{1}", Uri::Parse(ApiGatewayUrl()).Host, Uri::Parse(url).Port);
    // Must be worked out before url is moved away below. A friend's server never counts as local,
    // even if its gateway has the loopback address.
    const bool isLocal = !isFriendServer && url.starts_with("rudp://127.0.0.1:");
    return {.Url = std::move(url), .Secret = isLocal ? "" : std::move(key)};
}

// Leaves the server choice and the account data untouched.
void AuthenticationSettings::ClearBH() { BattleTable().Reset(*this); }
