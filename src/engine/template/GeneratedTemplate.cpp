#include "engine/template/GeneratedTemplate.h"

#include "base/RecordType.h"
#include "base/Text.h"
#include "engine/app/Project.h"

namespace engine {

namespace {
using base::RecordType;

bool IsGenerated(std::string_view path) {
    return std::ranges::any_of(Project::Current().GeneratedTemplates, [&](const std::string& folder) {
        return base::EqualsIgnoreCase(path.substr(0, folder.size()), folder);
    });
}

/// None when no class or several fit.
template <class F> const RecordType* FindComponentClass(F fits) {
    const RecordType* found = nullptr;
    for (const RecordType* type : RecordType::All()) {
        if (!type->Is(base::RecordTypeOf<Component>()) || !type->Traits().Create || !fits(*type)) continue;
        if (found) return nullptr;
        found = type;
    }
    return found;
}

class Generator {
public:
    base::Ref<SceneObject> Generate(const RecordType& type) {
        const auto root = base::Make<SceneObject>();
        root->SetName(std::string(type.SimpleName()));
        AddComponent(*root, type);
        for (const Handle<Component>& component : root->GetAllBelow<Component>(Inactive::Included))
            component->FillSample();
        return root;
    }

private:
    Component& AddComponent(SceneObject& object, const RecordType& type) {
        Component& component = object.Add(type);
        m_open.push_back(&type);
        for (const base::Member& member : type.Members())
            if (const base::ReferenceAccess* access = member.Type->Reference; access && !access->KeepsAlive)
                if (const Object* target = MakeTarget(object, member.Name, access->Class))
                    member.Set(const_cast<void*>(component.AsRecord().Object),
                               [&](void* reference) { access->Set(reference, target, target); });
        m_open.pop_back();
        return component;
    }

    /// None for a class that would go on without end, and for interfaces, which any class may have.
    const Object* MakeTarget(SceneObject& parent, std::string_view name, const std::type_info& wanted) {
        const bool isObject = wanted == typeid(SceneObject);
        const RecordType* type =
            isObject ? nullptr : FindComponentClass([&](const RecordType& it) { return it.Traits().Info == wanted; });
        if (!isObject && (!type || std::ranges::count(m_open, type))) return nullptr;
        SceneObject& child = parent.AddChild(base::Make<SceneObject>());
        child.SetName(std::string(name));
        child.SetLocalPosition(PlaceInRow(child.SiblingIndex()));
        if (isObject) return &child;
        return &AddComponent(child, *type);
    }

    /// Side by side in rows of four, so that a picture of it shows something.
    static Vector3f PlaceInRow(int32_t index) {
        return {static_cast<float>(index % 4 * 2), static_cast<float>(index / 4 * -2), 0};
    }

    std::vector<const RecordType*> m_open; // whose fields are being filled
};
}

base::Ref<SceneObject> GenerateTemplate(std::string_view path) {
    if (!IsGenerated(path)) return nullptr;
    const std::string_view name = path.substr(path.rfind('/') + 1);
    const RecordType* type =
        FindComponentClass([&](const RecordType& it) { return base::EqualsIgnoreCase(it.SimpleName(), name); });
    return type ? Generator().Generate(*type) : nullptr;
}

}
