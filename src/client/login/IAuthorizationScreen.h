#pragma once

#include "protocol/AuthorizeType.h"

/// What the login needs from the screens for manual logins. The container in UIManager::AuthorizationContainer
/// implements this.
struct IAuthorizationScreen {
    using AuthorizeType = ZR_MultiplayerCore::AuthorizeType;

    virtual ~IAuthorizationScreen() = default;
    /// Called when the profile's data isn't enough for a login. If `type` is an external service, such as Facebook, the
    /// player is taken to its login immediately.
    virtual void OnLoginNeeded(AuthorizeType type) = 0;
    /// Logs in to the service, then uses the result to log in to the game.
    virtual void Login(AuthorizeType type) = 0;
    /// True if the screen with e-mail address and password is open. If a login has to download a new balance first,
    /// that screen repeats the login by itself.
    virtual bool IsLogInPanelShown() const = 0;
};
