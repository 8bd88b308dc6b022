/*
 * Keeps an object at the left or right edge of what a camera shows. The position is computed on
 * initialization and again when Tick finds that the camera's size in pixels differs from the one
 * stored by the last update.
 */
#include "ui/places/UIAnchorBehaviour.h"

#include "base/Describe.h"
#include "engine/device/Screen.h"
#include "ui/panels/Panel.h"

namespace BX::Core::Engine::UILegacy {

DESCRIBE(UIAnchorBehaviour, Base<UIBehaviourBase>, ManualCamera, m_useSafeArea, m_anchor, m_offset)

void UIAnchorBehaviour::OnInit() { UpdatePosition(); }

void UIAnchorBehaviour::Tick() {
    const auto camera = UsedCamera();
    if (camera && camera->PixelSize() != Vector2i{m_width, m_height}) UpdatePosition();
}

engine::Handle<engine::Camera> UIAnchorBehaviour::UsedCamera() const {
    return ManualCamera ? ManualCamera : Panel()->Camera();
}

void UIAnchorBehaviour::UpdatePosition() {
    const auto camera = UsedCamera();
    // The stored size stays as it is, initially 0 x 0, so Tick tries again once there is a camera.
    if (!camera) return;
    GetObject().SetPosition(GetAnchorPosition(*camera));
    const Vector2i size = camera->PixelSize();
    m_width = size.X;
    m_height = size.Y;
}

Vector3f UIAnchorBehaviour::GetAnchorPosition(const engine::Camera& camera) const {
    const engine::Screen& screen = engine::Screen::Current();
    const engine::Screen::Area safe = screen.SafeArea();
    const float width = static_cast<float>(screen.Size().X);
    // Only X is replaced below; the height and the depth of the object are kept through the
    // conversion back.
    Vector3f point = camera.WorldToViewport(GetObject().Position());
    if (m_anchor == UISideAnchor::Left)
        point.X = m_useSafeArea ? safe.Corner.X / width : 0;
    else
        point.X = m_useSafeArea ? safe.Size.X / width : 1; // Corner.X isn't added, because it is always 0
    // The offset is added in world space, so its size on the display depends on the camera.
    return camera.ViewportToWorld(point) + Vector3f{m_offset, 0, 0};
}

}
