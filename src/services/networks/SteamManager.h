#pragma once

#include "app/singletons/SingletonSceneObject.h"

/// What the game is called in the shop where it can be had.
class SteamManager final : public BX::Core::Engine::SingletonSceneObject<SteamManager> {
public:
    uint32_t AppId() const noexcept { return m_appId; }
    /// None: only servers may have one.
    static std::string WebApiKey() { return ""; }
    RECORD(SteamManager)

private:
    uint32_t m_appId = 0;
};
