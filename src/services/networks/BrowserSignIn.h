#pragma once

#include "async/Task.h"
#include "base/Action.h"
#include "base/Cancellation.h"
#include "base/Errors.h"

/// Where the player signs in.
struct SignInPage {
    std::string Service; ///< a name that OutsideServices knows
    std::string Scope;   ///< what the game wants to know of him
};

/// What the service has given for him. It becomes a token at its "token", once.
struct SignInCode {
    std::string Code;
    std::string Verifier; ///< shows that this game has asked for it
    std::string RedirectUri;
};

/// The message says why: "canceled" when the player didn't want to.
BASE_EXCEPTION(SignInException, base::Exception, "canceled")

/// The player signs in with his own browser, which comes back with a code to a port of this machine: OAuth 2 with PKCE.
struct BrowserSignIn {
    /// Meanwhile the player sees ISignInNotice, where he can give up. Throws SignInException.
    static Duskel::Async::Task<SignInCode> AskAsync(SignInPage page, base::CancellationToken token = {});
};

/// Tells the player to go on in his browser.
struct ISignInNotice {
    virtual ~ISignInNotice() = default;
    virtual void Show(base::Action onCancel) = 0;
    virtual void Hide() = 0;
};
