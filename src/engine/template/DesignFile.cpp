#include "engine/template/DesignFile.h"

#include "base/File.h"
#include "base/Limits.h"
#include "base/RecordJson.h"
#include "base/RecordType.h"
#include "engine/template/Instantiate.h"
#include "logging/Debug.h"

namespace engine {

namespace {
using base::Json;

[[noreturn]] void Fail(std::string reason) { throw base::ArgumentException(std::move(reason)); }

std::string Quoted(std::string_view name) { return "\"" + std::string(name) + "\""; }

/// Returns the class if it exists, can be instantiated and derives from B.
template <class B> const base::RecordType* FindClass(std::string_view name) {
    const base::RecordType* type = base::RecordType::Find(name);
    return type && type->Is(base::RecordTypeOf<B>()) && type->Traits().Create ? type : nullptr;
}

/// Creates the objects of a file with their components, then sets the fields, which may refer to any of these objects.
class DesignReader : base::IDesignFile {
public:
    explicit DesignReader(DesignFile& file) : m_file(file) {}

    base::Ref<SceneObject> ReadTemplate(const Json& design) {
        BeginTemplate(design);
        RunAllSteps();
        return Template();
    }
    BXList<base::Ref<SceneObject>> ReadScene(const Json& design) {
        BeginScene(design);
        RunAllSteps();
        return SceneObjects();
    }

    // ---- Incremental reading, in short steps

    void BeginTemplate(const Json& design) {
        m_top = MakeObject(design, "");
        m_self = *m_top;
    }
    void BeginScene(const Json& design) {
        m_top = base::Make<SceneObject>(); // the root for paths
        AddPendingChildren(*m_top, ListIn(design, "objects", ""), "", /*canExistAlready*/ false);
    }
    // Call these after the last step. They return null or an empty list if the file was too large.
    base::Ref<SceneObject> Template() const { return m_isTooLarge ? nullptr : m_top; }
    BXList<base::Ref<SceneObject>> SceneObjects() const {
        BXList<base::Ref<SceneObject>> objects;
        for (int32_t i = 0; !m_isTooLarge && i < m_top->ChildCount(); ++i)
            objects.Add(base::Ref<SceneObject>(&m_top->Child(i)));
        return objects;
    }
    /// The first steps each create an object, the next ones each set the fields of a component, and the last ones each
    /// call OnDeserialization of a component. Returns false after the last step.
    bool RunStep() {
        if (!m_pendingObjects.empty()) {
            CreateNextObject();
        } else if (const size_t step = m_step++; step < m_components.size()) {
            SetFields(m_components[step]);
        } else if (step < 2 * m_components.size()) {
            Finish(m_components[step - m_components.size()]);
        }
        return !m_pendingObjects.empty() || m_step < 2 * m_components.size();
    }

    base::Ref<Object> ReadDataAsset(const Json& design) {
        const auto name = design["type"].Get<std::string>();
        const base::RecordType* type = FindClass<Object>(name);
        if (!type) return Report("Unknown asset class " + Quoted(name) + "."), nullptr;
        auto asset = base::Ref<Object>::Adopt(type->New<Object>());
        Fill(*asset, design, {"type"}, "");
        return asset;
    }

    /// The members of the JSON object determine the type of the file.
    bool Check(const Json& design) {
        const auto has = [&](std::string_view name) { return !design[name].IsNull(); };
        if (has("objects"))
            ReadScene(design);
        else if (has("type"))
            ReadDataAsset(design);
        else if (has("components") || has("children"))
            ReadTemplate(design);
        return m_file.Errors.empty();
    }

private:
    struct CreatedComponent {
        Component& Target;
        const Json& Design;
        std::string Path;
    };
    struct PendingObject {
        SceneObject& Parent;
        const Json& Design;
        std::string Path;
        bool CanExistAlready; // as part of a copied template
    };

