#pragma once

#include "village/session/TutorialController.h"

/// Battles against bots on the player's own machine. The client notifies the host when one has ended, and both count it
/// for tasks.
struct TrainingBattles {
    /// Each battle counts as this tutorial package, which has no lesson and can be finished any number of times.
    static constexpr int32_t PackageID = 12;
    static constexpr char EndEventName[] = "training_battle_ended"; ///< in the events for the host

    static void CountBattle(TutorialController& tutorial) { tutorial.EventPackageFinished.SafeInvoke(PackageID); }
};
