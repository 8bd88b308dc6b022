#pragma once

#include "client/village/LuckHelper.h"
#include "ui/context/ContextMenuOpener.h"

/// The cards that do something for a hero, as options of a menu. What the player lacks is there too, and tells of
/// itself.
struct HeroCards {
    using Options = ContextMenuOpener::Options;

    /// More valor, now or for some time.
    static Options ForHero(int32_t hero);
    /// A die of an earlier level is thrown again. `onUsed` comes before the host hears of it.
    static Options ForDie(int32_t hero, int32_t level, SlotStatsInfoType die, const Handler<>& onUsed);
    /// Runs `spend`. A player who spends something on a visitor is asked first, once for each visitor.
    static void SpendOn(int32_t hero, const std::function<void()>& spend);
    /// The tutorial has led him to them, or there is none.
    static bool AreOpen();
};
