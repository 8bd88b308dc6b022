/*
 * Applies a profile to the picture of the camera on the same object: first ambient occlusion, then
 * the look, which therefore also changes the darkened areas.
 */
#include "engine/render/PostProcessing.h"

#include "base/Describe.h"
#include "engine/render/Camera.h"
#include "engine/render/Quality.h"
#include "engine/scene/SceneObject.h"

namespace engine {

DESCRIBE(AmbientOcclusion, Intensity, Radius, SampleCount, IsDownsampled, HasHighPrecision)
DESCRIBE(PostProcessingProfile, Base<Asset>, AmbientOcclusion, Look)
DESCRIBE(PostProcessing, Base<Component>, Profile)

void PostProcessing::OnPostProcess(PostEffectTarget& picture) {
    if (!Profile || !Quality::Current().HasPostProcessing) return;
    // The camera is only looked up if occlusion is on, and it must have depths.
    if (Profile->AmbientOcclusion.Intensity > 0 && GetObject().Get<Camera>()->HasDepths)
        picture.ApplyAmbientOcclusion(Profile->AmbientOcclusion);
    if (Profile->Look) picture.Apply(*Profile->Look);
}

}
