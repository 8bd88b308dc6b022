#pragma once

#include "app/singletons/SingletonTickable.h"
#include "core/utils/ITickable.h"
#include "game/battle/IMainManager.h"
#include "game/characters/animation/CharacterArrows.h"

namespace Vevozu::Engine {

/// Connects the game logic to the engine while there is a main manager. Implemented in arena/bridge/Bridge.h. Each
/// program registers it as SingletonManual<IBridge>.
struct IBridge {
    virtual ~IBridge() = default;
    virtual void Init() = 0;
    virtual void DeInit() = 0;
};

/// The part of MainManagerBase that doesn't depend on its template parameters.
class MainManagerCore : public IMainManager, public BX::Core::ITickable, public BX::Core::ILateTickable {
public:
    ActionNative<> EventApplicationQuit;
    /// Raised when a battle has been loaded and will be visible as soon as the loading screen is hidden.
    ActionNative<> EventClientGameShown;
    ActionNative<bool> EventApplicationPause; ///< true when the pause starts, false when it ends
    ActionNative<bool> EventApplicationFocus; ///< true if the game has the focus
    bool IsNeedStayInBattleQueue = false;     ///< the player was disconnected, but still waits for a battle

    void SaveClientCrashLog(const std::string& log) override;

protected:
    void StartServices();
    void EndServices();

private:
    CharacterArrowContainer m_characterArrows;
    std::optional<BX::Core::Registered<IMainManager>> m_registered;
    std::optional<BX::Core::Registered<ICharacterArrowManager>> m_registeredArrows;
};

/// The singleton that controls the application. The launcher creates it, and a new one at each restart. This base class
/// registers it as the game logic's IMainManager and keeps the screen on. Overrides of InitAsync must call the base
/// function first, overrides of DisposeAsync last. `Core` may be an interface that extends MainManagerCore.
template <class T, std::derived_from<MainManagerCore> Core = MainManagerCore>
class MainManagerBase : public BX::Core::Engine::SingletonManualAsync<T>, public Core {
protected:
    Duskel::Async::Task<> InitAsync() override {
        this->StartServices();
        return {};
    }
    Duskel::Async::Task<> DisposeAsync() override {
        this->EndServices();
        return {};
    }
};

}
