/*
 * Loads assets through a cache, either at once, as an engine routine, as a task or in the
 * background with handlers. Each way asks the cache first, then Resources, and passes what was
 * found through CheckAndCache, which rejects a wrong class. Background loads also take turns:
 * WaitForTurn admits four at a time and queues the rest, and EndTurn passes a finished load's turn
 * on.
 */
#include "app/assets/AssetProvider.h"

#include "app/singletons/EngineAsync.h"
#include "base/Describe.h"
#include "base/Text.h"
#include "engine/routine/MainThread.h"

namespace BX::Core::Engine {

using engine::AssetClass;
using engine::Resources;

DESCRIBE(AssetProvider, Base<engine::Component>)

AssetProvider::AssetRef AssetProvider::Load(const std::string& path, const AssetClass& type, LoadingParams params) {
    // A cached asset of another class makes TryGet throw, whatever the parameters say about
    // failures.
    if (auto cached = m_cachedAssets.TryGet(path, type)) return cached;
    auto found = m_cachedAssets.CheckAndCache(path, type, Resources::Find(path, type), params.Caching);
    if (!found) ThrowIfRequired(path, params);
    return found;
}

// The path is taken by value, so the coroutine keeps its own copy while it is suspended. A missing
// asset gives null, not an exception.
engine::Routine<AssetProvider::AssetRef> AssetProvider::LoadAsyncIterator(std::string path, Class type, bool caching) {
    if (auto cached = m_cachedAssets.TryGet(path, *type)) co_return cached;
    const auto request = Resources::FindAsync(path, *type);
    co_await request;
    co_return m_cachedAssets.CheckAndCache(path, *type, request->Found(), caching);
}

Duskel::Async::Task<AssetProvider::AssetRef> AssetProvider::LoadAsync(std::string path, Class type, bool caching) {
    if (auto cached = m_cachedAssets.TryGet(path, *type)) co_return cached;
    const auto request = Resources::FindAsync(path, *type);
    co_await EngineAsync::Run(request);
    co_return m_cachedAssets.CheckAndCache(path, *type, request->Found(), caching);
}

/// Waiting loads hold a reference to the provider, which owns them. Clearing the list breaks this cycle.
void AssetProvider::OnDestroyed() {
    m_waitingLoads.clear();
    SingletonSceneObject::OnDestroyed();
}

Duskel::Async::Task<> AssetProvider::WaitForTurn(Priority priority) {
    constexpr int32_t MaxParallelLoads = 4;
    if (m_preloadCount < MaxParallelLoads) {
        ++m_preloadCount;
        return {};
    }
    // The count stays unchanged here, since a waiting load will take over the turn of a finished
    // one.
    return m_waitingLoads.emplace(priority, Duskel::Async::TaskCompletionSource<>())->second.Task();
}

// With four loads running and a fifth waiting, the count stays at 4 as the fifth takes over. The
// entry leaves the queue before SetResult, so code resumed by that call finds the queue already
// updated.
void AssetProvider::EndTurn() {
    if (m_waitingLoads.empty())
        --m_preloadCount;
    else
        m_waitingLoads.extract(m_waitingLoads.begin()).mapped().SetResult();
}

Duskel::Async::FireAndForget AssetProvider::BeginLoading(std::string path, Class type, bool caching, Priority priority,
                                                         Handler<AssetRef> onLoaded, Handler<std::string> onFailed,
                                                         base::CancellationToken token) {
    AssetRef found;
    {
        co_await WaitForTurn(priority);
        if (!engine::MainThread::IsCurrent()) co_return; // the program is exiting
        // The destructor ends the turn even if LoadAsync throws; otherwise the slot would stay
        // taken. The block closes before the handlers run, so they don't occupy a turn.
        const struct Turn {
            AssetProvider& Provider;
            ~Turn() { Provider.EndTurn(); }
        } turn{*this};
        // A load cancelled while waiting skips the work, but still passes its turn on.
        if (!token.IsCancellationRequested()) found = co_await LoadAsync(path, type, caching);
    }
    // Tested again, because cancellation may arrive during the load. Neither handler is called
    // then.
    if (token.IsCancellationRequested()) co_return;
    if (found)
        onLoaded.SafeInvoke(found);
    else
        onFailed.SafeInvoke("Resource loading failed. Path: " + path);
}

void AssetProvider::ThrowIfRequired(const std::string& path, LoadingParams params) {
    if (params.FailActionType == FailActionType::Callback) return;
    std::string codes; // reveal invisible characters in the path
    // Appends the UTF-16 units as numbers without separators: "a b" gives "973298".
    for (const char16_t unit : base::ToUtf16(path)) codes += base::ToText(int32_t{unit});
    throw base::Exception("Resource loading failed. Path: " + path + "\n" + codes);
}

// With WorldPositionStays the object stays where it is in the world; otherwise its local transform
// is kept and applies relative to the parent.
engine::Placement AssetProvider::PlacementOf(const SceneObjectLoadingParams& objectParams) {
    return {.Parent = objectParams.Parent,
            .Keep = objectParams.WorldPositionStays ? engine::Keep::WorldTransform : engine::Keep::LocalTransform};
}

}
