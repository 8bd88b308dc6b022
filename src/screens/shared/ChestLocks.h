#pragma once

/// What the tutorial keeps the player from on the screen where his chests open.
struct ChestLocks {
    static inline bool IsScrollingDisabled = false;
    static inline bool IsSelectionDisabled = false; ///< he can't choose one
};
