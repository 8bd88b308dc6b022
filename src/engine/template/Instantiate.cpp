#include "engine/template/Instantiate.h"

#include "base/RecordType.h"
#include "engine/scene/World.h"

namespace engine {

namespace {
/// Copies the objects of a tree, then the fields of their components, which may refer to any of these objects.
class TreeCopy : base::IObjectCopies {
public:
    explicit TreeCopy(const SceneObject& source) : Root(CopyObject(source)) {
        for (const auto& [original, copy] : m_components)
            base::CopyMembers(original->AsRecord(), copy->AsRecord(), this);
    }
    const base::Object* CopyOf(const base::Object& original) const override {
        const auto found = m_copies.find(&original);
        if (found != m_copies.end()) return found->second;
        const bool isShared = dynamic_cast<const Object*>(&original); // an asset, or an object outside the tree
        return isShared ? &original : nullptr; // null: belongs to a component, and is copied with it
    }

private:
    base::Ref<SceneObject> CopyObject(const SceneObject& source) {
        const auto copy = base::Make<SceneObject>();
        m_copies.emplace(&source, copy.Get());
        copy->SetName(source.Name());
        copy->SetTag(source.Tag());
        copy->SetLayer(source.Layer());
        copy->SetActive(source.IsActive());
        copy->SetLocalPosition(source.LocalPosition());
        copy->SetLocalRotation(source.LocalRotation());
        copy->SetLocalScale(source.LocalScale());
        for (const auto& component : source.Components()) {
            Component& newComponent = copy->Add(component->AsRecord().Type);
            m_copies.emplace(component.Get(), &newComponent);
            m_components.emplace_back(component.Get(), &newComponent);
        }
        for (int32_t i = 0; i < source.ChildCount(); ++i) copy->AddChild(CopyObject(source.Child(i)));
        return copy;
    }

    std::unordered_map<const base::Object*, const base::Object*> m_copies;
    std::vector<std::pair<const Component*, Component*>> m_components;

public:
    const base::Ref<SceneObject> Root; // declared last, since its creation fills the other members
};

void ApplyPlacement(SceneObject& copy, const SceneObject& source, const Placement& placement) {
    if (placement.Keep == Keep::WorldTransform) { // the copy has no parent yet, so local is world space
        copy.SetLocalPosition(source.Position());
        copy.SetLocalRotation(source.Rotation());
        copy.SetLocalScale(source.Scale());
    }
    copy.SetParent(placement.Parent, placement.Keep);
    if (placement.Position) copy.SetPosition(*placement.Position);
    if (placement.Rotation) copy.SetRotation(*placement.Rotation);
}

/// The copy stays inactive until it is in its final position, so that no callback runs earlier.
SceneObject& AddToScene(const TreeCopy& tree, const SceneObject& source, const Placement& placement) {
    SceneObject& copy = *tree.Root;
    copy.SetName(source.Name() + "(Clone)");
    copy.SetActive(false);
    World::Current().Enter({&tree.Root, 1});
    ApplyPlacement(copy, source, placement);
    copy.SetActive(source.IsActive());
    return copy;
}
}

SceneObject& Instantiate(const SceneObject& source, const Placement& placement) {
    return AddToScene(TreeCopy(source), source, placement);
}

Component& InstantiateObjectOf(const Component& source, const Placement& placement) {
    const TreeCopy tree(source.GetObject());
    AddToScene(tree, source.GetObject(), placement);
    return const_cast<Component&>(static_cast<const Component&>(*tree.CopyOf(source)));
}

base::Ref<SceneObject> CopyTree(const SceneObject& source) { return TreeCopy(source).Root; }

base::Ref<Object> CopyAsset(const Object& source) {
    const base::AnyRecord from = source.AsRecord();
    const auto copy = base::Ref<Object>::Adopt(from.Type.New<Object>());
    base::CopyMembers(from, copy->AsRecord());
    return copy;
}

void Destroy(Handle<Object> target) {
    if (target) World::Current().Destroy(*target);
}
void DestroyNow(Handle<Object> target) {
    if (target) World::Current().DestroyNow(*target);
}

}
