#pragma once

#include "async/Task.h"
#include "core/collections/BXList.h"
#include "core/events/Event.h"
#include "core/utils/Ask.h"
#include "game/data/kinds/Metagame.h"

#include <functional>

namespace ZR_Client {

/// The tutorial, which may hold back what would take the player out of one of its screens. Nobody holds it back where
/// none is registered.
struct ITutorialFlow {
    virtual ~ITutorialFlow() = default;
    virtual void DelayLoadBattle(BattleMode battleMode, std::function<void()> load) = 0;
    virtual void DelayLoadVillage(BattleMode battleMode, std::function<void()> load) = 0;
    virtual void PlayTutorialInBattle(BattleMode battleMode) = 0;
    virtual void PlayTutorialInVillage() {}
    virtual void OnLoadingScreenHidden() = 0;
    /// There is one lesson each time he comes home: he fights before the next one.
    virtual bool MayBeginLesson() const { return true; }
    /// Begins the lesson that waits until the player has nothing else before him. False when there is none.
    virtual bool TryBeginLesson() { return false; }
    /// The same, if he has earned it just now.
    virtual bool TryBeginNewLesson() { return false; }

    // The player has logged in, and may have to fight a battle before he sees his village.
    virtual Duskel::Async::Task<> LoadTutorialAsync() { return {}; }
    virtual bool ShouldLoadTutorialBattle() const { return false; }
    virtual void LoadCurrentTutorialBattle() {}
    // Where the tutorial's battle is, and how its bots look.
    virtual ArenaType CurrentArenaType() const { return {}; }
    virtual BXList<AvatarType> BotsAvatars() const { return {}; }
    /// The village goes, though the player plays on.
    virtual void UnsubscribeFromController() {}
    /// Ends the tutorial's screen, since a battle with others begins, or the game ends. The next login brings it again.
    virtual void UnloadTutorial() {}

    virtual bool IsPackagePlaying() const { return false; }
    ActionNative<> EventPackagePlayingChanged;
    /// In its battle nobody fights before it says so.
    virtual bool TutorialSpawnModeEnabled() const { return false; }
    /// Whether the tutorial leads the player elsewhere: no building opens.
    virtual bool IsBlockingBuildingAccess() const { return false; }
    /// The shrine is open to the player, or he has no village yet.
    virtual bool IsRunesAvailable() const { return true; }
    // The trader's stores.
    virtual bool IsMaterialsAvailable() const { return true; }
    virtual bool IsCardsAvailable() const { return true; }
};

/// Through it the game begins and ends its tutorial, if it has one.
struct ITutorialDoor {
    virtual ~ITutorialDoor() = default;
    virtual Duskel::Async::Task<> OpenAsync() = 0;
    virtual Duskel::Async::Task<> CloseAsync() = 0;
};

}
