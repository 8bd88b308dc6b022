/*
 * Registers the main and bump textures of a loaded material with the streaming manager, and holds
 * a reference to each until the material is unloaded.
 */
#include "app/streaming/StreamAssetMaterial.h"

#include "app/streaming/ZRStreamingManager.h"

void StreamAssetMaterial::FinalizeLoad() {
    for (const char* property : {"_MainTex", "_BumpMap"}) {
        const auto texture = GetData()->TextureOf(property);
        if (!texture) continue;
        // Creates the shared texture if it doesn't exist yet.
        const auto shared = ZRStreamingManager::Instance().GetTexture(texture->Name(), /*autoCreate*/ true);
        if (!shared->IsLoaded()) shared->SetData(texture);
        shared->IncRefCount();
        m_textures.push_back(shared);
    }
}

void StreamAssetMaterial::Unload() {
    EventUnload.SafeInvoke(GetData());
    StreamAssetFromResources::Unload();
    // The list is emptied, so that a later unload doesn't release the same references again.
    for (const auto& texture : std::exchange(m_textures, {})) texture->DecRefCount();
}
