/*
 * Classifies character types and converts between the enumerations that number them. The tests
 * work by range, by explicit lists, or through BaseType, which folds variants into one type.
 * Several conversions go through Shift, which checks the range and adds a fixed offset, while
 * flags are matched by name. The code therefore depends on the order and numbering of the
 * enumerators: moving or inserting one can change results here without a compile error.
 */
#include "game/data/kinds/CharacterKinds.h"

#include "base/Errors.h"

namespace ZR_Core::Enums {

using enum CharacterViewType;

namespace {
// Premium types are numbered from 1, so conversions add or subtract this value minus 1. If Rurik
// were 10 here, premium type 1 would become 1 + 9 = 10, and 10 would become 10 - 9 = 1.
constexpr int32_t FirstPremium = static_cast<int32_t>(Rurik);

template <class E> bool IsOneOf(E value, std::initializer_list<E> values) {
    return std::ranges::find(values, value) != values.end();
}
// Both ends are included.
template <class E> bool IsBetween(E value, E first, E last) { return first <= value && value <= last; }

/// Converts a character type to another enumeration, in which the values are higher by `offset`. `parameter` is what
/// errors call the value. Don't correct names such as "_this".
template <class To, class E> To Shift(E value, E first, E last, int32_t offset, const char* parameter) {
    // Only the source range is checked, so both enumerations must list the same characters in the
    // same order between first and last.
    if (!IsBetween(value, first, last))
        throw base::ArgumentOutOfRangeException(parameter, "The value " + base::EnumText(value) + " is out of range.");
    return static_cast<To>(static_cast<int32_t>(value) + offset);
}
template <class To> To FromPremium(PremiumCharacterType type, int32_t offset) {
    return Shift<To>(type, PremiumCharacterType::Rurik, PremiumCharacterType::Fergus, offset, "_this");
}

const std::vector<CharacterViewType>& TypesInOrder() {
    // Built on the first call and then reused, so the reference that is returned stays valid.
    static const std::vector<CharacterViewType> types = base::EnumValues<CharacterViewType>();
    return types;
}
// Moves by position in the list and not by number, so gaps between the values do no harm. The
// remainder wraps around at the end: with 5 types, one step from position 4 leads to (4 + 1) % 5 =
// 0.
CharacterViewType Neighbour(CharacterViewType type, size_t distance) {
    const auto& types = TypesInOrder();
    const auto current = std::ranges::find(types, type);
    if (current == types.end()) throw base::KeyNotFoundException(base::EnumText(type));
    return types[(static_cast<size_t>(current - types.begin()) + distance) % types.size()];
}
}

bool IsPlayerAI(CharacterViewType type) { return IsBetween(type, Swordsman, Fergus); }

bool IsNPC(CharacterViewType type) { return IsBetween(type, Guardian, GuardianTrollheim); }

bool IsSecondary(CharacterViewType type) { return IsBetween(type, Lancelot01, GuardianTrollheim); }

bool IsPremiumCharacter(CharacterViewType type) { return IsBetween(type, Rurik, Fergus); }

// A plain negation, so any value outside Rurik to Fergus counts as ordinary, NPCs included.
bool IsOrdinaryCharacter(CharacterViewType type) { return !IsPremiumCharacter(type); }

bool IsDisabled(CharacterViewType type) { return IsOneOf(type, {Murdoch, Weylin, Fergus}); }

bool IsCanGore(CharacterViewType type) { return IsOrdinaryCharacter(type) && !IsLancelot(type); }

// IsLancelot also covers the variants Lancelot01 and Lancelot02, whereas Peasant and Priest are
// compared exactly.
bool CantBlock(CharacterViewType type) { return IsLancelot(type) || IsOneOf(type, {Peasant, Priest}); }

bool IsDualWielding(CharacterViewType type) { return IsOneOf(type, {Strider, Rurik, Ingvarr}); }

bool IsLeftHanded(CharacterViewType type) { return IsOneOf(type, {Gunnar, Murdoch}); }

bool IsGuardian(CharacterViewType type) { return BaseType(type) == Guardian; }

bool IsMilitiaman(CharacterViewType type) { return BaseType(type) == Militiaman; }

bool IsLancelot(CharacterViewType type) { return BaseType(type) == Lancelot; }

// IsGuardian, IsMilitiaman, IsLancelot and the conversions to flags and NPC types rely on this, so
// a new variant needs a case here to be treated like its base.
CharacterViewType BaseType(CharacterViewType type) {
    switch (type) {
    case Lancelot01:
    case Lancelot02: return Lancelot;
    case MilitiamanTrollheim: return Militiaman;
    case GuardianTrollheim: return Guardian;
    default: return type;
    }
}

// Unlike BaseType, this folds only the Lancelots; the Trollheim variants stay types of their own.
CharacterViewType BaseWeaponType(CharacterViewType type) { return IsLancelot(type) ? Lancelot : type; }

CharacterViewType GetNext(CharacterViewType type) { return Neighbour(type, 1); }

// A step of size - 1 forward equals one step back and avoids a negative unsigned number: with 5
// types, position 0 leads to (0 + 4) % 5 = 4.
CharacterViewType GetPrevious(CharacterViewType type) { return Neighbour(type, TypesInOrder().size() - 1); }

CharacterViewTypeFlag ToCharacterViewTypeFlag(CharacterViewType type) {
    // Flags are found by name, and variants share the flag of their base: Lancelot02 is looked up
    // as Lancelot.
    const auto flag = base::TryParseEnum<CharacterViewTypeFlag>(base::EnumName(BaseType(type)));
    if (!flag) throw base::NotImplementedException("Not Implemented CharacterViewType " + base::EnumText(type));
    return *flag;
}

CharacterType ToCharacterType(CharacterViewType type) {
    // The offset of 0 means that both enumerations use the same numbers for these characters.
    return Shift<CharacterType>(type, Swordsman, Fergus, 0, "_this");
}

PremiumCharacterType ToPremiumCharacterType(CharacterViewType type) {
    if (!IsPremiumCharacter(type)) throw base::Exception(base::EnumText(type) + "is not premium character.");
    return static_cast<PremiumCharacterType>(static_cast<int32_t>(type) - FirstPremium + 1);
}

NPCCharacterType ToNPCCharacterType(CharacterViewType type) {
    // Other characters give Militiaman and not an error, so callers that need the difference must
    // ask IsNPC first.
    if (!IsNPC(type)) return NPCCharacterType::Militiaman;
    // Folding first gives GuardianTrollheim the same result as Guardian, which is 1.
    return static_cast<NPCCharacterType>(static_cast<int32_t>(BaseType(type)) - static_cast<int32_t>(Guardian) + 1);
}

// The result follows the order of the flags and holds base types only, as variants have no flag of
// their own. Each flag needs a namesake in CharacterViewType to be parsed.
BXList<CharacterViewType> GetCharacterViewTypes(CharacterViewTypeFlag flags) {
    BXList<CharacterViewType> types;
    for (const CharacterViewTypeFlag flag : base::EnumValues<CharacterViewTypeFlag>())
        if ((flags & flag) == flag) types.Add(base::ParseEnum<CharacterViewType>(base::EnumName(flag)));
    return types;
}

bool HasNPCFlag(CharacterViewTypeFlag flags) {
    // One of these bits is enough, whatever other flags are set.
    return (flags &
            (CharacterViewTypeFlag::Guardian | CharacterViewTypeFlag::Peasant | CharacterViewTypeFlag::Militiaman |
             CharacterViewTypeFlag::Lancelot | CharacterViewTypeFlag::Priest)) != CharacterViewTypeFlag{};
}

// The conversion checks the range, so a value outside Swordsman to Fergus throws here, while
// IsDisabled below casts without a check.
bool IsPremium(CharacterType type) { return IsPremiumCharacter(ToCharacterViewType(type)); }

bool IsDisabled(CharacterType type) { return IsDisabled(static_cast<CharacterViewType>(type)); }

PremiumCharacterType ToPremiumCharacterType(CharacterType type) {
    return Shift<PremiumCharacterType>(type, CharacterType::Rurik, CharacterType::Fergus, 1 - FirstPremium,
                                       "characterType");
}

CharacterViewType ToCharacterViewType(CharacterType type) {
    return Shift<CharacterViewType>(type, CharacterType::Swordsman, CharacterType::Fergus, 0, "characterType");
}

CharacterType ToCharacterType(OrdinaryCharacterType type) {
    return Shift<CharacterType>(type, OrdinaryCharacterType::Swordsman, OrdinaryCharacterType::Berserk, 0, "_this");
}

CharacterViewType ToCharacterViewType(OrdinaryCharacterType type) {
    if (!IsBetween(type, OrdinaryCharacterType::Swordsman, OrdinaryCharacterType::Berserk))
        throw base::Exception("Not implemented OrdinaryCharacterType " + base::EnumText(type));
    return static_cast<CharacterViewType>(type);
}

bool IsAllowedToBuy(PremiumCharacterType type) { return !IsDisabled(ToCharacterViewType(type)); }

// Relies on the order of the types: those with comics come first, and Ingvarr is the last of them.
bool HasComics(PremiumCharacterType type) { return ToCharacterViewType(type) <= Ingvarr; }

CharacterType ToCharacterType(PremiumCharacterType type) { return FromPremium<CharacterType>(type, FirstPremium - 1); }

CharacterViewType ToCharacterViewType(PremiumCharacterType type) {
    return FromPremium<CharacterViewType>(type, FirstPremium - 1);
}

// The range is checked before HasComics is called, because its conversion would otherwise throw
// first, with another exception and message.
ComicsBundleType ToComicsBundleType(PremiumCharacterType type) {
    if (!IsBetween(type, PremiumCharacterType::Rurik, PremiumCharacterType::Fergus))
        throw base::Exception("Cannot convert PremiumCharacterType." + base::EnumText(type) + " to ComicsBundleType");
    // Types after Ingvarr give Undefined, so converting back with the function below doesn't work
    // for them. The cast needs both enumerations to number the others alike.
    return HasComics(type) ? static_cast<ComicsBundleType>(type) : ComicsBundleType::Undefined;
}

PremiumCharacterType ToPremiumCharacterType(ComicsBundleType type) {
    if (!IsBetween(type, ComicsBundleType::Rurik, ComicsBundleType::Ingvarr))
        throw base::Exception("Cannot convert ComicsBundleType." + base::EnumText(type) + " to PremiumCharacterType");
    return static_cast<PremiumCharacterType>(type);
}

bool IsWeapon(CharacterSlotType type) {
    return type == CharacterSlotType::RightWeapon || type == CharacterSlotType::LeftWeapon;
}

bool IsArmor(CharacterSlotType type) { return type == CharacterSlotType::Chest || type == CharacterSlotType::Helmet; }

// An AnyHandWeapon fits both weapon slots; every other item listed here fits exactly one slot.
bool CanContainItem(CharacterSlotType slot, EquipmentItemType item) {
    switch (slot) {
    case CharacterSlotType::RightWeapon:
        return IsOneOf(item, {EquipmentItemType::AnyHandWeapon, EquipmentItemType::RightWeapon});
    case CharacterSlotType::LeftWeapon:
        return IsOneOf(item, {EquipmentItemType::AnyHandWeapon, EquipmentItemType::LeftWeapon});
    case CharacterSlotType::Chest: return item == EquipmentItemType::Chest;
    case CharacterSlotType::Helmet: return item == EquipmentItemType::Helmet;
    }
    throw base::Exception("Unimplemented CharacterSlotType " + base::EnumText(slot));
}

ProductType ToProductType(CharacterSlotType type) {
    if (IsWeapon(type)) return ProductType::Weapon;
    if (IsArmor(type)) return ProductType::Armor;
    throw base::InvalidCastException("CharacterSlotType neither weapon or armor");
}

// Bots count as players too, so this doesn't tell whether a human is in control.
bool IsPlayer(CharacterControlType type) {
    return IsOneOf(type,
                   {CharacterControlType::LocalPlayer, CharacterControlType::RemotePlayer, CharacterControlType::Bot});
}

}
