#pragma once

#include "core/collections/BXDictionary.h"
#include "engine/resources/Resources.h"

/// Keeps assets loaded, by path.
class AssetCache {
public:
    using AssetRef = base::Ref<engine::Object>;

    /// Returns null if the asset isn't cached. Throws AssertionException if it has another class.
    AssetRef TryGet(const std::string& path, const engine::AssetClass& type) const;
    /// If `found` has the right class, returns it, and caches it if `caching` is set. Otherwise returns null.
    AssetRef CheckAndCache(const std::string& path, const engine::AssetClass& type, AssetRef found, bool caching);
    void Clear() { m_assets.Clear(); }

private:
    BXDictionary<std::string, AssetRef> m_assets;
};
