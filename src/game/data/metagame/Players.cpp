/*
 * Decides which group states affect the members' ready flags, selects the default avatars, and
 * gives the group, mail and account records their fields. Most records list the same fields twice,
 * once in DESCRIBE and once in WIRE, so a new field that is to be sent belongs in both lists.
 */
#include "game/data/metagame/Players.h"

#include "base/Describe.h"
#include "base/Wire.h"

namespace ZR::MetagameService {

// Only the four listed states leave the members' flags alone; any other value, even a new one,
// gives true.
bool IsNeedSetBattleGroupPlayersReady(BattleGroupReadyState state) {
    switch (state) {
    case BattleGroupReadyState::SomeoneLeaveFindBattle:
    case BattleGroupReadyState::SomeoneNotAcceptBattle:
    case BattleGroupReadyState::SomeoneDisconnected:
    case BattleGroupReadyState::SomeoneCancelBattle: return false;
    default: return true;
    }
}

BXList<AvatarType> GetDefaultAvatars() {
    // Goes through the values of the enum, so a new avatar below the limit of IsDefault appears in
    // the list without a change here.
    return BX::Core::ToBXList(base::EnumValues<AvatarType>()).FindAll([](AvatarType type) {
        return IsDefault(type) && type != AvatarType::Unknown;
    });
}

DESCRIBE(BattleGroupPlayerDesc, AccountID, ReadyForBattle)
WIRE(BattleGroupPlayerDesc, AccountID, ReadyForBattle)

DESCRIBE(MailDesc, ID, Subject, Body, CreateDate)
WIRE(MailDesc, ID, Subject, Body, CreateDate)

DESCRIBE(MailSenderDesc, MailID, AccountID, AccountName)
WIRE(MailSenderDesc, MailID, AccountID, AccountName)

DESCRIBE(MailRecipientDesc, MailID, AccountID, AccountName, Readed)
WIRE(MailRecipientDesc, MailID, AccountID, AccountName, Readed)

DESCRIBE(ReceivedMailDesc, Mail, Sender)
WIRE(ReceivedMailDesc, Mail, Sender)

DESCRIBE(SendedMailDesc, Mail, Recipients)
WIRE(SendedMailDesc, Mail, Recipients)

DESCRIBE(AccountIDAndName, ID, Name)
WIRE(AccountIDAndName, ID, Name)

DESCRIBE(AccountStatus, IsOnline)
DESCRIBE(PlayerInfoDto, VillageLevel)

}
