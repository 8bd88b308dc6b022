#pragma once

#include "app/web/RequestFailure.h"
#include "async/Task.h"
#include "base/Cancellation.h"
#include "base/DateTime.h"
#include "base/HttpMessage.h"
#include "core/serialization/JsonSerializer.h"

namespace ZR_Client {

/// Sends requests to a part of the game's web service: JSON over HTTPS, with the token of the player's account.
///
/// All requests throw ResponseCodeException if the service refuses them. If no server can answer, they throw
/// ConnectionException, and the player is also disconnected from the village host. If the request conflicts with
/// another change, it is repeated for a while.
class WebRequestControllerBase : public base::Object {
public:
    static constexpr base::TimeSpan RetryTimeout = std::chrono::seconds(5);
    /// How long to wait for a service that accepts a request but doesn't answer. This time is short, because the player
    /// can't do anything else in the meantime. Tests set an even shorter one.
    static inline std::chrono::seconds StallTimeout{10};
    static constexpr const char* PostMethod = "POST";
    template <class T> using Task = Duskel::Async::Task<T>;
    using Response = base::HttpResponse;
    using Parameters = base::HttpForm;
    enum class Authorization : uint8_t { Account, None };

    /// The base address of this part of the web service.
    virtual std::string Url() const = 0;
    /// False for answers that contain secrets.
    virtual bool LogResponses() const { return true; }

    /// Returns the answer as a record or a list.
    template <class M>
    Task<M> GetRequest(std::string urlSuffix, base::CancellationToken token, Parameters parameters = {},
                       Authorization authorization = Authorization::Account) {
        co_return GetFromRequest<M>(co_await SendWithRetryAsync(
            {.Method = "GET", .Url = MakeUrl(urlSuffix, parameters)}, authorization, std::move(token)));
    }
    Task<Response> Request(std::string urlSuffix, std::string method, std::optional<std::string> jsonToSend,
                           base::CancellationToken token, Parameters parameters = {});
    Task<Response> DeleteRequest(std::string urlSuffix, base::CancellationToken token);
    template <class M> static M GetFromRequest(const Response& response) {
        return JsonSerializer::FromJson<M>(response.Text());
    }

    /// Called when no server can answer: logs the error and disconnects the player from the village host.
    static void HandleWebRequestFailure(const Response& response);

private:
    std::string MakeUrl(std::string_view urlSuffix, const Parameters& parameters) const;
    Task<Response> SendWithRetryAsync(base::HttpRequest request, Authorization authorization,
                                      base::CancellationToken token);
    Task<Response> SendWebRequest(base::HttpRequest request, base::CancellationToken token) const;
};

}
