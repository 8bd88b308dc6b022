#include "ui/places/SetUICameraBehaviour.h"

#include "base/Describe.h"
#include "ui/manager/UIManager.h"

namespace ZR_Client::UI::Common {

DESCRIBE(SetUICameraBehaviour, Base<engine::Component>, m_cameraName, m_sortingLayerName)

/// Sets the camera with the object, and not at its first frame, which the player would see.
void SetUICameraBehaviour::OnCreated() {
    const auto canvas = GetObject().Get<engine::Canvas>();
    if (!m_cameraName.empty() && UIManager::Inited()) UIManager::Instance().SetCameraToCanvas(*canvas, m_cameraName);
    if (!m_sortingLayerName.empty()) canvas->SetSortingLayer(m_sortingLayerName);
}

}
