/*
 * Implements the small rules about group states, rings and avatars, and lists the fields of the
 * group, mail and account records. GetDefaultAvatars builds on IsDefault, so a change to that
 * limit also changes the list. BattleGroupInvite, AccountStatus and PlayerInfoDto are described
 * without a wire format.
 */
#include "game/data/metagame/GroupsAndMail.h"

#include "base/DescribeWire.h"
#include "game/data/kinds/PlayerLooks.h"

namespace ZR::MetagameService {

// States not listed give true, including any added later: StartBattle gives true,
// SomeoneDisconnected false.
bool IsNeedSetBattleGroupPlayersReady(BattleGroupReadyState state) {
    switch (state) {
    case BattleGroupReadyState::SomeoneLeaveFindBattle:
    case BattleGroupReadyState::SomeoneNotAcceptBattle:
    case BattleGroupReadyState::SomeoneDisconnected:
    case BattleGroupReadyState::SomeoneCancelBattle: return false;
    default: return true;
    }
}

// Both limits are exclusive, so the result depends on the order of the enum.
bool IsVIPRing(VIPRingType type) { return type > VIPRingType::Default && type < VIPRingType::BrynhildrRing; }
bool IsDefault(AvatarType type) { return type < AvatarType::Facebook; }
BXList<AvatarType> GetDefaultAvatars() {
    // Unknown is excluded separately because IsDefault only compares with Facebook.
    return BX::Core::ToBXList(base::EnumValues<AvatarType>()).FindAll([](AvatarType type) {
        return IsDefault(type) && type != AvatarType::Unknown;
    });
}

DESCRIBE_WIRE(BattleGroupPlayerDesc, AccountID, ReadyForBattle)

DESCRIBE(BattleGroupInvite, SourceAccountId, SourceName, DestAccountId, BattleGroupId)
DESCRIBE_WIRE(MailDesc, ID, Subject, Body, CreateDate)

DESCRIBE_WIRE(MailSenderDesc, MailID, AccountID, AccountName)

DESCRIBE_WIRE(MailRecipientDesc, MailID, AccountID, AccountName, Readed)

DESCRIBE_WIRE(ReceivedMailDesc, Mail, Sender)

DESCRIBE_WIRE(SendedMailDesc, Mail, Recipients)

DESCRIBE_WIRE(AccountIDAndName, ID, Name)

DESCRIBE(AccountStatus, IsOnline)
DESCRIBE(PlayerInfoDto, VillageLevel)

}
