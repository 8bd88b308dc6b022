/*
 * Converts points between the world, the viewport and the screen, and tests which boxes a view can
 * show. The conversions build on View, which uses the object's position and rotation, and on
 * ProjectionMatrix, whose aspect comes from the pixel size of the target or screen. Both are
 * computed anew on each call, so a changed field or a moved object counts at once. The drawing
 * itself is left to Drawing, where an enabled camera is entered.
 */
#include "engine/render/Camera.h"

#include "base/Describe.h"
#include "engine/device/Screen.h"
#include "engine/render/Drawing.h"
#include "engine/scene/SceneObject.h"

namespace engine {

DESCRIBE(Camera, Base<Component>, Depth, IsOrthographic, OrthographicSize, FieldOfView, NearPlane, FarPlane, Clear,
         Background, Layers, ViewportCorner, ViewportSize, Target, UsesOcclusionCulling, HasFog, HasOutlines, HasDepths)

Camera::Camera() = default;
Camera::~Camera() = default;

void Camera::OnEngineEnabled() { Drawing::Current().Add(*this); }
void Camera::OnEngineDisabled() {
    Drawing::Current().Remove(*this);
    m_list = nullptr; // the list holds textures and meshes
}
void Camera::Draw() { Drawing::Current().Draw(*this); }

// ---- Coordinates

static Vector2i TargetSize(const Camera& camera) {
    return camera.Target ? camera.Target->Size() : Screen::Current().Size();
}
Vector2i Camera::PixelCorner() const {
    const Vector2i targetSize = TargetSize(*this);
    return {int32_t(std::lround(targetSize.X * ViewportCorner.X)),
            int32_t(std::lround(targetSize.Y * ViewportCorner.Y))};
}
Vector2i Camera::PixelSize() const {
    const Vector2i targetSize = TargetSize(*this);
    // At least one pixel, since Aspect and ScreenToViewport divide by the size.
    return {std::max(int32_t(std::lround(targetSize.X * ViewportSize.X)), 1),
            std::max(int32_t(std::lround(targetSize.Y * ViewportSize.Y)), 1)};
}
float Camera::Aspect() const {
    const Vector2i size = PixelSize();
    return float(size.X) / float(size.Y);
}

Vector3f Camera::WorldToViewport(Vector3f point) const {
    const Vector3f viewPoint = View().Point(point);
    const Vector3f position = ProjectionMatrix().Project(viewPoint);
    // Z stays the distance along the camera's axis instead of the projected depth, since
    // ViewportToWorld needs it to undo the projection.
    return {position.X / 2 + 0.5f, position.Y / 2 + 0.5f, viewPoint.Z};
}

Vector3f Camera::ViewportToWorld(Vector3f point) const {
    const Matrix projection = ProjectionMatrix();
    const float spread = projection.At(3, 3) == 0 ? point.Z : 1; // perspective widens the view with the distance
    // With At(0, 0) = 2, no offset, and z = 10 in perspective, a viewport x of 0.75 becomes 0.5 *
    // 10 / 2 = 2.5.
    const Vector3f viewPoint((point.X * 2 - 1 - projection.At(0, 3)) * spread / projection.At(0, 0),
                             (point.Y * 2 - 1 - projection.At(1, 3)) * spread / projection.At(1, 1), point.Z);
    return View().Inverse().Point(viewPoint);
}

Vector3f Camera::ViewportToScreen(Vector3f point) const {
    const Vector2i corner = PixelCorner(), size = PixelSize();
    return {corner.X + point.X * size.X, corner.Y + point.Y * size.Y, point.Z};
}
Vector3f Camera::ScreenToViewport(Vector3f point) const {
    const Vector2i corner = PixelCorner(), size = PixelSize();
    return {(point.X - corner.X) / size.X, (point.Y - corner.Y) / size.Y, point.Z};
}

Ray Camera::RayThrough(Vector2f screenPoint) const {
    const Vector3f near = ScreenToWorld({screenPoint.X, screenPoint.Y, NearPlane});
    const Vector3f far = ScreenToWorld({screenPoint.X, screenPoint.Y, FarPlane});
    return {near, (far - near).normalized()};
}

// ---- View and projection

Affine Camera::View() const {
    return Affine::From(GetObject().Position(), GetObject().Rotation(), {1, 1, 1}).Inverse();
}

Matrix Camera::ProjectionMatrix() const {
    if (Projection) return *Projection;
    return IsOrthographic ? Matrix::Orthographic(OrthographicSize, Aspect(), NearPlane, FarPlane)
                          : Matrix::Perspective(FieldOfView, Aspect(), NearPlane, FarPlane);
}

/// After E. Lengyel, "Oblique View Frustum Depth Projection and Clipping".
Matrix Camera::ObliqueMatrix(const Plane& near) const {
    const Affine view = View();
    Matrix projection = ProjectionMatrix();
    // Moves the plane to camera space. The view adds its origin to each point, so the distance
    // loses the part of the origin along the normal.
    const Vector3f normal = view.Direction(near.Normal);
    const float distance = near.Distance - Vector3f::Dot(normal, view.Origin);
    // The corner of the view frustum that lies farthest on the visible side of the plane.
    const auto side = [](float value) { return value < 0 ? -1.0f : 1.0f; };
    const Vector3f corner((side(normal.X) - projection.At(0, 2)) / projection.At(0, 0),
                          (side(normal.Y) - projection.At(1, 2)) / projection.At(1, 1), 1);
    // The reciprocal of the far plane's distance z, where At(2, 2) * z + At(2, 3) equals z.
    const float depth = (1 - projection.At(2, 2)) / projection.At(2, 3);
    // Chosen so that the plane gets a depth of -1 and the corner, on the far plane, a depth of 1:
    // there the scaled plane gives 2, from which row 3 is subtracted.
    const float scale = 2 / (Vector3f::Dot(normal, corner) + distance * depth);
    const float row[] = {normal.X * scale, normal.Y * scale, normal.Z * scale, distance * scale};
    for (int i = 0; i < 4; ++i) projection.At(2, i) = row[i] - projection.At(3, i);
    return projection;
}

std::array<Plane, 6> Camera::Planes() const { return PlanesOf(ProjectionMatrix() * Matrix::From(View())); }

std::array<Plane, 6> PlanesOf(const Matrix& matrix) {
    std::array<Plane, 6> planes;
    for (int i = 0; i < 6; ++i) {
        // A visible point has clip coordinates between -w and w. So row 3 plus row 0 is the left
        // plane and row 3 minus row 0 the right one, with normals pointing inwards.
        const float side = i % 2 == 0 ? 1 : -1;
        const auto part = [&](int column) { return matrix.At(3, column) + side * matrix.At(i / 2, column); };
        const Vector3f normal(part(0), part(1), part(2));
        const float length = normal.magnitude();
        planes[i] = {normal / length, part(3) / length};
    }
    return planes;
}

bool CanSee(std::span<const Plane> planes, const Bounds& box) {
    return std::ranges::all_of(planes, [&](const Plane& plane) {
        const Vector3f& normal = plane.Normal;
        // How far the box reaches along the normal from its centre. For a normal of (0.6, 0, 0.8)
        // and extents of 1 it is 1.4, so a centre 1.3 behind the plane still passes. A box beyond
        // a corner of the frustum can pass too.
        const float reach = std::abs(normal.X) * box.Extents.X + std::abs(normal.Y) * box.Extents.Y +
                            std::abs(normal.Z) * box.Extents.Z;
        return plane.DistanceTo(box.Center) + reach >= 0;
    });
}

}
