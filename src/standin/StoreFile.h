#pragma once

#include "base/Enum.h"
#include "standin/Database.h"

#include <filesystem>

// The file of a store. Beside it lies a good copy of it, from at most a day ago.

namespace StandIn {

/// What players have lost: all of the time since the copy, or some records for good.
ENUM(StoreLoss, int32_t, None, SinceTheCopy, SomeRecords)

/// Opens or makes it. The copy takes the place of a damaged file; when there is none, what can still be read does.
Database OpenStoreFile(const std::filesystem::path& file, StoreLoss& loss);

/// When the copy was made. The earliest time when there is none.
std::filesystem::file_time_type TimeOfCopy(const std::filesystem::path& file);
/// Makes another one. Throws when the store is damaged; then the last copy stays.
void CopyStoreFile(Database& store, const std::filesystem::path& file);

}
