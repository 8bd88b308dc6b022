#pragma once

#include "base/DateTime.h"
#include "base/Guid.h"
#include "base/Record.h"
#include "core/collections/BXDictionary.h"
#include "game/data/kinds/Items.h"
#include "game/data/kinds/Metagame.h"
#include "game/data/records/AccountRecords.h"

#include <optional>
#include <string>

// Clans in the JSON format of the web service, for both requests and responses.

namespace ZR::MetagameService::Clans {

ENUM(ClanInvitePolicyDto, int32_t, Unknown, Open, UseJoinRequests, Closed)
/// The rights of clan members, which depend on their rank.
ENUM(ClanMemberRole, int32_t, Invite = 1, HandleJoinRequest, ChangeMemberRank, SendMessages, ExpelMember, HandleBank,
     ChangeClanProperties, HandleChallenges, ChangeClanName, ChangeClanEmblem)
ENUM(ClanActivity, int32_t, High = 1, Medium, Low)
ENUM(ClanBankTransferType, int32_t, MemberToClan = 1, ClanToMember, SeasonEndAward)
ENUM(ClanUpdateKind, int32_t, Clan = 1, Members, Bank, Leaderboard)
/// Why the service rejects a request.
ENUM(Failure, int32_t, PlayerIsNotFound = 1, PlayerIsAlreadyInClan, ClanIsNotFound, ClanIsClosed, ClanIsFull,
     ClanIsNotEmpty, InviteIsNotFound, InviteAlreadyExists, RankIsOutOfRange, NotEnoughTrophies, NeedWait,
     PlayerIsNotInClan, JoinRequestUnanswered, Blocked)

struct ClanDto {
    int32_t Id = 0;
    std::string Name;
    base::Guid EmblemGuid;
    ClanInvitePolicyDto InvitePolicy{};
    std::string CountryCode;
    int32_t MinTrophies = 0; // trophies that a player needs to join
    std::string WelcomeMessage;
    RECORD(ClanDto)
};

struct DetailedClanDto : ClanDto {
    int32_t MembersCount = 0;
    int64_t Metascore = 0;
    int32_t Trophies = 0;
    int32_t LastTrophies = 0; // at the end of the last season
    ClanActivity Activity{};
    RECORD(DetailedClanDto)
};

struct ClanMemberDto {
    int32_t AccountId = 0;
    int32_t ClanId = 0;
    ClanRankType Rank{};
    RECORD(ClanMemberDto)
};

struct DetailedClanMemberDto : ClanMemberDto {
    int32_t Metascore = 0;
    int32_t Trophies = 0;
    int32_t CharactersCount = 0;
    base::DateTime LastLoginTimestamp;
    int32_t BattlePoints = 0;
    std::string Name;
    ::AvatarType AvatarType{};
    std::string AvatarUrl;
    VIPRingType CurrentRingType{};
    bool IsBattlePassPremium = false;
    bool IsOnline = false;
    int32_t SignPosition = 0; // how many places the member has risen since the last season
    RECORD(DetailedClanMemberDto)
};

struct ClanStartPageDto {
    DetailedClanDto Clan;
    BXList<DetailedClanMemberDto> Members;
    RECORD(ClanStartPageDto)
};

/// True if there are other players in the clan. Bots don't count, since they can't lead it.
template <class Member> bool HasOtherPlayers(const BXList<Member>& members, int32_t account) {
    return members.Exists(
        [=](const Member& member) { return member.AccountId != account && !ZR_Core::IsBotAccount(member.AccountId); });
}

struct ClanChatDto {
    int32_t ChannelId = 0;
    RECORD(ClanChatDto)
};

struct ClanLeaderboardData {
    int32_t Position = 0;
    int32_t PreviousPosition = 0; // at the end of the last season
    std::optional<DetailedClanDto> ClanDetailedData;
    RECORD(ClanLeaderboardData)
};

struct LeaderboardEntryBase {
    std::string CountryCode;
    int32_t CurrentPosition = 0;
    int32_t LastPosition = 0;
    RECORD(LeaderboardEntryBase)
};

/// The rank of a clan in a leaderboard. Not used at the moment.
struct ClanLeaderboardEntry : LeaderboardEntryBase {
    int32_t ClanId = 0;
    std::string Region;
    RECORD(ClanLeaderboardEntry)
};

/// A clan's properties before or after a change.
struct ClanModifyEventDto {
    std::optional<std::string> Name;
    std::optional<std::string> WelcomeMessage;
    base::Guid EmblemGuid;
    ClanInvitePolicyDto InvitePolicy{};
    std::optional<std::string> CountryCode;
    std::optional<int32_t> MinTrophies;
    RECORD(ClanModifyEventDto)
};

struct ClanInviteDto {
    int64_t Id = 0;
    int32_t AccountId = 0;
    base::DateTime Timestamp;
    RECORD(ClanInviteDto)
};

struct ClanInviteOfPlayerDto {
    int64_t Id = 0;
    ClanDto Clan;
    base::DateTime Timestamp;
    int32_t InviterId = 0;
    std::string InviterName;
    RECORD(ClanInviteOfPlayerDto)

