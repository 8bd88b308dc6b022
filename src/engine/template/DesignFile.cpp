#include "engine/template/DesignFile.h"

#include "base/Errors.h"
#include "base/File.h"
#include "base/Json.h"
#include "base/RecordJson.h"
#include "base/RecordType.h"

namespace engine {

namespace {
using base::Json;

[[noreturn]] void Fail(std::string reason) { throw base::FormatException(std::move(reason)); }

/// Reads one file: first it makes all objects and components, then it sets their fields, which may name any of them.
class Reader : base::IObjectNames {
public:
    explicit Reader(DesignFile& file) : m_file(file) {}

    Json Parse(std::string_view text) {
        Json json;
        Try("", [&] { json = Json::Parse(text, base::JsonSource::HandWritten); });
        return json;
    }
    base::Ref<SceneObject> ReadObject(const Json& json);
    void ReadFields(std::span<const base::Ref<SceneObject>> roots);
    base::Ref<Object> ReadAsset(const Json& json);

private:
    struct Fields {
        base::AnyRecord Record;
        Json Values;
        std::string Place;
        const SceneObject* Root = nullptr;
        Component* Owner = nullptr;
    };

    void ReadTree(SceneObject& object, const Json& json, const std::string& place);
    void AddComponent(SceneObject& object, const Json& json, const std::string& place);
    void Set(const Fields& fields);
    void Refer(const base::ReferenceAccess& access, void* reference, std::string_view name) const override;
    void ReferToAsset(const base::ReferenceAccess& access, void* reference, std::string_view path) const;
    void ReferToObject(const base::ReferenceAccess& access, void* reference, std::string_view name) const;
    Handle<SceneObject> FindObject(std::string_view path) const;

    template <class F> bool Try(const std::string& place, F read) {
        try {
            read();
            return true;
        } catch (const std::exception& error) {
            m_file.Mistakes.Add(m_file.Path + ": " + place + error.what());
            return false;
        }
    }

