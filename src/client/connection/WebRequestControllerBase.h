#pragma once

#include "app/web/RequestFailure.h"
#include "async/Task.h"
#include "base/Cancellation.h"
#include "base/DateTime.h"
#include "base/HttpMessage.h"
#include "core/serialization/JsonSerializer.h"

namespace ZR_Client {

/// Asks a part of the game's web service: JSON over HTTPS, with what proves the player's account.
///
/// All questions fail with ResponseCodeException when the service says no, and with ConnectionException when nobody
/// answers who could; then the player is taken off the village's host as well. A conflict with another change is tried
/// again for a while.
class WebRequestControllerBase : public base::Object {
public:
    static constexpr base::TimeSpan RetryTimeout = std::chrono::seconds(5);
    /// With a service that takes a question and says nothing: the player waits, and can do nothing else. Tests hurry.
    static inline std::chrono::seconds Patience{10};
    static constexpr const char* PostMethod = "POST";
    template <class T> using Task = Duskel::Async::Task<T>;
    using Response = base::HttpResponse;
    using Parameters = base::HttpForm;
    enum class Proof : uint8_t { Account, None };

    /// Where that part begins.
    virtual std::string Url() const = 0;
    /// False for answers with secrets.
    virtual bool LogResponses() const { return true; }

    /// Gives the answer as a record or a list.
    template <class M>
    Task<M> GetRequest(std::string urlSuffix, base::CancellationToken token, Parameters parameters = {},
                       Proof proof = Proof::Account) {
        co_return GetFromRequest<M>(
            co_await AskAsync({.Method = "GET", .Url = AddressOf(urlSuffix, parameters)}, proof, std::move(token)));
    }
    Task<Response> Request(std::string urlSuffix, std::string method, std::optional<std::string> jsonToSend,
                           base::CancellationToken token, Parameters parameters = {});
    Task<Response> DeleteRequest(std::string urlSuffix, base::CancellationToken token);
    template <class M> static M GetFromRequest(const Response& response) {
        return JsonSerializer::FromJson<M>(response.Text());
    }

    /// Nobody answers who could: the log has it, and the player leaves the village's host.
    static void HandleWebRequestFailure(const Response& response);

private:
    std::string AddressOf(std::string_view urlSuffix, const Parameters& parameters) const;
    Task<Response> AskAsync(base::HttpRequest request, Proof proof, base::CancellationToken token);
    Task<Response> SendWebRequest(base::HttpRequest request, base::CancellationToken token) const;
};

}
