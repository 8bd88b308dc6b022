/*
 * Turns containers into numbered messages and back. WriteContainer looks up the container's class
 * in ContainerTypeInfos and writes the row's index ahead of the container; ReadContainer reads
 * that number, makes a default object of the class and fills it. Both directions use the same
 * table, so the two ends of a connection must agree on its order: inserting or removing a row
 * shifts the numbers of the rows after it. The descriptions below the two functions list the
 * fields of the container classes.
 */
#include "game/data/metagame/Containers.h"

#include "base/DescribeWire.h"
#include "base/Errors.h"

namespace ZR::MetagameService {

namespace {
// Holds functions rather than objects, so the table can be constexpr and nothing is created until
// a row is used. Either both pointers are set (KindOf) or both are null (Abstract).
struct ContainerTypeInfo {
    // The address of the returned description serves as the identity of the class.
    const base::RecordType& (*Type)();
    base::Ref<BaseContainer> (*Make)();
};
// The lambda captures nothing, so it converts to a plain function pointer, and it gives the rows
// one common return type.
template <class T>
constexpr ContainerTypeInfo KindOf{base::RecordTypeOf<T>, []() -> base::Ref<BaseContainer> { return base::Make<T>(); }};
/// Some numbers belong to classes that are never sent.
constexpr ContainerTypeInfo Abstract{};

/// The index of a class is its number in the protocol.
constexpr ContainerTypeInfo ContainerTypeInfos[] = {
    KindOf<AcceptInviteInBattleGroupContainer>,
    Abstract,
    KindOf<AddFriendContainer>,
    KindOf<AddPlayerToChannelContainer>,
    KindOf<BattleGroupAdminChangedContainer>,
    KindOf<BattleGroupClustersInfoContainer>,
    KindOf<BattleGroupReadyForBattleContainer>,
    KindOf<BattleTeamReadyContainer>,
    KindOf<ChallengeFriendLeadContainer>,
    KindOf<ChallengeLeadershipLossContainer>,
    KindOf<ChangeBattleGroupSettingsContainer>,
    Abstract,
    KindOf<ChatMessageContainer>,
    KindOf<ClanUpdateContainer>,
    KindOf<CreateChannelContainer>,
    KindOf<IncomingMailContainer>,
    KindOf<InviteFriendContainer>,
    KindOf<InviteInBattleGroupContainer>,
    KindOf<InviteToClanContainer>,
    KindOf<LeaveBattleGroupContainer>,
    Abstract,
    KindOf<OutgoingMailContainer>,
    KindOf<PlayerAddedToChannelContainer>,
    KindOf<PlayerReadyForBattleInBattleGroupContainer>,
    KindOf<PlayerRemovedFromChannelContainer>,
    KindOf<PlayerStartSearchBattleContainer>,
    KindOf<PlayerStopSearchBattleContainer>,
    KindOf<RateAccountContainer>,
    KindOf<RejectFriendContainer>,
    KindOf<RemoveFriendContainer>,
    KindOf<SessionStateContainer>,
};
}

void WriteContainer(base::BinaryWriter& writer, const BaseContainer& container) {
    const base::RecordType& type = container.AsRecord().Type;
    // Abstract rows have a null Type, so the pointer is tested before the call.
    const auto* info = std::ranges::find_if(
        ContainerTypeInfos, [&type](const ContainerTypeInfo& row) { return row.Type && &row.Type() == &type; });
    // A new container class without a row ends up here. The check comes before the first write, so
    // the writer gets no partial message.
    if (info == std::end(ContainerTypeInfos))
        throw base::InvalidOperationException(type.Name() + " isn't a known container type.");
    // The distance from the start of the table is the number, such as 12 for ChatMessageContainer.
    // The cast fixes the width at 32 bits, whatever the size of a pointer difference.
    writer.Write(static_cast<int32_t>(info - ContainerTypeInfos));
    writer.Write(container);
}

base::Ref<BaseContainer> ReadContainer(base::BinaryReader& reader) {
    // Read as unsigned although it is written as signed: a negative number turns into a huge one,
    // so a single upper bound rejects it too.
    const auto number = reader.Read<uint32_t>();
    // The range is tested first because the second test indexes the table. With 31 rows, 31 fails
    // the first test, while 1, 11 and 20 pass it and fail the second, as their rows are abstract.
    if (number >= std::size(ContainerTypeInfos) || !ContainerTypeInfos[number].Make)
        throw base::FormatException("Unknown container number " + std::to_string(number) + ".");
    auto container = ContainerTypeInfos[number].Make();
    reader.Read(*container);
    return container;
}

// Derived classes take in their parent's fields through Base. ChangeBattleGroupSettingsContainer
// has a plain DESCRIBE because its parent's JSON format covers it.
DESCRIBE_WIRE(AccountContainer, AccountID)
DESCRIBE(MulticastAccountContainer, AccountIDs)
WIRE_JSON(MulticastAccountContainer)
DESCRIBE_WIRE(ChatChannelContainer, ChannelId)

DESCRIBE_WIRE(AddFriendContainer, FriendshipIniciatorAccountID, FriendAccountID, FriendName)
DESCRIBE_WIRE(InviteFriendContainer, FriendshipInitiatorAccountID, FriendAccountID, FriendshipInitiatorName)
DESCRIBE_WIRE(RejectFriendContainer, RejectIniciatorAccountID, FriendAccountID)
DESCRIBE_WIRE(RemoveFriendContainer, FriendshipRemoveIniciatorAccountID, FriendAccountID)

DESCRIBE_WIRE(AddPlayerToChannelContainer, Base<AccountContainer>, Channel)
DESCRIBE_WIRE(ChatMessageContainer, Base<ChatChannelContainer>, Message)
DESCRIBE_WIRE(CreateChannelContainer, Channel, ChannelAccountIds)
DESCRIBE_WIRE(PlayerAddedToChannelContainer, Base<ChatChannelContainer>, Channel, AccountId)
DESCRIBE_WIRE(PlayerRemovedFromChannelContainer, Base<ChatChannelContainer>, AccountId)

DESCRIBE_WIRE(AcceptInviteInBattleGroupContainer, InitiatorInviteAccountID, InvitePlayerDesc, RetranslateAccounts)
DESCRIBE_WIRE(BattleGroupAdminChangedContainer, ToAccountID, BattleGroupID)
DESCRIBE_WIRE(BattleGroupClustersInfoContainer, BattleGroupID, As<uint8_t>(ClustersInfo))
DESCRIBE_WIRE(BattleGroupReadyForBattleContainer, BattleGroupID, State)
DESCRIBE(ChangeBattleGroupSettingsContainer, Base<MulticastAccountContainer>, BattleGroupID, BattleMode, ArenaTypes)
DESCRIBE_WIRE(InviteInBattleGroupContainer, InitiatorInviteAccountID, InviteAccountID, BattleGroupID,
              InitiatorInviteName)
DESCRIBE_WIRE(LeaveBattleGroupContainer, LeaveAccountID, PlayerAccountIDs, IsGroupReady, AdminPlayerID)
DESCRIBE_WIRE(PlayerReadyForBattleInBattleGroupContainer, AccountID, As<uint8_t>(IsReady), BattleGroupID,
              BattleGroupReadyState, PlayerName)

DESCRIBE_WIRE(BattleTeamReadyContainer, ReadyState, PlayerLeaveGameAccountID, FirstTeam, SecondTeam)
DESCRIBE_WIRE(PlayerStartSearchBattleContainer, AccountID)
DESCRIBE_WIRE(PlayerStopSearchBattleContainer, AccountID)
DESCRIBE_WIRE(RateAccountContainer, Info)

DESCRIBE_WIRE(ChallengeFriendLeadContainer, AccountID, ChallengeID, Friend)
DESCRIBE_WIRE(ChallengeLeadershipLossContainer, AccountID, ChallengeID, LeadPlayer)
DESCRIBE_WIRE(ClanUpdateContainer, ClanId, UpdateKind, InitiatorAccountId, MemberAccountIds)
DESCRIBE_WIRE(InviteToClanContainer, AccountId, ClanId, ClanName, InviterAccountId, InviterPlayerName)
DESCRIBE_WIRE(IncomingMailContainer, Base<AccountContainer>, Data)
DESCRIBE_WIRE(OutgoingMailContainer, Data)
DESCRIBE_WIRE(SessionStateContainer, AccountId, State)

}