    base::Ref<SceneObject> MakeObject(const Json& design, const std::string& path) {
        const bool isCopy = !design["template"].IsNull();
        const auto source = isCopy ? FindTemplate(design, path) : nullptr;
        if (!IsWithinLimits(source.Get(), m_depth)) {
            Abort(path, "There are too many objects, or they are nested too deeply.");
            return base::Make<SceneObject>();
        }
        const auto object = source ? CopyTree(*source) : base::Make<SceneObject>();
        Apply(*object, design, path, isCopy);
        return object;
    }
    void Abort(const std::string& path, const std::string& reason) {
        m_isTooLarge = true;
        m_pendingObjects.clear();
        m_components.clear();
        m_file.Errors.Add(m_file.Path + ": " + path + ": " + reason);
    }
    /// Prevents small files from exhausting the memory, since they may be untrusted: ten templates that each include
    /// the next one ten times would be too large.
    bool IsWithinLimits(const SceneObject* copied, int32_t depth) {
        if (depth > base::Limits::TemplateDepth || ++m_count > base::Limits::TemplateObjects) return false;
        for (int32_t i = 0; copied && i < copied->ChildCount(); ++i)
            if (!IsWithinLimits(&copied->Child(i), depth + 1)) return false;
        return true;
    }
    /// Applies the design to the object. If the object is a copy of a template, the design extends or changes it.
    void Apply(SceneObject& object, const Json& design, const std::string& path, bool isCopy) {
        const Json::Array& components = ListIn(design, "components", path);
        if (components.size() + object.Components().size() > base::Limits::ObjectComponents)
            return Abort(path, "There are too many components.");
        Fill(object, design, {"template", "components", "children"}, path.empty() ? "" : path + ".");
        std::vector<const Component*> usedComponents;
        for (const Json& component : components)
            MakeComponent(object, component, path.empty() ? "" : path + "/", usedComponents);
        AddPendingChildren(object, ListIn(design, "children", path), path, isCopy);
    }
    /// Adds the children in reverse order, since the list is used as a stack: each child is created with all its
    /// descendants before the next one.
    void AddPendingChildren(SceneObject& parent, const Json::Array& designs, const std::string& path,
                            bool canExistAlready) {
        for (auto child = designs.rbegin(); child != designs.rend(); ++child) {
            const auto name = (*child)["name"].Get<std::string>();
            m_pendingObjects.push_back({parent, *child, path.empty() ? name : path + "/" + name, canExistAlready});
        }
    }
    void CreateNextObject() {
        const PendingObject pending = std::move(m_pendingObjects.back());
        m_pendingObjects.pop_back();
        m_depth = 1;
        for (const Transform* ancestor = &pending.Parent; ancestor; ancestor = ancestor->Parent().Get()) ++m_depth;
        const auto name = pending.Design["name"].Get<std::string>();
        if (const Handle<SceneObject> existing = pending.CanExistAlready ? pending.Parent.Find(name) : nullptr)
            Apply(*existing, pending.Design, pending.Path, /*isCopy*/ true);
        else
            pending.Parent.AddChild(MakeObject(pending.Design, pending.Path));
    }
    base::Ref<SceneObject> FindTemplate(const Json& design, const std::string& path) {
        const auto name = design["template"].Get<std::string>();
        const auto asset = m_file.FindAsset ? m_file.FindAsset(name, typeid(SceneObject)) : nullptr;
        auto source = base::As<SceneObject>(asset);
        if (!source)
            m_file.Errors.Add(m_file.Path + ": " + (path.empty() ? "" : path + ".") +
                              "template: There is no template " + Quoted(name) + ".");
        return source;
    }
    const Json::Array& ListIn(const Json& design, const std::string& name, const std::string& path) {
        const Json& list = design[name];
        if (!list.IsNull() && !list.As<Json::Array>())
            m_file.Errors.Add(m_file.Path + ": " + (path.empty() ? "" : path + ".") + name + ": A list was expected.");
        return list.Items();
    }
    void MakeComponent(SceneObject& object, const Json& design, const std::string& path,
                       std::vector<const Component*>& usedComponents) {
        const auto name = design["type"].Get<std::string>();
        const base::RecordType* type = FindClass<Component>(name);
        if (!type) {
            if (DesignFile::HasAllClasses)
                m_file.Errors.Add(m_file.Path + ": " + path + name + ": Unknown component class.");
            return;
        }
        const auto existing = std::ranges::find_if(object.Components(), [&](const base::Ref<Component>& component) {
            return &component->AsRecord().Type == type && !std::ranges::count(usedComponents, component.Get());
        });
        Component& component = existing == object.Components().end() ? object.Add(*type) : **existing;
        usedComponents.push_back(&component);
        m_components.push_back({component, design, path + name + "."});
    }

