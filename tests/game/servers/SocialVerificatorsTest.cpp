/*
 * Checks VK, Facebook and Game Center logins against one local web server, started once for the
 * suite. VK and Facebook tokens go to its scripted locations, while Game Center signatures are
 * checked with a certificate downloaded from it. The verificators keep their settings in static
 * members, so the suite points them at the server first, and a test may see what an earlier call
 * left behind.
 */
#include "game/servers/SocialVerificators.h"

#include "WebServer.h"
#include "async/TaskFunctions.h"
#include "base/Base64.h"
#include "base/File.h"

#include <gmock/gmock.h>

namespace ZR_Core {
namespace {

using Duskel::Async::Task;

/// The services as a single web server. They know the token "a&b". The token "other" belongs to another app.
/// VK's service token "ours" never expires, since its expires_in is 0.
struct SocialVerificatorsTest : testing::Test {
    static void SetUpTestSuite() {
        // The conditions compare the raw query, so "a&b" has to arrive as a%26b. Sent unescaped,
        // it would be cut to "a" and match nothing.
        s_server = std::make_unique<WebServer>(R"(
            location = /access_token {
                if ($arg_client_secret = "hush") { echo '{"access_token":"ours","expires_in":0}'; }
            }
            location = /method/secure.checkToken {
                set $who "$arg_token $arg_access_token";
                if ($who = "a%26b ours") { echo '{"response":{"user_id":12345}}'; }
                echo '{"error":{}}';
            }
            location = /app { if ($arg_access_token = "other") { echo '{"id":"8"}'; } echo '{"id":"7"}'; }
            location = /me { if ($arg_access_token = "a%26b") { echo '{"id":"42"}'; } echo '{}'; }
        )");
        VKVerificator::OAuthUrl = VKVerificator::ApiUrl = FacebookVerificator::GraphUrl = s_server->Url("");
        // Equals the id that /app reports for every token except "other".
        FacebookVerificator::AppID = "7";
    }
    static void TearDownTestSuite() { s_server.reset(); }

    // Blocks until the task has finished, so that a test can compare its result directly.
    template <class T> static T Result(const Task<T>& task) {
        Duskel::Async::Wait(task);
        return task.GetResult();
    }
    // Works in the server's folder, so the files it creates can be downloaded. The parentheses
    // make the redirection cover the whole chain of commands.
    static void Run(const std::string& command) {
        if (std::system(("cd '" + s_server->Folder.Path + "' && (" + command + ") 2>/dev/null").c_str()) != 0)
            throw std::runtime_error(command);
    }
    static inline std::unique_ptr<WebServer> s_server;
};

TEST_F(SocialVerificatorsTest, VKConfirmsItsTokens) {
    static bool isRepeated = false; // with --gtest_repeat, the service token from the first run is still valid
    VKVerificator::Init("1", "wrong");
    if (!std::exchange(isRepeated, true)) EXPECT_EQ(Result(VKVerificator::GetVkIdByTokenAsync("a&b")), std::nullopt);
    // Now the server hands out "ours", which is kept. That is why the last check passes although
    // the secret is wrong again.
    VKVerificator::Init("1", "hush");
    EXPECT_EQ(Result(VKVerificator::GetVkIdByTokenAsync("a&b")), "12345");
    EXPECT_EQ(Result(VKVerificator::GetVkIdByTokenAsync("stolen")), std::nullopt);
    VKVerificator::Init("1", "wrong");
    EXPECT_EQ(Result(VKVerificator::GetVkIdByTokenAsync("a&b")), "12345") << "the service token is still valid";
}

TEST_F(SocialVerificatorsTest, FacebookConfirmsTokensForThisGame) {
    EXPECT_EQ(Result(FacebookVerificator::GetFacebookIdByTokenAsync("a&b")), "42");
    EXPECT_EQ(Result(FacebookVerificator::GetFacebookIdByTokenAsync("other")), std::nullopt);
    // Passes the app check with id 7, but /me returns no id for it.
    EXPECT_EQ(Result(FacebookVerificator::GetFacebookIdByTokenAsync("unknown")), std::nullopt);
}

// The printf below writes "G:1", "b", the time 1 as eight bytes with the highest first, and the
// salt bytes 1 and 2. These must agree with the fields of `good`, or the signature won't match.
TEST_F(SocialVerificatorsTest, GameCenterSignsForItsPlayers) {
    // The signed data are the player, the bundle, the time and the salt.
    Run("openssl req -x509 -newkey rsa:2048 -nodes -days 2 -subj /CN=Publisher -keyout gc.key -out gc.pem && "
        "openssl x509 -in gc.pem -outform DER -out gc.cer && cat certificate.pem gc.pem > trusted.pem && "
        "printf 'G:1b\\0\\0\\0\\0\\0\\0\\0\\1\\1\\2' | openssl dgst -sha256 -sign gc.key -out gc.sig");
    // OpenSSL takes its trusted certificates from this file, which has to cover both the download
    // and the self-signed publisher.
    setenv("SSL_CERT_FILE", (s_server->Folder / "trusted.pem").c_str(), 1);
    GameCenterVerificator::CertificateHost = "localhost";
    // Must equal the CN in the certificate's subject above.
    GameCenterVerificator::Publisher = "Publisher";

    const GameCenterAuth good{.BundleId = "b",
                              .GameCenterID = "G:1",
                              .PublicKeyUrl = s_server->SecureUrl("/gc.cer"),
                              .Signature = base::ToBase64(base::ReadFile(s_server->Folder / "gc.sig")),
                              .Salt = "AQI=",
                              .Timestamp = 1};
    // Each case changes its own copy of `good`, so a refusal is due to that one field.
    const auto isValid = [&](auto change) {
        GameCenterAuth auth = good;
        change(auth);
        return Result(GameCenterVerificator::ValidateSignatureAsync(auth));
    };
    EXPECT_FALSE(isValid([](auto& auth) { auth.PublicKeyUrl = "https://elsewhere/gc.cer"; }));
    // The host is accepted here, but the file isn't the certificate that belongs to the signing
    // key.
    EXPECT_FALSE(isValid([](auto& auth) { auth.PublicKeyUrl = s_server->SecureUrl("/certificate.pem"); }));
    EXPECT_TRUE(isValid([](auto&) {}));
    EXPECT_FALSE(isValid([](auto& auth) { auth.GameCenterID = "G:2"; }));
    // Malformed input has to give false, since an exception would fail the test.
    EXPECT_FALSE(isValid([](auto& auth) { auth.Salt = "no Base64!"; }));
    unsetenv("SSL_CERT_FILE");
}

}
}
