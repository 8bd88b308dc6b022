#pragma once

#include "client/connection/HostSearch.h"
#include "client/connection/MainThreadQueue.h"
#include "game/data/kinds/TextMessage.h"
#include "net/masterserver/MasterServerClient.h"
#include "protocol/metagame/Account.h"
#include "protocol/metagame/Registration.h"

namespace MultiPlayerAsync {

/// One login of the player: it connects to the master server, logs in or creates an account, updates the balance and
/// finds a host for the village. If it needs the player, the login screens call the functions below.
///
/// Whatever the master server does, the login ends with a value in GameFound or a question to the player. A server that
/// doesn't answer is treated like one that can't be reached.
///
/// Source files: FindHostController.cpp finds the host, FindHostControllerAuthorization.cpp handles accounts, and
/// FindHostControllerBalance.cpp updates the balance.
class FindHostController final : public HostSearch {
public:
    using AuthorizeType = ZR_MultiplayerCore::AuthorizeType;
    using RegisterType = ZR_MultiplayerCore::RegisterType;

    static constexpr const char* Path = "master/sessions/client-session";
    // In seconds.
    static constexpr float TimeToRequest = 2;    ///< between two requests for hosts
    static constexpr float AnswerTimeout = 30;   ///< the time limit for each answer of the master server
    static constexpr float DownloadTimeout = 60; ///< between two parts of a newer balance

    /// Called at start-up, so that logins use this class.
    static void Install();

    void Init() override;
    void Tick() override;
    void DeInit() override;

    /// Called when the account is ready and no question is left.
    void StartFindHost() {
        m_findHost = true;
        m_timeToRequest = 0;
    }
    void Cancel();
    bool HostsFound = false;
    /// The maximum number of seconds that the search for a host may still take.
    int32_t EstimatedTime() const { return static_cast<int32_t>(WaitTime - m_curWaitTime); }
    /// Can be called on any thread. The action runs in the next Tick.
    void ExecuteInMainThread(base::Action action) { m_executeInMainThread.Add(std::move(action)); }

    // ---- Logins. They raise EventAuthorizationSuccess or EventAuthorizationFailed, unless the connection fails.

    void AuthorizeAccountByID(int32_t playerId, const std::string& playerPassword);
    void AuthorizeAccountByEmail(const std::string& playerEmail, const std::string& playerPassword);
    void AuthorizeAccountByToken(int32_t playerId, const std::string& token);
    void AuthorizeAccountByFacebook(const std::string& facebookID, const std::string& facebookToken);
    void AuthorizeAccountByVK(const std::string& vkID, const std::string& vkToken);
    void AuthorizeAccountByGameCenter(const ZR_Core::GameCenterData& centerData);
    void AuthorizeAccountByAppleID(const ZR_Core::AppleCredentialsData& credentials);
    void AuthorizeAccountByZl(); ///< with an account at Zelmora; no screen offers this
    /// The last method that was tried. After a login with Apple, it is Token.
    AuthorizeType LastAuthorizeType() const noexcept { return m_lastAuthorizeType; }

    // ---- New accounts, followed by a login

    /// Creates an account without asking the player. Only the profile knows its password.
    void RegisterAccount();
    void RegisterAccountEmail(const std::string& playerName, const std::string& playerPassword,
                              const std::string& email);
    void RegisterAccountFacebook(const std::string& playerName, const std::string& playerPassword,
                                 const std::string& facebookID, const std::string& facebookToken,
                                 const std::string& facebookAvatarURL);
    void RegisterAccountApple(const std::string& playerName, const std::string& playerPassword,
                              const ZR_Core::AppleCredentialsData& appleCredentialsData);

    // ---- The password and the e-mail address

    void ForgotPassword(const std::string& mail);
    bool ResendMail(); ///< false if it isn't possible now
    void ChangeMail(const std::string& newEmail, const std::string& password);

    // ---- Events

    ActionNative<TextMessage> EventAuthorizationFailed, EventRegistrationFailed;
    ActionNative<> EventShowEmailActivation;
    // TextMessage::None means success.
    ActionNative<TextMessage> EventForgotPasswordResult, EventEmailChanged;

private:
    using MasterServerClient = BX::MasterServer::Client::MasterServerClient;
    using AuthorizeAnswer = base::Ref<ZR_MultiplayerCore::CmdAuthorizeAnswerDesc>;
    using RegisterAnswer = base::Ref<ZR_MultiplayerCore::CmdRegisterAccountAnswerDesc>;
    struct SinglePlayerAdapter;

    // The connection.
    void StartNetworking();
    void StopNetworking();
    void OnMasterServerClientStarted();
    void OnMasterServerClientConnectFailed(std::optional<int64_t> statusCode);
    void OnMasterServerClientStopped();
    void OnMasterServerClientConnectionLost();
    void OnOldVersion(BX::MasterServer::CmdConnectedToMasterServerDesc::ResultType result);
    void Fail(NetworkConnectionResult result, const std::string& error);
    void Finish(NetworkConnectionResult result);

    // The host.
    void OnHostsFound();
    void OnHostsNotFound(BX::MasterServer::FindHostsResult result);
    void SearchHost(float deltaTime);

    // Accounts.
    void LogInAutomatically();
    void LogInWith(AuthorizeType type, const std::string& linkedAccount);
    void SetLastAuthorizeType(AuthorizeType type);
    /// Sends the request and waits for the answer. `fill` adds the data for the type.
    template <class F> void Authorize(AuthorizeType type, F fill);
    void RemoveLogins(AuthorizeType types);
    /// Repeats the last login with the same method.
    void RepeatAuthorize();
    void Register(base::Ref<ZR_MultiplayerCore::CmdRegisterAccountDesc> registration, const std::string& password);
    void OnCmdAuthorizedAnswer(const AuthorizeAnswer& answer);
    void OnAuthorizeRespondInMainThread(const AuthorizeAnswer& answer);
    void OnAuthorized(const ZR_MultiplayerCore::AuthorizeResult& result);
    void OnNotAuthorized(const AuthorizeAnswer& answer);
    void OnCmdRegisterAnswer(const RegisterAnswer& answer);
    void OnRegisterResponseInMainThread(const RegisterAnswer& answer);
    void OnCmdForgotPasswordAnswer(const base::Ref<ZR_MultiplayerCore::CmdForgotPasswordAnswerDesc>& answer);
    void OnCmdChangeEmailAnswer(const base::Ref<ZR_MultiplayerCore::CmdChangeEmailAnswerDesc>& answer);

    // The balance.
    bool LoadBalance();
    void DownloadBalance(const ZR_MultiplayerCore::ClientRemoteConfiguration& configuration);
    Duskel::Async::FireAndForget DownloadBalanceAsync(ZR_MultiplayerCore::ClientRemoteConfiguration configuration);
    void OnBalanceDownloaded(int32_t version, const std::string& error);

    AuthorizeType m_lastAuthorizeType{};
    bool m_hasTriedToken = false;
    std::string m_newPassword; // of the account that is being created
    bool m_findHost = false;   // a search for a host is running
    float m_curWaitTime = 0;
    std::optional<float> m_timeToRequest; // empty while the master server hasn't answered
    MainThreadQueue m_executeInMainThread;

    std::optional<float> m_timeoutLeft; // set while an answer or a part of the balance is expected
    base::TimeSpan m_lastTick;
    base::CancellationSource m_download;
    bool m_hasLostBalance = false; // the stored balance was missing or damaged
    Subscriptions m_searchEvents, m_sessionEvents, m_answerEvents;
};

}
