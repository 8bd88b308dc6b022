#pragma once

#include "base/RecordType.h"

#include <string>

namespace base {

// JSON that only this program reads. It contains all members of a record, including those that are never sent to
// others.

std::string ToFullJson(AnyRecord record);
/// Members that are missing in the text keep their values. Throws like Populate in RecordJson.h.
void PopulateFull(AnyRecord record, std::string_view text);

/// The members that this JSON contains.
std::span<const Member* const> FullMembers(const RecordType& type);

}
