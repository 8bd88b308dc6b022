/*
 * Builds the requests to the support service, sends them with retries and reports the result
 * through a callback. The service methods pass an action and their own fields to Send, which puts
 * them after the fields from GetDebugInfo and starts DoWebRequest. DoWebRequestEnumerator then
 * makes the attempts and hands an error text and an answer to the callback, and small adapters
 * turn that pair into what the caller expects. The profile supplies addresses, identifiers and the
 * player's consent, which is checked again before each attempt.
 */
#include "services/support/HTTPUtils.h"

#include "app/crashes/ZRCrashReporter.h"
#include "app/device/BXInfoHelperCombo.h"
#include "app/profile/Profile.h"
#include "app/profile/Secrets.h"
#include "app/singletons/RoutineRunner.h"
#include "app/web/HttpHeadersFunctions.h"
#include "app/web/IErrorReports.h"
#include "base/Base64.h"
#include "base/Clock.h"
#include "core/serialization/JsonSerializer.h"
#include "engine/web/Links.h"
#include "engine/web/WebRequest.h"
#include "game/data/web/HttpUtils.h"
#include "logging/AotLog.h"
#include "logging/Debug.h"
#include "net/core/Uri.h"
#include "services/support/NewPlayerLog.h"

using Aldermoor::Logging::AotLog;
using base::Format;
using base::HttpForm;
using BX::Network::Uri;
using BX::Network::UriFunctions;

std::string (*HTTPUtils::Gateway)(std::string_view) = [](std::string_view path) {
    return UriFunctions::Append(Profile::Instance().AuthenticationSettings.ApiGatewayUrl(), path);
};
bool (*HTTPUtils::IsGatewayOpen)() = [] { return true; };

void HTTPUtils::Install() {
    // The function-local static registers the object at the first call of Install and keeps it
    // alive until the program exits. Further calls change nothing.
    struct Reports final : IErrorReports, INewPlayerLog {
        void SendErrorData(const std::string& type, const std::string& message, const std::string& details) override {
            SendErrorDataAsync(type, message, details);
        }
        void LogNewPlayerEvent(const std::string& name) override { LogNewPlayerEventAsync(name); }

    private:
        BX::Core::Registered<IErrorReports, INewPlayerLog> m_registered{*this};
    };
    static Reports reports;
}

// ---- Forms

static uint16_t PortOf(const Uri& address) {
    return address.Port ? address.Port : address.Scheme == "http" || address.Scheme == "ws" ? 80 : 443;
}

HttpForm HTTPUtils::GetDebugInfo() {
    HttpForm form;
    try {
        const auto& profile = Profile::Instance();
        const Uri gateway = Uri::Parse(Gateway(""));
        // The form is assigned only after every value has been computed. If one of them throws,
        // the form stays empty instead of being half filled, so callers must not count on finding
        // a field.
        form = {{"device_id", base::ToText(profile.DeviceInfoSettings.DeviceID)},
                {"player_id", base::ToText(profile.AuthenticationSettings.PlayerID)},
                {"master_server_ip", gateway.Host},
                {"master_server_port", base::ToText(PortOf(gateway))},
                {"bundle_version", BXInfoHelperCombo::BundleVersion()},
                {"platform", BXInfoHelperCombo::DevicePlatform()},
                {"operation_system", BXInfoHelperCombo::OperationSystem()},
                {"device_model", BXInfoHelperCombo::DeviceModel()},
                {"device_name", BXInfoHelperCombo::DeviceName()},
                {"advertising_identifier", BXInfoHelperCombo::AdvertisingIdentifier()},
                {"vendor_id", BXInfoHelperCombo::VendorId()}};
    } catch (...) {
        Debug::LogError("Exception while getting additional info: " + base::ErrorText(std::current_exception()));
    }
    return form;
}

/// A report that contains the log, either about an error or because the service wants the log.
static HttpForm MakeReport(const std::string& type, const std::string& message, const std::string& fullMessage,
                           std::string log) {
    const base::TimeSpan age =
        base::Clock::Device().UtcNow() - Profile::Instance().MiscSettings.CreateDate.WithKind(base::DateTimeKind::Utc);
    // Secrets are removed from the log before it is encoded, because the Base64 text would no
    // longer contain the words to look for.
    return {{"message_type", type},
            {"message", WithoutSecrets(message)},
            {"message_full", WithoutSecrets(fullMessage)},
            {"total_days", base::ToText(age.TotalDays())},
            {"full_log", base::ToBase64(base::AsBytes(WithoutSecrets(std::move(log))))}};
}

// ---- Requests

