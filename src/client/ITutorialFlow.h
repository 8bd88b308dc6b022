#pragma once

#include "async/Task.h"
#include "core/collections/BXList.h"
#include "core/events/Event.h"
#include "core/utils/CallIfRegistered.h"
#include "game/data/kinds/Metagame.h"

#include <functional>

namespace ZR_Client {

/// The tutorial, which can delay actions that would take the player out of one of its screens. If none is registered,
/// nothing is delayed.
struct ITutorialFlow {
    virtual ~ITutorialFlow() = default;
    virtual void DelayLoadBattle(BattleMode battleMode, std::function<void()> load) = 0;
    virtual void DelayLoadVillage(BattleMode battleMode, std::function<void()> load) = 0;
    virtual void PlayTutorialInBattle(BattleMode battleMode) = 0;
    virtual void PlayTutorialInVillage() {}
    virtual void OnLoadingScreenHidden() = 0;
    /// False if the player has already had a lesson since returning to the village. The next one comes after another
    /// battle.
    virtual bool CanBeginLesson() const { return true; }
    /// Starts the lesson that was waiting until the player had nothing else to do. Returns false if there is none.
    virtual bool TryBeginWaitingLesson() { return false; }
    /// Like TryBeginWaitingLesson, but only if the player has just earned the lesson.
    virtual bool TryBeginNewLesson() { return false; }

    // After login. The player may have to fight a battle before seeing the village.
    virtual Duskel::Async::Task<> LoadTutorialAsync() { return {}; }
    virtual bool ShouldLoadTutorialBattle() const { return false; }
    virtual void LoadCurrentTutorialBattle() {}
    // The arena of the tutorial's battle, and the avatars of its bots.
    virtual ArenaType CurrentArenaType() const { return {}; }
    virtual BXList<AvatarType> BotAvatars() const { return {}; }
    /// Called when the village host disconnects during a battle, which continues.
    virtual void UnsubscribeFromController() {}
    /// Ends the tutorial's screen, because a battle with others starts or the game ends. The screen comes back after
    /// the next login, or if the battle is cancelled.
    virtual void UnloadTutorial() {}

    /// A package is a lesson.
    virtual bool IsPackagePlaying() const { return false; }
    ActionNative<> EventPackagePlayingChanged;
    /// True in the tutorial's battle, where bots don't fight until the tutorial allows it.
    virtual bool TutorialSpawnModeEnabled() const { return false; }
    /// True if no building can be opened, because the tutorial leads the player elsewhere.
    virtual bool IsBlockingBuildingAccess() const { return false; }
    /// True if the player can use the shrine, or has no village yet.
    virtual bool IsRunesAvailable() const { return true; }
    // True if the player can use these stores of the trader.
    virtual bool IsMaterialsAvailable() const { return true; }
    virtual bool IsCardsAvailable() const { return true; }
};

/// Starts and ends the game's tutorial, if it has one.
struct ITutorialLauncher {
    virtual ~ITutorialLauncher() = default;
    virtual Duskel::Async::Task<> OpenAsync() = 0;
    virtual Duskel::Async::Task<> CloseAsync() = 0;
};

}
