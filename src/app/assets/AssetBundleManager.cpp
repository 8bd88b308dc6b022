/*
 * Downloads archives, opens them, hands out their assets and unloads them again. A load passes
 * through LoadBundle, which gets the archive from LoadShared and then its dependencies from
 * LoadDependecies. The state of an archive is in m_references, where parallel loads of one path
 * meet. A periodic routine removes managed entries that no running request, dependent archive or
 * living object needs. InitAsync must come first, since without the manifest no dependencies are
 * known.
 */
#include "app/assets/AssetBundleManager.h"

#include "app/singletons/RoutineRunner.h"
#include "app/web/HttpHeadersFunctions.h"
#include "base/Describe.h"
#include "core/utils/Singleton.h"
#include "engine/device/Folders.h"
#include "logging/Debug.h"

using BX::Core::SingletonManual;
using BX::Core::Engine::RoutineRunner;
using engine::Archive;
using engine::Routine;
using engine::SceneObject;

DESCRIBE(AssetArchiveManifest, Base<engine::Asset>, Dependencies)
DESCRIBE(AssetBundleManager, Base<engine::Component>)

void AssetBundleManager::AssetBundleReference::LogWarning(const std::string& message) const {
    Debug::LogWarning("<color=olive>Bundle.</color><color=orange>" + Path + "</color> " + message);
}

std::string AssetBundleManager::StreamingAssetsPath() {
    return "file://" + (engine::Folders::StreamingAssets() / "archives").string();
}

// True as soon as the archive itself is open, even if its dependencies are still being loaded or
// have failed.
bool AssetBundleManager::IsAssetBundleLoaded(const std::string& path) const {
    const auto* reference = m_references.Find(path);
    return reference && (*reference)->AssetArchive;
}

// ---- Which archives are in use

/// While it exists, the archive and its dependencies aren't unloaded.
class AssetBundleManager::RequestCounter {
public:
    RequestCounter(AssetBundleManager& manager, const std::string& path, bool withDependencies)
        : m_counts(manager.m_requestCounts), m_names{path} {
        const auto* dependencies =
            withDependencies && manager.m_manifest ? manager.m_manifest->Dependencies.Find(path) : nullptr;
        if (dependencies) m_names.insert(m_names.end(), dependencies->begin(), dependencies->end());
        for (const std::string& name : m_names) ++m_counts.GetOrAdd(name);
    }
    RequestCounter(const RequestCounter&) = delete;
    ~RequestCounter() {
        // The key must disappear at zero, because UnloadUnused asks whether the key exists and
        // doesn't look at the count.
        for (const std::string& name : m_names)
            if (--m_counts[name] == 0) m_counts.Remove(name);
    }

private:
    BXDictionary<std::string, int32_t>& m_counts;
    // A copy of the names, so that the destructor releases exactly what the constructor counted.
    std::vector<std::string> m_names;
};

/// A load in progress. Shows the spinner if the load asks for it.
class AssetBundleManager::RunningLoad {
public:
    RunningLoad(AssetBundleManager& manager, bool showSpin) : m_manager(manager), m_showsSpin(showSpin) {
        ++m_manager.m_downloadingCount;
        // Overlapping loads share one spinner: the first one shows it, and the last one to end
        // hides it.
        if (m_showsSpin && m_manager.m_uiSpinRequests++ == 0)
            if (const auto notices = SingletonManual<IArchiveNotices>::Instance()) notices->ShowSpin();
    }
    RunningLoad(const RunningLoad&) = delete;
    ~RunningLoad() {
        if (m_showsSpin && --m_manager.m_uiSpinRequests == 0)
            if (const auto notices = SingletonManual<IArchiveNotices>::Instance()) notices->HideSpin();
        // The place must be given back before TryDownloadNext looks at the count. At 200 running
        // loads, the count drops to 199 and one queued load can start.
        --m_manager.m_downloadingCount;
        m_manager.TryDownloadNext();
    }

private:
    AssetBundleManager& m_manager;
    const bool m_showsSpin;
};

// ---- Archives

