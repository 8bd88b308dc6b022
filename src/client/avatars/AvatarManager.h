#pragma once

#include "app/singletons/SingletonSceneObject.h"
#include "client/avatars/StreamAvatar.h"

/// Downloads players' pictures from social networks. Keeps those that are in use, and some others.
class AvatarManager final : public BX::Core::Engine::SingletonSceneObject<AvatarManager> {
public:
    /// Returns one avatar for each address, whatever its type and size. Doesn't change its counts, and doesn't download
    /// anything yet. Always returns a new one for an empty address.
    base::Ref<StreamAvatar> GetAvatar(AvatarType type, const std::string& path, bool halfResolution);
    void ClearAllAvatars();
    /// The placeholder for pictures of this network. Throws an exception for other types.
    static std::string GetDefaultSpritePath(AvatarType type, bool halfResolution);
    RECORD(AvatarManager)

private:
    void Init() override;
    void DeInit() override;
    void OnFrame() override;
    void Prune();
    void Download();

    int32_t m_maxLoadCount = 30; // above this number, unused ones are removed
    float m_requestTime = 7;     // seconds between two checks for new requests
    int32_t m_maxLoads = 5;      // at one time
    float m_delta = 0;           // since the last check
    BXList<base::Ref<StreamAvatar>> m_list;
};
