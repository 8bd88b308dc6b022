#pragma once

#include "protocol/AuthorizeType.h"

/// The screens for manual logins, as the login needs them. The container in UIManager::AuthorizationContainer
/// implements this.
struct IAuthorizationScreen {
    using AuthorizeType = ZR_MultiplayerCore::AuthorizeType;

    virtual ~IAuthorizationScreen() = default;
    /// Called when the profile's data isn't enough for a login. For another service, the player is taken to its login
    /// immediately.
    virtual void OnLoginNeeded(AuthorizeType type) = 0;
    /// Logs in to the service, then uses the result to log in to the game.
    virtual void Login(AuthorizeType type) = 0;
    /// True if the screen with e-mail address and password is open. It repeats its login by itself.
    virtual bool IsLogInPanelShown() const = 0;
};
