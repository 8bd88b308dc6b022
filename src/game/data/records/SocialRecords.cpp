/*
 * Defines how friends, invitations, battle groups, leaderboard entries and external logins map to
 * database columns and to the network format, and builds the login records. Where one member list
 * serves both purposes it is given once with DESCRIBE_WIRE; otherwise DESCRIBE and WIRE stand side
 * by side, and a new member has to be added to both. Battle groups are the exception, as they
 * travel as JSON text. Facebook and VK tokens are encrypted on construction, while the portal's
 * parameters are converted from and to JSON by TryParse and Fields, which have to agree on the
 * keys.
 */
#include "game/data/records/SocialRecords.h"

#include "base/DescribeWire.h"
#include "base/RecordJson.h"
#include "core/collections/IDictionaryExtensions.h"
#include "game/data/web/ZRCryptoUtils.h"
#include "logging/Logger.h"

namespace ZR_Core {

DESCRIBE_WIRE(FriendDesc, FriendAccountID)

DESCRIBE(FriendsDesc, Table("player_data.friends", "Insert, SelectAllByKey, UpdateSingleByKey"),
         Column(AccountID, "f_account_id Integer key"), Column(FriendIds, "f_friend_ids Integer"))
WIRE(FriendsDesc, AccountID, FriendIds)

DESCRIBE(InviteFriendDesc, Table("player_data.invite_friend", "Insert, SelectAllByKey, UpdateSingleByKey"),
         Column(AccountID, "if_account_id Integer key"), Column(Invites, "if_invites Jsonb"),
         Column(InvitesFromMe, "if_invites_from_me Jsonb"))
WIRE(InviteFriendDesc, AccountID, Invites, InvitesFromMe)

DESCRIBE(InvitedSocialFriendsDesc, Table("player_data.invited_social_friend", "SelectAllByKey, UpdateSingleByKey"),
         Column(AccountID, "isf_account_id Integer key"), Column(InvitesFacebook, "isf_invites_facebook Numeric"),
         Column(InvitesVK, "isf_invites_vk Numeric"))
WIRE(InvitedSocialFriendsDesc, AccountID, InvitesFacebook, InvitesVK)

DESCRIBE(BattleGroupDesc, JsonObjectRequired,
         Table("player_data.battle_groups", "Insert, SelectAllByKey, UpdateSingleByKey"),
         Column(BattleGroupID, "bg_group_id Integer key serial"), Column(ArenaTypes, "bg_arena_types Jsonb"),
         Column(BattleMode, "bg_battle_mode Text"), Column(Players, "bg_players Jsonb"),
         Column(ReadyForBattle, "bg_ready_for_battle Boolean"),
         Column(ReadyForBattleTime, "bg_ready_for_battle_time Timestamp"), Column(ChannelID, "bg_channel_id Integer"),
         Column(AdminPlayerID, "bg_admin_player_id Integer"))

void BattleGroupDesc::WriteTo(base::BinaryWriter& writer) const { base::wire::JsonFormat::Write(writer, *this); }
// Counterpart of WriteTo: the group is one JSON string in the stream, not a sequence of members.
// Logging comes before parsing, so the text is available even if Populate fails on it.
void BattleGroupDesc::ReadFrom(base::BinaryReader& reader) {
    const auto json = reader.Read<std::string>();
    BX::Core::Logger::Log(json); // helps to explain problems with groups
    base::Populate(AsRecord(), json, base::CompactJson);
}

DESCRIBE(InvitationCheck, Table("", "SelectAll"), Column(PlayerInviteTimestamp, "PlayerInviteTimestamp Timestamp"),
         Column(TotalInvitesForPeriod, "TotalInvitesForPeriod Integer"))

DESCRIBE_WIRE(LeaderboardPlayerInfo, BaseInfo, CountryCode, LastPosition, CurrentPosition)

DESCRIBE(PlayerLeaderboardPositionDesc, Table("not_used"), Column(ID, "l_player_id Integer key"),
         Column(LastPosition, "l_last_position Integer"), Column(CurPosition, "l_current_position Integer"))

DESCRIBE(PreviousSeasonLeader, Table("not_used"), Column(PlayerId, "ps_player_id Integer"),
         Column(Place, "ps_place Integer"), Column(Name, "ps_name Text"), Column(Trophies, "ps_trophies Integer"))
WIRE(PreviousSeasonLeader, PlayerId, Place, Name, Trophies)

namespace {
// Shared by both login records, so that their tokens are encrypted with the same data type. An
// empty token gets no special treatment here.
base::Bytes EncryptToken(std::string_view token) {
    return ZRCryptoUtils::Encrypt(base::AsBytes(token), DataType::Password).value();
}
}

// The token comes as a view because only its encrypted form is kept; the caller's text has to live
// just until the constructor returns.
FacebookData::FacebookData(std::string id, std::string_view token, std::string avatarURL)
    : FacebookID(std::move(id)), FacebookToken(EncryptToken(token)), FacebookAvatarURL(std::move(avatarURL)) {}

// Works like the constructor of FacebookData, including the encryption of the token.
VKData::VKData(std::string id, std::string_view token, std::string avatarURL)
    : VKID(std::move(id)), VKToken(EncryptToken(token)), VKAvatarURL(std::move(avatarURL)) {}

// Secret marks the credentials, which must not show up in logs. Keep the mark when changing these
// lists.
DESCRIBE_WIRE(FacebookData, FacebookID, Secret(FacebookToken), FacebookAvatarURL)

DESCRIBE_WIRE(VKData, VKID, Secret(VKToken), VKAvatarURL)

DESCRIBE_WIRE(GameCenterData, ID, Name, Timestamp, Secret(Salt), PublicKeyUrl, Secret(Signature))

DESCRIBE(AppleCredentialsData, AppleUserId, KeychainUser, Secret(KeychainPassword), AppleFullName, AppleEmail,
         AppleState, AppleRealUserStatus, Secret(AppleIdentityToken), Secret(AppleAuthorizationCode), AppleAuthScopes)
WIRE(AppleCredentialsData, AppleUserId, KeychainUser, KeychainPassword, AppleFullName, AppleEmail, AppleState,
     AppleRealUserStatus, AppleAuthorizationCode, AppleIdentityToken, AppleAuthScopes)

DESCRIBE_WIRE(ZelmoraAuthorizationData, AppId, UserId, Language, Ts, ServerId, Secret(Sig),
              Secret(PresentFlag(AccessToken)), PresentFlag(InviteUserId), Secret(PresentFlag(NotificationKey)),
              PresentFlag(Features))

bool ZelmoraAuthorizationData::TryParse(const base::Json& fields) {
    using Read = BX::Core::IDictionaryExtensions;
    // Writes the value even if the key is missing, as 0, so that a reused object doesn't keep an
    // old number. Only the return value tells a missing number from a real 0.
    const auto readNumber = [&fields](std::string_view key, int64_t& value) {
        const auto found = Read::GetLongTry(fields, key);
        value = found.value_or(0);
        return found.has_value();
    };
    // The same for texts, with an empty text in place of a missing one.
    const auto readText = [&fields](std::string_view key, std::string& value) {
        const auto found = Read::GetStringTry(fields, key);
        value = found.value_or("");
        return found.has_value();
    };
    // Reading stops at the first missing parameter. Without "ts", for example, AppId, UserId and
    // Language are already set and Ts is 0, but ServerId, Sig and the optional members keep their
    // previous values. After false, the object is therefore only partly filled.
    if (!readNumber("app_id", AppId) || !readNumber("user_id", UserId) || !readText("language", Language) ||
        !readNumber("ts", Ts) || !readText("server_id", ServerId) || !readText("sig", Sig))
        return false;
    // The optional parameters don't affect the result. A missing one resets its member to no
    // value, which stays distinct from 0 or an empty text.
    AccessToken = Read::GetStringTry(fields, "access_token");
    InviteUserId = Read::GetLongTry(fields, "invite_user_id");
    NotificationKey = Read::GetStringTry(fields, "notification_key");
    Features = Read::GetStringTry(fields, "features");
    return true;
}

base::Json ZelmoraAuthorizationData::Fields() const {
    // The required parameters are written even if they are 0 or empty, since TryParse rejects an
    // object that lacks one of their keys. The signature is included in plain form, as is the
    // access token below, so the result must not be logged.
    base::Json fields = base::Json::Object{{"app_id", AppId}, {"user_id", UserId},     {"language", Language},
                                           {"ts", Ts},        {"server_id", ServerId}, {"sig", Sig}};
    // Members without a value leave out their key instead of writing a placeholder, so TryParse
    // finds them missing again. With only Features set, the result has seven fields: the six
    // required ones and "features".
    if (AccessToken) fields.Set("access_token", *AccessToken);
    if (InviteUserId) fields.Set("invite_user_id", *InviteUserId);
    if (NotificationKey) fields.Set("notification_key", *NotificationKey);
    if (Features) fields.Set("features", *Features);
    return fields;
}

}