    /// Converts a new invitation: an InviteToClanContainer or a CmdInviteToClanDesc.
    template <class T> static ClanInviteOfPlayerDto FromClanInvite(const T& invite) {
        return {.Clan = {.Id = invite.ClanId, .Name = invite.ClanName},
                .InviterId = invite.InviterAccountId,
                .InviterName = invite.InviterPlayerName};
    }
};

// These functions copy the fields that two kinds of notifications have in common. Not used at the moment.

struct ClanUpdateDescExtensions {
    template <class To, class From> static To& CopyFrom(To& to, const From& from) {
        to.ClanId = from.ClanId;
        to.UpdateKind = from.UpdateKind;
        to.InitiatorAccountId = from.InitiatorAccountId;
        return to;
    }
};

struct ClanInviteDescExtensions {
    template <class To, class From> static To& CopyFrom(To& to, const From& from) {
        to.ClanId = from.ClanId;
        to.ClanName = from.ClanName;
        to.InviterAccountId = from.InviterAccountId;
        to.InviterPlayerName = from.InviterPlayerName;
        return to;
    }
};
struct JoinOperationExtensions {
    template <class To, class From> static To& CopyFrom(To& to, const From& from) {
        to.JoinId = from.JoinId;
        to.TargetPlayerName = from.TargetPlayerName;
        to.TargetAccountId = from.TargetAccountId;
        to.ActorName = from.ActorName;
        return to;
    }
};

struct ClanJoinRequestDto {
    int64_t Id = 0;
    int32_t AccountId = 0;
    base::DateTime Timestamp;
    RECORD(ClanJoinRequestDto)
};

/// The time of an operation on a clan. Not used at the moment.
struct ClanOperationDto {
    base::DateTime Timestamp;
    RECORD(ClanOperationDto)
};

/// A member's answer to a player who asked to join the clan.
struct ClanJoinRequestResponseDto {
    bool Accepted = false;
    int64_t JoinId = 0;
    std::string TargetPlayerName; // the player who asked
    int32_t TargetAccountId = 0;
    std::string ActorName; // the member who answered
    RECORD(ClanJoinRequestResponseDto)
};

struct ClanBankTransferDto {
    std::optional<int32_t> FromId; // the member who made the transfer; not set for a season's award
    std::string From;
    std::optional<int32_t> ToId; // the member who got the gold; not set if it went to the clan
    std::string To;
    int32_t GoldAmount = 0;
    ClanBankTransferType Type{};
    base::DateTime Timestamp;
    RECORD(ClanBankTransferDto)

    static ClanBankTransferType GetTransferType(std::optional<int32_t> fromId, std::optional<int32_t> toId);
};

struct ClanBankDto {
    int32_t Balance = 0;
    BXList<ClanBankTransferDto> Transfers;
    RECORD(ClanBankDto)
};

/// Transfers gold from the clan to its members, by account.
struct ClanBankTransactionDto {
    std::optional<int32_t> FromId; // the member who distributes the gold
    BXDictionary<int32_t, uint32_t> Transfers;
    RECORD(ClanBankTransactionDto)
};

struct ClanMemberConfigurationData {
    ClanRankType Rank{};
    BXList<ClanMemberRole> Roles;
    RECORD(ClanMemberConfigurationData)
};

struct ClanDivision {
    int32_t Number = 0;
    int32_t MinTrophies = 0;
    int32_t MaxTrophies = 0;
    int32_t BaseValue = 0; // gold for the clan at the end of a season
    RECORD(ClanDivision)
};

/// A clan has this activity if this percentage of its members was online in the last week.
struct ClanActivitySpec {
    ClanActivity Activity{};
    int32_t MembersPercent = 0;
    int32_t BattlesCount = 0; // has no effect
    RECORD(ClanActivitySpec)
};

struct ClanConfigurationData {
    int32_t CreateClanCost = 500;
    int32_t CreateClanResourceType = static_cast<int32_t>(ResourceType::Premium);
    int32_t RenameClanCost = 500;
    int32_t RenameClanResourceType = static_cast<int32_t>(ResourceType::Premium);
    int32_t MembersMaxCount = 0;
    int32_t MinTrophiesMaxCount = 4500; // the highest MinTrophies that a clan can set
    int32_t DaysLeaderOfflineWarning = 14;
    int32_t DaysLeaderOfflineTransfer = 21;
    BXList<ClanMemberConfigurationData> MemberRanks;
    BXList<ClanDivision> Divisions;
    BXList<ClanActivitySpec> Activities;
    std::string NameSpecialSymbolsAllowed;
    int32_t ClanGoldPlayerPurchaseDayLimit = 0; // has no effect
    RECORD(ClanConfigurationData)

    /// Only the first entry of a rank counts.
    bool HasRole(ClanRankType rank, ClanMemberRole role) const;
};

// Requests. A request is rejected if it lacks a field that its DESCRIBE marks as Required.

struct CreateClanRequest {
    std::string Name;
    base::Guid EmblemGuid;
    ClanInvitePolicyDto InvitePolicy{};
    std::string WelcomeMessage;
    std::string CountryCode;
    int32_t MinTrophies = 0;
    RECORD(CreateClanRequest)
};

/// Properties that aren't set stay unchanged.
struct ModifyClanRequest {
    std::optional<std::string> Name;
    std::optional<base::Guid> EmblemGuid;
    std::optional<ClanInvitePolicyDto> InvitePolicy;
    std::optional<std::string> WelcomeMessage;
    std::optional<std::string> CountryCode;
    std::optional<int32_t> MinTrophies;
    RECORD(ModifyClanRequest)
};

struct JoinToClanRequest {
    int32_t ClanId = 0;
    std::optional<int64_t> InviteId;
    std::optional<std::string> Message;
    RECORD(JoinToClanRequest)
};

struct InviteToClanRequest {
    int32_t AccountId = 0;
    RECORD(InviteToClanRequest)
};

struct ChangeLeaderRequest {
    int32_t AccountId = 0;
    RECORD(ChangeLeaderRequest)
};

struct ClanMemberModifyDto {
    ClanRankType Rank{};
    RECORD(ClanMemberModifyDto)
};

/// The service's response to an invalid request.
struct ValidationErrors {
    BXList<std::string> Errors;
    RECORD(ValidationErrors)

    std::string ToString() const;
};

}
