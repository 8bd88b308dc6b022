#pragma once

#include "game/data/balance/Equipment.h"
#include "village/buildings/VillageBuilding.h"

/// Makes glyphs of runes, and enchants items with glyphs.
class Shrine : public VillageBuilding {
public:
    Shrine() : VillageBuilding(VillageBuildingType::Shrine) {}

    ActionNative<> EventCraftingStarted;
    ActionNative<const GlyphTypeDesc&> EventGlyphCreated;
};
