#pragma once

#include "base/Enum.h"
#include "core/events/Event.h"
#include "engine/assets/Texture.h"
#include "engine/render/Matrix.h"
#include "engine/scene/Bounds.h"
#include "engine/scene/Color.h"
#include "engine/scene/Component.h"
#include "engine/scene/Layers.h"

namespace engine {

class DrawList;
class Renderer;

struct Ray {
    Vector3f Origin;
    Vector3f Direction; // normalised
};

/// What a camera clears before it draws.
ENUM(CameraClear, int32_t, Sky, Color, Depth, Nothing)

/// Shows the scene from its object's position, looking along the object's z axis. Cameras draw in ascending order of
/// their depth, each over the previous ones.
///
/// Screen points are in pixels from the lower left corner of the screen. Viewport points go from 0 to 1 across the
/// camera's part of the screen. The z of both is the distance from the camera along its axis.
class Camera : public Component {
public:
    Camera();
    ~Camera() override;

    float Depth = 0;
    bool IsOrthographic = false;
    float OrthographicSize = 5; // half the visible height
    float FieldOfView = 60;     // vertical, in degrees
    float NearPlane = 0.3f;
    float FarPlane = 1000;
    CameraClear Clear = CameraClear::Sky;
    Color Background{0.1f, 0.1f, 0.1f, 1};
    LayerMask Layers{~0u};
    // The part of the screen that the camera draws to, from 0 to 1.
    Vector2f ViewportCorner;
    Vector2f ViewportSize{1, 1};
    /// The texture to draw to. Null for the screen.
    base::Ref<Texture> Target;
    /// The maximum distance at which objects of each layer are drawn. 0: up to the far plane.
    std::array<float, engine::Layers::Count> LayerDistances{};
    /// True if the layer distances are measured from the camera's position, false if along its axis.
    bool AreDistancesSpherical = true;
    /// True if objects behind others may be skipped. Has no effect: in battles, finding the few that are completely
    /// hidden took longer than drawing them.
    bool UsesOcclusionCulling = true;
    bool HasFog = true;
    /// True if highlighted objects get outlines.
    bool HasOutlines = true;
    /// Tints the sky if the camera clears to it.
    Color SkyTint{1, 1, 1, 1};
    /// True if depth textures are made, which soft particles and ambient occlusion need.
    bool HasDepths = true;
    /// The chest of the character that must stay visible. Objects in front of the character fade where they hide it.
    /// The character's renderers must be marked too, see Renderer::IsFocus.
    std::optional<Vector3f> FocusPoint;
    /// For a camera that is mostly covered by something else: it draws once and then shows the same picture again until
    /// its view, the picture's size or the quality changes.
    bool IsStatic = false;
    /// Overrides the projection that the fields above define, for example for mirrors.
    std::optional<Matrix> Projection;

    /// Raised before and after the camera draws.
    ActionNative<Camera&> EventDraw, EventDrawn;

    /// The drawn area, in pixels of the screen or target.
    Vector2i PixelCorner() const;
    Vector2i PixelSize() const;
    /// Width divided by height.
    float Aspect() const;

    Vector3f WorldToViewport(Vector3f point) const;
    Vector3f ViewportToWorld(Vector3f point) const;
    Vector3f WorldToScreen(Vector3f point) const { return ViewportToScreen(WorldToViewport(point)); }
    Vector3f ScreenToWorld(Vector3f point) const { return ViewportToWorld(ScreenToViewport(point)); }
    Vector3f ViewportToScreen(Vector3f point) const;
    Vector3f ScreenToViewport(Vector3f point) const;
    /// The ray from the near plane through a point of the screen.
    Ray RayThrough(Vector2f screenPoint) const;

    /// From world space to camera space. Ignores the scale of the object.
    Affine View() const;
    /// From camera space to clip space.
    Matrix ProjectionMatrix() const;
    /// The projection matrix with any plane of the world as its near plane, so that mirrors don't show what is behind
    /// them. Perspective cameras only.
    Matrix ObliqueMatrix(const Plane& near) const;
    /// Left, right, bottom, top, near, far.
    std::array<Plane, 6> Planes() const;

    /// Draws immediately, in addition to the regular drawing in each frame.
    void Draw();
    RECORD(Camera)

private:
    friend class Drawing;
    void OnEngineEnabled() final;
    void OnEngineDisabled() final;

    std::unique_ptr<DrawList> m_list; // of the last frame drawn
};

/// The planes of the view frustum of a matrix.
std::array<Plane, 6> PlanesOf(const Matrix& worldToPicture);
/// False if the box lies completely outside one of the planes.
bool CanSee(std::span<const Plane> planes, const Bounds& box);

}
