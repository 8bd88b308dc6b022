#pragma once

#include "base/Enum.h"
#include "game/data/kinds/EffectGroups.h"

#include <variant>

namespace ZR_Core::Enums {

ENUM(ResourceType, int32_t, Silver, Premium)

ENUM(ResourceConversionPair, int32_t, Undefined, SilverForGold)

ENUM(ResourceItemType, int32_t, Undefined, LightSword, StandardSword, Broadsword, HeavySword, Spear, SmallShield,
     LargeShield, StandardAxe, DoubleSharpAxe, HeavyAxe, BigShield, LightAxe, Staff, Chest = 101, Helmet, Hood,
     HeavyChest)

ENUM(CraftingResourceQuality, int32_t, Undefined, Ordinary, Special, Legendary)

ENUM(MaterialQuality, int32_t, Trash, Ordinary, Brilliant, Any)

ENUM(RuneType, int32_t, Ordinary = 1, Special, Legendary)

ENUM(EquipmentItemType, int32_t, AnyHandWeapon, RightWeapon, LeftWeapon, Chest = 101, Helmet)

ENUM(EquipmentItemBonusType, int32_t, Damage, Health)

ENUM(WeaponType, int32_t, Sword, Spear, Shield, Axe, Torch, Pitchfork, Number, Javelin, Staff) // Number means none

ENUM(WeaponCountType, int32_t, One = 1, Two)

ENUM(ProductType, uint8_t, Weapon, Armor, Glyph)

ENUM(DrakkarHeadType, int32_t, Default, Health, Damage, Valor, Perceptive, Speed, Protection, Might, Concentration)

// The only conversion is from gold (Premium) to silver. For any other type or pair, these functions log an assertion
// and throw NotImplementedException.
ResourceConversionPair GetResourceConversionPairFromSource(ResourceType type);
ResourceConversionPair GetResourceConversionPairFromTarget(ResourceType type);
ResourceType GetSourceResourceType(ResourceConversionPair pair);
ResourceType GetTargetResourceType(ResourceConversionPair pair);
/// Materials have lower names for the same quality: Ordinary becomes Trash, and Special becomes Ordinary.
MaterialQuality ConvertToMaterialQuality(CraftingResourceQuality quality);
RuneType ConvertToRuneType(CraftingResourceQuality quality);

bool IsWeapon(EquipmentItemType type);
bool IsArmor(EquipmentItemType type);
ProductType ToProductType(EquipmentItemType type);

/// The type of the weapon or armour, for texts. Throws Exception for Undefined.
std::variant<WeaponType, EquipmentItemType> ToCategory(ResourceItemType type);

CharacterEffectType ToCharacterEffect(DrakkarHeadType type);

}

using namespace ZR_Core::Enums;
