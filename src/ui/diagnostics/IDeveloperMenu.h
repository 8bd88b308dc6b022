#pragma once

#include "core/math/SmallVectors.h"
#include "core/utils/Ask.h"

/// What the developers' menu changes in the game until the program ends.
struct DeveloperSwitches {
    static inline bool AllowPremiumDeletion = false; ///< premium heroes can be dismissed, too
    static inline bool ForceSkipAutoLogin = false;   ///< new players are asked who they are
};

/// The developers' menu, as the game sees it. It registers itself as SingletonManual.
struct IDeveloperMenu {
    virtual ~IDeveloperMenu() = default;
    // With the client.
    virtual void Open() = 0;
    virtual void Close() = 0;
    /// Somebody has logged in. Who is no developer gets what the program began with.
    virtual void OnLogin(bool isDeveloper) = 0;
    /// Whether it takes a click there, in pixels of the screen.
    virtual bool IsPositionOverMenu(Vector2f point) const = 0;
};
