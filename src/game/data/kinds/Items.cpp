/*
 * Converts between the enumerations for currencies, qualities, equipment and figureheads, and
 * rejects values that have no counterpart by throwing. Some conversions shift or reuse the number
 * and so depend on how the enumerations are numbered, while others list each case. The exception
 * type differs: currency and quality conversions share ThrowUnknownValue, and the rest throw their
 * own.
 */
#include "game/data/kinds/Items.h"

#include "base/Errors.h"
#include "core/diagnostics/Assert.h"
#include "game/data/kinds/EffectTypes.h"

namespace ZR_Core::Enums {

namespace {
// Since this never returns, callers can use it as a guard and go straight on with the valid case.
template <class E> [[noreturn]] void ThrowUnknownValue(const char* what, E value) {
    BX::Core::Assert::Throw(what + base::EnumText(value)); // only logs
    throw base::NotImplementedException();
}

// Rejects Undefined (0) and numbers outside 1 to 3. The casts in the two quality conversions rely
// on this, because static_cast itself accepts any number.
void CheckQuality(CraftingResourceQuality quality) {
    if (quality < CraftingResourceQuality::Ordinary || quality > CraftingResourceQuality::Legendary)
        ThrowUnknownValue("Unknown CraftingResourceQuality: ", quality);
}
}

ResourceConversionPair GetResourceConversionPairFromSource(ResourceType type) {
    if (type != ResourceType::Premium) ThrowUnknownValue("Unknown ResourceType: ", type);
    return ResourceConversionPair::SilverForGold;
}

ResourceConversionPair GetResourceConversionPairFromTarget(ResourceType type) {
    if (type != ResourceType::Silver) ThrowUnknownValue("Unknown ResourceType: ", type);
    return ResourceConversionPair::SilverForGold;
}

ResourceType GetSourceResourceType(ResourceConversionPair pair) {
    if (pair != ResourceConversionPair::SilverForGold) ThrowUnknownValue("Unknown Resource conversion pair: ", pair);
    return ResourceType::Premium;
}

ResourceType GetTargetResourceType(ResourceConversionPair pair) {
    if (pair != ResourceConversionPair::SilverForGold) ThrowUnknownValue("Unknown Resource conversion pair: ", pair);
    return ResourceType::Silver;
}

MaterialQuality ConvertToMaterialQuality(CraftingResourceQuality quality) {
    CheckQuality(quality);
    // Material qualities start at 0 and crafting qualities at 1, hence the shift: Legendary (3)
    // becomes Brilliant (2). Any (3) is never returned.
    return static_cast<MaterialQuality>(static_cast<int32_t>(quality) - 1);
}

RuneType ConvertToRuneType(CraftingResourceQuality quality) {
    CheckQuality(quality);
    // Both enumerations number Ordinary, Special and Legendary from 1 to 3, so the value carries
    // over unchanged and they must stay aligned.
    return static_cast<RuneType>(quality);
}

bool IsWeapon(EquipmentItemType type) {
    // Covers the values 0 to 2, including AnyHandWeapon. Armour starts at 101.
    return type >= EquipmentItemType::AnyHandWeapon && type <= EquipmentItemType::LeftWeapon;
}

bool IsArmor(EquipmentItemType type) { return type == EquipmentItemType::Chest || type == EquipmentItemType::Helmet; }

ProductType ToProductType(EquipmentItemType type) {
    if (IsWeapon(type)) return ProductType::Weapon;
    if (IsArmor(type)) return ProductType::Armor;
    // Reached by numbers outside both groups. Glyph is never a result, as no equipment type stands
    // for it.
    throw base::InvalidCastException("EquipmentItemType neither weapon or armor");
}

std::variant<WeaponType, EquipmentItemType> ToCategory(ResourceItemType type) {
    using enum ResourceItemType;
    // The alternative held by the variant tells weapons from armour: HeavyAxe gives a WeaponType,
    // Hood an EquipmentItemType. Callers must check which one they got.
    switch (type) {
    case LightSword:
    case StandardSword:
    case Broadsword:
    case HeavySword: return WeaponType::Sword;
    case Spear: return WeaponType::Spear;
    case SmallShield:
    case LargeShield:
    case BigShield: return WeaponType::Shield;
    case StandardAxe:
    case DoubleSharpAxe:
    case HeavyAxe:
    case LightAxe: return WeaponType::Axe;
    case Staff: return WeaponType::Staff;
    case Chest:
    case HeavyChest: return EquipmentItemType::Chest;
    case Helmet:
    case Hood: return EquipmentItemType::Helmet;
    default: throw base::Exception("Unknown ResourceItemType: " + base::EnumText(type));
    }
}

CharacterEffectType ToCharacterEffect(DrakkarHeadType type) {
    // Matched by name because the numbers differ and some names do too: Valor gives Adrenalin, and
    // Protection gives Defence. Default is valid and yields NoEffect instead of an exception.
    switch (type) {
    case DrakkarHeadType::Default: return NoEffect;
    case DrakkarHeadType::Health: return CharacterEffectType::Health;
    case DrakkarHeadType::Damage: return CharacterEffectType::Damage;
    case DrakkarHeadType::Valor: return CharacterEffectType::Adrenalin;
    case DrakkarHeadType::Perceptive: return CharacterEffectType::Perceptive;
    case DrakkarHeadType::Speed: return CharacterEffectType::Speed;
    case DrakkarHeadType::Protection: return CharacterEffectType::Defence;
    case DrakkarHeadType::Might: return CharacterEffectType::Might;
    case DrakkarHeadType::Concentration: return CharacterEffectType::Concentration;
    }
    // Only numbers without a name in DrakkarHeadType get here, since every named value returns
    // above.
    throw base::ArgumentException("Unknown CharacterEffectType for " + base::EnumText(type));
}

}
