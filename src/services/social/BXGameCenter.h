#pragma once

#include "base/DateTime.h"
#include "core/utils/Singleton.h"
#include "services/social/SocialNetwork.h"

/// The player's account on platforms whose operating system has game accounts.
struct ILocalUser {
    virtual ~ILocalUser() = default;
    virtual bool IsAuthenticated() const = 0;
    virtual void Authenticate(Handler<bool> onFinished) = 0;
};

/// The player's Game Center account. This platform doesn't support it, so logins always fail and the option isn't
/// offered. Main thread only.
class BXGameCenter final : public BX::Core::Singleton<BXGameCenter>, public SocialNetwork {
public:
    static constexpr base::TimeSpan AuthenticationTimeout = std::chrono::seconds(30);
    static constexpr bool IsSupported() { return false; }

    std::optional<ZR_Core::GameCenterData> CurPlayerInfo;

    // The three functions for logging in throw NotImplementedException.
    void Login() override { LoginAndGenerateSignature(); }
    void TryLogin() override { LoginAndGenerateSignature(); }
    void LoginAndGenerateSignature();
    void Logout() override { CurPlayerInfo.reset(); }
    bool IsLoggedIn() const override { return CurPlayerInfo.has_value(); }
    void IsSessionValid(Handler<bool> answer) override { answer.SafeInvoke(IsLoggedIn()); }
    Player CurrentPlayer() const override;

    /// Calls one of the handlers, immediately if the player is already authenticated. Further calls wait for the
    /// authentication in progress.
    void InvokeWithAuthentification(Handler<> onSuccess, Handler<> onFailure);

private:
    struct PendingLogin {
        Handler<> OnSuccess, OnFailure;
    };
    Duskel::Async::FireAndForget BeginTimeout(int32_t attempt);
    void FinishAuthentication(int32_t attempt, bool isSuccess);

    std::vector<PendingLogin> m_pendingLogins;
    int32_t m_attempt = 0; // to ignore late answers to earlier attempts
};
