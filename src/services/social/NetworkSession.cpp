/*
 * Holds the access token of one service, in memory and in the device's secret store, and adds it
 * to requests. The constructor restores a stored token, SignInAsync obtains a new one through
 * BrowserSignIn, and both signing in and signing out write through SaveToken. Nothing clears an
 * expired token; Token() compares the time at each call instead.
 */
#include "services/social/NetworkSession.h"

#include "app/profile/Secrets.h"
#include "base/Clock.h"
#include "base/Text.h"
#include "engine/device/DeviceStore.h"
#include "services/social/BrowserSignIn.h"
#include "services/support/ExternalServices.h"

using Duskel::Async::Task;

static std::string KeyOf(const std::string& service) { return "NetworkSession_" + service; }

NetworkSession::NetworkSession(std::string service, std::string scope)
    : m_service(std::move(service)), m_scope(std::move(scope)) {
    const std::string stored = engine::DeviceStore::Current().GetSecret(KeyOf(m_service)); // "TICKS TOKEN"
    const size_t separator = stored.find(' ');
    if (separator == stored.npos) return;
    // A number that can't be parsed becomes 0 ticks, which is long past, so Token() treats the
    // session as expired.
    m_expires =
        base::DateTime(base::TryParse<int64_t>(stored.substr(0, separator)).value_or(0), base::DateTimeKind::Utc);
    m_token = stored.substr(separator + 1);
    RememberSecret(m_token); // so that crash reports don't contain it
}

void NetworkSession::SaveToken(std::string token, base::DateTime expires) {
    m_token = std::move(token);
    m_expires = expires;
    RememberSecret(m_token);
    auto& device = engine::DeviceStore::Current();
    // Ticks contain no space, so the constructor can split at the first one.
    device.SetSecret(KeyOf(m_service), m_token.empty() ? "" : base::ToText(m_expires.Ticks()) + " " + m_token);
    device.SaveInBackground();
}

std::string NetworkSession::Token() const { return base::Clock::Device().UtcNow() < m_expires ? m_token : ""; }

void NetworkSession::SignOut() { SaveToken("", {}); }

Task<> NetworkSession::SignInAsync() {
    const base::Json answer = co_await BrowserSignIn::AuthorizeAsync(m_service, m_scope);
    const auto lifetime = answer["expires_in"].Get<double>(); // in seconds; 0: no limit
    std::string token = answer["access_token"].Get<std::string>();
    // Thrown before SaveToken, so an earlier session stays as it was.
    if (token.empty()) throw SignInException("The service's answer contains no token.");
    // With a lifetime of 3600, the token expires in an hour; with 0, the comparison in Token()
    // practically always holds.
    SaveToken(std::move(token), lifetime > 0 ? base::Clock::Device().UtcNow() + base::TimeSpan::FromSeconds(lifetime)
                                             : base::DateTime::MaxValue);
}

Task<base::Json> NetworkSession::RequestAsync(base::HttpRequest request) const {
    request.Headers.Set("Authorization", "Bearer " + Token());              // not in the address, which may be logged
    if (request.Method == "GET") request.Timeout = std::chrono::seconds(5); // the player has to wait for it
    const base::HttpResponse response = co_await ExternalServices::RequestAsync(m_service, std::move(request));
    // Code 0 means that no response arrived, so there is nothing to parse.
    if (response.Code == 0) throw SocialNetworkException("", response.Error);
    base::Json answer = base::Json::Parse(response.Text());
    const base::Json& error = answer["error"]; // some services report errors with status 200
    if (error.IsNull() && response.Code == 200) co_return answer;
    // Services name these fields differently: the first name is preferred, the second is the
    // fallback.
    const auto read = [&](const char* name, const char* otherName) {
        return error[name].IsNull() ? error[otherName].Get<std::string>() : error[name].Get<std::string>();
    };
    const std::string message = read("message", "error_msg");
    // Without a message in the answer, the text of the HTTP response is used.
    throw SocialNetworkException(read("code", "error_code"), message.empty() ? response.Error : message);
}
