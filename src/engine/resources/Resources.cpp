/*
 * Passes searches by path to the current library's Resources store, while listing, unloading and
 * releasing go through all of its stores, so assets from other stores are covered too.
 */
#include "engine/resources/Resources.h"

#include "engine/resources/AssetLibrary.h"
#include "engine/routine/MainThread.h"

namespace engine {

namespace {
// Makes the protected Complete callable from the lambda in ReleaseUnused.
struct Release final : Request {
    using Request::Complete;
};
}

BXList<std::string> Resources::PathsIn(std::string_view folder) {
    return AssetLibrary::Current().Resources->PathsIn(folder);
}

base::Ref<Object> Resources::Find(std::string_view path, const AssetClass& type) {
    return AssetLibrary::Current().Resources->Find(path, type);
}

base::Ref<AnyLoadRequest> Resources::FindAsync(std::string_view path, const AssetClass& type) {
    return AssetLibrary::Current().Resources->FindAsync(path, type);
}

BXList<base::Ref<Object>> Resources::Loaded() {
    BXList<base::Ref<Object>> loaded;
    for (const auto& store : AssetLibrary::Current().GetStores()) store->CollectLoaded(loaded);
    return loaded;
}

void Resources::Unload(const Object& asset) {
    for (const auto& store : AssetLibrary::Current().GetStores()) store->Unload(asset);
}

base::Ref<Request> Resources::ReleaseUnused() {
    for (const auto& store : AssetLibrary::Current().GetStores()) store->ReleaseUnused();
    const auto request = base::Make<Release>();
    // Only the completion is posted, so the returned request isn't done yet and the caller can
    // still subscribe to it. The lambda's reference keeps the request alive if the caller drops
    // it.
    MainThread::Post([request] { request->Complete(); });
    return request;
}

}