Routine<AssetBundleManager::Bundle> AssetBundleManager::LoadBundle(LoadRequest request) {
    const RunningLoad running(*this, request.Params.ShowSpin);
    ProgressBarParams download = request.Params.ProgressBarParams, dependencies = download;
    // With dependencies, the archive fills the first half of the load's range and the dependencies
    // the second. A range from 0.5 to 1 is split at 0.75.
    if (request.BundleParams.LoadDependencies) download.Max = dependencies.Min = (download.Min + download.Max) * 0.5f;

    const Bundle bundle = co_await LoadShared(request.Path, download, request.BundleParams.AttemptCount);
    const base::Ref<AssetBundleReference> reference = m_references[request.Path];
    // The last load of a path decides whether it is managed. A new entry is unmanaged until here,
    // so the unloader leaves it alone during the download.
    reference->Managed = request.BundleParams.Managed;
    if (bundle && request.BundleParams.LoadDependencies) {
        reference->State = AssetBundleState::Initing;
        reference->Error = co_await LoadDependecies(request.Path, dependencies);
    }
    // A missing dependency makes the whole load fail, although the archive itself is open. Its
    // entry stays in m_references.
    if (bundle && reference->Error.empty()) {
        reference->State = AssetBundleState::Inited;
        co_return bundle;
    }
    HandleFailure(*reference, request);
    co_return nullptr;
}

Routine<AssetBundleManager::Bundle> AssetBundleManager::LoadShared(std::string path, ProgressBarParams progress,
                                                                   int32_t attemptCount) {
    // The first load of a path adds the entry and downloads; later ones find the entry and send no
    // request of their own.
    if (const auto* found = m_references.Find(path)) {
        const base::Ref<AssetBundleReference> existing = *found;
        // Waits for the download only. Dependencies are loaded by each LoadBundle itself, which is
        // why the lists of dependencies get an entry for each load.
        co_await engine::Until([existing] { return existing->State != AssetBundleState::Loading; });
        if (existing->State == AssetBundleState::LoadingFailed)
            existing->LogWarning("Parallel loading finished. State: " + base::EnumText(existing->State));
        co_return existing->AssetArchive;
    }
    const auto reference = base::Make<AssetBundleReference>(path);
    // Added before the first suspension in this method, so that a parallel load of the path finds
    // the entry and doesn't start a second download.
    m_references.Add(path, reference);
    EventStartAssetBundleLoading.SafeInvoke(path);
    do {
        const auto request = HttpHeadersFunctions::Get(StreamingAssetsPath() + "/" + path);
        while (!request->IsDone()) {
            EventUpdateAssetBundleLoading.SafeInvoke(path, progress.GetProgress(request->Progress()));
            co_await engine::NextFrame();
        }
        EventUpdateAssetBundleLoading.SafeInvoke(path, progress.Max);
        reference->Error = request->Response().Error;
        // In a do-while loop, continue goes to the condition, so it uses up an attempt. An
        // attemptCount of 5 allows five requests, and 0 still allows one.
        if (!reference->Error.empty()) continue;
        const auto opening = Archive::OpenAsync(request->Response().Body);
        co_await opening;
        reference->AssetArchive = opening->Opened();
        if (!reference->AssetArchive) reference->Error = "Loaded bundles is null. Path : " + path;
        // An archive that was received but can't be opened isn't requested again. The state has to
        // leave Loading in both cases, as parallel loads wait for that.
        reference->State = reference->AssetArchive ? AssetBundleState::Loaded : AssetBundleState::LoadingFailed;
        // Sent once data has arrived, even if it couldn't be opened, but not if all requests
        // failed.
        EventFinishAssetBundleLoading.SafeInvoke(path);
        co_return reference->AssetArchive;
    } while (--attemptCount > 0);
    // Parallel loads wait through all attempts, since the state changes only here. The failed
    // entry remains, and further loads of the path return null without a request until it is
    // removed.
    reference->State = AssetBundleState::LoadingFailed;
    co_return nullptr;
}

