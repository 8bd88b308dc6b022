/*
 * Commands and smileys send their own fields before those of the base message, although their
 * descriptions list the base first.
 */
#include "game/data/records/BattleMessages.h"

#include "base/DescribeWire.h"

namespace ZR_Core {

DESCRIBE_WIRE(BattleMessageDesc, RecipientType, SenderAccountID, ReceiverAccountID)

DESCRIBE(BattleCommandDesc, Base<BattleMessageDesc>, Type, IntentKind)
WIRE(BattleCommandDesc, Type, IntentKind, Base<BattleMessageDesc>)

DESCRIBE(BattleSmileyDesc, Base<BattleMessageDesc>, Type)
WIRE(BattleSmileyDesc, Type, Base<BattleMessageDesc>)

DESCRIBE(LogEventData, EventName, EventData)

}
