/*
 * Asks VK, Facebook, Apple and Game Center data whether a player's credentials are genuine. The
 * first three checks return the player's identity or nullopt, and Game Center returns a bool;
 * rejected requests and answers are logged as warnings. All downloads go through ReadAsync, and
 * RequestAsync adds the JSON parsing for VK and Facebook. The VK service token and the Game Center
 * certificates are cached for the whole process, each behind a mutex that is released before any
 * co_await. VKVerificator::Init must be called before the first VK check.
 */
#include "game/servers/SocialVerificators.h"

#include "base/Base64.h"
#include "base/Clock.h"
#include "base/Describe.h"
#include "base/Errors.h"
#include "base/Format.h"
#include "base/HttpClient.h"
#include "base/OpenSsl.h"
#include "base/Record.h"
#include "core/serialization/JsonSerializer.h"
#include "core/utils/SignedToken.h"
#include "logging/Logger.h"
#include "net/core/Uri.h"

#include <map>

#include <openssl/x509.h>
#include <openssl/x509_vfy.h>

namespace ZR_Core {

using BX::Core::Logger;
using Duskel::Async::Task;

// ---- Responses of the services

struct VKAccessToken {
    std::string AccessToken;
    int64_t ExpiresIn = 0; // in seconds; 0 if it never expires
    RECORD(VKAccessToken)
};
struct VKVerificationResponseBody {
    int32_t UserId = 0;
    RECORD(VKVerificationResponseBody)
};
struct VKVerificationResponse {
    VKVerificationResponseBody Body;
    RECORD(VKVerificationResponse)
};
struct FacebookVerificationData {
    std::string Id;
    RECORD(FacebookVerificationData)
};

// The quoted names are the JSON keys. An answer without a required key, such as an error message,
// doesn't count as a valid response.
DESCRIBE(VKAccessToken, Required(Named(Secret(AccessToken), "access_token")), Required(Named(ExpiresIn, "expires_in")))
DESCRIBE(VKVerificationResponseBody, Required(Named(UserId, "user_id")))
DESCRIBE(VKVerificationResponse, Required(Named(Body, "response")))
DESCRIBE(FacebookVerificationData, Required(Named(Id, "id")))

static Task<base::Bytes> ReadAsync(std::string url) {
    // The URL is a parameter by value because the coroutine can be suspended after the caller's
    // temporaries are gone.
    base::HttpRequest request = base::HttpRequest::Get(std::move(url));
    // The limit applies to each request, and a VK check can make three in a row.
    request.Timeout = std::chrono::seconds(5);
    request.RedirectLimit = 0; // only the configured host may answer
    // 1 MiB, so that a huge answer can't fill the memory.
    request.MaxResponseSize = 1 << 20;
    base::HttpResponse response = co_await base::HttpClient::SendAsync(std::move(request));
    if (response.Code != 200)
        throw base::IOException("The answer has the status " + base::ToText(response.Code) + ". " + response.Error);
    co_return std::move(response.Body);
}

/// Returns nullopt if there is no valid response. `makeWarning` creates the log message from the text of the response.
template <class T>
static Task<std::optional<T>> RequestAsync(std::string url, std::string (*makeWarning)(std::string text)) {
    // This placeholder appears in the warning if the download itself fails; after that, the text
    // is the real answer.
    std::string text = "no_response";
    try {
        text = base::AsText(co_await ReadAsync(std::move(url)));
        // value() throws if the JSON holds no object, so that case ends in the catch block too.
        co_return JsonSerializer::FromJson<std::optional<T>>(text).value();
    } catch (...) {
        Logger::LogWarning(makeWarning(std::move(text)) + base::ErrorText(std::current_exception()));
    }
    co_return std::nullopt;
}

// ---- VK

namespace {
struct VKState {
    // Init writes these two and the requests read them without the mutex, so Init has to finish
    // before any check starts.
    std::string AppID, AppSecret;
    std::mutex Mutex;
    std::string ServiceToken; // protected by the mutex, like the next member
    base::DateTime ExpiresAt;
};
VKState& VK() {
    // Never deleted, so that a request still running at process exit doesn't use a destroyed
    // object.
    static VKState& state = *new VKState;
    return state;
}

std::string VKErrorMessage(std::string text) {
    if (text.find("access_token") != text.npos) text = "***"; // hides our own secret
    return "Error occurred while processing vk response '" + text + "': ";
}
}

void VKVerificator::Init(std::string appID, std::string appSecret) {
    VK().AppID = std::move(appID);
    VK().AppSecret = std::move(appSecret);
}

Task<std::string> VKVerificator::RequestServiceTokenAsync() {
    const std::string query = base::ToText({{"v", "5.50"},
                                            {"client_id", VK().AppID},
                                            {"client_secret", VK().AppSecret},
                                            {"grant_type", "client_credentials"}});
    const auto answer = co_await RequestAsync<VKAccessToken>(OAuthUrl + "/access_token?" + query, VKErrorMessage);
    // An empty string tells the caller that no token was obtained.
    if (!answer) co_return "";
    // Locked only after the request: a std::mutex must be unlocked by the thread that locked it,
    // and a coroutine may resume on another one.
    std::lock_guard guard(VK().Mutex);
    VK().ServiceToken = answer->AccessToken;
    // A lifetime of 3600 received at 12:00 gives 13:00. With 0, MaxValue keeps the token in the
    // cache without a time limit.
    VK().ExpiresAt = answer->ExpiresIn > 0 ? base::Clock::Device().UtcNow() +
                                                 base::TimeSpan::FromSeconds(static_cast<double>(answer->ExpiresIn))
                                           : base::DateTime::MaxValue;
    co_return answer->AccessToken;
}

Task<std::optional<std::string>> VKVerificator::CheckAsync(std::string token, std::string serviceToken) {
    const std::string query = base::ToText(
        {{"v", "5.50"}, {"token", token}, {"client_secret", VK().AppSecret}, {"access_token", serviceToken}});
    const auto answer =
        co_await RequestAsync<VKVerificationResponse>(ApiUrl + "/method/secure.checkToken?" + query, VKErrorMessage);
    // Nullopt stands both for a rejected token and for a failed request; the caller can't tell
    // them apart.
    co_return answer ? std::optional(base::ToText(answer->Body.UserId)) : std::nullopt;
}

Task<std::optional<std::string>> VKVerificator::GetVkIdByTokenAsync(std::string token) {
    // The token is copied out under the lock, so that the check below can wait without holding it.
    std::string cachedToken;
    {
        std::lock_guard guard(VK().Mutex);
        if (base::Clock::Device().UtcNow() < VK().ExpiresAt) cachedToken = VK().ServiceToken;
    }
    // A failure here isn't final, because the cause may be the service token instead of the
    // player's. An invalid player token therefore costs up to three requests: this check, a new
    // service token and a second check.
    if (!cachedToken.empty())
        if (auto id = co_await CheckAsync(token, cachedToken)) co_return id;
    // There is no cached service token, or VK may no longer accept it.
    const std::string newToken = co_await RequestServiceTokenAsync();
    if (newToken.empty()) co_return std::nullopt;
    co_return co_await CheckAsync(token, newToken);
}

// ---- Facebook

Task<std::optional<std::string>> FacebookVerificator::GetFacebookIdByTokenAsync(std::string token) {
    // Ignores the text of the response, so the warning doesn't contain it. It captures nothing,
    // which lets it convert to the function pointer that RequestAsync takes.
    const auto makeWarning = [](std::string) -> std::string {
        return "Error occurred while processing facebook response: ";
    };
    const std::string query = "?" + base::ToText({{"fields", "id"}, {"access_token", token}});
    // A token issued to a different application also identifies a real user, so the application is
    // compared before the user is requested.
    const auto application = co_await RequestAsync<FacebookVerificationData>(GraphUrl + "/app" + query, makeWarning);
    if (!application) co_return std::nullopt;
    if (application->Id != AppID) {
        Logger::LogWarning(makeWarning("") + "the token is for the application " + application->Id);
        co_return std::nullopt;
    }
    const auto user = co_await RequestAsync<FacebookVerificationData>(GraphUrl + "/me" + query, makeWarning);
    co_return user ? std::optional(user->Id) : std::nullopt;
}

// ---- Apple

Task<std::optional<AppleVerificator::Identity>> AppleVerificator::ReadIdentityTokenAsync(std::string token) {
    try {
        // The keys are downloaded for each token, so a change of keys by Apple takes effect at
        // once.
        const base::Bytes keys = co_await ReadAsync(Url + "/auth/keys");
        const base::Json claims = BX::Core::SignedToken::Verify(token, base::Json::Parse(base::AsText(keys)));
        // The signature alone doesn't show which app the token was meant for, so the issuer and
        // the audience are compared as well.
        if (claims["iss"].Get<std::string>("") != Url || claims["aud"].Get<std::string>("") != AppID)
            throw base::CryptographicException("The token was issued by another service or for another app.");
        // "exp" counts seconds since 1970: 86400 is 2 January 1970. The caller receives this time
        // together with the user's ID.
        co_return Identity{claims["sub"].Get<std::string>(""),
                           base::DateTime::UnixEpoch + std::chrono::seconds(claims["exp"].Get<int64_t>(0))};
    } catch (...) {
        Logger::LogWarning("Error occurred while processing apple token: " + base::ErrorText(std::current_exception()));
    }
    co_return std::nullopt;
}

// ---- Game Center

namespace {
// Makes a deleter type from an OpenSSL free function, so that a unique_ptr releases the object on
// every way out.
template <auto Free> struct FreeWith {
    void operator()(auto* object) const noexcept { Free(object); }
};
using Certificate = std::shared_ptr<X509>;

struct Certificates {
    std::mutex Mutex;
    // Ownership is shared, so a check can go on using its certificate after another one has
    // replaced the entry.
    std::map<std::string, Certificate> ByUrl;

