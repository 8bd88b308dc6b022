#pragma once

#include "app/singletons/SingletonSceneObject.h"

/// Information about the game in the store where it is sold.
class SteamManager final : public BX::Core::Engine::SingletonSceneObject<SteamManager> {
public:
    uint32_t AppId() const noexcept { return m_appId; }
    /// Empty: only servers may have a key.
    static std::string WebApiKey() { return ""; }
    RECORD(SteamManager)

private:
    uint32_t m_appId = 0;
};
