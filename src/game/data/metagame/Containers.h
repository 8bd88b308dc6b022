/*
 * Declares the events that the metagame service reports, as records under the common base
 * BaseContainer. An event is filled in by its sender, passed to WriteContainer, and comes out of
 * ReadContainer as a reference to BaseContainer whose actual class tells what has happened. Three
 * intermediate classes hold the account, the accounts or the channel concerned; the other events
 * carry such IDs as members of their own. A new event needs a struct here, a description and a row
 * in the table of class numbers.
 */
#pragma once

#include "game/data/metagame/ChatMessages.h"
#include "game/data/metagame/GroupsAndMail.h"

// Notifications from the metagame service to connected players: one container per event, relayed by the village host.

namespace ZR::MetagameService {

// Lets WriteContainer and ReadContainer handle an event without knowing its class. A derived class
// that has no row in the number table still compiles, but WriteContainer throws for it.
struct BaseContainer : ZR_Core::SharedRecord {
    // The class number isn't part of this output; WriteContainer puts it in front.
    virtual void WriteTo(base::BinaryWriter& writer) const = 0;
    // Fills an existing object, which ReadContainer has just created with the default values
    // below.
    virtual void ReadFrom(base::BinaryReader& reader) = 0;
};

/// Writes the number of the container's class, followed by the container.
void WriteContainer(base::BinaryWriter& writer, const BaseContainer& container);
/// Throws FormatException for an unknown class number.
base::Ref<BaseContainer> ReadContainer(base::BinaryReader& reader);

/// A container for one account.
struct AccountContainer : BaseContainer {
    int32_t AccountID = 0;
    WIRE_RECORD(AccountContainer)
};
/// A container for several accounts. Sent as JSON, including the members of derived classes.
struct MulticastAccountContainer : BaseContainer {
    // Changing the format of this class also changes that of ChangeBattleGroupSettingsContainer,
    // which has no wire format of its own.
    BXList<int32_t> AccountIDs;
    WIRE_RECORD(MulticastAccountContainer)
};
/// A container for everyone in a channel.
struct ChatChannelContainer : BaseContainer {
    int32_t ChannelId = 0;
    WIRE_RECORD(ChatChannelContainer)
};

// Friends. The local servers send the messages in protocol/metagame/FriendCommands.h instead.

/// A player has accepted an invitation.
struct AddFriendContainer : BaseContainer {
    // The IDs start at -1 here, but at 0 in AccountContainer and some other containers, so no
    // single value means "not set" for all of them.
    int32_t FriendshipIniciatorAccountID = -1;
    int32_t FriendAccountID = -1;
    std::string FriendName;
    WIRE_RECORD(AddFriendContainer)
};
// Unlike AddFriendContainer, this one carries the name of the initiator, not that of the friend.
struct InviteFriendContainer : BaseContainer {
    int32_t FriendshipInitiatorAccountID = -1;
    int32_t FriendAccountID = -1;
    std::string FriendshipInitiatorName;
    WIRE_RECORD(InviteFriendContainer)
};
struct RejectFriendContainer : BaseContainer {
    int32_t RejectIniciatorAccountID = -1;
    int32_t FriendAccountID = -1;
    WIRE_RECORD(RejectFriendContainer)
};
// Has the same layout as RejectFriendContainer; the class number, 29 here and 28 there, tells the
// two apart.
struct RemoveFriendContainer : BaseContainer {
    int32_t FriendshipRemoveIniciatorAccountID = -1;
    int32_t FriendAccountID = -1;
    WIRE_RECORD(RemoveFriendContainer)
};

// Chats.

struct AddPlayerToChannelContainer : AccountContainer {
    Chats::ChannelDesc Channel;
    WIRE_RECORD(AddPlayerToChannelContainer)
};
struct ChatMessageContainer : ChatChannelContainer {
    Chats::ChatMessageDto Message;
    WIRE_RECORD(ChatMessageContainer)
};
// The accounts are a member of its own rather than the list of MulticastAccountContainer, so this
// event isn't sent as JSON.
struct CreateChannelContainer : BaseContainer {
    Chats::ChannelDesc Channel;
    BXList<int32_t> ChannelAccountIds;
    WIRE_RECORD(CreateChannelContainer)
};
// The inherited ChannelId and the channel's description are separate fields. Nothing here derives
// one from the other, so the sender must fill in both.
struct PlayerAddedToChannelContainer : ChatChannelContainer {
    Chats::ChannelDesc Channel;
    int32_t AccountId = 0;
    WIRE_RECORD(PlayerAddedToChannelContainer)
};
struct PlayerRemovedFromChannelContainer : ChatChannelContainer {
    int32_t AccountId = 0;
    WIRE_RECORD(PlayerRemovedFromChannelContainer)
};

// Battle groups.

ENUM(BattleClustersInfoType, uint8_t, ClustersInRegionExists = 1, ClustersInRegionButWorstPing,
     ClustersInRegionNotExists)

struct AcceptInviteInBattleGroupContainer : BaseContainer {
    int32_t InitiatorInviteAccountID = -1;
    BattleGroupPlayerDesc InvitePlayerDesc;
    BXList<int32_t> RetranslateAccounts; // other accounts to notify
    WIRE_RECORD(AcceptInviteInBattleGroupContainer)
};
struct BattleGroupAdminChangedContainer : BaseContainer {
    int32_t ToAccountID = 0;
    int32_t BattleGroupID = 0;
    WIRE_RECORD(BattleGroupAdminChangedContainer)
};
struct BattleGroupClustersInfoContainer : BaseContainer {
    int32_t BattleGroupID = -1;
    // The default is 0, which is none of the named values, as they run from 1 to 3. Set it before
    // sending.
    BattleClustersInfoType ClustersInfo{};
    WIRE_RECORD(BattleGroupClustersInfoContainer)
};
struct BattleGroupReadyForBattleContainer : BaseContainer {
    int32_t BattleGroupID = -1;
    // Starts as 0, which isn't a valid state, so the sender has to choose one.
    BattleGroupReadyState State{};
    WIRE_RECORD(BattleGroupReadyForBattleContainer)
};
// Uses RECORD instead of WIRE_RECORD because it inherits the JSON format of its parent; a new
// member only has to be added to its DESCRIBE line. BattleMode is both a member and a global enum,
// hence the leading colons on the type.
struct ChangeBattleGroupSettingsContainer : MulticastAccountContainer {
    int32_t BattleGroupID = 0;
    ::BattleMode BattleMode = ::BattleMode::RealtimeMultiplayer;
    BXList<ArenaType> ArenaTypes;
    RECORD(ChangeBattleGroupSettingsContainer)
};
struct InviteInBattleGroupContainer : BaseContainer {
    int32_t InitiatorInviteAccountID = -1;
    int32_t InviteAccountID = -1;
    int32_t BattleGroupID = -1;
    std::string InitiatorInviteName;
    WIRE_RECORD(InviteInBattleGroupContainer)
};
// Carries the group's state after the departure, so that receivers can replace their member list
// and admin instead of working them out.
struct LeaveBattleGroupContainer : BaseContainer {
    int32_t LeaveAccountID = -1;
    BXList<int32_t> PlayerAccountIDs; // the remaining players
    bool IsGroupReady = false;
    int32_t AdminPlayerID = -1;
    WIRE_RECORD(LeaveBattleGroupContainer)
};
struct PlayerReadyForBattleInBattleGroupContainer : BaseContainer {
    int32_t AccountID = -1;
    // Not a flag, despite its name: Ready is 1, but Disconnect is 2 and Leave is 3, so compare it
    // with Ready instead of testing for a value other than 0.
    BattleGroupPlayerReadyState IsReady{};
    int32_t BattleGroupID = -1;
    // The type is qualified because the member has the same name and would otherwise hide it
    // within the struct.
    MetagameService::BattleGroupReadyState BattleGroupReadyState{};
    std::string PlayerName;
    WIRE_RECORD(PlayerReadyForBattleInBattleGroupContainer)
};

// Battles.

/// How the search for a battle has ended. TimeLeft means that the time is over.
ENUM(LobbyState, int32_t, Undefined, Success, HostNotFound, LeavePlayer, TimeLeft, Error)

struct BattleTeamReadyContainer : BaseContainer {
    // Starts as Undefined, so a container that hasn't been filled in reports neither success nor
    // failure.
    LobbyState ReadyState{};
    int32_t PlayerLeaveGameAccountID = -1;
    BXList<int32_t> FirstTeam;
    BXList<int32_t> SecondTeam;
    WIRE_RECORD(BattleTeamReadyContainer)
};
// Start and stop carry the same single field. Only the class number, 25 here and 26 for the stop,
// distinguishes them.
struct PlayerStartSearchBattleContainer : BaseContainer {
    int32_t AccountID = -1;
    WIRE_RECORD(PlayerStartSearchBattleContainer)
};
struct PlayerStopSearchBattleContainer : BaseContainer {
    int32_t AccountID = -1;
    WIRE_RECORD(PlayerStopSearchBattleContainer)
};
struct RateAccountContainer : BaseContainer {
    RateInfo Info;
    WIRE_RECORD(RateAccountContainer)
};

// Challenges, clans, mail and players.

struct ChallengeFriendLeadContainer : BaseContainer {
    int32_t AccountID = 0;
    int32_t ChallengeID = 0;
    AccountIDAndName Friend; // the friend who has taken the lead
    WIRE_RECORD(ChallengeFriendLeadContainer)
};
// Laid out like ChallengeFriendLeadContainer, but with its own class number, 9 instead of 8.
struct ChallengeLeadershipLossContainer : BaseContainer {
    int32_t AccountID = 0;
    int32_t ChallengeID = 0;
    AccountIDAndName LeadPlayer;
    WIRE_RECORD(ChallengeLeadershipLossContainer)
};
struct ClanUpdateContainer : BaseContainer {
    int32_t ClanId = 0;
    Clans::ClanUpdateKind UpdateKind{};
    int32_t InitiatorAccountId = 0;
    BXList<int32_t> MemberAccountIds;
    WIRE_RECORD(ClanUpdateContainer)
};
// AccountId and InviterAccountId are easily swapped, as both are plain integers; only the
// inviter's name is sent along.
struct InviteToClanContainer : BaseContainer {
    int32_t AccountId = -1;
    int32_t ClanId = -1;
    std::string ClanName;
    int32_t InviterAccountId = -1;
    std::string InviterPlayerName;
    WIRE_RECORD(InviteToClanContainer)
};
struct IncomingMailContainer : AccountContainer {
    ReceivedMailDesc Data;
    WIRE_RECORD(IncomingMailContainer)
};
// Has no account of its own, unlike IncomingMailContainer: the recipients are inside Data.
struct OutgoingMailContainer : BaseContainer {
    SendedMailDesc Data;
    WIRE_RECORD(OutgoingMailContainer)
};
struct SessionStateContainer : BaseContainer {
    int32_t AccountId = 0;
    // Starts as Default, which is neither Online nor Offline.
    SessionState State{};
    WIRE_RECORD(SessionStateContainer)
};

}
