#pragma once

#include "core/collections/BXList.h"
#include "game/data/kinds/Items.h"

// The kinds of fighters, and of what belongs to them. The smaller enumerations name groups of view types. A conversion
// throws for a value that the other enumeration lacks.

namespace ZR_Core::Enums {

/// Every fighter: players' characters to 16, of which those from 6 on are premium, and NPCs from 101 on. NPCs from 106
/// on are variants of others.
ENUM(CharacterViewType, int32_t, Swordsman = 1, Spearman, Strider, Axefighter, Berserk, Rurik, Gunnar, Witch, Brynhildr,
     Stirfus, Ingvarr, Murdoch, Eogan, Weylin, Galvin, Fergus, Guardian = 101, Peasant, Militiaman, Lancelot, Priest,
     Lancelot01, Lancelot02, MilitiamanTrollheim, GuardianTrollheim)

FLAGS(CharacterViewTypeFlag, int32_t, Swordsman = 1, Spearman = 2, Strider = 4, Axefighter = 8, Berserk = 16,
      Rurik = 32, Gunnar = 64, Witch = 128, Brynhildr = 256, Stirfus = 512, Guardian = 1024, Peasant = 2048,
      Militiaman = 4096, Lancelot = 8192, Priest = 16384, Ingvarr = 32768, Murdoch = 65536, Eogan = 131072,
      Weylin = 262144, Galvin = 524288, Fergus = 1048576)

/// The players' characters, with the numbers of their view types.
ENUM(CharacterType, int32_t, Swordsman = 1, Spearman, Strider, Axefighter, Berserk, Rurik, Gunnar, Witch, Brynhildr,
     Stirfus, Ingvarr, Murdoch, Eogan, Weylin, Galvin, Fergus)

ENUM(OrdinaryCharacterType, int32_t, Swordsman = 1, Spearman, Strider, Axefighter, Berserk)

ENUM(PremiumCharacterType, int32_t, Rurik = 1, Gunnar, Witch, Brynhildr, Stirfus, Ingvarr, Murdoch, Eogan, Weylin,
     Galvin, Fergus)

ENUM(NPCCharacterType, int32_t, Guardian = 1, Peasant, Militiaman, Lancelot, Priest)

ENUM(ComicsBundleType, int32_t, Undefined, Rurik, Gunnar, Witch, Brynhildr, Stirfus, Ingvarr, AllCharacters = 10)

ENUM(CharacterSlotType, int32_t, RightWeapon = 1, LeftWeapon, Chest, Helmet)

ENUM(CharacterControlType, int32_t, LocalPlayer, PlayerAI, RemotePlayer, NPC, Bot)

/// Which dice of a character are thrown.
ENUM(ThrowMode, uint8_t, Health, Damage, Ability1, Ability2, All)

bool IsPlayerAI(CharacterViewType type);
bool IsNPC(CharacterViewType type);
/// A variant of another NPC.
bool IsSecondary(CharacterViewType type);
bool IsPremiumCharacter(CharacterViewType type);
bool IsOrdinaryCharacter(CharacterViewType type);
/// Can't be had at present.
bool IsDisabled(CharacterViewType type);
bool IsCanGore(CharacterViewType type);
bool CantBlock(CharacterViewType type);
bool IsDualWielding(CharacterViewType type);
bool IsLeftHanded(CharacterViewType type);
bool IsGuardian(CharacterViewType type);
bool IsMilitiaman(CharacterViewType type);
bool IsLancelot(CharacterViewType type);

/// What a variant is a variant of.
CharacterViewType BaseType(CharacterViewType type);
/// Some variants have weapons of their own.
CharacterViewType BaseWeaponType(CharacterViewType type);
/// By number, in a circle.
CharacterViewType GetNext(CharacterViewType type);
CharacterViewType GetPrevious(CharacterViewType type);

CharacterViewTypeFlag ToCharacterViewTypeFlag(CharacterViewType type);
CharacterType ToCharacterType(CharacterViewType type);
PremiumCharacterType ToPremiumCharacterType(CharacterViewType type);
/// Militiaman for a player's character.
NPCCharacterType ToNPCCharacterType(CharacterViewType type);

/// In the order of the flags. Variants have no flags of their own and are never among them.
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
/// Undefined for a character without comics.
ComicsBundleType ToComicsBundleType(PremiumCharacterType type);
PremiumCharacterType ToPremiumCharacterType(ComicsBundleType type);

bool IsWeapon(CharacterSlotType type);
bool IsArmor(CharacterSlotType type);
bool CanContainItem(CharacterSlotType slot, EquipmentItemType item);
ProductType ToProductType(CharacterSlotType type);

/// Somebody who plays, or a bot in his place.
bool IsPlayer(CharacterControlType type);

}

using namespace ZR_Core::Enums;
