#pragma once

#include "base/DateTime.h"
#include "base/Record.h"
#include "core/collections/BXList.h"
#include "game/data/kinds/Metagame.h"

#include <string>

// Battle groups, mail and accounts as the metagame service has them.

namespace ZR::MetagameService {

struct BattleGroupPlayerDesc {
    int32_t AccountID = -1;
    bool ReadyForBattle = false;
    WIRE_RECORD(BattleGroupPlayerDesc)
};

/// How a group's attempt to start a battle together ended; 0 is no state.
ENUM(BattleGroupReadyState, uint8_t, Ready = 1, CommunicationServerNotAvailable, SomeoneConnectTimeout,
     SomeoneLeaveFindBattle, SomeoneNotAcceptBattle, SomeoneDisconnected, StartBattle, SomeoneHasBadPings,
     SomeoneCancelBattle, SomeoneNotEligibleToStart)
/// False where the members keep their flags.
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

/// A ring of one of the four ranks.
bool IsVIPRing(VIPRingType type);
/// False for the picture of a social network.
bool IsDefault(AvatarType type);
BXList<AvatarType> GetDefaultAvatars();

}
