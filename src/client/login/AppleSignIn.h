#pragma once

#include "async/Task.h"
#include "base/Action.h"
#include "client/login/AuthorizationUtils.h"
#include "core/utils/Singleton.h"

/// Sign in with Apple on a device that isn't Apple's: in the player's browser. Its buttons are there as long as this
/// is, and the game offers none by itself.
class AppleSignIn final : public base::Object, public IAppleAuthorization {
public:
    using OnSuccess = Handler<const ZR_Core::AppleCredentialsData&>;
    using OnFailure = Handler<const Failure&>;

    void Login(OnSuccess onSuccess, OnFailure onFailure) override {
        BeginLogin(std::move(onSuccess), std::move(onFailure));
    }
    void Update() override;
    void TellFailure(const Failure& failure) override { AuthorizationUtils::HandleAppleLoginError(failure); }

private:
    Duskel::Async::FireAndForget BeginLogin(OnSuccess onSuccess, OnFailure onFailure);

    base::Action m_answer; // for the next Update
    const BX::Core::Registered<IAppleAuthorization> m_registered{*this};
};
