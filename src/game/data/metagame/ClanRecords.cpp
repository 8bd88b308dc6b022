/*
 * Lists the JSON fields of the clan records and implements their few methods. These classify a
 * transfer of the clan bank, look up the rights of a rank in the configuration, and turn
 * validation errors into one text. They depend only on their arguments and the record itself, and
 * change nothing.
 */
#include "game/data/metagame/ClanRecords.h"

#include "base/Describe.h"
#include "base/Format.h"

namespace ZR::MetagameService::Clans {

/// `fromId` is the member who makes the transfer, even if the gold is the clan's.
ClanBankTransferType ClanBankTransferDto::GetTransferType(std::optional<int32_t> fromId, std::optional<int32_t> toId) {
    // The sender is checked first, so without one the result is SeasonEndAward even if `toId` is
    // set. Otherwise, the recipient decides: (5, 7) is ClanToMember and (5, nothing) is
    // MemberToClan. Only the presence of an ID matters, so 0 counts as set.
    if (!fromId) return ClanBankTransferType::SeasonEndAward;
    return toId ? ClanBankTransferType::ClanToMember : ClanBankTransferType::MemberToClan;
}

bool ClanConfigurationData::HasRole(ClanRankType rank, ClanMemberRole role) const {
    const auto found = std::ranges::find(MemberRanks, rank, &ClanMemberConfigurationData::Rank);
    // A rank that isn't configured has no rights. The first comparison also keeps `found` from
    // being dereferenced at the end of the list.
    return found != MemberRanks.end() && std::ranges::find(found->Roles, role) != found->Roles.end();
}

std::string ValidationErrors::ToString() const { return base::Join("\n", Errors); }

// Derived records name their parent with Base, so a field added to ClanDto also appears in
// DetailedClanDto. In the requests, fields without Required may be absent: a CreateClanRequest
// without MinTrophies keeps the default of 0, and ModifyClanRequest requires nothing because a
// change may concern a single property.
DESCRIBE(ClanDto, Id, Name, EmblemGuid, InvitePolicy, CountryCode, MinTrophies, WelcomeMessage)
DESCRIBE(DetailedClanDto, Base<ClanDto>, MembersCount, Metascore, Trophies, LastTrophies, Activity)
DESCRIBE(ClanMemberDto, AccountId, ClanId, Rank)
DESCRIBE(DetailedClanMemberDto, Base<ClanMemberDto>, Metascore, Trophies, CharactersCount, LastLoginTimestamp,
         BattlePoints, Name, AvatarType, AvatarUrl, CurrentRingType, IsBattlePassPremium, IsOnline, SignPosition)
DESCRIBE(ClanStartPageDto, Clan, Members)
DESCRIBE(ClanChatDto, ChannelId)
DESCRIBE(ClanLeaderboardData, Position, PreviousPosition, ClanDetailedData)
DESCRIBE(LeaderboardEntryBase, CountryCode, CurrentPosition, LastPosition)
DESCRIBE(ClanLeaderboardEntry, Base<LeaderboardEntryBase>, ClanId, Region)
DESCRIBE(ClanJoinRequestDto, Id, AccountId, Timestamp)
DESCRIBE(ClanOperationDto, Timestamp)
DESCRIBE(ClanModifyEventDto, Name, WelcomeMessage, EmblemGuid, InvitePolicy, CountryCode, MinTrophies)
DESCRIBE(ClanInviteDto, Id, AccountId, Timestamp)
DESCRIBE(ClanInviteOfPlayerDto, Id, Clan, Timestamp, InviterId, InviterName)
DESCRIBE(ClanJoinRequestResponseDto, Accepted, JoinId, TargetPlayerName, TargetAccountId, ActorName)
DESCRIBE(ClanBankTransferDto, FromId, From, ToId, To, GoldAmount, Type, Timestamp)
DESCRIBE(ClanBankDto, Balance, Transfers)
DESCRIBE(ClanBankTransactionDto, FromId, Transfers)
DESCRIBE(ClanMemberConfigurationData, Rank, Roles)
DESCRIBE(ClanDivision, Number, MinTrophies, MaxTrophies, BaseValue)
DESCRIBE(ClanActivitySpec, Activity, MembersPercent, BattlesCount)
DESCRIBE(ClanConfigurationData, CreateClanCost, CreateClanResourceType, RenameClanCost, RenameClanResourceType,
         MembersMaxCount, MinTrophiesMaxCount, DaysLeaderOfflineWarning, DaysLeaderOfflineTransfer, MemberRanks,
         Divisions, Activities, NameSpecialSymbolsAllowed, ClanGoldPlayerPurchaseDayLimit)

DESCRIBE(CreateClanRequest, Required(Name), Required(EmblemGuid), Required(InvitePolicy), Required(WelcomeMessage),
         Required(CountryCode), MinTrophies)
DESCRIBE(ModifyClanRequest, Name, EmblemGuid, InvitePolicy, WelcomeMessage, CountryCode, MinTrophies)
DESCRIBE(JoinToClanRequest, Required(ClanId), InviteId, Message)
DESCRIBE(InviteToClanRequest, Required(AccountId))
DESCRIBE(ChangeLeaderRequest, Required(AccountId))
DESCRIBE(ClanMemberModifyDto, Required(Rank))
DESCRIBE(ValidationErrors, Errors)

}
