/*
 * Collects the scene's fixed colliders and links into a Ground, builds the navigation mesh from it
 * and moves the agents. Changes of the surface or of a link merely mark the mesh as invalid, and
 * the next call of UpdatedMesh rebuilds it once. Obstacles are cut into the existing mesh instead,
 * and are compared with their objects at each call. Obstacles, links and agents are kept as raw
 * pointers, so they must be removed before they are destroyed.
 */
#include "engine/navigation/NavigationWorld.h"

#include "engine/navigation/NavigationAgent.h"
#include "engine/physics/CapsuleMover.h"
#include "engine/render/Mesh.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Scene.h"

namespace engine {

// ---- The ground

namespace {
/// Adds the triangles of a mesh, which are in the local space of the object.
void AddMesh(Ground& ground, const SceneObject& object, const Mesh& mesh, uint8_t area) {
    // The indices of a mesh start at 0, so they are moved behind the vertices that are already in
    // the ground.
    const auto first = int32_t(ground.Vertices.size());
    for (const Mesh::Vertex& vertex : mesh.Vertices) ground.Vertices.push_back(object.ToWorld().Point(vertex.Position));
    for (const auto& part : mesh.Parts) {
        for (const uint32_t corner : part) ground.Triangles.push_back(first + int32_t(corner));
        // Keeps one area per triangle: a part with 36 indices adds 12 entries. PatchOf relies on
        // this.
        ground.Areas.insert(ground.Areas.end(), part.size() / 3, area);
    }
}

/// All colliders except MeshColliders are treated as boxes.
void AddBox(Ground& ground, const Affine& toWorld, Vector3f middle, Vector3f size, uint8_t area) {
    // Bits 0, 1 and 2 of a corner's number choose the positive side in X, Y and Z, so corner 5 is
    // at +X, -Y, +Z. The order of the corners makes the normals point outwards. Triangle 2, 6, 7
    // faces up and can be walkable, while a reversed one would be taken for a ceiling.
    static constexpr int32_t Corners[] = {0, 2, 3, 0, 3, 1, 4, 5, 7, 4, 7, 6, 0, 1, 5, 0, 5, 4,
                                          2, 6, 7, 2, 7, 3, 0, 4, 6, 0, 6, 2, 1, 3, 7, 1, 7, 5};
    const auto first = int32_t(ground.Vertices.size());
    for (int i = 0; i < 8; ++i) {
        const Vector3f corner(i & 1 ? size.X : -size.X, i & 2 ? size.Y : -size.Y, i & 4 ? size.Z : -size.Z);
        ground.Vertices.push_back(toWorld.Point(middle + corner * 0.5f));
    }
    for (const int32_t corner : Corners) ground.Triangles.push_back(first + corner);
    ground.Areas.insert(ground.Areas.end(), std::size(Corners) / 3, area);
}

uint8_t AreaOf(const SceneObject& object) {
    const Handle<NavigationArea> area = object.GetInParents<NavigationArea>(Inactive::Included);
    // Without an area component the area is 0. A negative number also becomes 0, since -1 would
    // turn into 255 in a byte.
    return uint8_t(area ? std::max(Navigation::AreaNumber(area->Area), 0) : 0);
}

bool IsFixed(const Collider& collider) {
    // Leaves out what can be walked through or may move. Obstacles are cut into the mesh later,
    // and would leave a permanent hole if they were also part of the ground.
    return !collider.IsTrigger() && !collider.OwnBody() && !dynamic_cast<const CapsuleMover*>(&collider) &&
           !collider.GetObject().GetInParents<NavigationObstacle>(Inactive::Included);
}
}

Ground NavigationWorld::CollectGround() const {
    LayerMask layers;
    for (const std::string& name : m_surface->Layers) layers.Bits |= LayerMask::Of({name}).Bits;
    Ground ground;
    for (const Handle<Collider>& collider : Scene::FindAll<Collider>()) {
        const SceneObject& object = collider->GetObject();
        if (!layers.Has(object.Layer()) || !IsFixed(*collider)) continue;
        const auto* mesh = dynamic_cast<const MeshCollider*>(&*collider);
        const auto* box = dynamic_cast<const BoxCollider*>(&*collider);
        // A mesh collider without a surface matches none of the branches and adds nothing. The
        // last branch passes a default transform, because the collider's bounds are already in
        // world space.
        if (mesh && mesh->Surface())
            AddMesh(ground, object, *mesh->Surface(), AreaOf(object));
        else if (box)
            AddBox(ground, object.ToWorld(), box->Center(), box->Size(), AreaOf(object));
        else if (!mesh)
            AddBox(ground, {}, collider->Box().Center, collider->Box().Size(), AreaOf(object));
    }
    for (const NavigationLink* link : m_links)
        if (link->Start && link->End)
            ground.Links.push_back({link->Start->Position(), link->End->Position(), link->Radius, link->IsBothWays,
                                    uint8_t(std::max(Navigation::AreaNumber(link->Area), 0))});
    return ground;
}

const NavigationMesh* NavigationWorld::UpdatedMesh() {
    // The flag is set before the work, so a scene without ground isn't collected again at each
    // call.
    if (!std::exchange(m_isMeshValid, true)) {
        m_mesh = nullptr;
        // The numbers belong to the old mesh. With 0, UpdateObstacles adds each obstacle to the
        // new one.
        for (NavigationObstacle* obstacle : m_obstacles) obstacle->m_number = 0;
        const Ground ground = m_surface ? CollectGround() : Ground();
        if (!ground.Areas.empty())
            m_mesh = std::make_unique<NavigationMesh>(
                ground, Walker{m_surface->Radius, m_surface->Height, m_surface->Climb, m_surface->Slope});
    }
    if (m_mesh) UpdateObstacles();
    return m_mesh.get();
}

void NavigationWorld::UpdateObstacles() {
    for (NavigationObstacle* obstacle : m_obstacles) {
        const SceneObject& object = obstacle->GetObject();
        // Each change rebuilds tiles, so obstacles that haven't moved are skipped. One with number
        // 0 is new or was refused, and is tried again.
        if (obstacle->m_number != 0 && obstacle->m_transformVersion == object.TransformVersion()) continue;
        // The old box has to go first, or the ground would stay blocked at both places.
        m_mesh->RemoveObstacle(obstacle->m_number);
        const Vector3f scale = object.Scale(), size = obstacle->Size;
        // Only the turn around the vertical axis is used, since the library's boxes stand upright.
        // A size of 1.5 with a scale of 2 gives 3.
        obstacle->m_number =
            m_mesh->AddObstacle(object.ToWorld().Point(obstacle->Center),
                                {size.X * scale.X, size.Y * scale.Y, size.Z * scale.Z}, object.EulerAngles().Y);
        obstacle->m_transformVersion = object.TransformVersion();
    }
}

void NavigationWorld::SetSurface(Handle<NavigationSurface> surface) {
    m_surface = surface;
    m_isMeshValid = false;
}
void NavigationWorld::Remove(const NavigationSurface& surface) {
    // A surface that has already been replaced must not clear its successor.
    if (m_surface.Get() == &surface) SetSurface(nullptr);
}
void NavigationWorld::Remove(NavigationObstacle& obstacle) {
    std::erase(m_obstacles, &obstacle);
    if (m_mesh) m_mesh->RemoveObstacle(std::exchange(obstacle.m_number, 0));
}
void NavigationWorld::Add(NavigationLink& link) {
    m_links.push_back(&link);
    // Links are handed to the library when the mesh is constructed, so a new one needs a new mesh.
    m_isMeshValid = false;
}
void NavigationWorld::Remove(NavigationLink& link) {
    std::erase(m_links, &link);
    m_isMeshValid = false;
}

void NavigationWorld::Step(float seconds) {
    if (m_agents.empty() || seconds <= 0) return;
    // Each pass ends for all agents before the next begins, so that no agent plans around others
    // that have already moved in this frame.
    for (NavigationAgent* agent : m_agents) agent->Plan(seconds);
    for (NavigationAgent* agent : m_agents) agent->Walk(seconds);
    for (NavigationAgent* agent : m_agents) agent->ComputePush();
    for (NavigationAgent* agent : m_agents) agent->ApplyPush(seconds);
}

}
