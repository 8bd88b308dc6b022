/*
 * Keeps the atmosphere, lights and wind of a scene known to the drawing code: each component
 * enters itself in the current Drawing when it is enabled and leaves it when it is disabled.
 */
#include "engine/render/Atmosphere.h"

#include "base/Describe.h"
#include "engine/render/Drawing.h"
#include "engine/scene/SceneObject.h"

namespace engine {

DESCRIBE(Atmosphere, Base<Asset>, ToSun, Sun, SkyTop, SkyHorizon, Glow, LightAbove, LightBelow, Fog, FogDensity,
         FogHeight, Exposure, Saturation, Night, Snow, Fire)
DESCRIBE(SceneAtmosphere, Base<Component>, Atmosphere)
DESCRIBE(Light, Base<Component>, Kind, Color, Range, Shadows, Layers, RenderMode)
DESCRIBE(WindZone, Base<Component>, Strength)

void SceneAtmosphere::OnEngineEnabled() {
    Drawing::Current().Add(*this);
    // ToSun points to the sun and the light travels the other way, hence the minus.
    if (Atmosphere) GetObject().LookAlong(-Atmosphere->ToSun.normalized());
}
void SceneAtmosphere::OnEngineDisabled() { Drawing::Current().Remove(*this); }
void Light::OnEngineEnabled() { Drawing::Current().Add(*this); }
void Light::OnEngineDisabled() { Drawing::Current().Remove(*this); }
void WindZone::OnEngineEnabled() { Drawing::Current().Add(*this); }
void WindZone::OnEngineDisabled() { Drawing::Current().Remove(*this); }

}
