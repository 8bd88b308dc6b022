#pragma once

#include "client/village/LuckHelper.h"
#include "ui/context/ContextMenuOpener.h"

/// Menu options for cards that can be used on a character. They include cards that the player doesn't have, which open
/// their description.
struct HeroCardOptions {
    using Options = ContextMenuOpener::Options;

    /// Cards that give the character valor (experience), or let it earn more valor for some time.
    static Options ForHero(int32_t hero);
    /// Cards that throw a die of an earlier level again. `onUsed` is called before the host is notified.
    static Options ForDie(int32_t hero, int32_t level, SlotStatsInfoType die, const Handler<>& onUsed);
    /// Runs `spend`. Before the player first spends something on a character on trial, asks them to confirm.
    static void ConfirmAndSpend(int32_t hero, const std::function<void()>& spend);
};
