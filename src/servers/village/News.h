#pragma once

#include "game/data/records/AccountRecords.h"
#include "game/data/records/NewsRecords.h"

namespace GameServers {

/// Returns the current items of `news` that are meant for this player, in the given language or, if that is missing, in
/// English.
BXList<ZR_Core::NewsLocalizedDesc> GetNews(std::string_view language, const std::vector<ZR_Core::NewsDesc>& news,
                                           const ZR_Core::AccountDesc& player = {});

}
