#pragma once

#include "engine/render/Camera.h"
#include "ui/panels/UIBehaviour.h"

// Widgets in the village's scene that turn or grow when one of its cameras moves.

/// Turns to face the camera.
class LookToVillageBuildingCameraBehaviour final : public UIBehaviourBase {
public:
    void OnInit() override;
    void Tick() override { Update(); }
    RECORD(LookToVillageBuildingCameraBehaviour)

private:
    void Update();

    std::string m_cameraName = "camera_village_building";
    engine::Handle<engine::Camera> m_camera;
};

/// Grows with the distance to the camera.
class ScaleToVillageBuildingCameraBehaviour final : public UIBehaviourBase {
public:
    void OnInit() override;
    void Tick() override { Update(); }
    RECORD(ScaleToVillageBuildingCameraBehaviour)

private:
    void Update();

    std::string m_cameraName = "camera_village_building";
    Vector3f m_minScale{1, 1, 1}, m_maxScale{3, 3, 3};
    float m_minDistance = 0.5f, m_maxDistance = 10;
    float m_hideAfterDistance = 0x1p31f; // never, unless designers set it
    engine::Handle<engine::Camera> m_camera;
};
