/*
 * Builds an object tree for a template path from the described members of a component class. The
 * path must lie in one of the project's folders for generated templates, and its last part selects
 * the class. Generator adds that component to a root and walks its members: a reference to an
 * object or component becomes a child, whose own component is filled in the same way, so the tree
 * grows by recursion. The stack m_open ends this where a class would contain itself.
 */
#include "engine/template/GeneratedTemplate.h"

#include "base/RecordType.h"
#include "base/Text.h"
#include "engine/assets/Sprite.h"
#include "engine/scene/Project.h"

namespace engine {

namespace {
using base::RecordType;

bool IsGenerated(std::string_view path) {
    // A path shorter than the folder is no error: substr stops at its end, and the comparison
    // fails.
    return std::ranges::any_of(Project::Current().GeneratedTemplates, [&](const std::string& folder) {
        return base::EqualsIgnoreCase(path.substr(0, folder.size()), folder);
    });
}

bool CanBeMade(const RecordType& type) { return type.Is(base::RecordTypeOf<Component>()) && type.Traits().Create; }

/// Returns null if no class or more than one has the name.
const RecordType* FindComponentClass(std::string_view name) {
    const RecordType* found = nullptr;
    for (const RecordType* type : RecordType::All()) {
        if (!CanBeMade(*type) || !base::EqualsIgnoreCase(type->SimpleName(), name)) continue;
        // Classes in different namespaces can share a simple name. None of them is preferred, so
        // such a path gets no template.
        if (found) return nullptr;
        found = type;
    }
    return found;
}

/// Returns the class itself or, if it is abstract, the first derived class in alphabetical order. Null for an
/// interface.
const RecordType* FindClassFor(const std::type_info& cppType) {
    const auto& all = RecordType::All();
    const auto exact =
        std::ranges::find_if(all, [&](const RecordType* type) { return type->Traits().Info == cppType; });
    if (exact == all.end()) return nullptr;
    if (CanBeMade(**exact)) return *exact;
    const RecordType* first = nullptr;
    // Comparing the names makes the choice independent of the order in All().
    for (const RecordType* type : all)
        if (CanBeMade(*type) && type->Is(**exact) && (!first || type->Name() < first->Name())) first = type;
    return first;
}

class Generator {
public:
    base::Ref<SceneObject> Generate(const RecordType& type) {
        const auto root = base::Make<SceneObject>();
        root->SetName(std::string(type.SimpleName()));
        AddComponent(*root, type);
        // Samples are filled only when the whole tree exists, so a component can already use the
        // children it refers to.
        for (const Handle<Component>& component : root->GetAllInChildren<Component>(Inactive::Included))
            component->FillSample();
        return root;
    }

private:
    Component& AddComponent(SceneObject& object, const RecordType& type) {
        Component& component = object.Add(type);
        // The class is open only while its own members are filled. It may therefore appear again
        // in a sibling branch, but not below itself: if A refers to B and B to A, the field in B
        // stays as it was.
        m_open.push_back(&type);
        FillMembers(object, component.AsRecord());
        m_open.pop_back();
        return component;
    }

    void FillMembers(SceneObject& object, base::AnyRecord record) {
        for (const base::Member& member : record.Type.Members())
            if (MayHaveReferences(*member.Type))
                member.Set(const_cast<void*>(record.Object),
                           [&](void* value) { FillValue(object, member.Name, *member.Type, value); });
    }

    /// True for each record, since its members may refer to something.
    static bool MayHaveReferences(const base::ValueType& type) {
        if (type.Kind == base::ValueKind::List) return MayHaveReferences(*type.Item);
        return type.Reference || type.Kind == base::ValueKind::Record;
    }

    void FillValue(SceneObject& object, std::string_view name, const base::ValueType& type, void* value) {
        if (type.Kind == base::ValueKind::List) {
            // A list that already has items keeps them unchanged. A new item passes on the name of
            // the list, since it has none of its own.
            if (type.Container->Count(value) == 0)
                type.Add(value, [&](void*, void* item) { FillValue(object, name, *type.Item, item); });
        } else if (type.Kind == base::ValueKind::Record) {
            // A record is no object, so its children are added to the object that holds the
            // record, named after the record's own fields.
            FillMembers(object, type.Record(value));
        } else if (type.Reference->KeepsAlive) { // an asset
            if (type.Reference->Class == typeid(Sprite) && !type.Reference->Get(value))
                type.Reference->Set(value, Sprite::White().Get(), Sprite::White().Get());
        } else if (const Object* target = MakeTarget(object, name, type.Reference->Class)) {
            type.Reference->Set(value, target, target);
        }
    }

    /// Returns null if the class would contain itself endlessly, and for interfaces, which any class might implement.
    const Object* MakeTarget(SceneObject& parent, std::string_view name, const std::type_info& wanted) {
        const bool isObject = wanted == typeid(SceneObject);
        const RecordType* type = isObject ? nullptr : FindClassFor(wanted);
        // The check uses the class that FindClassFor chose, not the wanted one. So it also stops a
        // class with a field of its abstract base, if that base resolves to the same class.
        if (!isObject && (!type || std::ranges::count(m_open, type))) return nullptr;
        SceneObject& child = parent.AddChild(base::Make<SceneObject>());
        child.SetName(std::string(name));
        // The index is known only after the child was added to its parent.
        child.SetLocalPosition(GridPosition(child.SiblingIndex()));
        if (isObject) return &child;
        return &AddComponent(child, *type);
    }

    /// Arranges the children in rows of four, so that they are visible in screenshots.
    static Vector3f GridPosition(int32_t index) {
        // Index 5 is the second place in the second row: x = 5 % 4 * 2 = 2 and y = 5 / 4 * -2 =
        // -2.
        return {static_cast<float>(index % 4 * 2), static_cast<float>(index / 4 * -2), 0};
    }

    std::vector<const RecordType*> m_open; // the classes whose fields are being filled
};
}

static const RecordType* ClassFor(std::string_view path) {
    // Without a slash, rfind returns npos, and npos + 1 wraps to 0, so the whole path is the name.
    return IsGenerated(path) ? FindComponentClass(path.substr(path.rfind('/') + 1)) : nullptr;
}

bool CanGenerateTemplate(std::string_view path) { return ClassFor(path); }

base::Ref<SceneObject> GenerateTemplate(std::string_view path) {
    const RecordType* type = ClassFor(path);
    return type ? Generator().Generate(*type) : nullptr;
}

}
