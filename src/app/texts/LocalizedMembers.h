#pragma once

#include "game/data/util/LocalizableInfo.h"

/// A figure of a record, such as an ability's duration, as players read it: "Duration", "3 s".
struct LocalizedInfoMember : ZR_Core::Utils::LocalizableInfoMember {
    std::string LocalizedName, LocalizedValue;
};

LocalizedInfoMember LocalizeMember(const ZR_Core::Utils::LocalizableInfoMember& member);
/// The main one stands first.
BXList<LocalizedInfoMember> GetLocalizedMembers(base::AnyRecord target);
/// None when the record doesn't name one.
std::optional<LocalizedInfoMember> GetLocalizedMainMember(base::AnyRecord target);

/// Takes away those that are 0.
template <class T> BXList<T>& CleanupList(BXList<T>& members) {
    members.RemoveAll([](const T& member) { return std::visit([](auto value) { return value == 0; }, member.Value); });
    return members;
}
