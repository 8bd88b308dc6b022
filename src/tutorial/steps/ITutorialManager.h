#pragma once

#include "async/Task.h"
#include "core/events/Event.h"
#include "core/utils/Singleton.h"
#include "engine/scene/Handle.h"
#include "game/data/records/Tutorial.h"

#include <optional>

class InputLocker;
class TutorialScreenPlayer;

/// Plays the tutorial's screens. Each screen is a part of a lesson (a package), and its steps use this interface. The
/// implementation registers itself as SingletonManual<ITutorialManager>.
struct ITutorialManager {
    virtual ~ITutorialManager() = default;

    ActionNative<> EventLoadingScreenHidden; ///< the battle is visible now
    /// True if the previous screen has ended normally and its lesson continues. False if the screen was skipped.
    bool IsAnyScreenFinished = false;
    /// True if the first screen of the current lesson was skipped, because the player already knew its subject.
    bool IsInvitationSkipped = false;

    /// Called when the screen has ended or, with `force`, is skipped. Does nothing if it isn't the current screen.
    /// Removes the screen immediately; the returned task ends after the host's answer. `battle` is the result of a
    /// training battle.
    virtual Duskel::Async::Task<> FinishTutorialScreenAsync(TutorialScreenPlayer& screen, bool force,
                                                            std::optional<ZR_Core::TutorialBattleData> battle = {}) = 0;
    /// Called when a lesson invites the player. Returns false if there has already been a lesson since the player
    /// returned to the village.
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
