#pragma once

#include "screens/shared/subpanels/Subpanels.h"

struct AnalyticsUtils {
    /// Returns the analytics ID for buying another character slot. Throws NotImplementedException for `All`, since
    /// slots are only sold for the ship and for raids.
    static std::string GetSourceId(CharactersDisplayType displayType) {
        if (displayType == CharactersDisplayType::Drakkar) return "DrakkarSlot";
        if (displayType == CharactersDisplayType::Raid) return "RaidSlot";
        throw base::NotImplementedException("displayType is not implemented " + base::EnumText(displayType));
    }
};
