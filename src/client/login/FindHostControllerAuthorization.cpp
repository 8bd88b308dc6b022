/*
 * Logs the player in, creates accounts, and handles passwords and e-mail addresses. Except for
 * ResendMail, a request subscribes to its answer, sets the timeout and is sent; the answer's
 * handler drops the subscription and queues the rest, which clears the timeout and uses the
 * result. A new connection enters at LogInAutomatically, which uses a stored login, asks the
 * player or registers an account. A registration leads to a login by ID, and a successful login to
 * a battle, the search for a host or a question about the e-mail address. These steps share the
 * account stored in the profile and m_lastAuthorizeType, which tells the handlers which method an
 * answer belongs to.
 */
#include "app/device/BXInfoHelperCombo.h"
#include "app/launch/MainManagerBase.h"
#include "app/profile/Profile.h"
#include "app/texts/TextManager.h"
#include "client/connection/ApiGateway.h"
#include "client/connection/BattleHost.h"
#include "client/connection/HostAnswers.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/login/FindHostController.h"
#include "client/login/IAuthorizationScreen.h"
#include "client/village/VillageHandlers.h"
#include "core/utils/CallIfRegistered.h"
#include "game/data/util/ZRStringUtils.h"
#include "game/data/web/HttpUtils.h"
#include "game/data/web/ZRCryptoUtils.h"
#include "logging/AotLog.h"
#include "services/analytics/IAnalytics.h"
#include "services/social/SocialNetwork.h"
#include "services/support/LogEventController.h"
#include "services/support/NewPlayerLog.h"
#include "ui/diagnostics/IDeveloperMenu.h"
#include "ui/manager/UIManager.h"

// The player's account: logins, new accounts and the other account functions of the master server.

