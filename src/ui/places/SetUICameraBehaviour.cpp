/*
 * Gives a canvas its camera, looked up by name, and its sorting layer, once on creation. The
 * object must have a Canvas. An empty name leaves the respective setting alone.
 */
#include "ui/places/SetUICameraBehaviour.h"

#include "base/Describe.h"
#include "ui/manager/UIManager.h"

namespace ZR_Client::UI::Common {

DESCRIBE(SetUICameraBehaviour, Base<engine::Component>, m_cameraName, m_sortingLayerName)

void SetUICameraBehaviour::OnCreated() {
    const auto canvas = GetObject().Get<engine::Canvas>();
    if (!m_cameraName.empty() && UIManager::Inited()) UIManager::Instance().SetCameraToCanvas(*canvas, m_cameraName);
    if (!m_sortingLayerName.empty()) canvas->SetSortingLayer(m_sortingLayerName);
}

}
