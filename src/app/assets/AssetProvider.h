#pragma once

#include "app/assets/AssetCache.h"
#include "app/singletons/SingletonSceneObject.h"
#include "async/TaskCompletionSource.h"
#include "base/Cancellation.h"
#include "core/events/Handler.h"
#include "engine/routine/Routine.h"
#include "engine/template/Instantiate.h"

/// The reaction to a missing asset: with Callback the load returns null, otherwise it throws. If a whole archive is
/// missing, MessageBoard shows a message board instead of throwing.
ENUM(FailActionType, int32_t, Callback, MessageBoard, Crash)

/// The priority of background loads.
ENUM(Priority, int32_t, Low = 1, Medium, High)

/// The part of the progress bar that a load fills.
struct ProgressBarParams {
    float Min = 0, Max = 0;
    /// `progress` is the load's own progress from 0 to 1.
    float GetProgress(float progress) const { return Min + (Max - Min) * progress; }
    /// A bound that isn't given keeps its value.
    void SetRange(std::optional<float> min, std::optional<float> max) {
        *this = {min.value_or(Min), max.value_or(Max)};
    }
};

struct LoadingParams {
    bool Caching = false; ///< the asset stays loaded until ClearCache
    ::FailActionType FailActionType = ::FailActionType::MessageBoard;
    // For archives only, see AssetBundleManager:
    bool SyncAssetLoading = false; ///< load the asset synchronously once its archive is loaded
    ::ProgressBarParams ProgressBarParams{};
    bool ShowSpin = false; ///< show a spinner during the load

    static const LoadingParams Default, DefaultCached, DefaultUnimportant, DefaultCachedUnimportant;
};
inline constexpr LoadingParams LoadingParams::Default{};
inline constexpr LoadingParams LoadingParams::DefaultCached{.Caching = true};
inline constexpr LoadingParams LoadingParams::DefaultUnimportant{false, ::FailActionType::Callback};
inline constexpr LoadingParams LoadingParams::DefaultCachedUnimportant{true, ::FailActionType::Callback};

/// How the copy of a template is placed in the scene.
struct SceneObjectLoadingParams {
    bool Enabled = true;
    engine::Handle<engine::SceneObject> Parent; ///< null: the root of the scene
    bool WorldPositionStays = true;
};

namespace BX::Core::Engine {

/// Loads assets by path, and creates copies of templates. A template can be requested as SceneObject or as one of its
/// components:
///
///     const auto icon = provider.LoadAsset<engine::Sprite>("gui/shield", LoadingParams::DefaultCached);
///     const auto board = co_await provider.LoadSceneObjectAsync<NewsBoard>("templates/ui/news_board");
///
/// For a template, LoadAsset returns the template itself, not a copy.
class AssetProvider : public SingletonSceneObject<AssetProvider> {
public:
    template <class T> base::Ref<T> LoadAsset(const std::string& path, LoadingParams params = {}) {
        return engine::Cast<T>(Load(path, engine::AssetClass::Of<T>(), params));
    }
    template <class T = engine::SceneObject>
    engine::Handle<T> LoadSceneObject(const std::string& path, LoadingParams params = {},
                                      const SceneObjectLoadingParams& objectParams = {}) {
        return MakeInstance(LoadAsset<T>(path, params), objectParams);
    }

    // Asynchronous versions. If there is no such asset, LoadAssetAsync returns null, whatever the parameters say;
    // LoadSceneObjectAsync does what they say.

    template <class T> Duskel::Async::Task<base::Ref<T>> LoadAssetAsync(std::string path, LoadingParams params = {}) {
        co_return engine::Cast<T>(co_await LoadAsync(std::move(path), &engine::AssetClass::Of<T>(), params.Caching));
    }
    template <class T = engine::SceneObject>
    Duskel::Async::Task<engine::Handle<T>> LoadSceneObjectAsync(std::string path, LoadingParams params = {},
                                                                SceneObjectLoadingParams objectParams = {}) {
        const auto found = co_await LoadAssetAsync<T>(path, params);
        if (!found) ThrowIfRequired(path, params);
        co_return MakeInstance(found, objectParams);
    }
    // These load like the functions above, but as routines.

    template <class T>
    engine::Routine<base::Ref<T>> LoadAssetAsyncIterator(std::string path, LoadingParams params = {}) {
        co_return engine::Cast<T>(
            co_await LoadAsyncIterator(std::move(path), &engine::AssetClass::Of<T>(), params.Caching));
    }
    template <class T = engine::SceneObject>
    engine::Routine<engine::Handle<T>> LoadSceneObjectAsyncIterator(std::string path, LoadingParams params = {},
                                                                    SceneObjectLoadingParams objectParams = {}) {
        const auto found = co_await LoadAsyncIterator(path, &engine::AssetClass::Of<T>(), params.Caching);
        if (!found) ThrowIfRequired(path, params);
        co_return MakeInstance(engine::Cast<T>(found), objectParams);
    }

    /// Preloads an asset in the background; only a few such loads run at the same time. Neither callback is called
    /// after the token is cancelled.
    template <class T>
    void StartAssetLoading(std::string path, LoadingParams params, Priority priority,
                           Handler<base::Ref<T>> onLoaded = nullptr, Handler<std::string> onFailed = nullptr,
                           base::CancellationToken token = {}) {
        BeginLoading(
            std::move(path), &engine::AssetClass::Of<T>(), params.Caching, priority,
            [onLoaded](const base::Ref<engine::Object>& found) { onLoaded.SafeInvoke(engine::Cast<T>(found)); },
            std::move(onFailed), std::move(token));
    }

    void ClearCache() { m_cachedAssets.Clear(); }
    RECORD(AssetProvider)

private:
    using AssetRef = base::Ref<engine::Object>;
    using Class = const engine::AssetClass*;

    void OnDestroyed() override;
    AssetRef Load(const std::string& path, const engine::AssetClass& type, LoadingParams params);
    Duskel::Async::Task<AssetRef> LoadAsync(std::string path, Class type, bool caching);
    engine::Routine<AssetRef> LoadAsyncIterator(std::string path, Class type, bool caching);
    Duskel::Async::FireAndForget BeginLoading(std::string path, Class type, bool caching, Priority priority,
                                              Handler<AssetRef> onLoaded, Handler<std::string> onFailed,
                                              base::CancellationToken token);
    Duskel::Async::Task<> WaitForTurn(Priority priority);
    void EndTurn();

    /// Throws, unless the parameters allow the asset to be missing.
    static void ThrowIfRequired(const std::string& path, LoadingParams params);

    template <class T>
    static engine::Handle<T> MakeInstance(const base::Ref<T>& source, const SceneObjectLoadingParams& objectParams) {
        if (!source) return {};
        T& copy = engine::Instantiate(*source, PlacementOf(objectParams));
        if constexpr (std::same_as<T, engine::SceneObject>)
            copy.SetActive(objectParams.Enabled);
        else
            copy.GetObject().SetActive(objectParams.Enabled);
        return copy;
    }
    static engine::Placement PlacementOf(const SceneObjectLoadingParams& objectParams);

    AssetCache m_cachedAssets;
    int32_t m_preloadCount = 0;
    std::multimap<Priority, Duskel::Async::TaskCompletionSource<>, std::greater<>> m_waitingLoads;
};

}

using BX::Core::Engine::AssetProvider;
