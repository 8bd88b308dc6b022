#pragma once

#include "async/Task.h"
#include "base/Action.h"
#include "base/Errors.h"
#include "base/HttpMessage.h"
#include "base/Json.h"
#include "core/collections/BXDictionary.h"

/// The player didn't sign in. The message is the reason, or "canceled" if the player cancelled the sign-in.
BASE_EXCEPTION(SignInException, base::Exception, "canceled")

/// Lets players sign in to a service with their own browser, which is redirected to a local port at the end: OAuth 2
/// with PKCE. Meanwhile ISignInNotice is shown, where the player can cancel. A new sign-in cancels the previous one.
/// Main thread only.
struct BrowserSignIn {
    static constexpr const char* Canceled = "canceled";

    /// Returns the service's token response, which includes "access_token". The authorization code is added as "code".
    /// `service` is a name in the settings of external services, `scope` the permissions that the game requests. Throws
    /// SignInException.
    static Duskel::Async::Task<base::Json> AuthorizeAsync(std::string service, std::string scope);
    /// Opens any page of the service. Returns the parameters with which the service redirects the browser back to the
    /// game, and the "redirect_uri" itself. Throws SignInException.
    static Duskel::Async::Task<BXDictionary<std::string, std::string>>
    ShowPageAsync(std::string service, std::string path, base::HttpForm fields);
    static void Cancel();
};

/// Tells the player to continue in the browser. If the page was closed, it can be reopened any number of times.
struct ISignInNotice {
    virtual ~ISignInNotice() = default;
    virtual void Show(base::Action openAgain, base::Action onCancel) = 0;
    virtual void ShowNoBrowser() = 0;
    virtual void Hide() = 0;
};
