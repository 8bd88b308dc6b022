#pragma once

#include "app/assets/AssetProvider.h"
#include "app/utils/SceneBehaviourExtensions.h"
#include "engine/resources/Archive.h"
#include "engine/web/WebRequest.h"

#include <deque>

/// How to load an archive, and which assets to load from it.
struct AssetBundleLoadingParams {
    std::optional<std::string> AssetName; ///< if not set, the last part of the archive's path
    BXList<std::string> AssetNames;       ///< the scene objects to load; all if empty
    bool LoadDependencies = true;
    bool Managed = true; ///< unloaded automatically when it isn't used any more
    int32_t AttemptCount = 5;
};

/// The dependencies of each archive, including indirect ones. An asset in the first archive that the manager loads.
class AssetArchiveManifest final : public engine::Asset {
public:
    BXDictionary<std::string, BXList<std::string>> Dependencies; ///< by archive name
    RECORD(AssetArchiveManifest)
};

/// Shows the player that archives are being loaded. The UI registers itself as SingletonManual<IArchiveNotices>.
struct IArchiveNotices {
    virtual ~IArchiveNotices() = default;
    virtual void ShowSpin() = 0;
    virtual void HideSpin() = 0;
    /// Shows the message board AssetArchiveLoadingFailed, whose first button restarts the application.
    virtual void ShowLoadingFailed(const std::string& details) = 0;
};

BASE_EXCEPTION(AssetBundleLoadingException, base::Exception, "Asset Bundle is missing.")

/// Loads archives of assets, together with their dependencies, and unloads them when they aren't used any more. It
/// sends web requests, but the URLs lead to local files. Assets are requested by the path of their archive:
///
///     const auto arena = co_await manager.LoadSceneObjectAsyncIterator<Arena>("arenas/paris");
///
/// All loads of one path share one archive. Loads that the Start functions have queued wait while too many others are
/// running. The owner must run InitAsync before the first load.
class AssetBundleManager final : public BX::Core::Engine::SingletonSceneObject<AssetBundleManager> {
public:
    static constexpr float UnloaderInterval = 1; ///< seconds
    static constexpr int32_t MaxDownloadingCount = 200;
    static constexpr float FakeProgressDelta = 0.01f; ///< progress per frame while dependencies are being loaded

    /// Initing: the archive's dependencies are being loaded. LoadingFinished isn't used.
    INNER_ENUM(AssetBundleState, int32_t, Loading, Loaded, LoadingFailed, LoadingFinished, Initing, Inited, Unloading)

    /// The state of one archive.
    struct AssetBundleReference : base::Object {
        explicit AssetBundleReference(std::string path) : Path(std::move(path)) {}
        const std::string Path;
        base::Ref<engine::Archive> AssetArchive;
        AssetBundleState State = AssetBundleState::Loading;
        std::string Error; ///< of the last failed attempt
        bool Managed = false;
        BXList<engine::Handle<engine::SceneObject>> ObjectReferences; ///< objects from archives that depend on this one
        // These lists have an entry for each load, so an archive can occur several times.
        BXList<std::string> DependingBundles; ///< archives that depend on this one
        BXList<std::string> DependentBundles; ///< archives that this one depends on
        bool CanBeUnload() const { return Managed && ObjectReferences.empty() && DependingBundles.empty(); }
        void LogWarning(const std::string& message) const;
    };

    /// The URL of the folder with the archives, and the name of the archive that contains the manifest.
    static std::string StreamingAssetsPath();
    static constexpr const char* ManifestName = "manifest";

    ActionNative<std::string> EventStartAssetBundleLoading;
    /// The progress is that of the whole progress bar, from 0 to 1. One load may fill only a part of the bar.
    ActionNative<std::string, float> EventUpdateAssetBundleLoading;
    ActionNative<std::string> EventFinishAssetBundleLoading;

    /// Throws if there is no manifest.
    engine::Routine<> InitAsync();
    bool IsAssetBundleLoaded(const std::string& path) const;
    const BXDictionary<std::string, int32_t>& AssetBundleRequestCounts() const noexcept { return m_requestCounts; }
    const BXDictionary<std::string, base::Ref<AssetBundleReference>>& AssetBundleReferences() const noexcept {
        return m_references;
    }

    // ---- Archives. If a load fails, it returns null. With FailActionType::Crash, it throws an exception instead.

