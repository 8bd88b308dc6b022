#pragma once

#include "core/math/SmallVectors.h"
#include "core/utils/CallIfRegistered.h"

/// Settings of the developer menu, which last until the game exits.
struct DeveloperSwitches {
    static inline bool AllowPremiumDeletion = false; ///< premium heroes can be dismissed
    static inline bool ForceSkipAutoLogin = false;   ///< new players see the login screen
};

/// The developer menu, as the game sees it. It registers itself as SingletonManual.
struct IDeveloperMenu {
    virtual ~IDeveloperMenu() = default;
    // Create and delete the menu, when the client starts and ends.
    virtual void Open() = 0;
    virtual void Close() = 0;
    /// Called after a login. Only developers can use the menu, unless its template enables it for everybody.
    virtual void OnLogin(bool isDeveloper) = 0;
    /// True if the menu covers this point, in pixels.
    virtual bool IsPositionOverMenu(Vector2f point) const = 0;
};
