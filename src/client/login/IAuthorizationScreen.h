#pragma once

#include "protocol/AuthorizeType.h"

/// The screens where the player logs in by himself, as the login needs them. The container of
/// UIManager::AuthorizationContainer is one.
struct IAuthorizationScreen {
    using AuthorizeType = ZR_MultiplayerCore::AuthorizeType;

    virtual ~IAuthorizationScreen() = default;
    /// The profile can't log in. With another service, the player is led there at once.
    virtual void OnLoginNeeded(AuthorizeType type) = 0;
    /// Logs in to the service, and then here with what it says.
    virtual void Login(AuthorizeType type) = 0;
    /// The screen with mail address and password is open, and repeats its login by itself.
    virtual bool IsLogInPanelShown() const = 0;
};
