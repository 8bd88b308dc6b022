/*
 * Keeps the shape and pose of colliders in step with Bullet. GetSolid builds the shape through the
 * virtual MakeShape at first use and keeps it in m_solid; enabling adds that Solid to the current
 * PhysicsWorld, and disabling takes it out without destroying it. A change of dimensions discards
 * the Solid and, if the collider is active, builds another at once. The pose is copied from the
 * scene object by SyncFromObject.
 */
#include "engine/physics/Collider.h"

#include "base/Describe.h"
#include "engine/physics/Body.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/physics/Solid.h"
#include "engine/render/Mesh.h"
#include "engine/scene/SceneObject.h"

#include <BulletCollision/CollisionShapes/btBvhTriangleMeshShape.h>

namespace engine {

DESCRIBE(Collider, Base<Component>, Named(m_isTrigger, "IsTrigger"))
DESCRIBE(BoxCollider, Base<Collider>, PROPERTY(Center), PROPERTY(Size))
DESCRIBE(SphereCollider, Base<Collider>, PROPERTY(Center), PROPERTY(Radius))
DESCRIBE(CapsuleCollider, Base<Collider>, PROPERTY(Center), PROPERTY(Radius), PROPERTY(Height))
DESCRIBE(MeshCollider, Base<Collider>, PROPERTY(Surface))

// ---- In the physics world

Solid::Solid(Collider& owner, std::unique_ptr<btCollisionShape> shape) : Owner(owner), m_shape(std::move(shape)) {
    Object.setCollisionShape(m_shape.get());
    // Leads from the Bullet object back to this Solid, which therefore has to stay at its address.
    Object.setUserPointer(this);
    SyncFromObject();
}

void Solid::SyncFromObject() {
    const SceneObject& object = Owner.GetObject();
    const Vector3f scale = object.Scale();
    // Bullet rebuilds the triangle tree of a mesh shape for a new scale, so an unchanged scale
    // isn't passed on.
    if (scale != m_scale) m_shape->setLocalScaling(ToBullet(m_scale = scale));
    const Quaternion rotation = Owner.IsUpright() ? Quaternion::identity : object.Rotation();
    Object.setWorldTransform(btTransform(ToBullet(rotation), ToBullet(Owner.CenterInWorld())));
}

Bounds Solid::Box() const {
    btVector3 min, max;
    m_shape->getAabb(Object.getWorldTransform(), min, max);
    return Bounds::Between(FromBullet(min), FromBullet(max));
}

Vector3f Collider::CenterInWorld() const {
    // An upright collider ignores the rotation here too: with Middle() at (0, 1, 0), its centre
    // stays one unit above an object that lies on its side.
    return IsUpright() ? GetObject().Position() + Middle() : GetObject().ToWorld().Point(Middle());
}

Collider::Collider() = default;
Collider::~Collider() = default;

// A null shape isn't remembered, so the next call asks MakeShape again.
Solid* Collider::GetSolid() const {
    if (!m_solid)
        if (auto shape = MakeShape()) m_solid = std::make_unique<Solid>(const_cast<Collider&>(*this), std::move(shape));
    return m_solid.get();
}

void Collider::OnEngineEnabled() {
    if (Solid* solid = GetSolid(); solid && !solid->IsInWorld) PhysicsWorld::Current().Add(*solid);
}
void Collider::OnEngineDisabled() {
    // Uses m_solid instead of GetSolid, so that disabling never builds a shape.
    if (m_solid) PhysicsWorld::Current().Remove(*m_solid);
}

void Collider::OnShapeChanged() {
    // The Solid must leave the world before it is destroyed, since Bullet keeps plain pointers to
    // its objects.
    if (m_solid && m_solid->IsInWorld) PhysicsWorld::Current().Remove(*m_solid);
    m_solid = nullptr;
    if (IsActiveAndEnabled()) OnEngineEnabled(); // adds the new shape, even if there was none before
}

Bounds Collider::Box() const {
    Solid* solid = GetSolid();
    if (!solid) return {GetObject().Position(), {}};
    // The object may have moved since the last sync, above all while the collider is disabled.
    solid->SyncFromObject();
    return solid->Box();
}

Handle<Body> Collider::OwnBody() const { return GetObject().GetInParents<Body>(Inactive::Included); }

void Collider::Ignore(const Collider& one, const Collider& other, bool isIgnored) {
    Solid *const a = one.GetSolid(), *const b = other.GetSolid();
    if (!a || !b) return;
    // Set on both, so that the answer is the same whichever object Bullet asks. The setting lives
    // in these objects and lasts only as long as they do.
    a->Object.setIgnoreCollisionCheck(&b->Object, isIgnored);
    b->Object.setIgnoreCollisionCheck(&a->Object, isIgnored);
}

// ---- Shapes

template <class T> static bool Change(T& member, const T& value) {
    if (member == value) return false;
    member = value;
    return true;
}

void BoxCollider::SetCenter(Vector3f center) {
    if (Change(m_center, center)) OnShapeChanged();
}
void BoxCollider::SetSize(Vector3f size) {
    if (Change(m_size, size)) OnShapeChanged();
}
std::unique_ptr<btCollisionShape> BoxCollider::MakeShape() const {
    // Bullet takes half the size: a box of size 1 gets 0.5 per axis.
    return std::make_unique<btBoxShape>(ToBullet(m_size * 0.5f));
}

void SphereCollider::SetCenter(Vector3f center) {
    if (Change(m_center, center)) OnShapeChanged();
}
void SphereCollider::SetRadius(float radius) {
    if (Change(m_radius, radius)) OnShapeChanged();
}
std::unique_ptr<btCollisionShape> SphereCollider::MakeShape() const {
    return std::make_unique<btSphereShape>(m_radius);
}

void CapsuleCollider::SetCenter(Vector3f center) {
    if (Change(m_center, center)) OnShapeChanged();
}
void CapsuleCollider::SetRadius(float radius) {
    if (Change(m_radius, radius)) OnShapeChanged();
}
void CapsuleCollider::SetHeight(float height) {
    if (Change(m_height, height)) OnShapeChanged();
}
std::unique_ptr<btCollisionShape> CapsuleCollider::MakeShape() const {
    // Bullet wants the distance between the centres of the round ends: height 2 and radius 0.5
    // give 1. A height below twice the radius gives 0, a sphere.
    return std::make_unique<btCapsuleShape>(m_radius, std::max(m_height - m_radius * 2, 0.f));
}

void MeshCollider::SetSurface(base::Ref<Mesh> mesh) {
    // There is no check for the same mesh, so setting it again picks up changed vertices.
    m_surface = std::move(mesh);
    OnShapeChanged();
}

namespace {
std::unique_ptr<btTriangleMesh> TrianglesOf(const Mesh& mesh) {
    auto triangles = std::make_unique<btTriangleMesh>();
    // False keeps duplicate vertices. Merging them would shift the numbering that the indices in
    // Parts rely on.
    for (const Mesh::Vertex& vertex : mesh.Vertices) triangles->findOrAddVertex(ToBullet(vertex.Position), false);
    for (const std::vector<uint32_t>& part : mesh.Parts)
        for (size_t i = 0; i + 2 < part.size(); i += 3)
            triangles->addTriangleIndices(int(part[i]), int(part[i + 1]), int(part[i + 2]));
    return triangles;
}

// A base class rather than a member of MeshShape, since the triangles must exist before the Bullet
// base reads them and must outlive it.
struct Triangles {
    std::unique_ptr<btTriangleMesh> Kept;
};
/// Owns the triangles that the shape refers to.
struct MeshShape : private Triangles, public btBvhTriangleMeshShape {
    explicit MeshShape(const Mesh& mesh) : Triangles{TrianglesOf(mesh)}, btBvhTriangleMeshShape(Kept.get(), true) {}
};
}

std::unique_ptr<btCollisionShape> MeshCollider::MakeShape() const {
    const bool hasTriangles =
        m_surface && std::ranges::any_of(m_surface->Parts, [](const auto& p) { return !p.empty(); });
    return hasTriangles ? std::make_unique<MeshShape>(*m_surface) : nullptr;
}

}