void HTTPUtils::CheckError(const base::HttpResponse& response) {
    std::string message;
    // The two kinds of failure are told apart because only an HTTP error comes with content worth
    // logging. A response with neither returns here without a trace in the log.
    if (response.IsNetworkError())
        message = Format("Request '{0}' is failed! isNetworkError. ResponseCode: {1}. Error: {2}", response.Url,
                         response.Code, response.Error);
    else if (response.IsHttpError())
        message = Format("Request '{0}' is failed! isHttpError. ResponseCode: {1}. Error: {2}. Content: {3}",
                         response.Url, response.Code, response.Error, response.Text());
    else
        return;
    Debug::LogError(message);
    throw base::Exception(message);
}

/// Throws if there is no response or it reports an error.
static HTTP::Answer ReadAnswer(const base::HttpResponse& response) {
    // The status is checked before the body is parsed, so that an error page isn't taken for an
    // answer. The parsed answer may then still report an error of its own.
    HTTPUtils::CheckError(response);
    HTTP::Answer answer = HTTP::Utils::ParseAnswer(response.Body, ZR_Core::DataType::ServerAnswer);
    answer.CheckError();
    return answer;
}

static base::Ref<engine::WebRequest> Begin(const std::string& url, const std::optional<HttpForm>& form) {
    // An empty form still makes a POST; only nullopt makes a GET. The request is moved into the
    // WebRequest, so each attempt has to build a new one.
    base::HttpRequest request = form ? base::HttpRequest::Post(url, *form) : base::HttpRequest::Get(url);
    HttpHeadersFunctions::AddXClientVersionAuthorization(request);
    return base::Make<engine::WebRequest>(std::move(request));
}

static constexpr const char* NotAcceptedError = "The player hasn't accepted the privacy policy.";
static bool CanSend() {
    // A missing profile counts as no consent, so callers get NotAcceptedError in that case too.
    const Profile* profile = Profile::TryInstance();
    return profile && profile->AuthenticationSettings.IsPrivacyPolicyAccepted;
}

// The parameters are taken by value because the coroutine goes on after the caller's arguments are
// gone.
engine::Routine<> HTTPUtils::DoWebRequestEnumerator(std::string url, std::optional<HttpForm> form,
                                                    std::string requestName, Attempts attempts, Finished callback) {
    if (requestName.empty()) requestName = url;
    // The error starts out filled, so that the callback gets a failure if the loop ends before its
    // first attempt.
    std::string error = NotAcceptedError, answer;
    // With a Count of 3 and a Pause of 1, attempts 1 and 2 each log a warning and wait a second,
    // and a failure of attempt 3 ends the loop. Count is compared after the request, so even 0
    // allows one attempt. If consent or the profile disappears during a pause, the loop ends with
    // the error of the last attempt.
    for (int32_t attempt = 1; CanSend(); ++attempt) {
        const auto request = Begin(url, form);
        co_await request;
        // The handler only stores the text, because C++ doesn't allow co_await inside a catch
        // block and the pause before the next attempt needs it.
        try {
            answer = ReadAnswer(request->Response()).m_json;
            error.clear();
        } catch (...) {
            error = base::ErrorText(std::current_exception());
        }
        if (error.empty()) {
            AotLog::Information("{Request} success {Answer}", requestName, answer);
            break;
        }
        if (attempt >= attempts.Count) {
            Debug::LogError(Format("{0} attemp {1} totaly failed error {2}", requestName, attempt, error));
            break;
        }
        Debug::LogWarning(Format("{0} attemp {1} error {2}", requestName, attempt, error));
        co_await engine::Seconds(attempts.Pause);
    }
    if (callback) callback(error, answer);
}

engine::RoutineHandle HTTPUtils::DoWebRequest(std::string url, std::optional<HttpForm> form, std::string requestName,
                                              Attempts attempts, Finished callback) {
    using BX::Core::Engine::RoutineRunner;
    return RoutineRunner::Instance().StartRoutine(
        DoWebRequestEnumerator(std::move(url), std::move(form), std::move(requestName), attempts, std::move(callback)));
}

/// Starts a request to the service. Adds the fields to the standard ones of each form.
static void Send(const std::string& action, const HttpForm& fields, HTTPUtils::Finished callback,
                 HTTPUtils::Attempts attempts = {}) {
    // Kept for the callback at the end, which runs before Send returns if consent is missing or
    // the address can't be built.
    std::string error = NotAcceptedError;
    if (CanSend()) try {
            const std::string url = UriFunctions::Append(HTTPUtils::ServiceServerUrl(), action);
            HttpForm form = HTTPUtils::GetDebugInfo();
            form.insert(form.end(), fields.begin(), fields.end());
            HTTPUtils::DoWebRequest(url, std::move(form), action, attempts, std::move(callback));
            // The callback now belongs to the routine, so the code below must not report a second
            // time.
            return;
        } catch (...) { // the profile contains no valid address
            error = base::ErrorText(std::current_exception());
            Debug::LogWarning(error);
        }
    if (callback) callback(error, {});
}

