/*
 * Builds requests to the web service, sends them and turns each answer into a result or an
 * exception. The public methods prepare a request and pass it to SendWithRetryAsync, which adds
 * the version and account headers and repeats the attempt after a conflict. Each attempt runs
 * through SendWebRequest, where ServerStatus decides whether the answer is returned, refused,
 * unknown or lost. A lost one also ends the connection to the village host, if there is a manager
 * for it.
 */
#include "client/connection/WebRequestControllerBase.h"

#include "app/profile/Profile.h"
#include "app/web/ConnectionException.h"
#include "app/web/HttpHeadersFunctions.h"
#include "async/TaskFunctions.h"
#include "base/Clock.h"
#include "base/Format.h"
#include "base/HttpClient.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/connection/ServerStatus.h"
#include "logging/AotLog.h"
#include "net/core/Uri.h"

namespace ZR_Client {

using Aldermoor::Logging::AotLog;
using base::Format;
using base::HttpRequest;
using base::HttpResponse;
using Duskel::Async::Task;

std::string WebRequestControllerBase::MakeUrl(std::string_view urlSuffix, const Parameters& parameters) const {
    const std::string address = urlSuffix.empty() ? Url() : BX::Network::UriFunctions::Append(Url(), urlSuffix);
    // Parameters replace a query that the address already has: "list?a=1" with the parameter b=2
    // becomes "list?b=2". Without a question mark, find returns npos and substr keeps the whole
    // address.
    return parameters.empty() ? address : address.substr(0, address.find('?')) + "?" + base::ToText(parameters);
}

Task<HttpResponse> WebRequestControllerBase::Request(std::string urlSuffix, std::string method,
                                                     std::optional<std::string> jsonToSend,
                                                     base::CancellationToken token, Parameters parameters) {
    HttpRequest request{.Method = std::move(method), .Url = MakeUrl(urlSuffix, parameters)};
    request.Headers.Set("accept", "application/json");
    request.Headers.Set("Content-Type", "application/json");
    if (jsonToSend) request.Body = base::ToBytes(base::AsBytes(*jsonToSend));
    return SendWithRetryAsync(std::move(request), Authorization::Account, std::move(token));
}

Task<HttpResponse> WebRequestControllerBase::DeleteRequest(std::string urlSuffix, base::CancellationToken token) {
    return SendWithRetryAsync({.Method = "DELETE", .Url = MakeUrl(urlSuffix, {})}, Authorization::Account,
                              std::move(token));
}

static constexpr int64_t Conflict = 409;

Task<HttpResponse> WebRequestControllerBase::SendWithRetryAsync(HttpRequest request, Authorization authorization,
                                                                base::CancellationToken token) {
    // With no redirects followed, a 302 arrives as an answer of its own, which ServerStatus counts
    // as Lost.
    request.RedirectLimit = 0;
    request.StallTimeout = StallTimeout;
    // Set once for all attempts. It limits when a repetition may start, not how long an attempt
    // takes: a conflict after 4.9 seconds is still followed by another attempt, one after 5.1
    // seconds is thrown.
    const base::DateTime deadline = base::Clock::Device().UtcNow() + RetryTimeout;
    for (;;) {
        HttpHeadersFunctions::AddXClientVersionAuthorization(request);
        // Read again on each pass, so that a repetition uses the token that the profile holds by
        // then.
        if (authorization == Authorization::Account)
            request.Headers.Set("Authorization", "Bearer " + Profile::Instance().AuthenticationSettings.PlayerToken);
        try {
            // The request is copied here, because SendWebRequest moves its own into the client and
            // a repetition needs it intact.
            co_return co_await SendWebRequest(request, token);
        } catch (const ResponseCodeException& error) {
            if (error.ResponseCode() != Conflict || base::Clock::Device().UtcNow() > deadline) throw;
        }
        // The wait stands behind the handler, because C++ doesn't allow co_await inside a catch
        // block. The token also ends the wait if the caller cancels.
        co_await Duskel::Async::Delay(std::chrono::milliseconds(100), token);
    }
}

Task<HttpResponse> WebRequestControllerBase::SendWebRequest(HttpRequest request, base::CancellationToken token) const {
    HttpResponse response = co_await base::HttpClient::SendAsync(std::move(request), token);
    // Comes before the code is examined, so that a request cancelled by now neither logs an error
    // nor disconnects the player.
    token.ThrowIfCancellationRequested();
    if (LogResponses())
        AotLog::Information("Request response received. url: {0} responseCode: {1}, body: {2} bytes, error: {3}",
                            response.Url, response.Code, response.Body.size(), response.Error);
    switch (ServerStatus::FromCode(response.Code).Request) {
    case ServerStatus::Web::Done: co_return response;
    case ServerStatus::Web::Refused: throw ResponseCodeException(std::move(response));
    case ServerStatus::Web::Unknown: throw base::Exception(Format("Unknown responseCode {0}", response.Code));
    case ServerStatus::Web::Lost: break;
    }
    // Only Lost gets here, since the other cases return or throw. The disconnection happens before
    // the caller sees the exception.
    HandleWebRequestFailure(response);
    throw ConnectionException(Format("Failed to get response! Disconnected with code: {0}", response.Code));
}

void WebRequestControllerBase::HandleWebRequestFailure(const HttpResponse& response) {
    AotLog::Error("{Message}", Format("Request web exception. Url: {0}, responseCode: {1}, body: {2}, error: {3}\n"
                                      " details: isHttpError {4}, isNetworkError {5}",
                                      response.Url, response.Code, response.Text(), response.Error,
                                      response.IsHttpError(), response.IsNetworkError()));
    if (MultiPlayerManager::Inited()) MultiPlayerManager::Instance().DisconnectFromHost();
}

}
