#pragma once

#include "async/Task.h"
#include "base/Action.h"
#include "client/login/AuthorizationUtils.h"
#include "core/utils/Singleton.h"

/// Sign in with Apple on devices of other manufacturers, using the player's browser. The screens only offer it while an
/// object of this class exists. Currently, only tests create one.
class AppleSignIn final : public base::Object, public IAppleAuthorization {
public:
    using OnSuccess = Handler<const ZR_Core::AppleCredentialsData&>;
    using OnFailure = Handler<const Failure&>;

    void Login(OnSuccess onSuccess, OnFailure onFailure) override {
        BeginLogin(std::move(onSuccess), std::move(onFailure));
    }
    void Update() override;
    void ShowFailure(const Failure& failure) override { AuthorizationUtils::HandleAppleLoginError(failure); }

private:
    Duskel::Async::FireAndForget BeginLogin(OnSuccess onSuccess, OnFailure onFailure);

    base::Action m_answer; // called in the next Update
    const BX::Core::Registered<IAppleAuthorization> m_registered{*this};
};
