/*
 * Collects the labelled members of a record as values to show to players, using the record's type
 * description. Both public functions parse labels with AttributeOf and first try to read a member
 * as a number with ValueOf. If that fails, they unwrap it with RecordOf and call themselves on the
 * record inside.
 */
#include "game/data/util/LocalizableInfo.h"

#include "base/Text.h"
#include "core/diagnostics/Assert.h"

namespace ZR_Core::Utils {

// The order of the words doesn't matter, but the last unrecognised one becomes the format key:
// "unit_points main weapon" gives the key "unit_points" and sets two flags.
static LocalizableInfoAttribute AttributeOf(const base::Member& member) {
    LocalizableInfoAttribute attribute;
    for (const std::string_view word : base::Split(member.Label, " "))
        if (word == "main")
            attribute.IsMainAttribute = true;
        else if (word == "weapon")
            attribute.IsAffectedByWeaponDamage = true;
        else if (word == "fixed")
            attribute.IsFixed = true;
        else if (word == "limited")
            attribute.IsLimited = true;
        else if (word.starts_with("key="))
            attribute.KeyLocalizationString = word.substr(4);
        else
            attribute.ValueLocalizationString = word;
    return attribute;
}

/// Returns nullopt if the member isn't a number.
static std::optional<LocalizableInfoMember> ValueOf(const base::Member& member, const void* record) {
    LocalizableInfoMember info{member.Name, {}, AttributeOf(member)};
    bool isNumber = false;
    member.Get(record, [&](const void* value) {
        // The callback takes the number by value, so it doesn't change the record despite the
        // const_cast.
        isNumber = base::UseNumber(member.Type->Kind, const_cast<void*>(value), [&](auto number) {
            if constexpr (std::is_floating_point_v<decltype(number)>)
                info.Value = static_cast<float>(number);
            else
                info.Value = static_cast<int32_t>(number);
        });
    });
    return isNumber ? std::optional(info) : std::nullopt;
}

/// The record that a value contains or refers to.
static base::AnyRecord RecordOf(const base::ValueType& type, const void* value) {
    // Recurses because the item of a holder may be a holder too.
    if (!type.Holder) return type.Record(value);
    const void* held = type.Holder->Get(value);
    if (!held) base::ThrowNullReference();
    return RecordOf(*type.Item, held);
}

BXList<LocalizableInfoMember> LocalizableInfoAttributeUtils::GetLocalizableMembers(base::AnyRecord target) {
    BXList<LocalizableInfoMember> infos;
    for (const base::Member& member : target.Type.Members()) {
        if (!member.Label) continue;
        // If A, B (main) and C are all numbers, the result is B, A, C.
        if (const auto info = ValueOf(member, target.Object))
            infos.Insert(info->Attribute.IsMainAttribute ? 0 : infos.size(), *info);
        else
            member.Get(target.Object, [&](const void* value) {
                // From here on, the labels inside the nested record decide; the outer attribute is
                // dropped.
                infos.AddRange(GetLocalizableMembers(RecordOf(*member.Type, value)));
            });
    }
    return infos;
}

std::optional<LocalizableInfoMember> LocalizableInfoAttributeUtils::GetLocalizableMainMember(base::AnyRecord target) {
    for (const base::Member& member : target.Type.Members()) {
        if (!member.Label || !AttributeOf(member).IsMainAttribute) continue;
        auto info = ValueOf(member, target.Object);
        if (!info)
            member.Get(target.Object,
                       [&](const void* value) { info = GetLocalizableMainMember(RecordOf(*member.Type, value)); });
        // Ends the search even if the nested record had no main value: the nested call has already
        // logged that, and later members aren't tried.
        return info;
    }
    BX::Core::Assert::Throw("Invalid localizable member or no attribute with 'IsMainAttribute == true' presented.");
    return std::nullopt; // the assertion only logs
}

}
