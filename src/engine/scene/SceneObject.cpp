/*
 * Implements the object tree with its activation, components, searches and calls by name. Each
 * object caches the state that it inherits from its parent; UpdateFromParents recomputes it for a
 * whole subtree, and World::Refresh comes after that. Component searches share the Visit methods,
 * which pass components to a visitor until it returns true. An object without a world is a
 * template, which is linked and changed without telling any world.
 */
#include "engine/scene/SceneObject.h"

#include "base/Describe.h"
#include "base/Errors.h"
#include "engine/scene/Layers.h"
#include "engine/scene/World.h"
#include "logging/Debug.h"

namespace engine {

DESCRIBE(SceneObject, Base<Transform>, Named(PROPERTY(Name), "name"), Named(m_isActive, "active"),
         Named(PROPERTY(Tag), "tag"), Named(PROPERTY(LayerName), "layer"))

SceneObject::~SceneObject() {
    // Coroutines may keep components alive after their object is destroyed.
    for (const auto& component : m_components) component->m_object = nullptr;
    // A child that is still referenced elsewhere outlives this object and must not keep a pointer
    // to it.
    for (const auto& child : m_children) child->m_parent = nullptr;
}

const std::string& SceneObject::Tag() const { return Tags::All()[m_tag]; }
void SceneObject::SetTag(std::string_view tag) {
    const auto found = std::ranges::find(Tags::All(), tag);
    if (found == Tags::All().end()) throw base::ArgumentException("There is no tag \"" + std::string(tag) + "\".");
    // Only the position in the list is stored; Tag looks the text up again.
    m_tag = static_cast<uint8_t>(found - Tags::All().begin());
}

void SceneObject::SetLayer(int32_t layer) {
    if (layer < 0 || layer >= Layers::Count) throw base::ArgumentOutOfRangeException("layer");
    m_layer = static_cast<uint8_t>(layer);
}
void SceneObject::SetLayerWithChildren(int32_t layer) {
    SetLayer(layer);
    for (const auto& child : m_children) child->SetLayerWithChildren(layer);
}
std::string SceneObject::LayerName() const { return Layers::Name(m_layer); }
// An unknown name throws in Of. Otherwise the mask has one bit, whose position is the number: 32
// gives layer 5.
void SceneObject::SetLayerName(std::string name) { SetLayer(std::countr_zero(LayerMask::Of({name}).Bits)); }

SceneObject& SceneObject::AddChild(const base::Ref<SceneObject>& child) {
    if (m_world) {
        m_world->Enter({&child, 1}, this);
    } else {
        // The list holds the owning reference, and AssignParent sets the pointer back to this
        // object, so both steps are needed.
        m_children.push_back(child);
        child->AssignParent(this);
    }
    return *child;
}

// ---- Activation

void SceneObject::SetActive(bool isActive) {
    // Stores the new value and compares the old one, so setting the same state again has no
    // effect.
    if (std::exchange(m_isActive, isActive) == isActive) return;
    if (m_parent) m_parent->MarkTreeChanged();
    // The whole subtree is updated before Refresh, so that the world sees the final state of every
    // descendant.
    UpdateFromParents();
    if (m_world) m_world->Refresh(*this);
}

// Works from the top down, because each object reads the cached state of its parent. Under an
// inactive parent, a child keeps its own m_isActive but isn't active in the hierarchy; it becomes
// active again together with the parent.
void SceneObject::UpdateFromParents() noexcept {
    m_isActiveInHierarchy = m_world && m_isActive && (!m_parent || m_parent->m_isActiveInHierarchy);
    m_isDying = m_isDestroyed || (m_parent && m_parent->m_isDying);
    for (const auto& child : m_children) child->UpdateFromParents();
}

const SceneObject& SceneObject::Root() const noexcept {
    const SceneObject* root = this;
    while (root->m_parent) root = root->m_parent;
    return *root;
}

// The flag is set on the root because IsKeptAcrossScenes reads it only there.
void SceneObject::KeepAcrossScenes() { const_cast<SceneObject&>(Root()).m_isKept = true; }

void SceneObject::SetWorld(World* world) noexcept {
    m_world = world;
    for (const auto& child : m_children) child->SetWorld(world);
}

// Clears the handles to the whole subtree even if references still keep the objects alive. The
// links between parents and children stay as they are.
void SceneObject::DetachFromWorld() noexcept {
    m_world = nullptr;
    m_isActiveInHierarchy = false;
    for (const auto& component : m_components) component->InvalidateHandles();
    for (const auto& child : m_children) child->DetachFromWorld();
    InvalidateHandles();
}

// The caller receives the owning reference and decides whether the object lives on. m_parent isn't
// changed, so a caller that moves the object must assign the new parent itself.
base::Ref<SceneObject> SceneObject::RemoveFromSiblings() {
    if (m_parent) m_parent->MarkTreeChanged();
    auto& siblings = ChildrenOf(m_parent);
    auto position = siblings.end(); // search backwards: when thousands are destroyed one by one, the newest go first
    // The loop has no other end than finding the object, so it must be in the list.
    do --position;
    while (position->Get() != this);
    // Moved out before erasing, so that erasing can't release the last reference to this object.
    base::Ref<SceneObject> removed = std::move(*position);
    siblings.erase(position);
    return removed;
}

// ---- Components

Component& SceneObject::Add(const base::RecordType& type) {
    const auto component = base::Ref<Component>::Adopt(type.New<Component>());
    component->m_object = this;
    component->m_callbacks = static_cast<const Callback*>(type.Traits().Callbacks);
    m_components.push_back(component);
    MarkTreeChanged();
    // Comes last, when the component is in the list and has its object and callbacks.
    if (m_world) m_world->Refresh({component.Get()});
    return *component;
}

void SceneObject::CollectComponents(std::vector<Component*>& components) const {
    for (const auto& component : m_components) components.push_back(component.Get());
    for (const auto& child : m_children) child->CollectComponents(components);
}

// Ignores whether the object is active, so Get and Call also work on inactive objects.
bool SceneObject::VisitOwnComponents(Inactive, const Visitor& visitor) const {
    // Uses an index and reads the size each time, because a visitor may add components, which can
    // move the list's storage.
    for (size_t i = 0; i < m_components.size(); ++i)
        if (visitor(*m_components[i])) return true;
    return false;
}

bool SceneObject::VisitChildren(Inactive inactive, const Visitor& visitor) const {
    // Skipping an object also skips everything below it.
    if (IsSkipped(inactive)) return false;
    if (VisitOwnComponents(inactive, visitor)) return true;
    for (size_t i = 0; i < m_children.size(); ++i)
        if (m_children[i]->VisitChildren(inactive, visitor)) return true;
    return false;
}

bool SceneObject::VisitParents(Inactive inactive, const Visitor& visitor) const {
    // Unlike in VisitChildren, a skipped object doesn't end the search: an active parent of an
    // inactive object is still visited.
    for (const SceneObject* object = this; object; object = object->m_parent)
        if (!object->IsSkipped(inactive) && object->VisitOwnComponents(inactive, visitor)) return true;
    return false;
}

// ---- Children

Handle<SceneObject> SceneObject::Find(std::string_view path) const {
    return FindIn(m_children, path, Inactive::Included);
}

Handle<SceneObject> SceneObject::FindIn(std::span<const base::Ref<SceneObject>> objects, std::string_view path,
                                        Inactive inactive) {
    // Without a slash, find returns npos, and the minimum makes the whole rest the last name. For
    // "holder/sprite", end is 6 and the next level searches for "sprite".
    const size_t end = std::min(path.find('/'), path.size());
    for (const auto& object : objects) {
        if (object->m_name != path.substr(0, end) || object->IsSkipped(inactive)) continue;
        if (end == path.size()) return *object;
        if (auto found = FindIn(object->m_children, path.substr(end + 1), inactive)) return found;
    }
    return {};
}

Handle<SceneObject> SceneObject::FindAnywhere(std::span<const base::Ref<SceneObject>> objects, std::string_view path) {
    for (const auto& object : objects) {
        // The path is tried from this object before its descendants. The search also descends into
        // inactive objects, but in a scene everything below them counts as inactive, so FindIn
        // skips it.
        if (auto found = FindIn({&object, 1}, path, Inactive::Skipped)) return found;
        if (auto found = FindAnywhere(object->m_children, path)) return found;
    }
    return {};
}

Handle<SceneObject> SceneObject::FindInChildren(std::string_view name) const {
    const auto child = std::ranges::find(m_children, name, &SceneObject::m_name);
    if (child != m_children.end()) return **child;
    for (const auto& other : m_children)
        if (auto found = other->FindInChildren(name)) return found;
    return {};
}

// ---- Operations by name

bool SceneObject::CallEach(Search search, std::string_view operation, std::span<const std::any> arguments) const {
    std::vector<Component*> components; // the called operations may add and destroy components
    (this->*search)(Inactive::Skipped, [&](Component& component) {
        components.push_back(&component);
        return false;
    });
    bool isReceived = false;
    for (Component* component : components) {
        const base::AnyRecord record = component->AsRecord();
        const base::Operation* found = record.Type.FindOperation(operation);
        // An operation called earlier in this loop may have destroyed the component. It then
        // doesn't count as a receiver.
        if (!found || component->m_isDying) continue;
        found->Call(const_cast<void*>(record.Object), arguments);
        isReceived = true;
    }
    return isReceived;
}

void SceneObject::ReportNoReceiver(std::string_view operation) const {
    Debug::LogError("\"" + m_name + "\" has no component with the operation \"" + std::string(operation) + "\".", this);
}

}
