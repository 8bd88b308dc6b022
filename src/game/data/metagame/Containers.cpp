#include "game/data/metagame/Containers.h"

#include "base/Describe.h"
#include "base/Errors.h"
#include "base/Wire.h"

namespace ZR::MetagameService {

namespace {
struct ContainerKind {
    const base::RecordType& (*Type)();
    base::Ref<BaseContainer> (*Make)();
};
template <class T>
constexpr ContainerKind KindOf{base::RecordTypeOf<T>, []() -> base::Ref<BaseContainer> { return base::Make<T>(); }};
/// The service also counts classes that never travel.
constexpr ContainerKind Abstract{};

/// The place of a class is its number on the wire.
constexpr ContainerKind ContainerKinds[] = {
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
    const auto* kind =
        std::ranges::find_if(ContainerKinds, [&type](const ContainerKind& k) { return k.Type && &k.Type() == &type; });
    if (kind == std::end(ContainerKinds)) throw base::InvalidOperationException(type.Name() + " has no number.");
    writer.Write(static_cast<int32_t>(kind - ContainerKinds));
    writer.Write(container);
}

base::Ref<BaseContainer> ReadContainer(base::BinaryReader& reader) {
    const auto number = reader.Read<uint32_t>();
    if (number >= std::size(ContainerKinds) || !ContainerKinds[number].Make)
        throw base::FormatException("No container has the number " + std::to_string(number) + ".");
    auto container = ContainerKinds[number].Make();
    reader.Read(*container);
    return container;
}

Clans::ClanInviteOfPlayerDto InviteToClanContainer::ToClanInvite() const {
    Clans::ClanInviteOfPlayerDto invite;
    invite.Clan.Id = ClanId;
    invite.Clan.Name = ClanName;
    invite.InviterId = InviterAccountId;
    invite.InviterName = InviterPlayerName;
    return invite;
}

#define CONTAINER(Class, ...)                                                                                          \
    DESCRIBE(Class, __VA_ARGS__)                                                                                       \
    WIRE(Class, __VA_ARGS__)

CONTAINER(AddFriendContainer, FriendshipIniciatorAccountID, FriendAccountID, FriendName)
CONTAINER(InviteFriendContainer, FriendshipInitiatorAccountID, FriendAccountID, FriendshipInitiatorName)
CONTAINER(RejectFriendContainer, RejectIniciatorAccountID, FriendAccountID)
CONTAINER(RemoveFriendContainer, FriendshipRemoveIniciatorAccountID, FriendAccountID)

CONTAINER(AddPlayerToChannelContainer, AccountID, Channel)
CONTAINER(ChatMessageContainer, ChannelId, Message)
CONTAINER(CreateChannelContainer, Channel, ChannelAccountIds)
CONTAINER(PlayerAddedToChannelContainer, ChannelId, Channel, AccountId)
CONTAINER(PlayerRemovedFromChannelContainer, ChannelId, AccountId)

CONTAINER(AcceptInviteInBattleGroupContainer, InitiatorInviteAccountID, InvitePlayerDesc, RetranslateAccounts)
CONTAINER(BattleGroupAdminChangedContainer, ToAccountID, BattleGroupID)
DESCRIBE(BattleGroupClustersInfoContainer, BattleGroupID, ClustersInfo)
WIRE(BattleGroupClustersInfoContainer, BattleGroupID, As<uint8_t>(ClustersInfo))
CONTAINER(BattleGroupReadyForBattleContainer, BattleGroupID, State)
DESCRIBE(ChangeBattleGroupSettingsContainer, BattleGroupID, BattleMode, ArenaTypes, AccountIDs)
WIRE_JSON(ChangeBattleGroupSettingsContainer)
CONTAINER(InviteInBattleGroupContainer, InitiatorInviteAccountID, InviteAccountID, BattleGroupID, InitiatorInviteName)
CONTAINER(LeaveBattleGroupContainer, LeaveAccountID, PlayerAccountIDs, IsGroupReady, AdminPlayerID)
DESCRIBE(PlayerReadyForBattleInBattleGroupContainer, AccountID, IsReady, BattleGroupID, BattleGroupReadyState,
         PlayerName)
WIRE(PlayerReadyForBattleInBattleGroupContainer, AccountID, As<uint8_t>(IsReady), BattleGroupID, BattleGroupReadyState,
     PlayerName)

CONTAINER(BattleTeamReadyContainer, ReadyState, PlayerLeaveGameAccountID, FirstTeam, SecondTeam)
CONTAINER(PlayerStartSearchBattleContainer, AccountID)
CONTAINER(PlayerStopSearchBattleContainer, AccountID)
CONTAINER(RateAccountContainer, Info)

CONTAINER(ChallengeFriendLeadContainer, AccountID, ChallengeID, Friend)
CONTAINER(ChallengeLeadershipLossContainer, AccountID, ChallengeID, LeadPlayer)
CONTAINER(ClanUpdateContainer, ClanId, UpdateKind, InitiatorAccountId, MemberAccountIds)
CONTAINER(InviteToClanContainer, AccountId, ClanId, ClanName, InviterAccountId, InviterPlayerName)
CONTAINER(IncomingMailContainer, AccountID, Data)
CONTAINER(OutgoingMailContainer, Data)
CONTAINER(SessionStateContainer, AccountId, State)

}
