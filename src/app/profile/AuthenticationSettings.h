#pragma once

#include "app/settings/ServerSettings.h"
#include "core/storage/IStorage.h"
#include "game/data/records/BattleHostRecords.h"
#include "game/data/records/SocialRecords.h"
#include "net/udp/RudpConfiguration.h"
#include "protocol/AuthorizeType.h"

/// The player's account, the server that it belongs to, and the battle that the player can return to. Passwords, tokens
/// and the secret battle key are only stored in the device's secure storage, never in the profile itself. Call
/// Profile::SaveAuthenticationSettings to save changes.
class AuthenticationSettings {
public:
    // ---- The chosen server, and data that belongs to it. A new build or another default server resets both.

    /// Equal to the default, unless another server was chosen.
    base::Ref<::ServerSettings> ServerSettings;
    const base::Ref<::ServerSettings>& DefaultServerSettings() const noexcept { return m_defaultServer; }
    /// Must be called before the first Load.
    void SetDefaultServerSettings(base::Ref<::ServerSettings> settings) { m_defaultServer = std::move(settings); }
    const std::string& ApiGatewayUrl() const { return ServerSettings->ApiGatewayUrl; }
    std::string MasterServerAlias() const { return ServerSettings->Alias.value_or(""); }
    int32_t UpdateVersion{};                ///< of the most recently loaded balance files
    BXList<std::string> TutorialFinishData; ///< JSON of finished tutorial screens that the host doesn't know of yet
    BXList<std::string> LogEventsToSend;    ///< JSON of analytics events that couldn't be sent
    int32_t ClientVersion{};                ///< the build number

    // ---- The account

    int32_t PlayerID{}; ///< -1 if there is none
    std::string PlayerName, PlayerPassword, PlayerToken;
    base::DateTime TokenExpires; ///< not stored
    std::string PlayerEmail;
    bool PlayerEmailActivated{};
    std::string PlayerFacebook, PlayerVK, PlayerGameCenter; ///< linked accounts
    ZR_MultiplayerCore::AuthorizeType AvailableAuthorizeServices{};
    ZR_Core::AppleCredentialsData AppleCredentialsData;
    bool IsPrivacyPolicyAccepted{};
    bool IsAutoRegistrationSkipped{}; ///< the player logs in manually, and no new account is created
    bool SentNotificationRequest{}, AcceptNotifications{};

    // ---- The current battle. It exists if the port is above 0.

    int32_t BattleID{};
    std::string BattleIP, BattleDomainName;
    int32_t BattlePort{};
    base::DateTime BattleEndTime;
    ArenaType LastArenaType{};
    BattleMode LastBattleMode{};
    std::optional<ZR_Core::BattleModsArenaDesc> LastMods;
    int32_t BattleConnectAttempsCount{};
    std::string BalancePublicKey; ///< from the last login; restored if the player returns to the battle without a login
    std::string SecretBattleKey;
    /// Returns the configuration for connecting to a battle. `url` is the address that the servers gave, such as
    /// "rudp://127.0.0.1:40123". A friend's servers only know their local address, so the host of the URL is replaced
    /// by that of the invite link. Unless the connection is local, it is encrypted with the key.
    BX::Network::Rudp::RudpConfiguration BattleConnectionConfig(std::string url, std::string key) const;
    std::string BattleExitToken; ///< from the last battle that the player left; sent with the next login

    void Load(const BX::Core::IStorage& storage);
    void Save(BX::Core::IStorage& storage) const;
    void Reset();
    /// Clears the account when the player logs out. The next start asks for a login.
    void ResetAccountData();
    /// Clears the battle.
    void ClearBH();

private:
    void ResetServerChoice();
    base::Ref<::ServerSettings> m_defaultServer = base::Make<::ServerSettings>();
};
