/*
 * Starts and stops the ambient sounds placed in the village's scene, and looks up where a building
 * of a given type stands.
 */
#include "client/presentation/village/VillageSettings.h"

#include "base/Describe.h"
#include "core/diagnostics/Guards.h"
#include "engine/scene/SceneObject.h"

DESCRIBE(VillageSettings::VillageBuildingPoint, m_buildingType, m_buildingPosition)
DESCRIBE(VillageSettings::VillageSoundPoint, m_soundPosition, m_sound, m_playInVillageIntro)
DESCRIBE(VillageSettings, Base<engine::Component>, m_buildingPositions, m_embientPositions, m_mainThemeFadeLenght,
         m_bindingFinishUpgrade, m_snowDummy, m_villageLights, m_villageTorches)

void VillageSettings::PlayEmbientSounds(bool isVillageIntro) {
    // Outside the intro every sound plays; in the intro, a point with m_playInVillageIntro off is
    // skipped.
    for (VillageSoundPoint& point : m_embientPositions)
        if (!isVillageIntro || point.m_playInVillageIntro) point.m_sound.Play(*this, point.m_soundPosition);
}
void VillageSettings::StopEmbientSounds() {
    // Goes through all points, including those that the intro skipped, so callers needn't remember
    // how the sounds were started.
    for (VillageSoundPoint& point : m_embientPositions) point.m_sound.Stop();
}

const VillageSettings::VillageBuildingPoint* VillageSettings::GetBuildingPoint(VillageBuildingType type) const {
    const auto* point = m_buildingPositions.Find([=](const auto& position) { return position.m_buildingType == type; });
    if (!point) // in spite of its name, Throw only logs
        BX::Core::Assert::Throw("Position for building with type " + base::EnumText(type) +
                                " has not been found in VillageSettings");
    // Points into m_buildingPositions, so it mustn't be kept beyond the life of this component.
    // Callers have to handle null, as execution continues after the log entry.
    return point;
}
