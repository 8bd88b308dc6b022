#pragma once

#include "app/sound/SoundItem.h"
#include "engine/scene/Component.h"
#include "game/data/kinds/Metagame.h"

/// In the village's scene: the positions of its buildings, its sounds and its lights.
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

    /// With `isVillageIntro`, only plays the sounds of the intro.
    void PlayEmbientSounds(bool isVillageIntro);
    void StopEmbientSounds();
    /// Null if it is missing, which is reported.
    const VillageBuildingPoint* GetBuildingPoint(VillageBuildingType type) const;

    /// In seconds: how long the village's music fades out, and that of a building fades in.
    float MainThemeFadeLenght() const noexcept { return m_mainThemeFadeLenght; }
    /// Played when the look of a building changes.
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
    engine::Handle<engine::SceneObject> m_snowDummy; // the parent of all snow
    BXList<engine::Handle<engine::SceneObject>> m_villageLights, m_villageTorches;
};