    void RunAllSteps() {
        while (RunStep()) {
        }
    }
    void SetFields(const CreatedComponent& component) {
        Fill(component.Target, component.Design, {"type"}, component.Path);
    }
    void Finish(const CreatedComponent& component) {
        const base::AnyRecord record = component.Target.AsRecord();
        m_memberPath = component.Path;
        if (const auto finish = record.Type.Traits().OnDeserialization)
            ReportErrors([&] { finish(const_cast<void*>(record.Object)); });
    }
    bool CallsOnDeserialization(base::AnyRecord record) override {
        return record.Type.Is(base::RecordTypeOf<Component>()); // Finish calls it
    }
    template <class F> void ReportErrors(F action) {
        try {
            action();
        } catch (...) {
            Report(base::ErrorMessage(std::current_exception()));
        }
    }

    /// Sets the described members, except for those in `excluded`, which belong to the file format.
    void Fill(Object& target, const Json& design, std::initializer_list<std::string_view> excluded, std::string path) {
        base::JsonWriter fields(base::JsonWriter::Layout::OneLine);
        fields.BeginObject();
        for (const auto& [name, value] : design.Members()) {
            if (std::ranges::find(excluded, name) != excluded.end()) continue;
            fields.Key(name);
            value.WriteTo(fields);
        }
        fields.EndObject();
        m_memberPath = std::move(path);
        ReportErrors([&] { base::Populate(target.AsRecord(), fields.ToString(), {.Design = this}); });
    }

    // ---- References

    void Report(std::string error) override { m_file.Errors.Add(m_file.Path + ": " + m_memberPath + error); }

    void ResolveReference(const base::ReferenceAccess& field, void* reference, std::string_view name) override {
        if (name.starts_with('@'))
            ReferToObject(field, reference, name);
        else if (name.starts_with("res:"))
            ReferToAsset(field, reference, name);
        else
            Fail("A reference must be \"@path\" for an object or \"res:path\" for an asset.");
    }

    /// The name is "@path" or "@path:Class".
    void ReferToObject(const base::ReferenceAccess& field, void* reference, std::string_view name) const {
        if (field.KeepsAlive) Fail("This field needs an asset: \"res:path\".");
        const size_t colon = std::min(name.rfind(':'), name.size());
        const std::string_view path = name.substr(1, colon - 1);
        const Handle<SceneObject> object = path.empty() ? m_self : m_top->Find(path);
        if (!object) Fail("There is no object " + Quoted(name.substr(0, colon)) + " in the file.");
        const base::RecordType* type = colon < name.size() ? base::RecordType::Find(name.substr(colon + 1)) : nullptr;
        const bool isFound = colon < name.size() ? type && ReferToComponent(field, reference, *object, type)
                                                 : ReferToPart(field, reference, *object);
        if (!isFound) Fail(Quoted(name) + " isn't of type " + base::TypeName(field.Class) + ".");
    }

    void ReferToAsset(const base::ReferenceAccess& field, void* reference, std::string_view name) const {
        if (!field.KeepsAlive) Fail("This field needs an object in the same file: \"@path\".");
        const auto asset = m_file.FindAsset ? m_file.FindAsset(name.substr(4), field.Class) : nullptr;
        if (!asset) Fail("There is no asset " + Quoted(name) + ".");
        const auto root = base::As<SceneObject>(asset);
        const bool isFound =
            root ? ReferToPart(field, reference, *root) : field.Set(reference, asset.Get(), asset.Get());
        if (!isFound) Fail(Quoted(name) + " isn't of type " + base::TypeName(field.Class) + ".");
    }

