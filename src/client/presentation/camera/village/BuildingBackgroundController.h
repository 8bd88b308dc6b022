#pragma once

#include "client/presentation/camera/CameraController.h"
#include "engine/render/Camera.h"
#include "game/data/kinds/Metagame.h"

/// On the camera that shows the interiors of buildings: sets the background for each of them.
class BuildingBackgroundController final : public CameraController {
public:
    struct BuildingBackgroundSettings {
        VillageBuildingType BuildingType{};
        engine::CameraClear ClearFlags{};
        engine::Color BackgroundColor;
        RECORD(BuildingBackgroundSettings)
    };

    void UpdateBackground(VillageBuildingType buildingType);
    RECORD(BuildingBackgroundController)

private:
    BXList<BuildingBackgroundSettings> m_settings;
    engine::Handle<engine::Camera> m_camera;
    // The background of all other buildings.
    engine::Color m_defaultBackgroundColor;
    engine::CameraClear m_defaultCameraClearFlags = engine::CameraClear::Color;
};
