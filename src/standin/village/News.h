#pragma once

#include "game/data/records/AccountRecords.h"
#include "game/data/records/NewsRecords.h"

namespace StandIn {

/// Today's news that are meant for the player, in that language, or in English if it is missing.
BXList<ZR_Core::NewsLocalizedDesc> NewsIn(std::string_view language, const std::vector<ZR_Core::NewsDesc>& news,
                                          const ZR_Core::AccountDesc& player = {});

}
