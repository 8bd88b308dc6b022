/*
 * Late in the frame, turns an object against the view direction of the camera being watched, and
 * leaves it as it is when there is none.
 */
#include "client/presentation/utils/LookToCameraBehaviour.h"

#include "base/Describe.h"
#include "client/presentation/battle/BattleRenderer.h"

DESCRIBE(LookToCameraBehaviour, Base<UIBehaviourBase>, m_isUseYRotate, m_isUseCameraUp, m_alwaysRotate)

void LookToCameraBehaviour::OnLate() {
    if (!InProggres() && !m_alwaysRotate) return; // not between StartRotation and StopRotation
    BattleRenderer* const battle = BattleRenderer::TryInstance();
    const auto watching = battle ? battle->CameraManager().WatchingCamera() : nullptr;
    if (!watching) return;
    const engine::SceneObject& camera = watching->GetObject();
    // Uses the camera's direction, not its position, so objects anywhere on the screen end up
    // parallel.
    Vector3f direction = -camera.Forward();
    // Dropping the height keeps the object upright: (0.6, 0.8, 0) becomes (0.6, 0, 0).
    if (!m_isUseYRotate) direction.Y = 0;
    GetObject().SetRotation(Quaternion::LookRotation(direction, m_isUseCameraUp ? camera.Up() : Vector3f::up));
}
