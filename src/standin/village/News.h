#pragma once

#include "game/data/records/NewsRecords.h"

namespace StandIn {

/// The news of today, as a player who speaks that language reads them. English is for all whose language is missing.
BXList<ZR_Core::NewsLocalizedDesc> NewsIn(std::string_view language, const std::vector<ZR_Core::NewsDesc>& news);

}