    DesignFile& m_file;
    std::vector<Fields> m_fields;
    std::span<const base::Ref<SceneObject>> m_roots;
    const SceneObject* m_root = nullptr; // of the component whose fields are set
};

/// The members of an object but for those that something else reads.
Json Without(const Json& json, std::initializer_list<std::string_view> names) {
    Json::Object rest;
    for (const auto& member : json.Members())
        if (!std::ranges::count(names, member.Name)) rest.push_back(member);
    return rest;
}

const base::RecordType& FindClass(const Json& json, const base::RecordType& base) {
    const auto name = json["type"].Get<std::string>();
    const base::RecordType* type = base::RecordType::Find(name);
    if (!type || !type->Is(base)) Fail("There is no class \"" + name + "\", or several have this name.");
    return *type;
}

// ---- Making

base::Ref<SceneObject> Reader::ReadObject(const Json& json) {
    const auto root = base::Make<SceneObject>();
    const size_t first = m_fields.size();
    ReadTree(*root, json, "");
    for (size_t i = first; i < m_fields.size(); ++i) m_fields[i].Root = root.Get();
    return root;
}

void Reader::ReadTree(SceneObject& object, const Json& json, const std::string& place) {
    const auto name = json["name"].Get<std::string>();
    const std::string here = place.empty() ? name : place + "/" + name;
    Set({object.AsRecord(), Without(json, {"components", "children"}), here + ": "});
    for (const Json& component : json["components"].Items())
        Try(here + ": ", [&] { AddComponent(object, component, here); });
    for (const Json& child : json["children"].Items())
        ReadTree(object.AddChild(base::Make<SceneObject>()), child, here);
}

void Reader::AddComponent(SceneObject& object, const Json& json, const std::string& place) {
    const base::RecordType& type = FindClass(json, base::RecordTypeOf<Component>());
    Component& component = object.Add(type);
    const std::string name(type.SimpleName());
    m_fields.push_back(
        {component.AsRecord(), Without(json, {"type"}), place + ": " + name + ": ", nullptr, &component});
}

base::Ref<Object> Reader::ReadAsset(const Json& json) {
    base::Ref<Object> asset;
    Try("", [&] { asset = base::Ref<Object>::Adopt(FindClass(json, base::RecordTypeOf<Object>()).New<Object>()); });
    if (asset) Set({asset->AsRecord(), Without(json, {"type"}), ""});
    return asset;
}

// ---- Setting fields

void Reader::ReadFields(std::span<const base::Ref<SceneObject>> roots) {
    m_roots = roots;
    for (const Fields& fields : m_fields) {
        m_root = fields.Root;
        Set(fields);
    }
    for (const Fields& fields : m_fields) fields.Owner->OnFieldsRead();
}

void Reader::Set(const Fields& fields) {
    const base::JsonStyle style{.Names = this};
    for (const auto& value : fields.Values.Members())
        Try(fields.Place, [&] { base::Populate(fields.Record, Json(Json::Object{value}).ToString(), style); });
}

void Reader::Refer(const base::ReferenceAccess& access, void* reference, std::string_view name) const {
    constexpr std::string_view Resource = "res:";
    if (name.starts_with('@')) return ReferToObject(access, reference, name.substr(1));
    if (name.starts_with(Resource)) return ReferToAsset(access, reference, name.substr(Resource.size()));
    Fail("\"" + std::string(name) + "\" begins neither with \"@\" nor with \"res:\".");
}

/// The object itself or, where the field wants a component, its first one of that class.
bool SetReference(const base::ReferenceAccess& access, void* reference, const Object& object, const Object* owner) {
    if (access.Set(reference, &object, owner ? owner : &object)) return true;
    const auto* whole = dynamic_cast<const SceneObject*>(&object);
    return whole && std::ranges::any_of(whole->Components(), [&](const auto& component) {
               return access.Set(reference, component.Get(), owner ? owner : component.Get());
           });
}

void Reader::ReferToAsset(const base::ReferenceAccess& access, void* reference, std::string_view path) const {
    if (!access.KeepsAlive) Fail("Only a field that holds a Ref can name an asset.");
    const base::Ref<Object> asset = m_file.FindAsset ? m_file.FindAsset(path, access.Class) : nullptr;
    if (!asset || !SetReference(access, reference, *asset, asset.Get()))
        Fail("There is no " + base::TypeName(access.Class) + " \"" + std::string(path) + "\".");
}

void Reader::ReferToObject(const base::ReferenceAccess& access, void* reference, std::string_view name) const {
    if (access.KeepsAlive) Fail("A field that holds a Ref can't name a part of its own file.");
    const size_t colon = std::min(name.find(':'), name.size());
    const Handle<SceneObject> object = FindObject(name.substr(0, colon));
    const std::string_view className = name.substr(std::min(colon + 1, name.size()));
    const base::RecordType* type = className.empty() ? nullptr : base::RecordType::Find(className);
    const auto isWanted = [&](const auto& component) { return type && component->AsRecord().Type.Is(*type); };
    bool isSet = false;
    if (object && className.empty()) {
        isSet = SetReference(access, reference, *object, nullptr);
    } else if (object) {
        const auto found = std::ranges::find_if(object->Components(), isWanted);
        isSet = found != object->Components().end() && SetReference(access, reference, **found, nullptr);
    }
    if (!isSet) Fail("There is no " + base::TypeName(access.Class) + " at \"@" + std::string(name) + "\".");
}

Handle<SceneObject> Reader::FindObject(std::string_view path) const {
    if (path.empty()) return const_cast<SceneObject&>(*m_root);
    if (!path.starts_with('/')) return m_root->Find(path);
    path.remove_prefix(1);
    const std::string_view rootName = path.substr(0, path.find('/'));
    const auto root = std::ranges::find(m_roots, rootName, [](const auto& object) { return object->Name(); });
    if (root == m_roots.end()) return {};
    return path == rootName ? Handle(**root) : (*root)->Find(path.substr(rootName.size() + 1));
}
}

base::Ref<SceneObject> ReadTemplate(std::string_view text, DesignFile& file) {
    Reader reader(file);
    const Json json = reader.Parse(text);
    if (json.IsNull()) return nullptr;
    const auto root = reader.ReadObject(json);
    reader.ReadFields({&root, 1});
    return root;
}

BXList<base::Ref<SceneObject>> ReadScene(std::string_view text, DesignFile& file) {
    Reader reader(file);
    const Json json = reader.Parse(text);
    BXList<base::Ref<SceneObject>> roots;
    for (const Json& object : json["objects"].Items()) roots.Add(reader.ReadObject(object));
    reader.ReadFields({roots.data(), roots.size()});
    return roots;
}

base::Ref<Object> ReadDataAsset(std::string_view text, DesignFile& file) {
    Reader reader(file);
    const Json json = reader.Parse(text);
    return json.IsNull() ? nullptr : reader.ReadAsset(json);
}

BXList<std::string> CheckDesignFiles(const std::filesystem::path& folder, const DesignFile::AssetFinder& findAsset) {
    BXList<std::string> mistakes;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
        if (entry.path().extension() != ".json") continue;
        DesignFile file{.Path = entry.path().lexically_relative(folder).generic_string(), .FindAsset = findAsset};
        const std::string text = base::ReadTextFile(entry.path());
        const Json json = Reader(file).Parse(text);
        const auto has = [&](std::string_view name) { return !json[name].IsNull(); };
        if (has("objects"))
            ReadScene(text, file);
        else if (has("type"))
            ReadDataAsset(text, file);
        else if (has("components") || has("children"))
            ReadTemplate(text, file);
        mistakes.AddRange(file.Mistakes);
    }
    std::ranges::sort(mistakes);
    return mistakes;
}

}