namespace MultiPlayerAsync {

using namespace ZR_MultiplayerCore;
using Aldermoor::Logging::AotLog;
using BX::Network::CmdDesc;
using ZR_Core::ZRCryptoUtils;

// Returns a reference into the profile, so a change is visible everywhere at once but has to be
// followed by Save to be kept.
static AuthenticationSettings& Stored() { return Profile::Instance().AuthenticationSettings; }
static void Save() { Profile::Instance().SaveAuthenticationSettings(); }

// Throws if there is no encrypted result, so the request isn't sent. In a queued action, such as
// an automatic registration, Tick catches the exception and ends the login through Fail.
static base::Bytes EncryptPassword(const std::string& text) {
    auto secret = ZRCryptoUtils::Encrypt(base::AsBytes(text), ZR_Core::DataType::Password);
    if (!secret) throw base::InvalidOperationException("A password can't be encrypted.");
    return *std::move(secret);
}

static void ShowAuthorization() { UIManager::Instance().TryShowAuthorization(); }
/// Asks the player to log in manually.
static void RequestLogin(AuthorizeType type) {
    // Comes first so that the container can hold the screen by the time it is looked up. If it
    // holds no login screen, nothing more happens.
    ShowAuthorization();
    if (auto* screen = UIManager::AuthorizationContainer.As<IAuthorizationScreen>()) screen->OnLoginNeeded(type);
}

// ---- Login with the data in the profile

static bool HasPassword() {
    // Both kinds of login use the one stored password. Flags with just PlayerEmail set give true;
    // flags with just Token or Facebook give false.
    return (Stored().AvailableAuthorizeServices & (AuthorizeType::PlayerID | AuthorizeType::PlayerEmail)) !=
           AuthorizeType();
}

// Sends the first login that the profile offers, and no other. OnNotAuthorized calls this again
// after a rejected token, and m_hasTriedToken then leads to a different choice: with PlayerID and
// Token stored, the first call sends the token and the second one the ID and password. The
// exchange stands last in the condition, so the flag is set only if the token is really used.
void FindHostController::LogInAutomatically() {
    const auto& account = Stored();
    // The server checks the token of the last login immediately, but may delay a password, to slow down guessing.
    if (HasPassword() && !account.PlayerToken.empty() && !std::exchange(m_hasTriedToken, true))
        return AuthorizeAccountByToken(account.PlayerID, account.PlayerToken);

    const AuthorizeType available = account.AvailableAuthorizeServices;
    const auto canUse = [&](AuthorizeType type, const char* name) {
        const bool isAvailable = (available & type) != AuthorizeType();
        if (isAvailable) AotLog::Information("Continue to authorize with {Type} after master connection", name);
        return isAvailable;
    };
    using enum AuthorizeType;
    if (canUse(PlayerID, "PlayerID")) return AuthorizeAccountByID(account.PlayerID, account.PlayerPassword);
    if (canUse(PlayerEmail, "Email")) return AuthorizeAccountByEmail(account.PlayerEmail, account.PlayerPassword);
    if (canUse(Token, "token")) return AuthorizeAccountByToken(account.PlayerID, account.PlayerToken);
    if (canUse(Apple, "apple")) { // the token from the last login is no longer valid
        // The argument is the full set of flags, so all stored logins go, including Game Center
        // and the others below. This point is reached only without the Token flag, because the
        // line for the token returns first.
        RemoveLogins(available);
        Stored().AppleCredentialsData = {};
        Save();
        return RequestLogin(Apple);
    }
    if (canUse(GameCenter, "GameCenter")) return LogInWith(GameCenter, account.PlayerGameCenter);
    if (canUse(Facebook, "Facebook")) return LogInWith(Facebook, account.PlayerFacebook);
    if (canUse(Vkontakte, "Vkontakte")) return LogInWith(Vkontakte, account.PlayerVK);

    LogNewPlayerEvent("OnLoginNeeded_PlayerEmail");
    // No stored login is left. A new account is created without a question, unless the profile or
    // the developer switch rules that out.
    if (account.IsAutoRegistrationSkipped || DeveloperSwitches::ForceSkipAutoLogin)
        RequestLogin(PlayerEmail);
    else
        RegisterAccount();
}

/// Logs the player in immediately if their session at the other service is still valid.
void FindHostController::LogInWith(AuthorizeType type, const std::string& linkedAccount) {
    ShowAuthorization();
    const auto network = SocialNetwork::Find(type);
    // The linked account is only checked for being present; its value isn't sent. If it or the
    // service is missing, this login can't work, so the flags are cleared and the player is asked.
    if (linkedAccount.empty() || !network) {
        Stored().AvailableAuthorizeServices = {};
        return RequestLogin(type);
    }
    // The service may answer after this function has returned. The captured Ref keeps the
    // controller alive until then, so Complete can still be read.
    const auto proceed = [self = base::Ref(this), type](bool isValid) {
        if (self->Complete || !UIManager::Inited()) return; // the game has been restarted
        ShowAuthorization();
        // Looked up when the answer arrives, because the screen from the start of the check may be
        // gone. Without a screen, even a valid session ends in RequestLogin.
        auto* const screen = UIManager::AuthorizationContainer.As<IAuthorizationScreen>();
        if (isValid && screen)
            screen->Login(type);
        else
            RequestLogin(type);
    };
    // Game Center's state is known at once, while the other services report theirs through the
    // callback.
    if (type == AuthorizeType::GameCenter)
        proceed(network->IsLoggedIn());
    else
        network->IsSessionValid(proceed);
}

// Keeps the field and the analytics in step. The handlers of the answers and RepeatAuthorize read
// the field, so it has to be set before a request is sent.
void FindHostController::SetLastAuthorizeType(AuthorizeType type) {
    m_lastAuthorizeType = type;
    CallIfRegistered(&IAnalytics::SetSignupMethod, base::EnumText(type));
}

void FindHostController::RemoveLogins(AuthorizeType types) {
    auto& available = Stored().AvailableAuthorizeServices;
    // Clears the given flags and keeps the others: if 5 were stored and 4 were to go, 5 & ~4 would
    // leave 1. Saving is left to the caller.
    available = AuthorizeType(int32_t(available) & ~int32_t(types));
}

// ---- Logins

template <class F> void FindHostController::Authorize(AuthorizeType type, F fill) {
    MultiPlayerManager::Instance().ResetTokenUpdater();
    // Ends the wait for earlier answers, so a second attempt before the first answer doesn't
    // register the handler twice.
    m_answerEvents.Clear();
    m_answerEvents.Add(CmdAuthorizeAnswer::EventExecute, Method<&FindHostController::OnCmdAuthorizedAnswer>(this));
    const auto& account = Stored();
    auto request = CmdDesc::Get<CmdAuthorizeDesc>();
    request->AuthorizeType = type;
    request->UpdateVersion = account.UpdateVersion;
    request->BattleExitToken = account.BattleExitToken;
    // The stored ID and token go into each request as a starting point. fill runs afterwards and
    // may replace them, as the logins by ID and by token do.
    request->ID = account.PlayerID;
    request->Token = account.PlayerToken;
    fill(*request);
    SetLastAuthorizeType(type);
    // OnAuthorizeRespondInMainThread clears this. If no answer comes within 30 seconds, Tick ends
    // the login through Fail.
    m_timeoutLeft = AnswerTimeout;
    MasterServerClient::Instance().Send(std::move(request));
}

void FindHostController::AuthorizeAccountByID(int32_t playerId, const std::string& playerPassword) {
    // Authorize calls the function before it returns, so capturing the arguments by reference is
    // enough here and in the logins below.
    Authorize(AuthorizeType::PlayerID, [&](CmdAuthorizeDesc& request) {
        request.ID = playerId;
        request.Password = playerPassword;
    });
}

void FindHostController::AuthorizeAccountByEmail(const std::string& playerEmail, const std::string& playerPassword) {
    Authorize(AuthorizeType::PlayerEmail, [&](CmdAuthorizeDesc& request) {
        request.Mail = playerEmail;
        request.Password = playerPassword;
    });
}

// Also serves players who once logged in with Apple: their Token flag is stored too, and
// LogInAutomatically looks at it before the Apple flag.
void FindHostController::AuthorizeAccountByToken(int32_t playerId, const std::string& token) {
    AotLog::Warning("Authorizing by token");
    Authorize(AuthorizeType::Token, [&](CmdAuthorizeDesc& request) {
        request.ID = playerId;
        request.Token = token;
    });
}

void FindHostController::AuthorizeAccountByFacebook(const std::string& facebookID, const std::string& facebookToken) {
    Authorize(AuthorizeType::Facebook, [&](CmdAuthorizeDesc& request) {
        request.FacebookData = ZR_Core::FacebookData(facebookID, facebookToken, "");
    });
}

void FindHostController::AuthorizeAccountByVK(const std::string& vkID, const std::string& vkToken) {
    Authorize(AuthorizeType::Vkontakte,
              [&](CmdAuthorizeDesc& request) { request.VKData = ZR_Core::VKData(vkID, vkToken, ""); });
}

void FindHostController::AuthorizeAccountByGameCenter(const ZR_Core::GameCenterData& centerData) {
    Authorize(AuthorizeType::GameCenter, [&](CmdAuthorizeDesc& request) { request.GameCenterData = centerData; });
}

void FindHostController::AuthorizeAccountByAppleID(const ZR_Core::AppleCredentialsData& credentials) {
    AotLog::Warning("Authorizing by apple");
    Authorize(AuthorizeType::Apple, [&](CmdAuthorizeDesc& request) { request.AppleCredentialsData = credentials; });
}

void FindHostController::AuthorizeAccountByZl() {
    // This type needs nothing beyond the fields that Authorize fills for all logins.
    Authorize(AuthorizeType::Zelmora, [](CmdAuthorizeDesc&) {});
}

// Only the type of the last login is remembered, so its data is read again: from the profile, or
// from the service's current player for Facebook, Vkontakte and Game Center.
void FindHostController::RepeatAuthorize() {
    AotLog::Warning("Continue to authorize with {Type} after balance downloaded", m_lastAuthorizeType);
    const auto& account = Stored();
    // If the service can't be found, an empty player is used. The request still goes out, and the
    // server's answer decides.
    const auto player = [this] {
        const auto network = SocialNetwork::Find(m_lastAuthorizeType);
        return network ? network->CurrentPlayer() : SocialNetwork::Player();
    };
    switch (m_lastAuthorizeType) {
        using enum AuthorizeType;
    case PlayerID: return AuthorizeAccountByID(account.PlayerID, account.PlayerPassword);
    case PlayerEmail: return AuthorizeAccountByEmail(account.PlayerEmail, account.PlayerPassword);
    case Facebook: return AuthorizeAccountByFacebook(player().ID, player().Token);
    case Vkontakte: return AuthorizeAccountByVK(player().ID, player().Token);
    case GameCenter: return AuthorizeAccountByGameCenter(player().GameCenter);
    case Zelmora: return AuthorizeAccountByZl();
    case Apple: return AuthorizeAccountByAppleID(account.AppleCredentialsData);
    case Token: return AuthorizeAccountByToken(account.PlayerID, account.PlayerToken);
    }
    // Each case returns, so this is reached by a value without a case, such as a combination of
    // flags.
    throw base::Exception("Unknown authorize type " + base::EnumText(m_lastAuthorizeType));
}

// ---- Answers of the master server

void FindHostController::OnCmdAuthorizedAnswer(const AuthorizeAnswer& answer) {
    LogNewPlayerEvent("OnCmdAuthorizedAnswer_" + base::EnumText(answer->Error));
    auto* const logs = LogEventController::TryInstance();
    if (logs && answer->Error == TextMessage::None)
        logs->ProcessMemoryLogControllerParameters(answer->Result.DebugLogInterval, answer->Result.DebugLogTime);
    // Drops the subscription before the result is used, so a second answer to the same request
    // isn't handled.
    m_answerEvents.Clear();
    // Has to be set before the queued action runs, because that may start the download.
    HTTP::Utils::UpdateServerUrl = ApiGateway::Url("support"); // this server provides the balance
    // The action copies the Ref, which keeps the answer alive until Tick runs it.
    ExecuteInMainThread([this, answer] { OnAuthorizeRespondInMainThread(answer); });
}

void FindHostController::OnAuthorizeRespondInMainThread(const AuthorizeAnswer& answer) {
    m_timeoutLeft.reset();
    // The key is set before the error is examined, since a refusal with InvalidUpdateVersion leads
    // to a download of the balance too.
    ZRCryptoUtils::SetBalancePublicKey(answer->Conf.BalancePublicKey);
    Stored().BalancePublicKey = answer->Conf.BalancePublicKey;
    // Even a successful login counts only once the balance can be loaded. Otherwise the balance is
    // downloaded and the login repeated, and OnAuthorized runs for the later answer. After an
    // error, LoadBalance isn't called at all.
    if (answer->Error == TextMessage::None && !LoadBalance())
        DownloadBalance(answer->Conf);
    else if (answer->Error == TextMessage::None)
        OnAuthorized(answer->Result);
    else
        OnNotAuthorized(answer);
}

/// Players who log in with Apple receive a token, which is used for their next logins.
static AuthorizeType ToStoredLogins(AuthorizeType type) {
    // The Apple flag stays beside Token so that, once the token is rejected and its flag removed,
    // LogInAutomatically still knows to ask for a login with Apple.
    return type == AuthorizeType::Apple ? AuthorizeType::Apple | AuthorizeType::Token : type;
}

// Overwrites the stored values even with empty ones, so a service that the server no longer lists
// is unlinked here as well. The password, the flags and Save are left to the callers.
static void StoreAccount(const ZR_Core::AccountDesc& account) {
    auto& stored = Stored();
    stored.PlayerID = account.ID;
    stored.PlayerToken = account.Token;
    stored.TokenExpires = account.Expires;
    stored.PlayerEmail = account.Mail;
    stored.PlayerEmailActivated = account.Activated;
    stored.PlayerFacebook = account.FacebookID;
    stored.PlayerVK = account.VKID;
    stored.PlayerGameCenter = account.GameCenterID;
}

/// Logs in to the other services again, so that the game can use them.
static void LogInToNetworks() {
    for (const AuthorizeType type : {AuthorizeType::Facebook, AuthorizeType::Vkontakte, AuthorizeType::GameCenter}) {
        const auto network = SocialNetwork::Find(type);
        const bool isLinked = (Stored().AvailableAuthorizeServices & type) != AuthorizeType();
        // Skips a service that can't be found, isn't among the stored logins or is already logged
        // in. The login to the game doesn't wait for the outcome.
        if (network && isLinked && !network->IsLoggedIn()) network->TryLogin();
    }
}

// Brings the profile up to date before it tells the listeners, then takes one of three ways: into
// a battle, on to the search for a host, or to the question about the e-mail address.
void FindHostController::OnAuthorized(const AuthorizeResult& result) {
    static int32_t emailConfirmationShownForAccount = 0; // static, since each restart creates a new controller

    AotLog::Information("Authorization successful: {Type}", m_lastAuthorizeType);
    auto& settings = Profile::Instance().MiscSettings;
    settings.CurrentControlType = result.PlayerInfo.InputType;
    settings.CurrentCameraType = result.PlayerInfo.CameraInputType;
    settings.AccountExtra = result.AccountExtra;

    auto& stored = Stored();
    // Adds to the flags: a player with PlayerID who now uses Facebook keeps both. It has to run
    // before the type changes below, or a login with Apple would store only Token.
    stored.AvailableAuthorizeServices = stored.AvailableAuthorizeServices | ToStoredLogins(m_lastAuthorizeType);
    if (m_lastAuthorizeType == AuthorizeType::Apple) {
        AotLog::Warning("Changed authorization type to token!");
        SetLastAuthorizeType(AuthorizeType::Token);
    }
    StoreAccount(result.AccountInfo);
    stored.PlayerName = result.PlayerInfo.Name;
    // Skipped if there is no main manager or if it is of another type, which has no such flag.
    if (const auto manager = BX::Core::SingletonManual<IMainManager>::Instance())
        if (auto* core = dynamic_cast<Vevozu::Engine::MainManagerCore*>(manager.Get()))
            core->IsNeedStayInBattleQueue = result.IsInLobbyDisconnectQueue;
    // Listeners can already read the new account from the profile, although it is saved only
    // afterwards.
    EventAuthorizationSuccess.SafeInvoke(result);
    LogInToNetworks();
    Save();

    // The player belongs in a battle, so no host is searched for. Returning here also skips
    // ClearBH below.
    if (result.BattleHostInfo && MultiPlayerManager::Instance().BattleHost()) {
        UIManager::Instance().TryHideAuthorization();
        MultiPlayerManager::Instance().BattleHost()->StartBattle(*result.BattleHostInfo, /*updateBattleInfo*/ true);
        return Finish(NetworkConnectionResult::InBattle);
    }
    stored.ClearBH();
    Save();
    const auto& account = result.AccountInfo;
    // Asks once for an account until another one is asked about. If account 7 has an unconfirmed
    // address, the first login shows the question; after a restart of the login, 7 equals the
    // remembered ID and the search begins.
    if (account.ID == emailConfirmationShownForAccount || account.Mail.empty() || account.Activated) {
        UIManager::Instance().TryHideAuthorization();
        return StartFindHost();
    }
    // StartFindHost isn't called on this path: the search waits until the question has been dealt
    // with.
    emailConfirmationShownForAccount = account.ID;
    ShowAuthorization();
    EventShowEmailActivation.SafeInvoke();
}

/// Deletes only logins that can't work any more, so that they aren't tried again.
void FindHostController::OnNotAuthorized(const AuthorizeAnswer& answer) {
    const TextMessage error = answer->Error;
    AotLog::Warning("Authorization failed: {Error}", error);
    switch (error) {
        using enum TextMessage;
    // Not a refusal of the account: the balance is out of date. The player gets no error message,
    // because the login goes on after the download.
    case InvalidUpdateVersion: return DownloadBalance(answer->Conf);
    case TokenIsExpired:
    case TokenIsNotValid:
        // Only the token is given up. With a password in the profile the login continues silently,
        // as LogInAutomatically tries a token just once; without one, the failure is reported
        // below.
        RemoveLogins(AuthorizeType::Token);
        Save();
        if (HasPassword()) return LogInAutomatically();
        break;
    case AppleIdentityTokenIsNotValid:
    case AppleIdentityTokenExpired:
    case AppleAuthorizationCodeIsNotValid:
    case AppleAuthorizationCodeExpired:
        Stored().AvailableAuthorizeServices = {}; // contained only Apple
        Stored().AppleCredentialsData = {};
        Save();
        break;
    // Expected refusals. The stored logins stay as they are, and unlike the default case nothing
    // goes to the error log.
    case WrongPassword:
    case FacebookAccoundNotExist:
    case GameCenterAccountNotExist:
    case VKAccoundNotExist:
    case YouAccountBanned:
    case NoSuchZlID:
    case InvalidZlTimestamp:
    case AppleUserAccountDoesNotExist:
    case GameCenterDeprecated:
    case VkDeprecated: break;
    default: AotLog::Error("Auth failed {Error}", error); // unexpected: maybe the server has a problem
    }
    // Shown before the event is raised, so that the login screen is there when the listeners
    // react.
    ShowAuthorization();
    EventAuthorizationFailed.SafeInvoke(error);
}

// ---- New accounts

/// Until the new account exists, the profile keeps the previous account's password, which may be stored nowhere else.
void FindHostController::Register(base::Ref<CmdRegisterAccountDesc> registration, const std::string& password) {
    TrackEvent(
        ZRAppsFlyerEvents::AccountRegistrationAttempt,
        {{"registration_type", base::EnumText(registration->RegisterType)}, {"user_name", registration->UserName}});
    // Encrypting may throw, so it comes before the new password is remembered and before the
    // subscriptions change.
    registration->Password = EncryptPassword(password);
    // Waits here for the answer. Only a successful one moves it into the profile.
    m_newPassword = password;
    registration->Language = BX::Core::Engine::TextManager::Instance().CurrentLanguage();
    registration->Platform = BXInfoHelperCombo::DevicePlatform();
    // Logins use the same list, so a registration also ends the wait for the answer to an earlier
    // login.
    m_answerEvents.Clear();
    m_answerEvents.Add(CmdRegisterAccountAnswer::EventExecute, Method<&FindHostController::OnCmdRegisterAnswer>(this));
    m_timeoutLeft = AnswerTimeout;
    MasterServerClient::Instance().Send(std::move(registration));
}

// Fills what all registrations have in common. The callers add the data of their service, and
// Register adds the password, language and platform.
static base::Ref<CmdRegisterAccountDesc> MakeRegistration(RegisterType type, const std::string& name) {
    auto registration = CmdDesc::Get<CmdRegisterAccountDesc>();
    registration->RegisterType = type;
    registration->UserName = name;
    return registration;
}

void FindHostController::RegisterAccount() {
    // Set before the request, because the answer's handler derives the stored login from this
    // type.
    SetLastAuthorizeType(AuthorizeType::PlayerID);
    // The random password is kept in the profile once the account exists, and later logins by ID
    // read it from there.
    Register(MakeRegistration(RegisterType::Default, Stored().PlayerName),
             ZR_Core::Utils::ZRStringUtils::RandomPassword());
}

void FindHostController::RegisterAccountEmail(const std::string& playerName, const std::string& playerPassword,
                                              const std::string& email) {
    SetLastAuthorizeType(AuthorizeType::PlayerID); // later logins on this device use the new account's ID
    auto registration = MakeRegistration(RegisterType::Email, playerName);
    registration->Email = email;
    Register(std::move(registration), playerPassword);
}

void FindHostController::RegisterAccountFacebook(const std::string& playerName, const std::string& playerPassword,
                                                 const std::string& facebookID, const std::string& facebookToken,
                                                 const std::string& facebookAvatarURL) {
    SetLastAuthorizeType(AuthorizeType::Facebook);
    auto registration = MakeRegistration(RegisterType::Facebook, playerName);
    registration->FacebookData = ZR_Core::FacebookData(facebookID, facebookToken, facebookAvatarURL);
    Register(std::move(registration), playerPassword);
}

void FindHostController::RegisterAccountApple(const std::string& playerName, const std::string& playerPassword,
                                              const ZR_Core::AppleCredentialsData& appleCredentialsData) {
    AotLog::Warning("Registering with apple");
    // Stays Apple until the answer, whose handler stores both Apple and Token and then switches
    // the type to Token.
    SetLastAuthorizeType(AuthorizeType::Apple);
    auto registration = MakeRegistration(RegisterType::AppleID, playerName);
    registration->AppleCredentialsData = appleCredentialsData;
    Register(std::move(registration), playerPassword);
}

void FindHostController::OnCmdRegisterAnswer(const RegisterAnswer& answer) {
    LogNewPlayerEvent("OnCmdRegisterAnswer_" + base::EnumText(answer->Error));
    m_answerEvents.Clear();
    ExecuteInMainThread([this, answer] { OnRegisterResponseInMainThread(answer); });
}

void FindHostController::OnRegisterResponseInMainThread(const RegisterAnswer& answer) {
    m_timeoutLeft.reset();
    LogNewPlayerEvent("OnCmdRegisterAnswer");
    // A failure leaves the profile untouched, so the previous account's logins still work.
    if (answer->Error != TextMessage::None) {
        AotLog::Warning("Registration failed: {Type} Error: {Error}", m_lastAuthorizeType, answer->Error);
        TrackEvent(ZRAppsFlyerEvents::AccountRegistrationFail, {{"error_type", base::EnumText(answer->Error)}});
        ShowAuthorization();
        return EventRegistrationFailed.SafeInvoke(answer->Error);
    }
    AotLog::Warning("Registration successful: {Type}", m_lastAuthorizeType);
    // Worked out before the type changes to Token below; afterwards the Apple flag would be lost.
    const AuthorizeType logins = ToStoredLogins(m_lastAuthorizeType);
    if (m_lastAuthorizeType == AuthorizeType::Apple) {
        AotLog::Warning("Changed authorize type after registration to token");
        SetLastAuthorizeType(AuthorizeType::Token);
    }
    // Throws if a successful answer contains no account. That happens before the password and the
    // flags are replaced, and Tick then ends the login through Fail.
    StoreAccount(answer->AccountInfo.value());
    Stored().PlayerPassword = std::move(m_newPassword);
    // Replaces the flags, where OnAuthorized adds to them, because the old ones belong to the
    // previous account.
    Stored().AvailableAuthorizeServices = logins;
    // Saved before the login below: the account already exists on the server, and a lost
    // connection mustn't cost the player its password.
    Save();
    if (answer->AccountExtra) {
        Profile::Instance().MiscSettings.AccountExtra = *answer->AccountExtra;
        Profile::Instance().SaveMiscSettings();
    }
    TrackEvent(ZRAppsFlyerEvents::AccountRegistrationSuccess,
               {{"authorization_type", base::EnumText(logins)}, {"user_id", base::ToText(Stored().PlayerID)}});
    // Whatever the registration type, the first login uses the ID and the new password. If it
    // succeeds, OnAuthorized adds PlayerID to the flags, so after a registration with Facebook the
    // profile holds both Facebook and PlayerID.
    AuthorizeAccountByID(Stored().PlayerID, Stored().PlayerPassword);
}

// ---- Passwords and e-mail addresses

void FindHostController::ForgotPassword(const std::string& mail) {
    m_answerEvents.Add(CmdForgotPasswordAnswer::EventExecute,
                       Method<&FindHostController::OnCmdForgotPasswordAnswer>(this));
    auto request = CmdDesc::Get<CmdForgotPasswordDesc>();
    request->Mail = mail;
    // The timeout is shared with the logins. While the login isn't complete, 30 seconds without an
    // answer end all of it, not just this request.
    m_timeoutLeft = AnswerTimeout;
    MasterServerClient::Instance().Send(std::move(request));
}

void FindHostController::OnCmdForgotPasswordAnswer(const base::Ref<CmdForgotPasswordAnswerDesc>& answer) {
    m_answerEvents.Clear();
    // Copies just the error, so the action doesn't depend on the answer object.
    ExecuteInMainThread([this, error = answer->Error] {
        m_timeoutLeft.reset();
        EventForgotPasswordResult.SafeInvoke(error);
    });
}

// Doesn't wait for an answer: there is no subscription and no timeout, so true only means that the
// request was handed to the client. If the password can't be encrypted, the function throws
// instead of returning false.
bool FindHostController::ResendMail() {
    if (MasterServerClient::Instance().ClientStatus() != MasterServerClient::Status::Connected) return false;
    auto request = CmdDesc::Get<CmdResendEmailDesc>();
    request->Password = EncryptPassword(Stored().PlayerPassword);
    MasterServerClient::Instance().Send(std::move(request));
    return true;
}

void FindHostController::ChangeMail(const std::string& newEmail, const std::string& password) {
    m_answerEvents.Add(CmdChangeEmailAnswer::EventExecute, Method<&FindHostController::OnCmdChangeEmailAnswer>(this));
    auto change = CmdDesc::Get<CmdChangeEmailDesc>();
    change->Mail = newEmail;
    // Uses the password from the caller, while ResendMail takes the stored one. If it can't be
    // encrypted, the exception comes before the timeout is set and nothing is sent.
    change->Password = EncryptPassword(password);
    m_timeoutLeft = AnswerTimeout;
    MasterServerClient::Instance().Send(std::move(change));
}

void FindHostController::OnCmdChangeEmailAnswer(const base::Ref<CmdChangeEmailAnswerDesc>& answer) {
    m_answerEvents.Clear();
    ExecuteInMainThread([this, error = answer->Error] {
        m_timeoutLeft.reset();
        // The profile doesn't get the new address here. StoreAccount writes the address that the
        // server sends with the next successful login.
        EventEmailChanged.SafeInvoke(error);
    });
}

}
