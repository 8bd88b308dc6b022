#pragma once

#include "base/DateTime.h"
#include "base/Record.h"
#include "core/collections/BXList.h"
#include "game/data/kinds/Metagame.h"

#include <string>

// The metagame service's data about battle groups, mail and accounts.

namespace ZR::MetagameService {

struct BattleGroupPlayerDesc {
    int32_t AccountID = -1;
    bool ReadyForBattle = false;
    WIRE_RECORD(BattleGroupPlayerDesc)
};

/// The result of a group's attempt to start a battle together; 0 isn't a valid state.
ENUM(BattleGroupReadyState, uint8_t, Ready = 1, CommunicationServerNotAvailable, SomeoneConnectTimeout,
     SomeoneLeaveFindBattle, SomeoneNotAcceptBattle, SomeoneDisconnected, StartBattle, SomeoneHasBadPings,
     SomeoneCancelBattle, SomeoneNotEligibleToStart)
/// True if `state` changes not only the ready flag of the group, but also those of all members.
bool IsNeedSetBattleGroupPlayersReady(BattleGroupReadyState state);

ENUM(BattleGroupPlayerReadyState, uint8_t, Ready = 1, Disconnect, Leave, StartBattle)

struct BattleGroupInvite {
    int32_t SourceAccountId = 0;
    std::string SourceName;
    int32_t DestAccountId = 0;
    int32_t BattleGroupId = 0;
    RECORD(BattleGroupInvite)
};

struct MailDesc {
    int32_t ID = 0;
    std::string Subject;
    std::string Body;
    base::DateTime CreateDate;
    WIRE_RECORD(MailDesc)
};

struct MailSenderDesc {
    int32_t MailID = -1;
    int32_t AccountID = 0;
    std::string AccountName;
    WIRE_RECORD(MailSenderDesc)
};

struct MailRecipientDesc {
    int32_t MailID = -1;
    int32_t AccountID = 0;
    std::string AccountName;
    bool Readed = false;
    WIRE_RECORD(MailRecipientDesc)
};

struct ReceivedMailDesc {
    MailDesc Mail;
    MailSenderDesc Sender;
    WIRE_RECORD(ReceivedMailDesc)
};

struct SendedMailDesc {
    MailDesc Mail;
    BXList<MailRecipientDesc> Recipients;
    WIRE_RECORD(SendedMailDesc)
};

struct AccountIDAndName {
    int32_t ID = 0;
    std::string Name;
    WIRE_RECORD(AccountIDAndName)
};

struct AccountStatus {
    bool IsOnline = false;
    RECORD(AccountStatus)
};

struct PlayerInfoDto {
    int32_t VillageLevel = 0;
    RECORD(PlayerInfoDto)
};

ENUM(SessionState, int32_t, Default, Online, Offline)

/// True for the rings of the players' titles (VIPStatus).
bool IsVIPRing(VIPRingType type);
/// False for a picture from a social network.
bool IsDefault(AvatarType type);
BXList<AvatarType> GetDefaultAvatars();

}
