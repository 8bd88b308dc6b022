/*
 * Puts the HTTP helpers through answers built in memory and requests to a local web server:
 * parsing, signatures, encryption, timeouts, certificates and login data. One generated key pair
 * is installed before the first test. Signed frames and signs bytes with it, and ErrorOf parses
 * such bytes and reduces the outcome to an error code. The server URL, the bridge and the trusted
 * thumbprints are global and outlive a test, so tests set the URL they need and put the other two
 * back.
 */
#include "game/data/web/HttpUtils.h"

#include "WebServer.h"
#include "async/TaskFunctions.h"
#include "base/Base64.h"
#include "base/BinaryWriter.h"
#include "base/ManualClock.h"
#include "core/utils/RSAKey.h"
#include "core/utils/Singleton.h"
#include "game/data/web/HttpService.h"
#include "game/data/web/StaticSettings.h"
#include "game/data/web/WWWBridge.h"
#include "game/data/web/X509Validation.h"
#include "game/data/web/ZelmoraUtils.h"

#include <gmock/gmock.h>

namespace HTTP {
namespace {

using BX::Core::RSAKey;
using testing::HasSubstr;
using testing::StartsWith;
using ZR_Core::DataType;

struct HttpUtilsTest : testing::Test {
    static void SetUpTestSuite() {
        // Both directions have the same keys, so that the tests can sign answers and decrypt what the game sends.
        const RSAKey key = RSAKey::Generate();
        ZR_Core::CryptoKeys keys;
        keys.EditorPublicKey = key.ToXmlString(RSAKey::Part::Public);
        keys.EditorPrivateKey = keys.ServerAnswerPrivateKey = key.ToXmlString(RSAKey::Part::Private);
        ZR_Core::Utils::StaticSettings::Init(keys);
    }

