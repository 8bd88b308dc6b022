#pragma once

#include "async/Task.h"
#include "core/events/Event.h"
#include "core/utils/Singleton.h"
#include "engine/scene/Handle.h"
#include "game/data/records/Tutorial.h"

#include <optional>

class InputLocker;
class TutorialScreenPlayer;

/// Takes the player from one screen of the tutorial to the next; this is the interface for the steps. The
/// implementation registers itself as SingletonManual<ITutorialManager>.
struct ITutorialManager {
    virtual ~ITutorialManager() = default;

    ActionNative<> EventLoadingScreenHidden; ///< the battle is visible now
    /// True if the previous screen has ended normally and its package, the lesson, continues. False if the screen was
    /// skipped.
    bool IsAnyScreenFinished = false;

    /// Called when the screen has ended or, with `force`, is skipped. Removes it before returning. Does nothing if it
    /// isn't the current screen. `battle` is the result of a training battle.
    virtual Duskel::Async::Task<> FinishTutorialScreenAsync(TutorialScreenPlayer& screen, bool force,
                                                            std::optional<ZR_Core::TutorialBattleData> battle = {}) = 0;
    /// Called when a lesson invites the player. False if there has already been a lesson since the player returned to
    /// the village.
    virtual bool BeginLesson() { return true; }
    /// Postpones the lesson until the next return to the village.
    virtual void Postpone(TutorialScreenPlayer&) {}
    /// Like Postpone, but at the player's request. They can still have a lesson that they start themselves.
    virtual void Decline(TutorialScreenPlayer&) {}
    /// The current screen, or null between two screens.
    virtual engine::Handle<TutorialScreenPlayer> CurrentScreen() const = 0;
    // The IDs of the current screen, or -1.
    virtual int32_t CurrentPackageID() const { return -1; }
    virtual int32_t CurrentScreenID() const { return -1; }
    virtual ::InputLocker& InputLocker() = 0;

    /// Keeps screens open after their last step; for developers.
    static inline bool DebugLockFinishScreen = false;
};

/// Null if the game isn't running.
inline base::Ptr<ITutorialManager> Tutorial() { return BX::Core::SingletonManual<ITutorialManager>::Instance(); }
