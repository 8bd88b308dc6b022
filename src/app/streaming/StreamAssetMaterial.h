#pragma once

#include "app/streaming/StreamAsset.h"
#include "engine/render/Material.h"

/// A material that shares its textures with other materials. While it is loaded, it holds references to the textures.
class StreamAssetMaterial final : public StreamAssetFromResources<engine::Material> {
public:
    /// Raised before a material is unloaded.
    static inline ActionNative<const base::Ref<engine::Material>&> EventUnload;

    using StreamAssetFromResources::StreamAssetFromResources;

private:
    void FinalizeLoad() override;
    void Unload() override;

    std::vector<base::Ref<StreamAsset<engine::Texture>>> m_textures;
};
