#pragma once

#include "base/Bytes.h"
#include "base/Decimal.h"
#include "base/Json.h"
#include "game/data/metagame/GroupsAndMail.h"
#include "game/data/records/PlayerRecords.h"

// Friends, battle groups and leaderboards, and proofs of logins at external services.

namespace ZR_Core {

struct FriendDesc {
    int32_t FriendAccountID = -1;
    WIRE_RECORD(FriendDesc)
};

struct FriendsDesc {
    int32_t AccountID = -1;
    BXList<int32_t> FriendIds;
    WIRE_RECORD(FriendsDesc)
};

struct InviteFriendDesc {
    int32_t AccountID = -1;
    BXDictionary<int32_t, FriendDesc> Invites;       // by inviting player
    BXDictionary<int32_t, FriendDesc> InvitesFromMe; // by invited player
    WIRE_RECORD(InviteFriendDesc)
};

struct InvitedSocialFriendsDesc {
    int32_t AccountID = -1;
    BXList<base::Decimal> InvitesFacebook;
    BXList<base::Decimal> InvitesVK;
    WIRE_RECORD(InvitedSocialFriendsDesc)
};

/// The result of the database query for the invitation limit.
struct InvitationCheck {
    base::DateTime PlayerInviteTimestamp; // time of the last invitation
    int32_t TotalInvitesForPeriod = 0;
    RECORD(InvitationCheck)
};

struct BattleGroupDesc {
    int32_t BattleGroupID = -1; // -1 if there is none
    BXList<ArenaType> ArenaTypes;
    ::BattleMode BattleMode = ::BattleMode::RealtimeMultiplayer;
    BXDictionary<int32_t, ZR::MetagameService::BattleGroupPlayerDesc> Players; // by account
    bool ReadyForBattle = false;
    base::DateTime ReadyForBattleTime = base::DateTime::UnixEpoch;
    int32_t ChannelID = -1;
    int32_t AdminPlayerID = -1;
    WIRE_RECORD(BattleGroupDesc)

    /// The team size of the group's largest arena, but always 3 while the group isn't ready for a battle.
    int32_t MaxPlayers() const;
    bool IsFull() const { return Players.Count() == MaxPlayers(); }
};

struct LeaderboardPlayerInfo {
    ExtendedPlayerInfo BaseInfo;
    std::string CountryCode;
    int32_t LastPosition = 0;
    int32_t CurrentPosition = 0;
    WIRE_RECORD(LeaderboardPlayerInfo)
};

struct PlayerLeaderboardPositionDesc {
    int32_t ID = 0;
    int32_t LastPosition = 0;
    int32_t CurPosition = 0;
    RECORD(PlayerLeaderboardPositionDesc)
};

struct PreviousSeasonLeader {
    int32_t PlayerId = 0;
    int32_t Place = 0;
    std::string Name;
    int32_t Trophies = 0;
    WIRE_RECORD(PreviousSeasonLeader)
};

// Logins at external services. Credentials are never logged.

struct FacebookData {
    FacebookData() = default;
    FacebookData(std::string id, std::string_view token, std::string avatarURL);

    std::string FacebookID;
    base::Bytes FacebookToken; // encrypted for the servers
    std::string FacebookAvatarURL;
    WIRE_RECORD(FacebookData)

    bool IsValid() const { return !FacebookID.empty() && !FacebookToken.empty(); }
};

struct VKData {
    VKData() = default;
    VKData(std::string id, std::string_view token, std::string avatarURL);

    std::string VKID;
    base::Bytes VKToken; // encrypted for the servers
    std::string VKAvatarURL;
    WIRE_RECORD(VKData)

    bool IsValid() const { return !VKID.empty() && !VKToken.empty(); }
};

struct GameCenterData {
    std::string ID;
    std::string Name;
    uint64_t Timestamp = 0;
    std::string Salt;
    std::string PublicKeyUrl;
    std::string Signature;
    WIRE_RECORD(GameCenterData)

    bool IsValid() const { return !ID.empty() && !PublicKeyUrl.empty(); }
};

/// Only store this in protected storage.
struct AppleCredentialsData {
    std::string AppleUserId;
    std::string KeychainUser;
    std::string KeychainPassword;
    std::string AppleFullName;
    std::string AppleEmail;
    std::string AppleState;
    std::string AppleRealUserStatus;
    std::string AppleIdentityToken;
    std::string AppleAuthorizationCode;
    BXList<std::string> AppleAuthScopes;
    WIRE_RECORD(AppleCredentialsData)

    bool IsValid() const { return !AppleAuthorizationCode.empty() && !AppleIdentityToken.empty(); }
};

/// The parameters with which the web games portal starts the game.
struct ZelmoraAuthorizationData {
    int64_t AppId = 0;
    int64_t UserId = 0;
    std::string Language;
    int64_t Ts = 0;
    std::string ServerId;
    std::string Sig;
    std::optional<std::string> AccessToken;
    std::optional<int64_t> InviteUserId;
    std::optional<std::string> NotificationKey;
    std::optional<std::string> Features;
    WIRE_RECORD(ZelmoraAuthorizationData)

    /// Reads the portal's parameters. Returns false if a required one is missing.
    bool TryParse(const base::Json& fields);
    base::Json Fields() const;
};

}
