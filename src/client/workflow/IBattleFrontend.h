#pragma once

#include "game/battle/session/BattleController.h"
#include "game/data/kinds/Metagame.h"

namespace ZR_Client {

/// What the player sees of a battle, and what he steers it by. Whoever draws battles installs it; without it they are
/// fought all the same.
struct IBattleFrontend {
    static inline base::Ptr<IBattleFrontend> Current;

    virtual ~IBattleFrontend() = default;
    /// The arena is loaded, and everybody is about to come.
    virtual void GameBegin(BattleController& battle) = 0;
    /// The loading screen goes.
    virtual void GameShow() = 0;
    // After the battle's own.
    virtual void Tick() = 0;
    virtual void LateTick() = 0;
    /// The battle is about to be taken down.
    virtual void GameEnd() = 0;
};

/// The tutorial, which may hold back what would take the player out of one of its screens. Nobody holds it back where
/// it isn't installed.
struct ITutorialFlow {
    static inline base::Ptr<ITutorialFlow> Current;

    virtual ~ITutorialFlow() = default;
    virtual void DelayLoadBattle(BattleMode battleMode, std::function<void()> load) = 0;
    virtual void DelayLoadVillage(BattleMode battleMode, std::function<void()> load) = 0;
    virtual void PlayTutorialInBattle(BattleMode battleMode) = 0;
    virtual void OnLoadingScreenHidden() = 0;
};

}
