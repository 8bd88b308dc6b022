/*
 * Builds the template names and paths for a building's models. The type's enum text becomes a
 * lower-case name with underscores, followed by a two-digit number. GetExteriorTemplateName takes
 * that number from the village's level, the building's own level or, while the tutorial keeps the
 * building locked, zero.
 */
#include "client/presentation/village/VillageBuildingExtentions.h"

#include "base/Text.h"
#include "game/balance/BalanceManager.h"
#include "game/data/util/TypeNames.h"
#include "village/buildings/VillageBuilding.h"
#include "village/buildings/VillageController.h"
#include "village/session/TutorialController.h"
#include "village/session/VillageSessionBase.h"

std::string VillageBuildingExtentions::ToTemplateName(VillageBuildingType type) {
    return ZR_Core::Utils::ToLowerInvariantWithUnderscores(base::EnumText(type));
}
std::string VillageBuildingExtentions::ToTemplateNameWithGen(VillageBuildingType type, int32_t gen) {
    return ToTemplateName(type) + "_gen_" + base::ToText(gen, "D2");
}

// The great hall and the Drakkar skip the availability check, so a lock doesn't change their
// names.
std::string VillageBuildingExtentions::GetExteriorTemplateName(const VillageBuilding& building) {
    const VillageBuildingType type = building.BuildingType();
    switch (type) {
    case VillageBuildingType::Undefined: break;
    case VillageBuildingType::GreatHall:
        return ToTemplateNameWithGen(type, GetGreatHallLevel(building.VillageController().Level()));
    case VillageBuildingType::Drakkar: return ToTemplateNameWithGen(type, building.Level());
    default:
        return IsBuildingAvailable(building) ? ToTemplateNameWithGen(type, building.Level())
                                             : ToTemplateNameUnavailable(type);
    }
    throw base::Exception("Unknown village building type: " + base::EnumText(type));
}

std::string VillageBuildingExtentions::GetWingsTemplatePath(int32_t level) {
    return ExteriorTemplatesFolderPath + std::string("great_hall_wings_") + base::ToText(level, "D2");
}

bool VillageBuildingExtentions::IsBuildingAvailable(const VillageBuilding& building) {
    return building.VillageController().Session.TutorialController->IsBuildingAvailable(building.BuildingType());
}

int32_t VillageBuildingExtentions::GetGreatHallLevel(int32_t villageLevel) {
    const auto& required = Rules().GreatHallVillageLevelRequirements;
    // The requirements must be in ascending order. upper_bound counts those that the village's
    // level has reached: with requirements of 1, 4 and 8, for example, level 5 gives 2. The clamp
    // turns 0 into 1 and caps longer tables at 10.
    return std::clamp<int32_t>(int32_t(std::ranges::upper_bound(required, villageLevel) - required.begin()), 1, 10);
}
