#pragma once

#include "async/Task.h"
#include "core/events/Event.h"
#include "core/utils/Singleton.h"
#include "engine/scene/Handle.h"
#include "game/data/records/Tutorial.h"

#include <optional>

class InputLocker;
class TutorialScreenPlayer;

/// Who leads the player from one screen of the tutorial to the next, as the steps of these screens see him. He
/// registers himself as a SingletonManual<ITutorialManager>.
struct ITutorialManager {
    virtual ~ITutorialManager() = default;

    ActionNative<> EventLoadingScreenHidden; ///< of a battle, which the player sees now
    /// The last screen has ended by itself, and no package since. Else it was left out.
    bool IsAnyScreenFinished = false;

    /// The screen has ended, or is left out, and goes before this returns. Nothing for a screen that isn't his. A
    /// training battle has a result.
    virtual Duskel::Async::Task<> FinishTutorialScreenAsync(TutorialScreenPlayer& screen, bool force,
                                                            std::optional<ZR_Core::TutorialBattleData> battle = {}) = 0;
    /// An invitation to a lesson. False when he has had one since he came home.
    virtual bool BeginLesson() { return true; }
    /// The player doesn't want to be led now. He is asked again when he comes home the next time.
    virtual void PutOff(TutorialScreenPlayer&) {}
    /// The screen that plays now; none between two of them.
    virtual engine::Handle<TutorialScreenPlayer> CurrentScreen() const = 0;
    // The numbers of the screen that plays now; -1 for none.
    virtual int32_t CurrentPackageID() const { return -1; }
    virtual int32_t CurrentScreenID() const { return -1; }
    virtual ::InputLocker& InputLocker() = 0;

    /// Screens stay after their last step: a switch of developers.
    static inline bool DebugLockFinishScreen = false;
};

/// None outside of the running game.
inline base::Ptr<ITutorialManager> Tutorial() { return BX::Core::SingletonManual<ITutorialManager>::Instance(); }
