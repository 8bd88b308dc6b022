#pragma once

#include "core/collections/BXList.h"
#include "engine/assets/Asset.h"
#include "engine/routine/Request.h"
#include "engine/scene/SceneObject.h"

namespace engine {

/// The class that a load asks for. A template is asked for as SceneObject, or as one of its components.
struct AssetClass {
    const std::type_info& Info;
    /// The object itself, or a component of a template's root; none when it isn't of the class.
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

/// What a load found, as a T; null when it found nothing.
template <class T> base::Ref<T> Cast(const base::Ref<Object>& found) {
    return found ? base::Ref<T>(static_cast<T*>(AssetClass::Of<T>().Cast(*found)), found.Owner()) : nullptr;
}

/// The load of one asset.
class AnyLoadRequest : public Request {
public:
    /// Null while it isn't done, and when there is no such asset.
    const base::Ref<engine::Object>& Found() const noexcept { return m_found; }

protected:
    base::Ref<engine::Object> m_found;
};
template <class T> class LoadRequest {
public:
    explicit LoadRequest(base::Ref<AnyLoadRequest> request) noexcept : m_request(std::move(request)) {}
    AnyLoadRequest* operator->() const { return m_request.operator->(); }
    /// Null while it isn't done, and when there is no such asset.
    base::Ref<T> Asset() const { return Cast<T>(m_request->Found()); }
    friend auto operator co_await(const LoadRequest& request) { return operator co_await(request.m_request); }

private:
    base::Ref<AnyLoadRequest> m_request;
};

/// Loads assets by their paths below the content's resources: Resources::Load<Sprite>("gui/icons/axe"). Letter case
/// doesn't count, and an extension is dropped. While anybody holds an asset, its path gives the same object again. A
/// missing asset, or one of another class, is none and no error.
struct Resources {
    template <class T> static base::Ref<T> Load(std::string_view path) {
        return Cast<T>(Find(path, AssetClass::Of<T>()));
    }
    template <class T> static LoadRequest<T> LoadAsync(std::string_view path) {
        return LoadRequest<T>(FindAsync(path, AssetClass::Of<T>()));
    }
    /// Loads all of a type in a folder and the folders in it.
    template <class T> static BXList<base::Ref<T>> LoadAll(std::string_view folder) {
        BXList<base::Ref<T>> assets;
        for (const std::string& path : PathsIn(folder))
            if (auto asset = Load<T>(path)) assets.Add(std::move(asset));
        return assets;
    }

    /// Every path in a folder, in alphabetical order.
    static BXList<std::string> PathsIn(std::string_view folder);
    static base::Ref<Object> Find(std::string_view path, const AssetClass& type);
    static base::Ref<AnyLoadRequest> FindAsync(std::string_view path, const AssetClass& type);
    /// Everything that is loaded and still held, templates included.
    static BXList<base::Ref<Object>> Loaded();

    /// The next load of its path makes a new object, whoever still holds this one.
    static void Unload(const Object& asset);
    /// Lets go of what only this layer holds.
    static base::Ref<Request> ReleaseUnused();
};

}
