#pragma once

#include "game/data/kinds/Metagame.h"

#include <string>

class VillageBuilding;

/// Names of the templates of the village's buildings.
struct VillageBuildingExtentions {
    static constexpr const char* ExteriorTemplatesFolderPath = "templates/objects/player_village/exterior/";
    static constexpr const char* InteriorTemplatesFolderPath = "templates/objects/player_village/interior/";

    /// "great_hall"
    static std::string ToTemplateName(VillageBuildingType type);
    static std::string ToTemplateNameWithGen(VillageBuildingType type, int32_t gen); ///< "great_hall_gen_03"
    /// The template of a building that the tutorial hasn't unlocked yet.
    static std::string ToTemplateNameUnavailable(VillageBuildingType type) { return ToTemplateNameWithGen(type, 0); }

    /// The template for the building's current state. Throws for the type Undefined.
    static std::string GetExteriorTemplateName(const VillageBuilding& building);
    static std::string GetExteriorTemplatePath(const VillageBuilding& building) {
        return ExteriorTemplatesFolderPath + GetExteriorTemplateName(building);
    }
    /// The extensions of the great hall for its own level, from level 2 on.
    static std::string GetWingsTemplatePath(int32_t level);
    static std::string GetInteriorTemplateName(VillageBuildingType type) { return ToTemplateName(type) + "_interior"; }
    static std::string GetInteriorTemplatePath(VillageBuildingType type) {
        return InteriorTemplatesFolderPath + GetInteriorTemplateName(type);
    }

    /// True if the tutorial has unlocked the building.
    static bool IsBuildingAvailable(const VillageBuilding& building);
    /// True for a building without an exterior.
    static constexpr bool IsModelDisabled(VillageBuildingType type) { return type == VillageBuildingType::Arsenal; }
    /// True for a building without a bubble, which would show its name and level.
    static constexpr bool IsBubbleDisabled(VillageBuildingType type) { return type == VillageBuildingType::Drakkar; }
    /// The number of the great hall's model, from 1 to 10. It depends on the village's level, not on the hall's own.
    static int32_t GetGreatHallLevel(int32_t villageLevel);
};
