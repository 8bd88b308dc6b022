/*
 * Signs the player in through the browser and converts the returned tokens into credentials. The
 * outcome isn't delivered by the coroutine itself but stored in m_answer, and the next Update
 * calls it, so nothing arrives unless Update keeps being called.
 */
#include "client/login/AppleSignIn.h"

#include "base/Base64.h"
#include "base/Json.h"
#include "base/Text.h"
#include "services/social/BrowserSignIn.h"

void AppleSignIn::Update() {
    // Emptied before the call, so a handler that starts another login can't have its new answer
    // overwritten.
    if (base::Action answer = std::exchange(m_answer, nullptr)) answer();
}

/// The second part of the token identifies the player. The game's servers check the token's signature.
static base::Json ReadClaims(const std::string& token) {
    // The parts are header, claims and signature: "aaa.bbb.ccc" gives "bbb", which is
    // Base64Url-encoded JSON.
    const auto parts = base::Split(token, ".");
    if (parts.size() != 3) throw base::FormatException("The identity token must have three parts.");
    return base::Json::Parse(base::AsText(base::FromBase64Url(parts[1])));
}

Duskel::Async::FireAndForget AppleSignIn::BeginLogin(OnSuccess onSuccess, OnFailure onFailure) {
    Failure failure;
    ZR_Core::AppleCredentialsData data;
    try {
        const base::Json credentials = co_await BrowserSignIn::AuthorizeAsync("apple", "name email");
        const std::string token = credentials["id_token"].Get<std::string>(),
                          code = credentials["code"].Get<std::string>();
        const base::Json claims = ReadClaims(token);
        AuthorizationUtils::FromCredentials(
            data, {.User = claims["sub"].Get<std::string>(),
                   .Proof = AppleCredential::AppleID{.AuthorizationCode = base::ToBytes(base::AsBytes(code)),
                                                     .IdentityToken = base::ToBytes(base::AsBytes(token)),
                                                     .Email = claims["email"].Get<std::string>(),
                                                     .FullName = claims["name"].Get<std::string>(),
                                                     .Scopes = {"name", "email"}}});
    } catch (const base::Exception& error) {
        // A cancellation is recognized by its text alone.
        failure.Description = error.what();
        failure.Code =
            failure.Description == BrowserSignIn::Canceled ? AuthorizationUtils::Canceled : AuthorizationUtils::Failed;
    }
    // Code 0 stands for success. The lambdas copy what they need, because the coroutine has ended
    // by the time they run.
    if (failure.Code == 0)
        m_answer = [=] { onSuccess.SafeInvoke(data); };
    else
        m_answer = [=] { onFailure.SafeInvoke(failure); };
}
