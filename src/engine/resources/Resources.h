#pragma once

#include "core/collections/BXList.h"
#include "engine/assets/Asset.h"
#include "engine/routine/Request.h"
#include "engine/scene/SceneObject.h"

namespace engine {

/// The class of a requested asset. For a template, request SceneObject or the class of one of its components.
struct AssetClass {
    const std::type_info& Info;
    /// Returns the object itself, or a component of a template's root; null if neither has the class.
    void* (*Cast)(Object& asset);

    template <class T> static const AssetClass& Of() {
        static constexpr AssetClass type{typeid(T), [](Object& asset) -> void* {
                                             if (auto* match = dynamic_cast<T*>(&asset)) return match;
                                             if constexpr (!std::derived_from<T, engine::Asset>)
                                                 if (auto* root = dynamic_cast<SceneObject*>(&asset))
                                                     return root->Get<T>().Get();
                                             return nullptr;
                                         }};
        return type;
    }
};

/// Casts the result of a load to a T; null if nothing was found.
template <class T> base::Ref<T> Cast(const base::Ref<Object>& found) {
    return found ? base::Ref<T>(static_cast<T*>(AssetClass::Of<T>().Cast(*found)), found.Owner()) : nullptr;
}

/// A request to load a single asset.
class AnyLoadRequest : public Request {
public:
    /// Null while the request isn't done, or if there is no such asset.
    const base::Ref<engine::Object>& Found() const noexcept { return m_foundAsset; }

protected:
    base::Ref<engine::Object> m_foundAsset;
};
template <class T> class LoadRequest {
public:
    explicit LoadRequest(base::Ref<AnyLoadRequest> request) noexcept : m_request(std::move(request)) {}
    AnyLoadRequest* operator->() const { return m_request.operator->(); }
    /// Null while the request isn't done, or if there is no such asset.
    base::Ref<T> Asset() const { return Cast<T>(m_request->Found()); }
    friend auto operator co_await(const LoadRequest& request) { return operator co_await(request.m_request); }

private:
    base::Ref<AnyLoadRequest> m_request;
};

/// Loads assets by their paths in the content's resources folder: Resources::Load<Sprite>("gui/icons/axe"). Paths are
/// case-insensitive, and the extension is ignored. While an asset is in use, its path returns the same object. If there
/// is no such asset, or it has another class, the result is null, without an error.
struct Resources {
    template <class T> static base::Ref<T> Load(std::string_view path) {
        return Cast<T>(Find(path, AssetClass::Of<T>()));
    }
    template <class T> static LoadRequest<T> LoadAsync(std::string_view path) {
        return LoadRequest<T>(FindAsync(path, AssetClass::Of<T>()));
    }
    /// Loads all assets of a type in a folder and its subfolders.
    template <class T> static BXList<base::Ref<T>> LoadAll(std::string_view folder) {
        BXList<base::Ref<T>> assets;
        for (const std::string& path : PathsIn(folder))
            if (auto asset = Load<T>(path)) assets.Add(std::move(asset));
        return assets;
    }

    /// All paths in a folder and its subfolders, in alphabetical order.
    static BXList<std::string> PathsIn(std::string_view folder);
    static base::Ref<Object> Find(std::string_view path, const AssetClass& type);
    static base::Ref<AnyLoadRequest> FindAsync(std::string_view path, const AssetClass& type);
    /// All assets that are loaded and still in use, including templates.
    static BXList<base::Ref<Object>> Loaded();

    /// The next load of the asset's path creates a new object, even if this one is still in use.
    static void Unload(const Object& asset);
    /// Releases the assets that are no longer used.
    static base::Ref<Request> ReleaseUnused();
};

}
