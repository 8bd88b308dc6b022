#include "screens/village/VillageCameraWidgets.h"

#include "base/Describe.h"
#include "client/presentation/camera/village/CameraManagerVillage.h"

DESCRIBE(LookToVillageBuildingCameraBehaviour, Base<UIBehaviourBase>, m_cameraName)
DESCRIBE(ScaleToVillageBuildingCameraBehaviour, Base<UIBehaviourBase>, m_cameraName, m_minScale, m_maxScale,
         m_minDistance, m_maxDistance, m_hideAfterDistance)

void LookToVillageBuildingCameraBehaviour::OnInit() {
    m_camera = CameraManagerVillage::Instance().GetCamera(m_cameraName);
    Update();
}

void LookToVillageBuildingCameraBehaviour::Update() {
    if (m_camera) GetObject().SetRotation(Quaternion::LookRotation(-m_camera->GetObject().Forward(), Vector3f::up));
}

void ScaleToVillageBuildingCameraBehaviour::OnInit() {
    m_camera = CameraManagerVillage::Instance().GetCamera(m_cameraName);
    Update();
}

void ScaleToVillageBuildingCameraBehaviour::Update() {
    if (!m_camera) return;
    const float distance = Vector3f::Distance(GetObject().Position(), m_camera->GetObject().Position());
    const float fraction = (distance - m_minDistance) / (m_maxDistance - m_minDistance);
    GetObject().SetLocalScale(distance > m_hideAfterDistance ? Vector3f()
                                                             : Vector3f::Lerp(m_minScale, m_maxScale, fraction));
}
