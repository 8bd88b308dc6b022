#pragma once

#include "app/singletons/SingletonSceneObject.h"
#include "client/avatars/StreamAvatar.h"

/// Downloads the pictures that players have in social networks, and keeps those that somebody uses, and some others.
class AvatarManager final : public BX::Core::Engine::SingletonSceneObject<AvatarManager> {
public:
    /// One for each address, whatever its type and size. It doesn't count the caller, and nothing is downloaded yet. An
    /// empty address always gives a new one.
    base::Ref<StreamAvatar> GetAvatar(AvatarType type, const std::string& path, bool halfResolution);
    void ClearAllAvatars();
    /// What stands for a picture of that network. Throws for a type that isn't one.
    static std::string GetDefaultSpritePath(AvatarType type, bool halfResolution);
    RECORD(AvatarManager)

private:
    void Init() override;
    void DeInit() override;
    void OnFrame() override;
    void Prune();
    void Download();

    int32_t m_maxLoadCount = 30; // more than these aren't kept for nobody
    float m_requestTime = 7;     // seconds between two looks at what is wanted
    int32_t m_maxLoads = 5;      // at one time
    float m_delta = 0;           // since the last look
    BXList<base::Ref<StreamAvatar>> m_list;
};
