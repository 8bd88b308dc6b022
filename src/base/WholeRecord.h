#pragma once

#include "base/RecordType.h"

#include <string>

namespace base {

// JSON that only this program reads: it has all members of a record, also those that others are never sent.

std::string ToWholeJson(AnyRecord record);
/// Members that the text lacks keep their values. Throws like Populate.
void PopulateWhole(AnyRecord record, std::string_view text);

/// The members that it has.
std::span<const Member* const> WholeMembers(const RecordType& type);

}