    using Bundle = base::Ref<engine::Archive>;
    engine::Routine<Bundle> LoadAssetBundleAsync(std::string assetArchivePath, LoadingParams loadingParams = {},
                                                 AssetBundleLoadingParams assetBundleLoadingParams = {});
    /// If the token is cancelled, `onLoaded` isn't called, but the load continues.
    engine::Routine<Bundle> LoadAssetBundleAsyncExtended(std::string assetArchivePath, LoadingParams loadingParams,
                                                         AssetBundleLoadingParams assetBundleLoadingParams,
                                                         Handler<Bundle> onLoaded, Handler<std::string> onFailed,
                                                         base::CancellationToken token = {});
    /// Loads them one after the other.
    engine::Routine<BXList<Bundle>> LoadAssetBundlesAsync(BXList<std::string> assetArchiveNames,
                                                          LoadingParams loadingParams = {},
                                                          AssetBundleLoadingParams assetBundleLoadingParams = {});
    void StartAssetBundleLoading(std::string path, LoadingParams loadingParams,
                                 AssetBundleLoadingParams assetBundleLoadingParams, Priority priority,
                                 Handler<Bundle> onLoaded = nullptr, Handler<std::string> onFailed = nullptr);
    /// Assets that are still referenced remain valid. Throws if the archive isn't loaded.
    void UnloadAssetBundle(const std::string& path);
    void UnloadAssetBundle(const Bundle& assetArchive);

    // ---- Assets in archives

    template <class T>
    engine::Routine<base::Ref<T>> LoadAssetAsyncIterator(std::string path, LoadingParams loadingParams = {},
                                                         AssetBundleLoadingParams assetBundleLoadingParams = {}) {
        co_return engine::Cast<T>(co_await LoadAsset(
            {std::move(path), loadingParams, std::move(assetBundleLoadingParams), &engine::AssetClass::Of<T>()}));
    }
    /// Queues the load. The queue is ordered by priority, and the most recent load of a priority starts first.
    template <class T>
    void StartAssetLoading(std::string path, LoadingParams loadingParams,
                           AssetBundleLoadingParams assetBundleLoadingParams, Priority priority,
                           Handler<base::Ref<T>> onLoaded = nullptr, Handler<std::string> onFailed = nullptr,
                           base::CancellationToken token = {}) {
        StartLoadingOperation(
            priority,
            NotifyAssetLoaded<T>(LoadAsset({std::move(path), loadingParams, std::move(assetBundleLoadingParams),
                                            &engine::AssetClass::Of<T>(), std::move(onFailed)}),
                                 std::move(onLoaded), std::move(token)));
    }

