#pragma once

#include "async/Task.h"
#include "base/Action.h"
#include "base/Errors.h"
#include "base/HttpMessage.h"
#include "base/Json.h"
#include "core/collections/BXDictionary.h"

/// The player didn't sign in, and the message says why: "canceled" when he didn't want to.
BASE_EXCEPTION(SignInException, base::Exception, "canceled")

/// The player signs in at a service with his own browser, which comes back to a port of this machine: OAuth 2 with
/// PKCE. Until the service has said all he sees ISignInNotice, where he can give up. There is one such question at a
/// time, and the next one ends it. Main thread only.
struct BrowserSignIn {
    static constexpr const char* Canceled = "canceled";

    /// Gives what the service gives for him, "access_token" in the first place, and the "code" that it was for. The
    /// service is a name that OutsideServices knows, and the scope is what the game wants to know of him. Throws
    /// SignInException.
    static Duskel::Async::Task<base::Json> AskAsync(std::string service, std::string scope);
    /// Any page there. Gives what it adds to the "redirect_uri" where it sends the browser back, and that address.
    /// Throws SignInException.
    static Duskel::Async::Task<BXDictionary<std::string, std::string>>
    ShowPageAsync(std::string service, std::string path, base::HttpForm fields);
    static void GiveUp();
};

/// Tells the player to go on in his browser. Who has closed the page can have it opened again, any number of times.
struct ISignInNotice {
    virtual ~ISignInNotice() = default;
    virtual void Show(base::Action openAgain, base::Action onCancel) = 0;
    virtual void TellNoBrowser() = 0;
    virtual void Hide() = 0;
};
