#pragma once

#include "base/Errors.h"
#include "core/utils/Singleton.h"
#include "logging/AotLog.h"
#include "services/social/BrowserSignIn.h"
#include "services/social/NetworkSession.h"
#include "services/social/SocialNetwork.h"

/// An account at a service where players sign in with their browser, and which then provides their profile. T has:
///
///     static constexpr const char* Name;            // for the log
///     static constexpr const char* SessionProbe;    // a path that requires a valid token
///     Task<PlayerInfo> RequestPlayerInfo();         // throws base::Exception
///
/// Main thread only.
template <class T> class BXSocialNetwork : public BX::Core::Singleton<T>, public SocialNetwork {
public:
    template <class R = void> using Task = Duskel::Async::Task<R>;

    struct PlayerInfo {
        std::string ID, Name;
        std::string AvatarURI; ///< empty if the player has no custom picture
    };
    std::optional<PlayerInfo> CurPlayerInfo; ///< nullopt while logged out

    /// Asks the player to sign in only if the last session has expired.
    void Login() override { BeginLogin(/*canPrompt*/ true); }
    void TryLogin() override { BeginLogin(/*canPrompt*/ false); }
    /// Always asks the player to sign in.
    void ForceLogin() { BeginSignIn(); }
    void Logout() override {
        EventUserLoggedOut.SafeInvoke();
        CurPlayerInfo.reset();
        Session->SignOut();
    }
    bool IsLoggedIn() const override { return CurPlayerInfo.has_value(); }
    void IsSessionValid(Handler<bool> answer) override { BeginCheck(std::move(answer)); }
    std::string AccessToken() const { return Session->Token(); }
    Player CurrentPlayer() const override {
        if (!CurPlayerInfo) return {};
        return {.ID = CurPlayerInfo->ID,
                .Name = CurPlayerInfo->Name,
                .Token = AccessToken(),
                .AvatarURL = CurPlayerInfo->AvatarURI};
    }

protected:
    BXSocialNetwork(AuthorizeType type, std::string service, std::string scope)
        : Session(base::Make<NetworkSession>(std::move(service), std::move(scope))), m_type(type) {}

    void Init() override { Install(m_type, base::Ref<SocialNetwork>(this, /*owner*/ this)); }
    void DeInit() override {
        Remove(m_type);
        BrowserSignIn::Cancel();
    }
    Task<bool> CheckSessionAsync();

    const base::Ref<NetworkSession> Session;

private:
    using FireAndForget = Duskel::Async::FireAndForget;
    FireAndForget BeginCheck(Handler<bool> answer) { answer.SafeInvoke(co_await CheckSessionAsync()); }
    FireAndForget BeginLogin(bool canPrompt);
    FireAndForget BeginSignIn();
    FireAndForget BeginOpenSession();

    const AuthorizeType m_type;
};

template <class T> Duskel::Async::Task<bool> BXSocialNetwork<T>::CheckSessionAsync() {
    if (AccessToken().empty()) co_return false;
    try {
        co_await Session->RequestAsync(base::HttpRequest::Get(T::SessionProbe));
        co_return true;
    } catch (const base::Exception& error) {
        Aldermoor::Logging::AotLog::Warning("{Network}Token is invalid {Error}", T::Name, error.what());
        co_return false;
    }
}

template <class T> Duskel::Async::FireAndForget BXSocialNetwork<T>::BeginLogin(bool canPrompt) {
    if (co_await CheckSessionAsync())
        BeginOpenSession();
    else if (canPrompt)
        BeginSignIn();
}

template <class T> Duskel::Async::FireAndForget BXSocialNetwork<T>::BeginSignIn() {
    std::string error;
    try {
        co_await Session->SignInAsync();
    } catch (const base::Exception& failure) {
        error = failure.what();
    }
    if (error.empty()) {
        BeginOpenSession();
        co_return;
    }
    if (error == BrowserSignIn::Canceled) Logout();
    EventUserLoginFailed.SafeInvoke(error);
}

template <class T> Duskel::Async::FireAndForget BXSocialNetwork<T>::BeginOpenSession() {
    std::string error;
    try {
        CurPlayerInfo = co_await static_cast<T&>(*this).RequestPlayerInfo();
    } catch (const base::Exception& failure) {
        error = failure.what();
    }
    if (error.empty()) {
        EventUserLogined.SafeInvoke();
        co_return;
    }
    // Logged for every error, in spite of the text. The event passes the error itself.
    Aldermoor::Logging::AotLog::Error("{Network}. Requested player info but it is null", base::TypeName<T>());
    EventUserLoginFailed.SafeInvoke("Can't get player info. " + error);
}