    /// Creates a copy of the template in the archive.
    template <class T = engine::SceneObject>
    engine::Routine<engine::Handle<T>>
    LoadSceneObjectAsyncIterator(std::string path, LoadingParams loadingParams = {},
                                 SceneObjectLoadingParams objectParams = {},
                                 AssetBundleLoadingParams assetBundleLoadingParams = {}) {
        const auto source = co_await LoadAssetAsyncIterator<engine::SceneObject>(path, loadingParams,
                                                                                 std::move(assetBundleLoadingParams));
        co_return source ? As<T>(SetUpInstance(source, path, objectParams)) : nullptr;
    }
    /// Creates copies of all templates in the archive, or of those that the parameters name.
    template <class T = engine::SceneObject>
    engine::Routine<BXList<engine::Handle<T>>> LoadSceneObjectsAsync(std::string path, LoadingParams loadingParams = {},
                                                                     SceneObjectLoadingParams objectParams = {},
                                                                     AssetBundleLoadingParams bundleParams = {}) {
        BXList<engine::Handle<T>> objects;
        for (const auto& object :
             co_await LoadObjects(std::move(path), loadingParams, objectParams, std::move(bundleParams)))
            objects.Add(As<T>(object));
        co_return objects;
    }
    /// Loads objects from several archives. Each archive fills its part of the progress bar.
    template <class T = engine::SceneObject>
    engine::Routine<BXList<engine::Handle<T>>>
    LoadSceneObjectsAsync(BXList<std::string> assetBundlesPaths, LoadingParams loadingParams = {},
                          SceneObjectLoadingParams objectParams = {}, AssetBundleLoadingParams bundleParams = {}) {
        BXList<engine::Handle<T>> objects;
        for (size_t i = 0; i < assetBundlesPaths.size(); ++i) {
            const auto partStart = [&](size_t index) {
                return loadingParams.ProgressBarParams.GetProgress(float(index) / float(assetBundlesPaths.size()));
            };
            LoadingParams partParams = loadingParams;
            partParams.ProgressBarParams = {partStart(i), partStart(i + 1)};
            for (auto& object :
                 co_await LoadSceneObjectsAsync<T>(assetBundlesPaths[i], partParams, objectParams, bundleParams))
                objects.Add(std::move(object));
        }
        co_return objects;
    }
    template <class T = engine::SceneObject>
    void StartSceneObjectLoading(std::string path, LoadingParams loadingParams, SceneObjectLoadingParams objectParams,
                                 Priority priority,
                                 std::type_identity_t<Handler<engine::Handle<T>>> onLoaded = nullptr) {
        StartLoadingOperation(
            priority, NotifyLoaded(LoadSceneObjectAsyncIterator<T>(std::move(path), loadingParams, objectParams),
                                   std::move(onLoaded)));
    }
    template <class T = engine::SceneObject>
    void StartSceneObjectsLoading(std::string path, LoadingParams loadingParams, SceneObjectLoadingParams objectParams,
                                  Priority priority,
                                  std::type_identity_t<Handler<BXList<engine::Handle<T>>>> onLoaded = nullptr) {
        StartLoadingOperation(
            priority,
            NotifyLoaded(LoadSceneObjectsAsync<T>(std::move(path), loadingParams, objectParams), std::move(onLoaded)));
    }
    /// Creates a copy of a template from the archive. While the copy exists, the dependencies of the archive stay
    /// loaded.
    engine::Handle<engine::SceneObject> SetUpInstance(const base::Ref<engine::SceneObject>& source,
                                                      const std::string& assetArchivePath,
                                                      const SceneObjectLoadingParams& objectParams = {});
    RECORD(AssetBundleManager)

private:
    using AssetRef = base::Ref<engine::Object>;
    struct LoadRequest {
        std::string Path;
        LoadingParams Params;
        AssetBundleLoadingParams BundleParams;
        const engine::AssetClass* Type = nullptr;
        Handler<std::string> OnFailed;
    };
    struct Loader {
        ::Priority Priority;
        engine::AnyRoutine Operation;
    };
    class RequestCounter;
    class RunningLoad;

    void DeInit() override;
    /// Loads an archive and its dependencies.
    engine::Routine<Bundle> LoadBundle(LoadRequest request);
    engine::Routine<Bundle> LoadShared(std::string path, ProgressBarParams progress, int32_t attemptCount);
    engine::Routine<std::string> LoadDependecies(std::string path, ProgressBarParams progress);
    void HandleFailure(const AssetBundleReference& reference, const LoadRequest& request) const;
    engine::Routine<AssetRef> LoadAsset(LoadRequest request);
    engine::Routine<AssetRef> LoadFromBundle(Bundle bundle, std::string name, const engine::AssetClass* type,
                                             bool isSynchronous);
    engine::Routine<BXList<engine::Handle<engine::SceneObject>>> LoadObjects(std::string path, LoadingParams params,
                                                                             SceneObjectLoadingParams objectParams,
                                                                             AssetBundleLoadingParams bundleParams);
    engine::Routine<> AssetBundlesUnloader();
    void UnloadUnused();

    void StartLoadingOperation(Priority priority, engine::AnyRoutine operation);
    void TryDownloadNext();

    template <class T> static engine::Handle<T> As(const engine::Handle<engine::SceneObject>& object) {
        if constexpr (std::same_as<T, engine::SceneObject>)
            return object;
        else
            return SceneBehaviourExtensions::GetComponentSafe<T>(*object);
    }
    template <class T> static engine::Routine<> NotifyLoaded(engine::Routine<T> load, Handler<T> onLoaded) {
        onLoaded.SafeInvoke(co_await load);
    }
    template <class T>
    static engine::Routine<> NotifyAssetLoaded(engine::Routine<AssetRef> load, Handler<base::Ref<T>> onLoaded,
                                               base::CancellationToken token) {
        const AssetRef found = co_await load;
        if (found && !token.IsCancellationRequested()) onLoaded.SafeInvoke(engine::Cast<T>(found));
    }

    BXDictionary<std::string, int32_t> m_requestCounts;
    BXDictionary<std::string, base::Ref<AssetBundleReference>> m_references;
    base::Ref<AssetArchiveManifest> m_manifest;
    AssetCache m_cachedAssets;
    std::deque<Loader> m_loaders; // in the order in which they start
    int32_t m_downloadingCount = 0;
    int32_t m_uiSpinRequests = 0;
    engine::RoutineHandle m_unloader;
};
