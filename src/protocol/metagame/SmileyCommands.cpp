/*
 * Lists the fields of the emote messages for their JSON descriptions, in the order of the structs.
 * CmdGetSmileysDesc has no fields, so its list holds only the base and leaves out JsonObject.
 */
#include "protocol/metagame/SmileyCommands.h"

#include "base/Describe.h"

namespace ZR_MultiplayerCore {

DESCRIBE(CmdGetSmileysAnswerDesc, Base<CmdJsonRequestDesc<>>, JsonObject, AllPlayerSmileys, UsedPlayerSmileys,
         BuyableSmileys)
DESCRIBE(CmdGetSmileysDesc, Base<CmdJsonRequestDesc<>>)
DESCRIBE(CmdBuySmileyAnswerDesc, Base<CmdJsonRequestDesc<>>, JsonObject, Smiley)
DESCRIBE(CmdBuySmileyDesc, Base<CmdJsonRequestDesc<>>, JsonObject, Smiley)
DESCRIBE(CmdAddToSmileysUsedInBattleAnswerDesc, Base<CmdJsonRequestDesc<>>, JsonObject, AddedSmiley, ReplacedSmiley)
DESCRIBE(CmdAddWithReplacementToSmileysUsedInBattleDesc, Base<CmdJsonRequestDesc<>>, JsonObject, AdditionSmiley,
         ReplaceableSmiley)

}
