#pragma once

#include "base/RecordType.h"
#include "core/collections/BXList.h"

#include <variant>

// The figures of a record that players see, such as the damage and the duration of an ability. Its DESCRIBE names them:
//
//     DESCRIBE(JerkDesc, Base<AbilityDesc>, Localizable(Damage, "unit_points main weapon"),
//              Localizable(Duration, "unit_seconds"))

namespace ZR_Core::Utils {

struct LocalizableInfoAttribute {
    std::string_view KeyLocalizationString;   ///< the text that names the figure; empty: one for the member's name
    std::string_view ValueLocalizationString; ///< the text that formats it
    bool IsMainAttribute = false;             ///< the figure that counts most
    bool IsAffectedByWeaponDamage = false;    ///< it grows with the weapon
};

struct LocalizableInfoMember {
    std::string_view Name;
    std::variant<int32_t, float> Value;
    LocalizableInfoAttribute Attribute;
};

struct LocalizableInfoAttributeUtils {
    /// The main one stands first. A marked member that is itself a record stands for the figures of that record, and
    /// must not be absent.
    static BXList<LocalizableInfoMember> GetLocalizableMembers(base::AnyRecord target);
    /// The main one, or, where that is itself a record, the main one of that. None when the record names none, which is
    /// logged as a mistake.
    static std::optional<LocalizableInfoMember> GetLocalizableMainMember(base::AnyRecord target);
};

}
