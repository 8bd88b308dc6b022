#pragma once

/// Restrictions that the tutorial sets for the chest screen.
struct ChestLocks {
    static inline bool IsScrollingDisabled = false;
    static inline bool IsSelectionDisabled = false; ///< the player can't select a chest
};
