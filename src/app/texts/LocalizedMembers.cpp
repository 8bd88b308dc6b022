/*
 * Turns the localizable members of a record into names and values in the player's language. The
 * list and the main member both go through LocalizeMember, so a member reads the same either way.
 */
#include "app/texts/LocalizedMembers.h"

#include "app/texts/StringExt.h"

using ZR_Core::Utils::LocalizableInfoAttributeUtils;
using ZR_Core::Utils::LocalizableInfoMember;

LocalizedInfoMember LocalizeMember(const LocalizableInfoMember& member) {
    const std::string_view nameKey = member.Attribute.KeyLocalizationString;
    const std::string_view valueKey = member.Attribute.ValueLocalizationString;
    // Without a key of its own, a member called "Duration" is looked up as "ab_stat_Duration".
    const std::string name = nameKey.empty() ? "ab_stat_" + std::string(member.Name) : std::string(nameKey);
    const std::string format = StringExt::Translate(valueKey.empty() ? "{0}" : valueKey); // "{0}" is also a key
    // The visit passes the value on with its own type, by which SetMessageArgs decides whether to
    // group digits or to localize a decimal point.
    return {member, StringExt::Translate(name),
            std::visit([&](auto value) { return StringExt::SetMessageArgs(format, value); }, member.Value)};
}

BXList<LocalizedInfoMember> GetLocalizedMembers(base::AnyRecord target) {
    BXList<LocalizedInfoMember> members;
    for (const auto& member : LocalizableInfoAttributeUtils::GetLocalizableMembers(target))
        members.Add(LocalizeMember(member));
    return members;
}

std::optional<LocalizedInfoMember> GetLocalizedMainMember(base::AnyRecord target) {
    const auto member = LocalizableInfoAttributeUtils::GetLocalizableMainMember(target);
    return member ? std::optional(LocalizeMember(*member)) : std::nullopt;
}