/// Loads the dependencies in parallel. If one of them fails, returns its error.
Routine<std::string> AssetBundleManager::LoadDependecies(std::string path, ProgressBarParams progress) {
    const auto* dependencies = m_manifest ? m_manifest->Dependencies.Find(path) : nullptr;
    std::vector<std::pair<std::string, Routine<Bundle>>> loads;
    // The manifest lists indirect dependencies too, so these loads don't look for more. With
    // Callback and no handler, a missing dependency just logs a warning here; the load that needs
    // it then applies its own fail action.
    if (dependencies)
        for (const std::string& name : *dependencies)
            loads.emplace_back(
                name, LoadBundle({.Path = name,
                                  .Params = {.FailActionType = FailActionType::Callback},
                                  .BundleParams = {.LoadDependencies = false, .Managed = false, .AttemptCount = 1}}));
    std::string error;
    float fraction = 0;
    while (!loads.empty()) {
        // Each pass advances the loads by one step and drops those that have ended. A failure
        // doesn't stop the others, and if several fail, the last error noted is returned.
        std::erase_if(loads, [&](auto& load) {
            auto& [name, routine] = load;
            if (routine.Step()) return false;
            const base::Ref<AssetBundleReference> dependency = m_references[name];
            m_references[path]->DependentBundles.Add(name); // the archives that `path` depends on
            dependency->DependingBundles.Add(path);
            dependency->Managed = true; // can be unloaded from now on, but only when DependingBundles is empty
            if (!routine.Value()) error = "'" + name + "' is missing. " + dependency->Error;
            return true;
        });
        if (loads.empty()) break;
        // The real progress isn't measured. The bar moves by 0.01 a frame, so it is full after
        // about 100 frames and then waits.
        fraction = std::min(fraction + FakeProgressDelta, 1.0f);
        EventUpdateAssetBundleLoading.SafeInvoke(path, progress.GetProgress(fraction));
        co_await engine::NextFrame();
    }
    EventUpdateAssetBundleLoading.SafeInvoke(path, progress.Max);
    co_return error;
}

void AssetBundleManager::HandleFailure(const AssetBundleReference& reference, const LoadRequest& request) const {
    switch (request.Params.FailActionType) {
    case FailActionType::Callback:
        if (!request.OnFailed) reference.LogWarning("Asset Bundle loading failing allowed, but not handled.");
        return request.OnFailed.SafeInvoke(reference.Error);
    case FailActionType::MessageBoard: {
        const std::string details =
            "BundlePath: " + request.Path + "\nAssetName: " + request.BundleParams.AssetName.value_or("");
        // If no UI has registered itself, the failure is logged instead.
        if (const auto notices = SingletonManual<IArchiveNotices>::Instance())
            return notices->ShowLoadingFailed(details);
        return Debug::LogError(details + "\n" + reference.Error);
    }
    case FailActionType::Crash:
        throw AssetBundleLoadingException("Asset Bundle is missing. BundlePath: " + request.Path);
    }
    throw base::ArgumentOutOfRangeException("FailActionType");
}

Routine<AssetBundleManager::Bundle>
AssetBundleManager::LoadAssetBundleAsync(std::string assetArchivePath, LoadingParams loadingParams,
                                         AssetBundleLoadingParams assetBundleLoadingParams) {
    return LoadAssetBundleAsyncExtended(std::move(assetArchivePath), loadingParams, std::move(assetBundleLoadingParams),
                                        nullptr, nullptr);
}

Routine<AssetBundleManager::Bundle> AssetBundleManager::LoadAssetBundleAsyncExtended(
    std::string assetArchivePath, LoadingParams loadingParams, AssetBundleLoadingParams assetBundleLoadingParams,
    Handler<Bundle> onLoaded, Handler<std::string> onFailed, base::CancellationToken token) {
    if (assetArchivePath.empty()) throw base::ArgumentNullException("assetArchivePath");
    // Must exist before the load starts and lasts until onLoaded has returned, so the unloader
    // can't remove the archive or its dependencies at any suspension in between.
    const RequestCounter requests(*this, assetArchivePath, assetBundleLoadingParams.LoadDependencies);
    const Bundle bundle = co_await LoadBundle({.Path = assetArchivePath,
                                               .Params = loadingParams,
                                               .BundleParams = assetBundleLoadingParams,
                                               .OnFailed = onFailed});
    // Cancelling silences onLoaded only: onFailed is still called on failure, and the awaiting
    // caller still gets the archive.
    if (bundle && !token.IsCancellationRequested()) onLoaded.SafeInvoke(bundle);
    co_return bundle;
}

