#pragma once

#include "app/singletons/SingletonSceneObject.h"
#include "client/avatars/StreamAvatar.h"

/// Downloads players' pictures from social networks. Keeps those that are in use, and some others.
class AvatarManager final : public BX::Core::Engine::SingletonSceneObject<AvatarManager> {
public:
    /// Returns the same avatar for the same address, regardless of the other arguments. For an empty address, each call
    /// returns a new one. The picture is only downloaded after the caller has called the avatar's IncRefCount.
    base::Ref<StreamAvatar> GetAvatar(AvatarType type, const std::string& path, bool halfResolution);
    void ClearAllAvatars();
    /// The placeholder for pictures of this network. Throws an exception if the type isn't a social network.
    static std::string GetDefaultSpritePath(AvatarType type, bool halfResolution);
    RECORD(AvatarManager)

private:
    void Init() override;
    void DeInit() override;
    void OnFrame() override;
    void Prune();
    void Download();

    int32_t m_maxLoadCount = 30; // if there are more avatars, unused ones are removed
    float m_requestTime = 7;     // seconds between two checks for new requests
    int32_t m_maxLoads = 5;      // simultaneous downloads
    float m_delta = 0;           // since the last check
    BXList<base::Ref<StreamAvatar>> m_list;
};
