#pragma once

#include "village/session/TutorialController.h"

/// What the player fights alone against bots, on his own machine. His client tells the host when one has come to its
/// end, and both count it for tasks.
struct TrainingBattles {
    /// Each is a package of the tutorial without a lesson, which he finishes again and again.
    static constexpr int32_t PackageID = 12;
    static constexpr char EventOfEnd[] = "training_battle_ended"; ///< in the events for the host

    static void Count(TutorialController& tutorial) { tutorial.EventPackageFinished.SafeInvoke(PackageID); }
};
