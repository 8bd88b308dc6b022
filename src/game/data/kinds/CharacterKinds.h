#pragma once

#include "core/collections/BXList.h"
#include "game/data/kinds/Items.h"

// Character types and related enumerations. The smaller enumerations name groups of view types. Conversions throw if
// the other enumeration doesn't have the value.

namespace ZR_Core::Enums {

/// All characters: players' characters up to 16, of which those from 6 on are premium, and NPCs from 101 on. NPCs from
/// 106 on are variants of others.
ENUM(CharacterViewType, int32_t, Swordsman = 1, Spearman, Strider, Axefighter, Berserk, Rurik, Gunnar, Witch, Brynhildr,
     Stirfus, Ingvarr, Murdoch, Eogan, Weylin, Galvin, Fergus, Guardian = 101, Peasant, Militiaman, Lancelot, Priest,
     Lancelot01, Lancelot02, MilitiamanTrollheim, GuardianTrollheim)

FLAGS(CharacterViewTypeFlag, int32_t, Swordsman = 1, Spearman = 2, Strider = 4, Axefighter = 8, Berserk = 16,
      Rurik = 32, Gunnar = 64, Witch = 128, Brynhildr = 256, Stirfus = 512, Guardian = 1024, Peasant = 2048,
      Militiaman = 4096, Lancelot = 8192, Priest = 16384, Ingvarr = 32768, Murdoch = 65536, Eogan = 131072,
      Weylin = 262144, Galvin = 524288, Fergus = 1048576)

/// Players' characters, with the same values as their view types.
ENUM(CharacterType, int32_t, Swordsman = 1, Spearman, Strider, Axefighter, Berserk, Rurik, Gunnar, Witch, Brynhildr,
     Stirfus, Ingvarr, Murdoch, Eogan, Weylin, Galvin, Fergus)

ENUM(OrdinaryCharacterType, int32_t, Swordsman = 1, Spearman, Strider, Axefighter, Berserk)

ENUM(PremiumCharacterType, int32_t, Rurik = 1, Gunnar, Witch, Brynhildr, Stirfus, Ingvarr, Murdoch, Eogan, Weylin,
     Galvin, Fergus)

ENUM(NPCCharacterType, int32_t, Guardian = 1, Peasant, Militiaman, Lancelot, Priest)

ENUM(ComicsBundleType, int32_t, Undefined, Rurik, Gunnar, Witch, Brynhildr, Stirfus, Ingvarr, AllCharacters = 10)

ENUM(CharacterSlotType, int32_t, RightWeapon = 1, LeftWeapon, Chest, Helmet)

/// The way a character is controlled. PlayerAI stands for companions: a player's other characters in the battle. A Bot
/// replaces a player.
ENUM(CharacterControlType, int32_t, LocalPlayer, PlayerAI, RemotePlayer, NPC, Bot)

/// Selects which dice of a character are thrown.
ENUM(ThrowMode, uint8_t, Health, Damage, Ability1, Ability2, All)

/// True for players' characters, no matter who controls them.
bool IsPlayerAI(CharacterViewType type);
bool IsNPC(CharacterViewType type);
/// True for a variant of another NPC.
bool IsSecondary(CharacterViewType type);
bool IsPremiumCharacter(CharacterViewType type);
/// True for all characters that aren't premium, including NPCs.
bool IsOrdinaryCharacter(CharacterViewType type);
/// True if the character is currently unavailable.
bool IsDisabled(CharacterViewType type);
/// True if a deadly hit can cut off parts of the character.
bool IsCanGore(CharacterViewType type);
bool CantBlock(CharacterViewType type);
bool IsDualWielding(CharacterViewType type);
bool IsLeftHanded(CharacterViewType type);
bool IsGuardian(CharacterViewType type);
bool IsMilitiaman(CharacterViewType type);
bool IsLancelot(CharacterViewType type);

/// The type that a variant is based on.
CharacterViewType BaseType(CharacterViewType type);
/// Like BaseType, except for variants that have their own weapons.
CharacterViewType BaseWeaponType(CharacterViewType type);
/// The next type in numeric order. The first follows the last.
CharacterViewType GetNext(CharacterViewType type);
CharacterViewType GetPrevious(CharacterViewType type);

CharacterViewTypeFlag ToCharacterViewTypeFlag(CharacterViewType type);
CharacterType ToCharacterType(CharacterViewType type);
PremiumCharacterType ToPremiumCharacterType(CharacterViewType type);
/// Returns Militiaman for players' characters.
NPCCharacterType ToNPCCharacterType(CharacterViewType type);

/// In the order of the flags. Never includes variants, because they have no flags.
BXList<CharacterViewType> GetCharacterViewTypes(CharacterViewTypeFlag flags);
bool HasNPCFlag(CharacterViewTypeFlag flags);

bool IsPremium(CharacterType type);
bool IsDisabled(CharacterType type);
PremiumCharacterType ToPremiumCharacterType(CharacterType type);
CharacterViewType ToCharacterViewType(CharacterType type);

CharacterType ToCharacterType(OrdinaryCharacterType type);
CharacterViewType ToCharacterViewType(OrdinaryCharacterType type);

bool IsAllowedToBuy(PremiumCharacterType type);
bool HasComics(PremiumCharacterType type);
CharacterType ToCharacterType(PremiumCharacterType type);
CharacterViewType ToCharacterViewType(PremiumCharacterType type);
/// Returns Undefined if the character has no comics.
ComicsBundleType ToComicsBundleType(PremiumCharacterType type);
PremiumCharacterType ToPremiumCharacterType(ComicsBundleType type);

bool IsWeapon(CharacterSlotType type);
bool IsArmor(CharacterSlotType type);
bool CanContainItem(CharacterSlotType slot, EquipmentItemType item);
ProductType ToProductType(CharacterSlotType type);

/// True for a player, or for a bot that replaces one.
bool IsPlayer(CharacterControlType type);

}

using namespace ZR_Core::Enums;