    /// Returns the error of an answer that can't be read, or None.
    static Error ErrorOf(base::ByteView answer, Protection protection = Protection::None) {
        // Only Answer::Exception becomes a return value. Other exceptions pass through, which the
        // check of a truncated answer relies on. An error code inside a readable answer isn't
        // reported here, because only CheckError throws for it.
        try {
            Utils::ParseAnswer(answer, DataType::ServerAnswer, protection);
            return Error::None;
        } catch (const Answer::Exception& error) {
            return error.Type();
        }
    }
    // Builds the frame of a signed answer: the signature's size, the data's size, the signature,
    // the data. The sizes take four bytes each, so with a signature of N bytes the 11 bytes of
    // {"error":0} give a frame of 8 + N + 11 bytes.
    static base::Bytes Signed(base::ByteView data) {
        const base::Bytes signature = *ZR_Core::ZRCryptoUtils::SignData(data, DataType::EditorToServer);
        base::BinaryWriter writer;
        writer.Write(static_cast<int32_t>(signature.size()));
        writer.Write(static_cast<int32_t>(data.size()));
        writer.WriteBytes(signature);
        writer.WriteBytes(data);
        return base::ToBytes(writer.Written());
    }
};

TEST_F(HttpUtilsTest, ReadsAnswers) {
    const Answer answer = Utils::ParseAnswer(
        base::AsBytes(R"({"error":21,"error_text":"Björn","db_error":"locked","stack_trace":"at Server","more":1})"),
        DataType::ServerAnswer);
    EXPECT_EQ(answer.m_errorText, "Björn; DBError: locked");
    // Fields that the parser has no member for stay available in the JSON text.
    EXPECT_EQ(base::Json::Parse(answer.m_json)["more"].Get<int32_t>(), 1);
    // An answer that reports an error is still a readable one, so parsing succeeds and the
    // exception comes from CheckError.
    try {
        answer.CheckError();
        FAIL();
    } catch (const Answer::Exception& error) {
        EXPECT_EQ(error.Type(), Error::InvalidSignature);
        EXPECT_EQ(error.Message(), "Björn; DBError: locked\nServerStackTrace:\nat Server");
        // The expected text stops before the "ö", so the test leaves open how that letter is
        // written in the JSON.
        EXPECT_THAT(base::ErrorText(std::current_exception()), StartsWith(R"({"Type":21,"TypeInt":21,"Message":"Bj)"));
    }
    Utils::ParseAnswer(base::AsBytes(R"({"error":0,"db_error":null})"), DataType::ServerAnswer).CheckError();
    // The names ErrorCode and ErrorText are accepted as well as error and error_text.
    EXPECT_EQ(
        Utils::ParseAnswer(base::AsBytes(R"({"ErrorCode":3,"ErrorText":"late"})"), DataType::ServerAnswer).m_errorText,
        "late");
    // None of these texts holds a usable error code. A missing or null code must not pass for 0,
    // which means success.
    for (const std::string_view text : {"", "null", "[]", "{", R"({"error_text":""})", R"({"error":null})"})
        EXPECT_EQ(ErrorOf(base::AsBytes(text)), Error::DecodingJSONError) << text;
}

TEST_F(HttpUtilsTest, TrustsOnlyTheSignedPartOfAnAnswer) {
    base::Bytes answer = Signed(base::AsBytes(R"({"error":0})"));
    // The added byte lies behind the data size given in the frame, so it is ignored and the
    // signature still matches.
    answer.push_back('!');
    EXPECT_EQ(ErrorOf(answer, Protection::Sign), Error::None);
    // The last byte is the added "!", the one before it "}", so this flips the lowest bit of the
    // "0" and turns the signed data into {"error":1}.
    answer[answer.size() - 3] ^= 1;
    EXPECT_EQ(ErrorOf(answer, Protection::Sign), Error::InvalidSignature);
    // The signature's size is at offset 0 and the data's size at offset 4. Negative sizes and
    // sizes beyond the end of the frame must be refused before they are used to cut the frame into
    // pieces.
    for (const int32_t size : {-1, INT32_MAX})
        for (const size_t at : {0, 4}) {
            base::Bytes wrong = answer;
            std::memcpy(&wrong[at], &size, sizeof size);
            EXPECT_EQ(ErrorOf(wrong, Protection::Sign), Error::SignatureConvertionError);
        }
    // Seven bytes end in the middle of the second size, so the reader's own exception appears
    // instead of an answer error.
    EXPECT_THROW(ErrorOf(base::ByteView(answer).first(7), Protection::Sign), base::EndOfStreamException);
}

TEST_F(HttpUtilsTest, SignsAndEncryptsDataForTheServers) {
    const base::Json values = base::Json::Object{{"name", "Björn"}, {"level", 7}};
    const base::HttpForm form = Utils::PackData(values, DataType::EditorToServer, Protection::Sign | Protection::RSA);
    // The first field is the data in Base64 and the second its signature.
    ASSERT_EQ(form.size(), 2u);
    // Wrapping the encrypted bytes in a signed frame sends the game's own output back through the
    // parser. The JSON error below is thus the proof that the signature check and the decryption
    // both succeeded.
    const base::Bytes answer = Signed(base::FromBase64(form[0].second));
    // The values can be decrypted, but they aren't an answer.
    EXPECT_EQ(ErrorOf(answer, Protection::Sign | Protection::RSA), Error::DecodingJSONError);
    // The signature of "axe" is valid, so the failure comes from the decryption.
    EXPECT_EQ(ErrorOf(Signed(base::AsBytes("axe")), Protection::Sign | Protection::RSA), Error::DecryptingError);
    // The signature covers the Base64 text of the first field, not the bytes it encodes.
    EXPECT_TRUE(ZR_Core::ZRCryptoUtils::VerifySign(base::AsBytes(form[0].second), base::FromBase64(form[1].second),
                                                   DataType::ServerAnswer));

    // There are no keys for the type Number.
    for (const Protection impossible : {Protection::RSA, Protection::Sign})
        EXPECT_THROW(Utils::PackData(values, DataType::Number, impossible), base::CryptographicException);
}

TEST_F(HttpUtilsTest, AsksServices) {
    // The busy location sends a body that would count as success, so that test passes only if the
    // status code is checked too.
    const WebServer server(R"(location /fine { return 200 '{"error":0,"name":"Ulf"}'; }
                              location /error { return 200 '{"error":999}'; }
                              location /busy { return 503 '{"error":0}'; }
                              location /up/service/is_maintenance_server {
                                  return 200 '{"error":0,"maintenance_current":true}'; })");
    // Waits for the request to finish. GetResult then throws the error of a failed request, so the
    // checks below can catch it like that of an ordinary call.
    const auto post = [&](const std::string& path) {
        auto answer = Utils::PostDataAsync(server.Url(path), {{"data", "{}"}});
        Duskel::Async::Wait(answer);
        return answer.GetResult();
    };
    try {
        post("/busy");
        ADD_FAILURE();
    } catch (const base::IOException& error) {
        EXPECT_EQ(error.Message(), "StatusCode is ServiceUnavailable");
    }
    // The lambda doesn't call CheckError, so PostDataAsync itself must turn the reported error
    // into an exception.
    EXPECT_THROW(post("/error"), Answer::Exception);
    EXPECT_THAT(post("/fine").m_json, HasSubstr("Ulf"));

    // The service path is appended to this URL, which therefore ends with a slash.
    Utils::UpdateServerUrl = server.Url("/up/");
    EXPECT_TRUE(Service::IsMaintenanceServer());
    // No location of the server matches, and the failed request must reach the caller as an
    // exception rather than as the answer false.
    Utils::UpdateServerUrl = server.Url("/down");
    EXPECT_THROW(Service::IsMaintenanceServer(), base::Exception);
}

/// Responds only after the timeout.
struct SlowBridge : ZR_Core::Utils::IWWWBridge {
    Duskel::Async::Task<base::Bytes> ReadBytesAsync(std::string, base::CancellationToken token,
                                                    OnProgress) const override {
        // No real time passes: the clock jumps by the whole timeout, after which the token has to
        // be cancelled. If it isn't, the valid answer below is returned and the test fails.
        Clock.Advance(Service::MaintenanceRequestTimeout);
        token.ThrowIfCancellationRequested();
        co_return base::ToBytes(base::AsBytes(R"({"error":0,"maintenance_current":true})"));
    }
    // Mutable because the const read method moves it forward.
    mutable base::ManualClock Clock;
};

TEST_F(HttpUtilsTest, RequestsToTheMaintenanceServiceHaveATimeout) {
    using Bridge = BX::Core::SingletonManual<ZR_Core::Utils::IWWWBridge>;
    Utils::UpdateServerUrl = "http://localhost/";
    // The bridge is shared by the whole process and slow lives only as long as this test, so the
    // previous bridge has to be restored at the end. EXPECT_THROW doesn't leave the test on
    // failure, so that line is reached either way.
    const auto previousBridge = Bridge::Instance();
    const auto slow = base::Make<SlowBridge>();
    Bridge::SetInstance(slow.Get());
    EXPECT_THROW(Service::IsMaintenanceServer(), base::Exception);
    Bridge::SetInstance(&*previousBridge);
}

TEST_F(HttpUtilsTest, TrustsKnownServers) {
    const base::ServerCertificate server{"localhost", base::Bytes{1, 2, 3}, {"self-signed certificate"}};
    const std::string thumbprint = "7037807198C22A7D2B0807371D763779A84FDFCF";
    EXPECT_FALSE(X509Validation::Validate(server));
    // The result tells whether the set of thumbprints changed, so adding the same one again
    // returns false.
    EXPECT_TRUE(X509Validation::AddTrustedThumbprint(thumbprint));
    EXPECT_FALSE(X509Validation::AddTrustedThumbprint(thumbprint));
    EXPECT_TRUE(X509Validation::Validate(server));
    EXPECT_TRUE(X509Validation::RemoveTrustedThumbprint(thumbprint));
    EXPECT_FALSE(X509Validation::Validate(server));
    // A certificate without faults needs no trusted thumbprint.
    EXPECT_TRUE(X509Validation::Validate({"localhost", {}, /*Faults*/ {}}));
}

TEST_F(HttpUtilsTest, TrustsOnlyLoginDataSignedByThePortal) {
    BXDictionary<std::string, std::string> fields{{"b", "2"}, {"a", "1"}};
    // Captures the fields by reference, so each call checks their current state. A missing
    // signature and a wrong one both give false, not an exception.
    const auto isValid = [&] { return ZR_Core::Utils::ZelmoraUtils::ValidateSignature("secret", fields); };
    EXPECT_FALSE(isValid());
    fields.Add("sig", "0");
    EXPECT_FALSE(isValid());
    // This value belongs to the secret and the fields above, so changing either requires a new
    // one.
    fields.Set("sig", "d37cfe88ec8ff020e497f5197bf3ba1c");
    EXPECT_TRUE(isValid());
}

}
}