Routine<BXList<AssetBundleManager::Bundle>>
AssetBundleManager::LoadAssetBundlesAsync(BXList<std::string> assetArchiveNames, LoadingParams loadingParams,
                                          AssetBundleLoadingParams assetBundleLoadingParams) {
    BXList<Bundle> bundles;
    // A failed archive leaves a null entry, so the results keep the order and number of the names,
    // unless the fail action throws.
    for (const std::string& name : assetArchiveNames)
        bundles.Add(co_await LoadAssetBundleAsync(name, loadingParams, assetBundleLoadingParams));
    co_return bundles;
}

void AssetBundleManager::StartAssetBundleLoading(std::string path, LoadingParams loadingParams,
                                                 AssetBundleLoadingParams assetBundleLoadingParams, Priority priority,
                                                 Handler<Bundle> onLoaded, Handler<std::string> onFailed) {
    StartLoadingOperation(priority, LoadAssetBundleAsyncExtended(std::move(path), loadingParams,
                                                                 std::move(assetBundleLoadingParams),
                                                                 std::move(onLoaded), std::move(onFailed)));
}

// ---- Assets in archives

Routine<AssetBundleManager::AssetRef> AssetBundleManager::LoadAsset(LoadRequest request) {
    // A cached asset needs no archive, so this path counts no request, shows no spinner and sends
    // no events.
    if (auto cached = m_cachedAssets.TryGet(request.Path, *request.Type)) co_return cached;
    const RequestCounter requests(*this, request.Path, request.BundleParams.LoadDependencies);
    const Bundle bundle = co_await LoadBundle(request);
    if (!bundle) co_return nullptr;
    // "arenas/paris" gives "paris". Without a slash, rfind returns npos, and npos + 1 wraps to 0,
    // so the whole path is the name.
    const std::string name = request.BundleParams.AssetName.value_or(request.Path.substr(request.Path.rfind('/') + 1));
    const AssetRef asset = co_await LoadFromBundle(bundle, name, request.Type, request.Params.SyncAssetLoading);
    if (AssetRef checked = m_cachedAssets.CheckAndCache(request.Path, *request.Type, asset, request.Params.Caching))
        co_return checked;
    const std::string message = "Asset with name: " + name + " not found in asset bundle: " + request.Path;
    // For a missing asset, MessageBoard throws just as Crash does. The message board is only shown
    // when an archive fails to load.
    if (request.Params.FailActionType != FailActionType::Callback) throw base::InvalidOperationException(message);
    request.OnFailed.SafeInvoke(message);
    co_return nullptr;
}

Routine<AssetBundleManager::AssetRef> AssetBundleManager::LoadFromBundle(Bundle bundle, std::string name,
                                                                         const engine::AssetClass* type,
                                                                         bool isSynchronous) {
    if (isSynchronous) co_return bundle->Find(name, *type);
    const auto request = bundle->FindAsync(name, *type);
    co_await request;
    co_return request->Found();
}

Routine<BXList<engine::Handle<SceneObject>>> AssetBundleManager::LoadObjects(std::string path, LoadingParams params,
                                                                             SceneObjectLoadingParams objectParams,
                                                                             AssetBundleLoadingParams bundleParams) {
    BXList<engine::Handle<SceneObject>> objects;
    const RequestCounter requests(*this, path, bundleParams.LoadDependencies);
    const Bundle bundle = co_await LoadBundle({.Path = path, .Params = params, .BundleParams = bundleParams});
    if (!bundle) co_return objects;
    for (const std::string& name : bundleParams.AssetNames.empty() ? bundle->Names() : bundleParams.AssetNames) {
        const AssetRef found =
            co_await LoadFromBundle(bundle, name, &engine::AssetClass::Of<SceneObject>(), params.SyncAssetLoading);
        // Names that aren't found or aren't scene objects are skipped, so the result can be
        // shorter than the list of names.
        if (const auto source = engine::Cast<SceneObject>(found))
            objects.Add(SetUpInstance(source, path, objectParams));
    }
    co_return objects;
}

