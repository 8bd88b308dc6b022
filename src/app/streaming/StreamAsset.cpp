/*
 * Counts the users of an asset, starts and stops its background load, and unloads it on request if
 * nobody holds a reference or the caller uses force.
 */
#include "app/streaming/StreamAsset.h"

#include "app/streaming/ZRStreamingManager.h"
#include "base/Json.h"

void AnyStreamAsset::DecRefCount() {
    // With the default IsAutoUnload(), a count of 0 only makes the asset free for a later
    // TryUnload.
    if (--m_refCount == 0 && IsAutoUnload()) TryUnload(/*force*/ false);
}

void AnyStreamAsset::UnloadIfUnused() {
    if (IsAutoUnload() && IsLoaded()) TryUnload(/*force*/ false);
}

void AnyStreamAsset::LoadAsync() {
    m_asyncLoadingRoutine = ZRStreamingManager::Instance().StartRoutine(LoadAsyncInside());
}

void AnyStreamAsset::StopAsyncLoading() {
    m_asyncLoadingRoutine.Stop();
    m_asyncLoadingRoutine = {};
}

bool AnyStreamAsset::TryUnload(bool force) {
    if (m_refCount > 0 && !force) return false;
    Unload();
    // This matters after a forced unload, where the count may still be above 0.
    m_refCount = 0;
    return true;
}

std::string AnyStreamAsset::ToString() const {
    return base::Json(base::Json::Object{{"Name", m_name},
                                         {"RefCount", m_refCount},
                                         {"Loaded", IsLoaded()},
                                         {"Size", GetSize()},
                                         {"Type", GetAssetType()}})
        .ToString(base::JsonWriter::Layout::Indented);
}
