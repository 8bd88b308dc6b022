/*
 * Renders the textures of a water surface with cameras of its own. Init sets the shader switches,
 * creates the cameras that the mode needs, hands their textures to the renderer's property block
 * and subscribes to its event. From then on, whenever a camera is about to draw the surface,
 * OnWillBeDrawn places the water's cameras to match it and draws the refraction, then the
 * reflection. DeInit takes this back, except for the shader switches.
 */
#include "client/presentation/scenery/Water.h"

#include "app/utils/InitUtils.h"
#include "base/Describe.h"
#include "engine/scene/Scene.h"
#include "engine/template/Instantiate.h"

using engine::Camera;
using engine::PropertyBlock;
using engine::Quality;

DESCRIBE(Water::WaterEffectSettings, clipPlaneOffset, nearPlane, farPlane, textureSize, layer)
DESCRIBE(Water::WaterReflectionSettings, Base<WaterEffectSettings>, SkyboxColor)
DESCRIBE(Water, Base<engine::Component>, m_waterMode, m_reflection, m_refraction, m_disablePixelLights)

static const PropertyBlock::Key ReflectionTexture = "_ReflectionTex", RefractionTexture = "_RefractionTex";

// ---- The cameras of reflection and refraction

void Water::WaterEffectSettings::Init(const Water& water, WaterMode mode) {
    // An existing camera is kept, with the settings it was created with.
    if (m_camera) return;
    const std::string name = base::EnumText(mode) + " " + std::to_string(water.Id());
    m_camera = engine::Scene::Create("Water Camera: " + name).Add<engine::Camera>();
    m_camera->SetOn(false); // it only draws when Draw is called
    m_camera->Layers = layer;
    m_camera->NearPlane = nearPlane;
    m_camera->FarPlane = farPlane;
    m_camera->HasDepths = false;
    m_camera->HasFog = mode == WaterMode::Refractive; // reflected objects have no fog
    m_camera->Target = base::Make<engine::Texture>(Vector2i{textureSize, textureSize});
    m_camera->Target->SetName("Texture: " + name);
}

void Water::WaterReflectionSettings::Init(const Water& water) {
    WaterEffectSettings::Init(water, WaterMode::Reflective);
    // Must follow the base Init, because Camera() dereferences the handle that is set there.
    Camera().SkyTint = SkyboxColor;
}

void Water::WaterEffectSettings::DeInit() {
    if (m_camera) engine::DestroyNow(m_camera->GetObject());
    m_camera = nullptr;
}

// ---- Lifetime

void Water::Init(WaterMode mode) {
    m_waterMode = mode;
    Init();
}

void Water::Init() {
    BX::Core::Engine::InitUtils::ValidateInit(*this);
    // Sets all three switches, so that the one of an earlier mode goes off.
    for (const auto& [mode, name] : {std::pair(WaterMode::Simple, "WATER_SIMPLE"),
                                     {WaterMode::Reflective, "WATER_REFLECTIVE"},
                                     {WaterMode::Refractive, "WATER_REFRACTIVE"}})
        engine::Shader::SetSwitch(name, mode == m_waterMode);
    m_renderer = GetObject().Get<engine::Renderer>();
    // Simple water stops here, so it has no cameras and no subscription.
    if (m_waterMode == WaterMode::Simple || !m_renderer) return;
    PropertyBlock& block = m_renderer->Block();
    m_reflection.Init(*this);
    block.SetTexture(ReflectionTexture, m_reflection.Camera().Target);
    // Refractive water also reflects, so it has two cameras and draws the scene twice more.
    if (m_waterMode == WaterMode::Refractive) {
        m_refraction.Init(*this, WaterMode::Refractive);
        block.SetTexture(RefractionTexture, m_refraction.Camera().Target);
    }
    // Comes after the cameras are created, because OnWillBeDrawn uses the reflection camera
    // without checking it.
    m_subscriptions.Add(m_renderer->EventWillBeDrawn, Method<&Water::OnWillBeDrawn>(this));
}

