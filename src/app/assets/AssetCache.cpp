/*
 * Looks assets up by path and checks their class both when storing and when reading, since one
 * path may be requested with different classes. A cached asset of the wrong class throws, whereas
 * a newly found one counts as not found.
 */
#include "app/assets/AssetCache.h"

#include "core/diagnostics/Guards.h"

using BX::Core::ReferenceTypeGuard;

AssetCache::AssetRef AssetCache::TryGet(const std::string& path, const engine::AssetClass& type) const {
    BX::Core::StringGuard::ShouldNotBeEmpty(path, "path");
    const AssetRef* cached = m_assets.Find(path);
    if (!cached) return nullptr;
    engine::Object& asset = **cached;
    if (!type.Cast(asset)) // the guard gets a null reference, so it always throws
        ReferenceTypeGuard::ShouldNotBeNull(AssetRef(), "asset",
                                            "Object of " + base::TypeName(typeid(asset)) + " can not be casted to " +
                                                base::TypeName(type.Info));
    return *cached;
}

AssetCache::AssetRef AssetCache::CheckAndCache(const std::string& path, const engine::AssetClass& type, AssetRef found,
                                               bool caching) {
    // Null is tested first, because the cast needs an object.
    if (!found || !type.Cast(*found)) return nullptr;
    if (caching) m_assets.Set(path, found);
    return found;
}
