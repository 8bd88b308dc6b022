#pragma once

#include "app/settings/ServerSettings.h"
#include "core/storage/IStorage.h"
#include "game/data/records/BattleHostRecords.h"
#include "game/data/records/SocialRecords.h"
#include "net/udp/RudpConfiguration.h"
#include "protocol/AuthorizeType.h"

/// Who the player is, which service he talks to, and the battle that he can return to. Passwords, tokens and keys lie
/// in the device's protected store, never in the image of the profile. Save it with
/// Profile::SaveAuthenticationSettings.
class AuthenticationSettings {
public:
    // ---- The service. After a new build, or with another default server, the choice is the default again.

    /// The default entry itself as long as nobody has chosen another one.
    base::Ref<::ServerSettings> ServerSettings;
    const base::Ref<::ServerSettings>& DefaultServerSettings() const noexcept { return m_default; }
    /// To be called before the first load.
    void SetDefaultServerSettings(base::Ref<::ServerSettings> settings) { m_default = std::move(settings); }
    const std::string& ApiGatewayUrl() const { return ServerSettings->ApiGatewayUrl; }
    std::string MasterServerAlias() const { return ServerSettings->Alias.value_or(""); }
    int32_t UpdateVersion{};                ///< of the balance files that were last loaded
    BXList<std::string> TutorialFinishData; ///< JSON of finished tutorial parts that can't be played again
    BXList<std::string> LogEventsToSend;    ///< JSON of analytics events whose sending failed
    int32_t ClientVersion{};                ///< the number of this build

    // ---- The account

    int32_t PlayerID{}; ///< -1: none
    std::string PlayerName, PlayerPassword, PlayerToken;
    base::DateTime TokenExpires; ///< not stored
    std::string PlayerEmail;
    bool PlayerEmailActivated{};
    std::string PlayerFacebook, PlayerVK, PlayerGameCenter; ///< linked accounts
    ZR_MultiplayerCore::AuthorizeType AvailableAuthorizeServices{};
    ZR_Core::AppleCredentialsData AppleCredentialsData;
    bool IsPrivacyPolicyAccepted{};
    bool IsAutoRegistrationSkipped{}; ///< the player logs in by himself; no new account is made for him
    bool SentNotificationRequest{}, AcceptNotifications{};

    // ---- The battle that still runs, as long as its port is above 0

    int32_t BattleID{};
    std::string BattleIP, BattleDomainName;
    int32_t BattlePort{};
    base::DateTime BattleEndTime;
    ArenaType LastArenaType{};
    BattleMode LastBattleMode{};
    std::optional<ZR_Core::BattleModsArenaDesc> LastMods;
    int32_t BattleConnectAttempsCount{};
    std::string BalancePublicKey; ///< checks balance files
    std::string SecretBattleKey;
    /// How to connect to a port of the battle, "rudp://127.0.0.1:40123", as the servers name it. Those of a friend only
    /// know their own network, so there the host is that of the link. What leaves this machine is encrypted with the
    /// key.
    BX::Network::Rudp::RudpConfiguration WayToBattle(std::string url, std::string key) const;
    std::string BattleExitToken; ///< from the last battle that the player left; the next login sends it

    void Load(const BX::Core::IStorage& storage);
    void Save(BX::Core::IStorage& storage) const;
    void Reset();
    /// Forgets the account.
    void ResetAccountData();
    /// Forgets the battle.
    void ClearBH();

private:
    void ResetChoice();
    base::Ref<::ServerSettings> m_default = base::Make<::ServerSettings>();
};
