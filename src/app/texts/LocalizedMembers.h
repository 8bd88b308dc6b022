#pragma once

#include "game/data/util/LocalizableInfo.h"

/// A member of a record, such as the duration of an ability, as text for players: "Duration", "3 s".
struct LocalizedInfoMember : ZR_Core::Utils::LocalizableInfoMember {
    std::string LocalizedName, LocalizedValue;
};

LocalizedInfoMember LocalizeMember(const ZR_Core::Utils::LocalizableInfoMember& member);
/// The main member, which is the most important one, comes first.
BXList<LocalizedInfoMember> GetLocalizedMembers(base::AnyRecord target);
/// Returns nullopt if the record has no main member.
std::optional<LocalizedInfoMember> GetLocalizedMainMember(base::AnyRecord target);

/// Removes members with the value 0.
template <class T> BXList<T>& CleanupList(BXList<T>& members) {
    members.RemoveAll([](const T& member) { return std::visit([](auto value) { return value == 0; }, member.Value); });
    return members;
}
