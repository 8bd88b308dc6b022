/*
 * Keeps the area of a canvas and announces changes of it to the objects below. The camera is
 * static, so each Init replaces it for all canvases.
 */
#include "ui/places/SpaceCanvas.h"

#include "base/Describe.h"
#include "engine/scene/SceneObject.h"

namespace ZR_Client::UI::Common {

DESCRIBE(SpaceCanvas, Base<engine::Component>)
DESCRIBE(MainCanvas, Base<SpaceCanvas>)

void SpaceCanvas::UpdateBounds() { GetObject().CallInChildren("OnParentBoundsChange", engine::Handle(GetObject())); }

void MainCanvas::Init(engine::Handle<engine::Camera> camera) {
    SpaceCanvas::Init(camera);
    engine::SceneObject& object = GetObject();
    // Viewport coordinates run from 0 to 1 across the picture, so an edge minus the center at this
    // depth gives half the width or height.
    const float depth = camera->WorldToViewport(object.LocalPosition()).Z;
    m_bounds.Center = camera->ViewportToWorld({0.5f, 0.5f, depth});
    SetBoundsExtends(camera->ViewportToWorld({1, 0.5f, depth}).X - m_bounds.Center.X,
                     camera->ViewportToWorld({0, 1, depth}).Y - m_bounds.Center.Y, 0);
    object.SetLocalPosition({m_bounds.Center.X, m_bounds.Center.Y, object.LocalPosition().Z});
    // Comes last, so that the notified objects find the new area and position.
    UpdateBounds();
}

}