static HTTPUtils::Finished ToFinishedCallback(HTTPUtils::AnswerCallback callback) {
    // An empty callback has to stay empty: wrapped in the lambda, it would pass the callers'
    // checks and then throw std::bad_function_call.
    if (!callback) return {};
    return [callback = std::move(callback)](const std::string& error, const std::string& text) {
        if (error.empty())
            callback(nullptr, {.m_json = text});
        else
            callback(std::make_exception_ptr(base::Exception(error)), {});
    };
}

// ---- Requests to the support service

void HTTPUtils::FirstRunAsync(std::function<void(bool isSent)> callback) {
    // Fetched only to read the port, as Send builds its own copy. With port 443 the mode becomes
    // "#4:443", and if GetDebugInfo has failed it is just "#4:".
    const HttpForm debugInfo = GetDebugInfo();
    const auto port = std::ranges::find(debugInfo, "master_server_port", &HttpForm::value_type::first);
    Send("send_first_run",
         {{"device_supported", "1"}, // otherwise the game wouldn't have started
          {"send_mode", "#4:" + (port == debugInfo.end() ? "" : port->second)}}, // the prefix never changes
         [callback = std::move(callback)](const std::string& error, const std::string&) {
             if (callback) callback(error.empty());
         });
}

void HTTPUtils::LogEventAsync(const std::string& eventName, AnswerCallback callback) {
    Send("log_event", {{"event_name", eventName}}, ToFinishedCallback(std::move(callback)));
}

void HTTPUtils::SendAcceptPrivacyPolicyAsync(std::function<void(std::optional<base::Guid> eventId)> callback) {
    Send("send_accept_privacy_policy", {},
         [callback = std::move(callback)](const std::string& error, const std::string& text) {
             if (!callback) return;
             // Stays nullopt if the request failed, the body raised a FormatException or the ID
             // isn't a GUID, so the caller sees all of these as "not confirmed".
             std::optional<base::Guid> eventId;
             try {
                 if (error.empty())
                     eventId = base::Guid::TryParse(base::Json::Parse(text)["PrivacyPolicyEventId"].Get<std::string>());
             } catch (const base::FormatException&) { // eventId stays empty
             }
             callback(eventId);
         });
}

void HTTPUtils::GetLogParametersAsync(AnswerCallback callback) {
    Send("get_log_parameters", {}, ToFinishedCallback(std::move(callback)));
}

void HTTPUtils::SendDownloadUpdateStartToServerAsync() {
    // At most five attempts with four pauses between them, so 8 seconds of waiting besides the
    // requests themselves.
    Send("send_download_balance_start", {}, {}, {.Count = 5, .Pause = 2});
}

void HTTPUtils::SendErrorDataAsync(const std::string& messageType, const std::string& message,
                                   const std::string& fullMessage) {
    // Send checks this as well, but MakeReport is an argument and would run before that check.
    if (CanSend()) // MakeReport needs the profile
        Send("send_more_message_board",
             MakeReport(messageType, message, fullMessage, ZRCrashReporter::Instance().CrashLog()), {});
}

void HTTPUtils::SendLogToServerAsync(const std::string& logType, const std::string& log, AnswerCallback callback) {
    // Only the profile's existence matters here, for MakeReport; Send checks the consent. Either
    // way the callback is told, which MemoryLogController needs before it can send its next batch.
    if (!Profile::TryInstance()) {
        if (callback) callback(std::make_exception_ptr(base::NullReferenceException("profile")), {});
        return;
    }
    // A single attempt is enough for MemoryLogController, which puts a failed log back and sends
    // it again with a later batch.
    Send("send_player_log", MakeReport(logType, "Log", "LogController", log), ToFinishedCallback(std::move(callback)),
         {.Count = 1});
}

// ---- Links for players

bool HTTPUtils::OpenURL(const std::string& url) { return engine::OpenLink(url); }

std::string HTTPUtils::SocialServerUrl() {
    return Profile::Instance().AuthenticationSettings.ServerSettings->SocialServerUrl;
}

const std::string& HTTPUtils::SocialFacebookShareLevelUpImageUrl() {
    static std::string server, image;
    const std::string current = SocialServerUrl();
    // The picture's address is rebuilt only when the server changes. The returned reference is to
    // this static string, so a later call can change its content; copy it to keep it.
    if (server == current) return image;
    const Uri address = Uri::Parse(current);
    // PortOf gets only the scheme here and so returns its usual port: 443 is left out for https,
    // while 8443 is kept.
    const bool isUsualPort = address.Port == 0 || address.Port == PortOf({.Scheme = address.Scheme});
    const std::string path = address.Target.substr(0, address.Target.find('?'));
    image = address.Scheme + "://" + address.Host + (isUsualPort ? "" : ":" + base::ToText(address.Port)) + "/static" +
            (path.empty() ? "/" : path) + "facebook_share_lvl_up.jpg";
    // Set last, so that an address that can't be parsed isn't remembered as done.
    server = current;
    return image;
}