    static Certificates& Get() {
        static Certificates& certificates = *new Certificates;
        return certificates;
    }
};

/// True if the certificate is currently valid and the system trusts the authority that issued it.
bool IsTrusted(X509* certificate) {
    const std::unique_ptr<X509_STORE, FreeWith<X509_STORE_free>> store(X509_STORE_new());
    const std::unique_ptr<X509_STORE_CTX, FreeWith<X509_STORE_CTX_free>> check(X509_STORE_CTX_new());
    X509_STORE_set_default_paths(store.get());
    X509_STORE_set_flags(store.get(), X509_V_FLAG_PARTIAL_CHAIN); // the authority may be an intermediate one
    // The null argument means that no intermediate certificates are supplied, so the issuer itself
    // has to be in the system's store. X509_verify_cert can also return negative values on errors,
    // hence the comparison with 1.
    return X509_STORE_CTX_init(check.get(), store.get(), certificate, nullptr) == 1 &&
           X509_verify_cert(check.get()) == 1;
}

bool IsIssuedTo(X509* certificate, const std::string& publisher) {
    char name[256] = "";
    X509_NAME_get_text_by_NID(X509_get_subject_name(certificate), NID_commonName, name, sizeof name);
    // If the certificate has no common name, the buffer stays empty. Without the first condition,
    // an unset publisher would then match it.
    return !publisher.empty() && publisher == name;
}

Task<Certificate> GetCertificateAsync(std::string url) {
    Certificates& cache = Certificates::Get();
    {
        std::lock_guard guard(cache.Mutex);
        // The check is repeated for a cached certificate because it may have expired since it was
        // stored; it is then downloaded again.
        if (const auto found = cache.ByUrl.find(url); found != cache.ByUrl.end() && IsTrusted(found->second.get()))
            co_return found->second;
    }
    const base::Bytes bytes = co_await ReadAsync(url);
    // d2i_X509 moves the pointer that it is given, so it gets a separate one. It returns null if
    // the bytes aren't a DER certificate, and X509_free accepts null.
    const uint8_t* data = bytes.data();
    const Certificate certificate(d2i_X509(nullptr, &data, static_cast<long>(bytes.size())), X509_free);
    base::RequireOpenSsl(certificate != nullptr);
    if (!IsTrusted(certificate.get()))
        throw base::CryptographicException("The certificate has expired, or isn't signed by a trusted authority.");
    if (!IsIssuedTo(certificate.get(), GameCenterVerificator::Publisher))
        throw base::CryptographicException("The certificate belongs to another organisation.");
    std::lock_guard guard(cache.Mutex);
    // Only certificates that passed both checks get here, so a cached one needs no second look at
    // its publisher. If two calls download the same URL, the later result replaces the earlier
    // one.
    co_return cache.ByUrl[url] = certificate;
}

base::Bytes SignedData(const GameCenterAuth& auth) {
    // The bytes must be joined exactly as Game Center signed them: player ID, bundle ID, timestamp
    // and decoded salt. The timestamp takes eight bytes, highest first, so 258 becomes six zero
    // bytes followed by 1 and 2.
    base::Bytes data = base::ToBytes(base::AsBytes(auth.GameCenterID + auth.BundleId));
    for (int shift = 56; shift >= 0; shift -= 8) data.push_back(static_cast<uint8_t>(auth.Timestamp >> shift));
    const base::Bytes salt = base::FromBase64(auth.Salt);
    data.insert(data.end(), salt.begin(), salt.end());
    return data;
}

bool IsSignedBy(X509* certificate, const GameCenterAuth& auth) {
    // The key still belongs to the certificate and must not be freed here.
    EVP_PKEY* key = X509_get0_pubkey(certificate);
    if (!key || EVP_PKEY_get_base_id(key) != EVP_PKEY_RSA) return false;
    const base::Bytes data = SignedData(auth), signature = base::FromBase64(auth.Signature);
    const std::unique_ptr<EVP_MD_CTX, FreeWith<EVP_MD_CTX_free>> digest(EVP_MD_CTX_new());
    // EVP_DigestVerify returns 0 for a wrong signature and may return a negative value for other
    // errors, so only 1 counts as success.
    return EVP_DigestVerifyInit(digest.get(), nullptr, EVP_sha256(), nullptr, key) == 1 &&
           EVP_DigestVerify(digest.get(), signature.data(), signature.size(), data.data(), data.size()) == 1;
}
}

Task<bool> GameCenterVerificator::ValidateSignatureAsync(GameCenterAuth auth) {
    try {
        // The URL is part of the data to be checked, so its scheme and host are compared before
        // anything is downloaded from it.
        const auto address = BX::Network::Uri::Parse(auth.PublicKeyUrl);
        if (address.Scheme != "https" || address.Host != CertificateHost)
            throw base::ArgumentException("Certificates from '" + auth.PublicKeyUrl + "' aren't accepted.");
    } catch (...) {
        Logger::LogWarning(base::Format("GameCenterVerificator.ValidateSignature({0}): {1}", auth.GameCenterID,
                                        base::ErrorText(std::current_exception())));
        co_return false;
    }
    // Declared outside the try block because the last step still needs the certificate.
    Certificate certificate;
    try {
        certificate = co_await GetCertificateAsync(auth.PublicKeyUrl);
    } catch (...) {
        Logger::LogWarning(
            base::Format("Error occurred while processing game center response! PublicKeyUrl: {0} Ex: {1}",
                         auth.PublicKeyUrl, base::ErrorText(std::current_exception())));
        co_return false;
    }
    // Only malformed Base64 is turned into false here; other exceptions reach the awaiting caller.
    try {
        co_return IsSignedBy(certificate.get(), auth);
    } catch (const base::FormatException&) { // invalid salt or signature
        co_return false;
    }
}

}
