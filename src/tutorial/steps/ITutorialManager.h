#pragma once

#include "async/Task.h"
#include "core/utils/Singleton.h"
#include "engine/scene/Handle.h"

class InputLocker;
class TutorialScreenPlayer;

/// Who leads the player from one screen of the tutorial to the next, as the steps of these screens see him. He
/// registers himself as a SingletonManual<ITutorialManager>.
struct ITutorialManager {
    virtual ~ITutorialManager() = default;
    /// The screen has ended, or is left out. Nothing for a screen that isn't his.
    virtual Duskel::Async::Task<> FinishTutorialScreenAsync(TutorialScreenPlayer& screen, bool force) = 0;
    /// That plays now; none between two of them.
    virtual engine::Handle<TutorialScreenPlayer> CurrentScreen() const = 0;
    virtual ::InputLocker& InputLocker() = 0;

    /// Screens stay after their last step: a switch of developers.
    static inline bool DebugLockFinishScreen = false;
};
