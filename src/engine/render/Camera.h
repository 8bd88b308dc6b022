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
    Vector3f Direction; // of length 1
};

/// What a camera does with the picture before it draws.
ENUM(CameraClear, int32_t, Sky, Color, Depth, Nothing)

/// Shows the scene as seen from its object, which looks along its z axis. Cameras draw in the order of their depth, one
/// above the other.
///
/// Screen points are pixels from the lower left corner of the screen, viewport points go from 0 to 1 over what the
/// camera draws. The z of both is the distance from the camera along its axis.
class Camera : public Component {
public:
    Camera();
    ~Camera() override;

    float Depth = 0;
    bool IsOrthographic = false;
    float OrthographicSize = 5; // half the height that it shows
    float FieldOfView = 60;     // from bottom to top, in degrees
    float NearPlane = 0.3f;
    float FarPlane = 1000;
    CameraClear Clear = CameraClear::Sky;
    Color Background{0.1f, 0.1f, 0.1f, 1};
    LayerMask Layers{~0u};
    // The part of the screen that it draws, from 0 to 1.
    Vector2f ViewportCorner;
    Vector2f ViewportSize{1, 1};
    /// None: the screen.
    base::Ref<Texture> Target;
    /// Objects of a layer that lie further off aren't drawn. 0: they are, up to the far plane.
    std::array<float, engine::Layers::Count> LayerDistances{};
    /// Whether these distances are the same in all directions. Otherwise they are measured straight ahead.
    bool AreDistancesSpherical = true;
    /// Whether what others hide may be left out.
    bool UsesOcclusionCulling = true;
    bool HasFog = true;
    /// Whether lines are drawn around what is highlighted.
    bool HasOutlines = true;
    /// What it clears its picture to, with the clear Sky.
    Color SkyTint{1, 1, 1, 1};
    /// Whether pictures of how far off things are get made, for what fades where it touches them, and for the shade
    /// between them.
    bool HasDepths = true;
    /// The breast of somebody who has to stay in sight: what stands before him turns thin where it hides him. His
    /// renderers are marked as IsWatched.
    std::optional<Vector3f> Watched;
    /// While something lies above most of what it shows: it draws once, and shows that picture again until it looks
    /// another way, or the size or the quality changes.
    bool StandsStill = false;
    /// Draws this way in place of what the fields above give: for mirrors and the like.
    std::optional<Matrix> Projection;

    /// Raised before and after it draws.
    ActionNative<Camera&> EventDraw, EventDrawn;

    /// What it draws, in pixels of the screen or its target.
    Vector2i PixelCorner() const;
    Vector2i PixelSize() const;
    /// The picture's width as a share of its height.
    float Aspect() const;

    Vector3f WorldToViewport(Vector3f point) const;
    Vector3f ViewportToWorld(Vector3f point) const;
    Vector3f WorldToScreen(Vector3f point) const { return ViewportToScreen(WorldToViewport(point)); }
    Vector3f ScreenToWorld(Vector3f point) const { return ViewportToWorld(ScreenToViewport(point)); }
    Vector3f ViewportToScreen(Vector3f point) const;
    Vector3f ScreenToViewport(Vector3f point) const;
    /// From the near plane through a point of the screen.
    Ray RayThrough(Vector2f screenPoint) const;

    /// From the world to the camera's own axes, whatever the scale of its object.
    Affine View() const;
    /// From the camera's own axes to the picture.
    Matrix ProjectionMatrix() const;
    /// The same with a near plane that stands anywhere in the world, so that mirrors don't show what is behind them.
    /// For cameras with perspective.
    Matrix ObliqueMatrix(const Plane& near) const;
    /// Left, right, below, above, near, far.
    std::array<Plane, 6> Planes() const;

    /// Draws now, besides its turn in the frame.
    void Draw();
    RECORD(Camera)

private:
    friend class Drawing;
    void OnEngineEnabled() final;
    void OnEngineDisabled() final;

    std::unique_ptr<DrawList> m_list; // what it drew last
};

/// The sides of a box or pyramid that a matrix maps to the picture.
std::array<Plane, 6> PlanesOf(const Matrix& worldToPicture);
/// Whether some of the box lies on the inner side of all planes, or may do so.
bool CanSee(std::span<const Plane> planes, const Bounds& box);

}
