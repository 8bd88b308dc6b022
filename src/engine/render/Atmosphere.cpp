#include "engine/render/Atmosphere.h"

#include "base/Describe.h"
#include "engine/render/Drawing.h"

namespace engine {

DESCRIBE(Atmosphere, Base<Asset>, ToSun, Sun, SkyTop, SkyHorizon, Glow, LightAbove, LightBelow, Fog, FogDensity,
         FogHeight, Exposure, Saturation, Night, Snow, Fire)
DESCRIBE(SceneAtmosphere, Base<Component>, Atmosphere)
DESCRIBE(Light, Base<Component>, Kind, Color, Range, Shadows, Layers)

void SceneAtmosphere::OnEngineEnabled() { Drawing::Current().Add(*this); }
void SceneAtmosphere::OnEngineDisabled() { Drawing::Current().Remove(*this); }
void Light::OnEngineEnabled() { Drawing::Current().Add(*this); }
void Light::OnEngineDisabled() { Drawing::Current().Remove(*this); }

}