engine::Handle<SceneObject> AssetBundleManager::SetUpInstance(const base::Ref<SceneObject>& source,
                                                              const std::string& assetArchivePath,
                                                              const SceneObjectLoadingParams& objectParams) {
    SceneObject& copy = engine::Instantiate(*source);
    copy.SetActive(objectParams.Enabled);
    // The copy is noted in the dependencies and not in its own archive. It keeps them loaded even
    // after that archive is unloaded and has left their DependingBundles.
    if (const auto* archive = m_references.Find(assetArchivePath))
        for (const std::string& dependency : (*archive)->DependentBundles)
            m_references[dependency]->ObjectReferences.Add(copy);
    return copy;
}

// ---- The queue of loads

void AssetBundleManager::StartLoadingOperation(Priority priority, engine::AnyRoutine operation) {
    // Higher priorities come first, and a new load goes before its equals. Adding a 2 to 3, 2, 1
    // puts it directly after the 3.
    const auto position =
        std::ranges::find_if(m_loaders, [&](const Loader& other) { return other.Priority <= priority; });
    m_loaders.insert(position, Loader{priority, std::move(operation)});
    TryDownloadNext();
}

void AssetBundleManager::TryDownloadNext() {
    while (!m_loaders.empty() && m_downloadingCount < MaxDownloadingCount) {
        // Taken out of the queue before it starts, because a load that ends calls this method
        // again through RunningLoad.
        engine::AnyRoutine next = std::move(m_loaders.front().Operation);
        m_loaders.pop_front();
        RoutineRunner::Instance().StartRoutine(std::move(next));
    }
}

// ---- Initialisation and unloading

Routine<> AssetBundleManager::InitAsync() {
    // The manifest's archive is managed like others and may be unloaded later; m_manifest keeps
    // the asset itself. The unloader starts only after this load.
    m_manifest = co_await LoadAssetAsyncIterator<AssetArchiveManifest>(
        ManifestName, {.FailActionType = FailActionType::Crash},
        {.AssetName = "AssetArchiveManifest", .LoadDependencies = false});
    m_unloader = RoutineRunner::Instance().StartRoutine(AssetBundlesUnloader());
}

void AssetBundleManager::DeInit() {
    m_loaders.clear();
    m_unloader.Stop();
    m_cachedAssets.Clear();
    SingletonSceneObject::DeInit();
}

Routine<> AssetBundleManager::AssetBundlesUnloader() {
    // Has no end of its own; DeInit stops it through m_unloader.
    for (;;) {
        UnloadUnused();
        co_await engine::Seconds(UnloaderInterval);
    }
}

void AssetBundleManager::UnloadUnused() {
    std::vector<std::string> unused;
    for (const auto& [path, reference] : m_references) {
        // Handles of destroyed objects are empty. They must go first, or CanBeUnload would still
        // count them.
        reference->ObjectReferences.RemoveAll([](const auto& object) { return !object; });
        if (!reference->CanBeUnload() || m_requestCounts.ContainsKey(path)) continue;
        reference->State = AssetBundleState::Unloading;
        unused.push_back(path);
    }
    // Unloading removes entries from m_references, which mustn't happen during the loop above.
    // Dependencies that become free here are found in the next pass, so a chain is unloaded step
    // by step.
    for (const std::string& path : unused) UnloadAssetBundle(path);
}

// Doesn't check CanBeUnload or the request counts; that is up to the caller.
void AssetBundleManager::UnloadAssetBundle(const std::string& path) {
    if (path.empty()) throw base::ArgumentNullException("path");
    const base::Ref<AssetBundleReference> reference = m_references[path];
    reference->AssetArchive = nullptr;
    // DependentBundles has one entry for each load, and so has DependingBundles on the other side.
    // One removal per entry keeps the two in balance.
    for (const std::string& name : reference->DependentBundles)
        if (const auto* dependency = m_references.Find(name)) (*dependency)->DependingBundles.Remove(path);
    m_references.Remove(path);
}

void AssetBundleManager::UnloadAssetBundle(const Bundle& assetArchive) {
    if (!assetArchive) throw base::ArgumentNullException("assetArchive");
    for (const auto& [path, reference] : m_references)
        if (reference->AssetArchive == assetArchive) return UnloadAssetBundle(std::string(path));
    throw base::InvalidOperationException(
        "Asset Bundle isn't loaded. Make sure it was loaded via AssetBundleManager and "
        "UnloaderAssetArchive used only once");
}
