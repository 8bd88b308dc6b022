#include "game/data/records/BattleMessages.h"

#include "base/Describe.h"
#include "base/Wire.h"

namespace ZR_Core {

DESCRIBE(BattleMessageDesc, RecipientType, SenderAccountID, ReceiverAccountID)
WIRE(BattleMessageDesc, RecipientType, SenderAccountID, ReceiverAccountID)

DESCRIBE(BattleCommandDesc, Base<BattleMessageDesc>, Type, IntentKind)
WIRE(BattleCommandDesc, Type, IntentKind, Base<BattleMessageDesc>)

DESCRIBE(BattleSmileyDesc, Base<BattleMessageDesc>, Type)
WIRE(BattleSmileyDesc, Type, Base<BattleMessageDesc>)

DESCRIBE(LogEventData, EventName, EventData)

}
