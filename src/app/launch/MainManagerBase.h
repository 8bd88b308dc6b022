#pragma once

#include "app/singletons/SingletonTickable.h"
#include "core/utils/ITickable.h"
#include "game/battle/IMainManager.h"
#include "game/characters/animation/CharacterArrows.h"

namespace Vevozu::Engine {

/// Connects the game's logic with the engine while there is a main manager. The world of the battle brings it along and
/// registers it as SingletonManual<IBridge>.
struct IBridge {
    virtual ~IBridge() = default;
    virtual void Init() = 0;
    virtual void DeInit() = 0;
};

/// The part that doesn't depend on the class.
class MainManagerCore : public IMainManager, public BX::Core::ITickable, public BX::Core::ILateTickable {
public:
    ActionNative<> EventApplicationQuit;
    /// A battle has been loaded, and is shown once the loading screen goes.
    ActionNative<> EventClientGameShown;
    ActionNative<bool> EventApplicationPause; ///< true for a pause, false for its end
    ActionNative<bool> EventApplicationFocus; ///< whether the game has it
    bool IsNeedStayInBattleQueue = false;

    void SaveClientCrashLog(const std::string& log) override;

protected:
    void StartServices();
    void EndServices();

private:
    CharacterArrowContainer m_characterArrows;
    std::optional<BX::Core::Registered<IMainManager>> m_registered;
    std::optional<BX::Core::Registered<ICharacterArrowManager>> m_registeredArrows;
};

/// The one object that knows what the application is doing. The launcher makes it, and another at each restart. This
/// much is the same for every build: it stands for the program before the game's logic, and sees to it that the screen
/// stays bright. A derived class calls InitAsync first thing in its own, and DisposeAsync last. Core may be an
/// interface that adds to MainManagerCore.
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
