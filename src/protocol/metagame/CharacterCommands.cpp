/*
 * Lists the fields that the character commands send. No record here needs code of its own: every
 * listed field is sent each time, whatever the values of the others.
 */
#include "protocol/metagame/CharacterCommands.h"

#include "base/DescribeWire.h"

namespace ZR_MultiplayerCore {

// Base has to name the direct base class from the header. It differs between commands: CmdTimeDesc
// for the two purchases that derive from it, CmdAllowValidationFailDesc for deleting, renaming and
// throwing dice, and CmdDesc for the rest.
DESCRIBE_WIRE(CmdBuyCharacterDesc, Base<CmdTimeDesc>, StoreCharacterInfo)
DESCRIBE_WIRE(CmdBuyCharacterAnswerDesc, Base<CmdDesc>, CharacterInfo)
DESCRIBE_WIRE(CmdBuyAllCharactersBundleDesc, Base<CmdTimeDesc>)
DESCRIBE_WIRE(CmdBuyCharactersCountDesc, Base<CmdDesc>, IsDrakkarSlot)
DESCRIBE_WIRE(CmdAddCharactersDesc, Base<CmdDesc>, CharactersInfo)

DESCRIBE_WIRE(CmdDeleteCharacterDesc, Base<CmdAllowValidationFailDesc>, CharacterDBID)
DESCRIBE_WIRE(CmdDeleteCharacterAnswerDesc, Base<CmdDesc>, Deleted, DeletedCharacterID, CurrentCharacters)
DESCRIBE_WIRE(CmdWipeCharacterDesc, Base<CmdDesc>, CharacterDBID)

DESCRIBE_WIRE(CmdIncreaseLevelDesc, Base<CmdDesc>, CharacterDBID)
DESCRIBE_WIRE(CmdIncreaseLevelAnswerDesc, Base<CmdDesc>, CharacterDBID, LevelIncrease, HealthIncrease, DamageIncrease,
              Ability1Increase, Ability2Increase)
DESCRIBE_WIRE(CmdRenameCharacterDesc, Base<CmdAllowValidationFailDesc>, CharacterDBID, NewCharacterName)
DESCRIBE_WIRE(CmdRenameCharacterAnswerDesc, Base<CmdDesc>, CharacterDBID, NewCharacterName, Error)
DESCRIBE_WIRE(CmdThrowDiceDesc, Base<CmdAllowValidationFailDesc>, CharacterDBID, As<uint8_t>(Mode))
DESCRIBE_WIRE(CmdThrowDiceAnswerDesc, Base<CmdDesc>, CharacterDBID, HealthDice, DamageDice, Ability1Dice, Ability2Dice,
              HealthPrev, DamagePrev, Ability1Prev, Ability2Prev, PaidRethrow, As<uint8_t>(Mode))

}