    /// Refers to the object itself, or to its first component that has the right class.
    static bool ReferToPart(const base::ReferenceAccess& field, void* reference, const SceneObject& object) {
        return field.Set(reference, &object, &object) || ReferToComponent(field, reference, object, nullptr);
    }
    static bool ReferToComponent(const base::ReferenceAccess& field, void* reference, const SceneObject& object,
                                 const base::RecordType* type) {
        return std::ranges::any_of(object.Components(), [&](const base::Ref<Component>& component) {
            // A component exists as long as its object, so the field keeps the object alive.
            const base::Object* owner = field.KeepsAlive ? static_cast<const base::Object*>(&object) : component.Get();
            return (!type || component->AsRecord().Type.Is(*type)) && field.Set(reference, component.Get(), owner);
        });
    }

    DesignFile& m_file;
    std::string m_memberPath; // the prefix of error messages, before the member's name
    base::Ref<SceneObject> m_top;
    Handle<SceneObject> m_self;                  // the root of a template
    std::vector<PendingObject> m_pendingObjects; // a stack: the last one is created next
    std::vector<CreatedComponent> m_components;
    size_t m_step = 0;   // there are two steps for each component
    int32_t m_count = 0; // of all objects created so far
    int32_t m_depth = 0; // of the object that is being created
    bool m_isTooLarge = false;
};

template <class Read> auto ReadFile(std::string_view text, DesignFile& file, Read read) {
    Json design;
    try {
        design = Json::Parse(text, base::JsonSource::HandWritten);
    } catch (const base::JsonException& error) {
        file.Errors.Add(file.Path + ": " + error.Message());
        return decltype((DesignReader(file).*read)(design))(); // null, false or an empty list
    }
    return (DesignReader(file).*read)(design);
}
}

base::Ref<SceneObject> ReadTemplate(std::string_view text, DesignFile& file) {
    return ReadFile(text, file, &DesignReader::ReadTemplate);
}
BXList<base::Ref<SceneObject>> ReadScene(std::string_view text, DesignFile& file) {
    return ReadFile(text, file, &DesignReader::ReadScene);
}
base::Ref<Object> ReadDataAsset(std::string_view text, DesignFile& file) {
    return ReadFile(text, file, &DesignReader::ReadDataAsset);
}

Routine<base::Ref<Object>> ReadInSteps(Json design, DesignFile file) {
    DesignReader reader(file);
    base::Ref<Object> asset;
    if (!design["type"].IsNull()) {
        asset = reader.ReadDataAsset(design);
    } else {
        reader.BeginTemplate(design); // creates the first object, which takes as long as a step
        do co_await NextFrame();
        while (reader.RunStep());
        asset = reader.Template();
    }
    for (const std::string& error : file.Errors) Debug::LogError(error);
    co_return asset;
}

Routine<BXList<base::Ref<SceneObject>>> ReadSceneInSteps(Json design, DesignFile file) {
    DesignReader reader(file);
    reader.BeginScene(design);
    while (reader.RunStep()) co_await NextFrame();
    for (const std::string& error : file.Errors) Debug::LogError(error);
    co_return reader.SceneObjects();
}

BXList<std::string> CheckDesignFiles(const std::filesystem::path& folder, const DesignFile::AssetFinder& findAsset) {
    BXList<std::string> errors;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
        if (entry.path().extension() != ".json") continue;
        DesignFile file{.Path = entry.path().lexically_relative(folder).generic_string(), .FindAsset = findAsset};
        ReadFile(base::ReadTextFile(entry.path()), file, &DesignReader::Check);
        errors.AddRange(file.Errors);
    }
    std::ranges::sort(errors);
    return errors;
}

}
