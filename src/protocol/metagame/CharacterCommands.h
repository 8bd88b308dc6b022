/*
 * Declares the commands for buying, dismissing, resetting, levelling, renaming and rolling
 * characters. Most requests contain little more than a CharacterDBID, and the outcome comes back
 * in a separate answer command that the receiver has to match by that ID. Only the answers to
 * buying and deleting have a handler type here.
 */
#pragma once

#include "game/data/kinds/TextMessage.h"
#include "game/data/records/CharacterRecords.h"
#include "protocol/core/CmdEventHandler.h"
#include "protocol/core/CommandBases.h"

// The characters of a village, which are identified by their DBID.

namespace ZR_MultiplayerCore {

// ---- New characters

struct CmdBuyCharacterDesc : CmdTimeDesc {
    // Describes the character on offer, whereas the answer returns a CharacterInfoDesc, a
    // different type.
    ZR_Core::StoreCharacterInfo StoreCharacterInfo;
    WIRE_RECORD(CmdBuyCharacterDesc)
};
struct CmdBuyCharacterAnswerDesc : CmdDesc {
    ZR_Core::CharacterInfoDesc CharacterInfo;
    WIRE_RECORD(CmdBuyCharacterAnswerDesc)
};
struct CmdBuyCharacterAnswer : CmdEventHandler<CmdBuyCharacterAnswerDesc> {};

// Adds no fields to CmdTimeDesc, so the message cannot say which characters are meant: the
// receiver has to know the contents of the bundle.
struct CmdBuyAllCharactersBundleDesc : CmdTimeDesc {
    WIRE_RECORD(CmdBuyAllCharactersBundleDesc)
};

/// Buys one more slot.
struct CmdBuyCharactersCountDesc : CmdDesc {
    bool IsDrakkarSlot = false; ///< otherwise in the raid squad
    WIRE_RECORD(CmdBuyCharactersCountDesc)
};

/// The host gives characters to the player.
struct CmdAddCharactersDesc : CmdDesc {
    BXList<ZR_Core::CharacterInfoDesc> CharactersInfo;
    WIRE_RECORD(CmdAddCharactersDesc)
};

// ---- Dismissing and resetting characters

struct CmdDeleteCharacterDesc : CmdAllowValidationFailDesc {
    int32_t CharacterDBID = 0;
    WIRE_RECORD(CmdDeleteCharacterDesc)
};
// The list is sent whether or not Deleted is set, so read Deleted first to learn if the request
// succeeded.
struct CmdDeleteCharacterAnswerDesc : CmdDesc {
    bool Deleted = false;
    int32_t DeletedCharacterID = 0;
    BXList<ZR_Core::CharacterDesc> CurrentCharacters; ///< the remaining characters
    WIRE_RECORD(CmdDeleteCharacterAnswerDesc)
};
struct CmdDeleteCharacterAnswer : CmdEventHandler<CmdDeleteCharacterAnswerDesc> {};

/// Resets the hero's level, health, damage and abilities.
struct CmdWipeCharacterDesc : CmdDesc {
    int32_t CharacterDBID = 0;
    WIRE_RECORD(CmdWipeCharacterDesc)
};

// ---- Level, name and dice

struct CmdIncreaseLevelDesc : CmdDesc {
    int32_t CharacterDBID = 0;
    WIRE_RECORD(CmdIncreaseLevelDesc)
};
struct CmdIncreaseLevelAnswerDesc : CmdDesc {
    int32_t CharacterDBID = 0;
    int32_t LevelIncrease = 0;
    int32_t HealthIncrease = 0;
    int32_t DamageIncrease = 0;
    int32_t Ability1Increase = 0;
    int32_t Ability2Increase = 0;
    WIRE_RECORD(CmdIncreaseLevelAnswerDesc)
};

struct CmdRenameCharacterDesc : CmdAllowValidationFailDesc {
    int32_t CharacterDBID = 0;
    std::string NewCharacterName;
    WIRE_RECORD(CmdRenameCharacterDesc)
};
// Name and Error are both sent in every answer, so a filled-in name alone doesn't prove that the
// character was renamed.
struct CmdRenameCharacterAnswerDesc : CmdDesc {
    int32_t CharacterDBID = 0;
    std::string NewCharacterName;
    TextMessage Error{};
    WIRE_RECORD(CmdRenameCharacterAnswerDesc)
};

struct CmdThrowDiceDesc : CmdAllowValidationFailDesc {
    int32_t CharacterDBID = 0;
    // Sent as one byte, both here and in the answer.
    ThrowMode Mode = ThrowMode::Health;
    WIRE_RECORD(CmdThrowDiceDesc)
};
// All dice and previous values are sent for every Mode. An answer for ThrowMode::Health, for
// example, also contains the damage and ability numbers, so use Mode to tell which throw it
// answers.
struct CmdThrowDiceAnswerDesc : CmdDesc {
    int32_t CharacterDBID = 0;
    int32_t HealthDice = 0;
    int32_t DamageDice = 0;
    int32_t Ability1Dice = 0;
    int32_t Ability2Dice = 0;
    int32_t HealthPrev = 0;
    int32_t DamagePrev = 0;
    int32_t Ability1Prev = 0;
    int32_t Ability2Prev = 0;
    bool PaidRethrow = false;
    ThrowMode Mode = ThrowMode::Health;
    WIRE_RECORD(CmdThrowDiceAnswerDesc)
};

}
