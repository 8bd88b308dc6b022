#pragma once

#include "screens/shared/halves/Halves.h"

struct AnalyticsUtils {
    /// How analytics calls the place for one more hero. Throws NotImplementedException where none can be bought.
    static std::string GetSourceId(CharactersDisplayType displayType) {
        if (displayType == CharactersDisplayType::Drakkar) return "DrakkarSlot";
        if (displayType == CharactersDisplayType::Raid) return "RaidSlot";
        throw base::NotImplementedException("displayType is not implemented " + base::EnumText(displayType));
    }
};
