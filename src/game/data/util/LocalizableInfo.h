#pragma once

#include "base/RecordType.h"
#include "core/collections/BXList.h"

#include <variant>

// The values of a record that players see, such as the damage and duration of an ability. They are declared in its
// DESCRIBE:
//
//     DESCRIBE(StrikeEffectDesc, Base<HitEffectDesc>, Localizable(DamagePower, "unit_points main weapon"))
//
// The first word is the key of the format text. The others set the members of LocalizableInfoAttribute: "main",
// "weapon", "fixed", "limited" and "key=...".

namespace ZR_Core::Utils {

struct LocalizableInfoAttribute {
    std::string_view KeyLocalizationString;   ///< key of the value's name; if empty, derived from the member's name
    std::string_view ValueLocalizationString; ///< key of the format text
    bool IsMainAttribute = false;             ///< the most important value
    bool IsAffectedByWeaponDamage = false;    ///< increases with the weapon's damage
    bool IsFixed = false;                     ///< bonuses to the ability improve something else about it, or nothing
    bool IsLimited = false;                   ///< bonuses to the ability improve it only up to a limit
};

struct LocalizableInfoMember {
    std::string_view Name;
    std::variant<int32_t, float> Value;
    LocalizableInfoAttribute Attribute;
};

struct LocalizableInfoAttributeUtils {
    /// The main attribute comes first. A marked member that is itself a record is replaced by the values of that
    /// record, and must not be null.
    static BXList<LocalizableInfoMember> GetLocalizableMembers(base::AnyRecord target);
    /// The main attribute, or if that is itself a record, the main attribute of that record. Logs an error and returns
    /// nullopt if there is none.
    static std::optional<LocalizableInfoMember> GetLocalizableMainMember(base::AnyRecord target);
};

}
