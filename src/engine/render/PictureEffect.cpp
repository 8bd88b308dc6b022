/*
 * Finds where the sun of the atmosphere appears in the camera's picture and adds light shafts from
 * that point, unless the quality settings turn them off.
 */
#include "engine/render/PictureEffect.h"

#include "base/Describe.h"
#include "engine/render/Atmosphere.h"
#include "engine/render/Camera.h"
#include "engine/render/Drawing.h"
#include "engine/render/Quality.h"
#include "engine/scene/SceneObject.h"

namespace engine {

DESCRIBE(BlurEffect, Base<Component>, Iterations, Spread)
DESCRIBE(VignetteEffect, Base<Component>, Material)
DESCRIBE(SunShaftsEffect, Base<Component>, Color, Threshold, Length)

void SunShaftsEffect::OnPostProcess(PostEffectTarget& picture) {
    if (!Quality::Current().HasSunShafts) return;
    const auto camera = GetObject().Get<Camera>();
    // The atmosphere gives only a direction, so a point 1000 units from the camera along it stands
    // for the sun.
    const Vector3f sun =
        camera->GetObject().Position() + Drawing::Current().CurrentAtmosphere().ToSun.normalized() * 1000;
    const Vector3f position = camera->WorldToViewport(sun);
    if (position.Z > 0) picture.AddShafts({position.X, position.Y}, Color, Threshold, Length);
}

}
