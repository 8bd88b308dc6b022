#include "client/presentation/camera/village/BuildingBackgroundController.h"

#include "base/Describe.h"

DESCRIBE(BuildingBackgroundController::BuildingBackgroundSettings, BuildingType, ClearFlags, BackgroundColor)
DESCRIBE(BuildingBackgroundController, Base<CameraController>, m_settings, m_camera, m_defaultBackgroundColor,
         m_defaultCameraClearFlags)

void BuildingBackgroundController::UpdateBackground(VillageBuildingType buildingType) {
    const auto* background = m_settings.Find(
        [&](const BuildingBackgroundSettings& settings) { return settings.BuildingType == buildingType; });
    m_camera->Clear = background ? background->ClearFlags : m_defaultCameraClearFlags;
    m_camera->Background = background ? background->BackgroundColor : m_defaultBackgroundColor;
}
