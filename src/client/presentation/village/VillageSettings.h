#pragma once

#include "app/sound/SoundItem.h"
#include "engine/scene/Component.h"
#include "game/data/kinds/Metagame.h"

/// In the scene of the village: where its buildings stand, what is heard where, and what gives light.
class VillageSettings final : public engine::Component {
public:
    struct VillageBuildingPoint {
        VillageBuildingType m_buildingType{};
        engine::Handle<engine::SceneObject> m_buildingPosition;
        RECORD(VillageBuildingPoint)
    };
    struct VillageSoundPoint {
        engine::Handle<engine::SceneObject> m_soundPosition;
        SoundItem m_sound;
        bool m_playInVillageIntro = true;
        RECORD(VillageSoundPoint)
    };

    /// With `isVillageIntro`, plays only those that suit it.
    void PlayEmbientSounds(bool isVillageIntro);
    void StopEmbientSounds();
    /// One that is missing is reported, and null.
    const VillageBuildingPoint* GetBuildingPoint(VillageBuildingType type) const;

    /// In seconds: how the village's music goes, and that of a building comes.
    float MainThemeFadeLenght() const noexcept { return m_mainThemeFadeLenght; }
    /// A building looks different from now on.
    SoundItem& BindingFinishUpgrade() noexcept { return m_bindingFinishUpgrade; }
    const engine::Handle<engine::SceneObject>& SnowDummy() const noexcept { return m_snowDummy; }
    const BXList<engine::Handle<engine::SceneObject>>& VillageLights() const noexcept { return m_villageLights; }
    const BXList<engine::Handle<engine::SceneObject>>& VillageTorches() const noexcept { return m_villageTorches; }
    RECORD(VillageSettings)

private:
    BXList<VillageBuildingPoint> m_buildingPositions;
    BXList<VillageSoundPoint> m_embientPositions;
    float m_mainThemeFadeLenght = 2;
    SoundItem m_bindingFinishUpgrade;
    engine::Handle<engine::SceneObject> m_snowDummy; // above all snow
    BXList<engine::Handle<engine::SceneObject>> m_villageLights, m_villageTorches;
};
