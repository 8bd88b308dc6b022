#pragma once

#include "core/collections/BXDictionary.h"
#include "engine/resources/Resources.h"

/// Assets that stay loaded, by their paths.
class AssetCache {
public:
    using Found = base::Ref<engine::Object>;

    /// None when it isn't here. Throws AssertionException when it is of another class.
    Found TryGet(const std::string& path, const engine::AssetClass& type) const;
    /// What was found, if it is of the class, and none otherwise. Keeps it when `caching` is set.
    Found Checked(const std::string& path, const engine::AssetClass& type, Found found, bool caching);
    void Clear() { m_assets.Clear(); }

private:
    BXDictionary<std::string, Found> m_assets;
};
