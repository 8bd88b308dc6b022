#pragma once

#include "base/Enum.h"
#include "base/ServerCertificate.h"

#include <chrono>
#include <string>
#include <utility>
#include <vector>

namespace base {

/// The header fields of a request or response, in order. Names are case-insensitive.
class HttpHeaders {
public:
    struct Field {
        std::string Name;
        std::string Value;
    };

    /// Throws FormatException if the name or value can't be sent as a single header line.
    void Add(std::string name, std::string value);
    /// Like Add, but replaces an existing field of that name.
    void Set(std::string name, std::string value);
    /// The first value of that name, or null.
    const std::string* Find(std::string_view name) const;
    void Clear() noexcept { m_fields.clear(); }

    size_t size() const noexcept { return m_fields.size(); }
    auto begin() const noexcept { return m_fields.begin(); }
    auto end() const noexcept { return m_fields.end(); }

private:
    std::vector<Field> m_fields;
};

/// Converts a host name to its ASCII form: "xn--bcher-kva.example" for "bücher.example".
std::string ToAsciiHost(const std::string& host);

/// Names and values, sent in this order.
using HttpForm = std::vector<std::pair<std::string, std::string>>;
/// Encodes the form as "name=value&other=value", for a request body or the query of a URL. Values are escaped, so they
/// can't add fields.
std::string ToText(const HttpForm& form);

struct HttpRequest {
    static HttpRequest Get(std::string url);
    /// A request that sends the form like a browser does, in UTF-8.
    static HttpRequest Post(std::string url, const HttpForm& form);

    std::string Method = "GET";
    std::string Url; ///< http or https; spaces and non-ASCII characters needn't be escaped
    HttpHeaders Headers;
    Bytes Body;
    int32_t RedirectLimit = 32; ///< 0: redirects are returned as the response
    /// The limit for the complete request. Zero: no limit as long as data arrives.
    std::chrono::milliseconds Timeout{0};
    /// How long the server may fail to respond, or send less than a kilobyte per second.
    std::chrono::seconds StallTimeout{100};
    size_t MaxResponseSize = 256 << 20;
    /// For URLs from untrusted sources: refuses connections to this machine and its network, whatever the host name or
    /// redirect. No proxy is used, since a proxy could still connect to them.
    bool PublicAddressOnly = false;
    CertificateCheck CheckCertificate; ///< empty: the one from HttpTransfer::SetCertificateCheck
    /// Called on the transfer thread with the received fraction of the response, from 0 to 1.
    std::function<void(float)> OnProgress;
};

ENUM(HttpStatusCode, int32_t, Continue = 100, SwitchingProtocols, OK = 200, Created, Accepted,
     NonAuthoritativeInformation, NoContent, ResetContent, PartialContent, Ambiguous = 300, Moved, Found, SeeOther,
     NotModified, UseProxy, TemporaryRedirect = 307, PermanentRedirect, BadRequest = 400, Unauthorized, PaymentRequired,
     Forbidden, NotFound, MethodNotAllowed, NotAcceptable, ProxyAuthenticationRequired, RequestTimeout, Conflict, Gone,
     LengthRequired, PreconditionFailed, RequestEntityTooLarge, RequestUriTooLong, UnsupportedMediaType,
     RequestedRangeNotSatisfiable, ExpectationFailed, UpgradeRequired = 426, TooManyRequests = 429,
     InternalServerError = 500, NotImplemented, BadGateway, ServiceUnavailable, GatewayTimeout, HttpVersionNotSupported)

struct HttpResponse {
    std::string Url;  ///< after all redirects
    int64_t Code = 0; ///< 0: no complete response was received
    HttpHeaders Headers;
    Bytes Body;
    std::string Error; ///< why there is no response, or the status line if the code is 400 or above

    bool IsNetworkError() const noexcept { return Code == 0; }
    bool IsHttpError() const noexcept { return Code >= 400; }
    std::string_view Text() const noexcept { return AsText(Body); }
};

}
