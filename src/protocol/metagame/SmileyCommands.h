/*
 * Defines the JSON messages for listing, buying and selecting emotes. Each request names its
 * answer as a template argument, so an answer has to be declared before its request.
 */
#pragma once

#include "core/collections/BXList.h"
#include "game/data/kinds/Metagame.h"
#include "game/data/kinds/States.h"
#include "protocol/core/CommandBases.h"

// The player's emotes.

namespace ZR_MultiplayerCore {

struct CmdGetSmileysAnswerDesc : CmdJsonRequestDesc<> {
    BXList<SmileyType> AllPlayerSmileys;
    BXList<SmileyType> UsedPlayerSmileys; ///< selected for battles
    BXList<SmileyType> BuyableSmileys;
    RECORD(CmdGetSmileysAnswerDesc)
};
struct CmdGetSmileysDesc : CmdJsonRequestDesc<CmdGetSmileysAnswerDesc> {
    RECORD(CmdGetSmileysDesc)
};

// Names the bought emote again, so the client can handle the answer without remembering its
// request.
struct CmdBuySmileyAnswerDesc : CmdJsonRequestDesc<> {
    SmileyType Smiley{};
    RECORD(CmdBuySmileyAnswerDesc)
};
struct CmdBuySmileyDesc : CmdJsonRequestDesc<CmdBuySmileyAnswerDesc> {
    SmileyType Smiley{};
    RECORD(CmdBuySmileyDesc)
};

struct CmdAddToSmileysUsedInBattleAnswerDesc : CmdJsonRequestDesc<> {
    SmileyType AddedSmiley{};
    SmileyType ReplacedSmiley{};
    RECORD(CmdAddToSmileysUsedInBattleAnswerDesc)
};
// Asks to put AdditionSmiley in the place of ReplaceableSmiley. The answer reports the same pair
// as AddedSmiley and ReplacedSmiley.
struct CmdAddWithReplacementToSmileysUsedInBattleDesc : CmdJsonRequestDesc<CmdAddToSmileysUsedInBattleAnswerDesc> {
    SmileyType AdditionSmiley{};
    SmileyType ReplaceableSmiley{};
    RECORD(CmdAddWithReplacementToSmileysUsedInBattleDesc)
};

}