void Water::DeInit() {
    BX::Core::Engine::InitUtils::ValidateDeInit(*this);
    m_subscriptions.Clear();
    if (m_renderer) {
        m_renderer->Block().Remove(ReflectionTexture);
        m_renderer->Block().Remove(RefractionTexture);
    }
    m_renderer = nullptr;
    // Harmless for effects that were not initialized: their camera is null and is skipped.
    m_reflection.DeInit();
    m_refraction.DeInit();
}

void Water::SetReflectionLayers(engine::LayerMask layers) {
    m_reflection.layer = layers;
    // Before Init there is no camera yet; it takes the stored layers when it is created.
    if (m_reflection.IsInited()) m_reflection.Camera().Layers = layers;
}

// Needed after changes to settings such as textureSize or the clip planes, which are read when a
// camera is created.
void Water::ReInit() {
    DeInit();
    Init();
}

// The cameras sit on scene objects of their own, not on the water's, so they have to be destroyed
// here.
void Water::OnDestroyed() {
    m_reflection.DeInit();
    m_refraction.DeInit();
}

// ---- Before a camera draws the surface

void Water::OnWillBeDrawn(Camera& camera) {
    // The water's own cameras also see the surface. While they draw, m_isInsideWater is true.
    if (!IsActiveAndEnabled() || std::exchange(m_isInsideWater, true)) return;
    const engine::SimpleQuality simpleQuality; // lowers the quality until the end of this function
    // The refraction comes first because the lines below switch off shadows and pixel lights,
    // which is meant for the reflection alone.
    if (m_refraction.IsInited()) DrawRefraction(camera);
    Quality::Current().Shadows = engine::ShadowQuality::Off;
    if (m_disablePixelLights) Quality::Current().PixelLightCount = 0;
    DrawReflection(camera);
    m_isInsideWater = false;
}

/// Draws the objects on the side of a plane that `normal` points to. Orthographic cameras draw both sides.
static void DrawHalfSpace(Camera& camera, const Camera& original, Vector3f normal, Vector3f position) {
    camera.Clear = original.Clear;
    camera.Background = original.Background;
    camera.Projection = original.ProjectionMatrix();
    // The oblique projection clips at the water plane instead of the near plane. The fourth number
    // makes the plane equation zero on the surface: with the normal (0, 1, 0) and a height of 2,
    // it is -2, so a point at height 3 gives 1 and is drawn, and one at height 1 gives -1 and is
    // cut off.
    if (!original.IsOrthographic) camera.Projection = camera.ObliqueMatrix({normal, -Vector3f::Dot(normal, position)});
    camera.Draw();
}

/// Draws from as far below the surface as the camera is above it. The image is upside down.
void Water::DrawReflection(const Camera& camera) const {
    const engine::SceneObject& eye = camera.GetObject();
    const Vector3f up = GetObject().Up(), planePosition = GetObject().Position() + up * m_reflection.clipPlaneOffset;
    // Reverses the part of a vector along `up`, which must have length 1. With `up` = (0, 1, 0),
    // (1, -3, 2) becomes (1, 3, 2).
    const auto mirrored = [&](Vector3f direction) { return direction - up * (2 * Vector3f::Dot(direction, up)); };
    engine::SceneObject& mirror = m_reflection.Camera().GetObject();
    // With the plane at height 0.07, an eye at 5.07 is mirrored to -4.93.
    mirror.SetPosition(planePosition + mirrored(eye.Position() - planePosition));
    // A rotation can't express a mirror image, so one axis has to be flipped. Negating the up
    // vector flips the image top to bottom; without the minus it would be flipped left to right.
    mirror.SetRotation(Quaternion::LookRotation(mirrored(eye.Forward()), -mirrored(eye.Up())));
    DrawHalfSpace(m_reflection.Camera(), camera, up, planePosition);
}

void Water::DrawRefraction(const Camera& camera) const {
    const Vector3f up = GetObject().Up(), planePosition = GetObject().Position() + up * m_refraction.clipPlaneOffset;
    engine::SceneObject& eye = m_refraction.Camera().GetObject();
    eye.SetPosition(camera.GetObject().Position());
    eye.SetRotation(camera.GetObject().Rotation());
    // The negated normal keeps what lies below the plane. The camera stands exactly where the
    // viewing camera is.
    DrawHalfSpace(m_refraction.Camera(), camera, -up, planePosition);
}
