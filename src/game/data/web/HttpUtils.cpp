/*
 * Packs requests into forms and unpacks the responses of the web services. Outgoing data is
 * written as JSON, then encrypted, then signed; ParseAnswer goes the opposite way and checks the
 * signature, decrypts and reads the JSON. PostDataAsync joins sending and parsing. Problems with
 * the content of a response become an Answer::Exception whose Error tells which step failed, while
 * failed transfers become an IOException.
 */
#include "game/data/web/HttpUtils.h"

#include "base/Base64.h"
#include "base/BinaryReader.h"
#include "base/Describe.h"
#include "base/HttpClient.h"
#include "core/serialization/JsonSerializer.h"
#include "net/core/Uri.h"

namespace HTTP {

using base::Bytes;
using base::ByteView;
using ZR_Core::DataType;
using ZR_Core::ZRCryptoUtils;

// The error number is required, so that JSON without it isn't taken for a success.
DESCRIBE(Utils::ResponsePayload, Required(Named(ErrorCode, "error")), Named(ErrorText, "error_text"),
         Named(DBError, "db_error"), Named(StackTrace, "stack_trace"))

namespace {
std::string EncryptData(std::string_view text, DataType dataType) {
    const auto data = ZRCryptoUtils::Encrypt(base::AsBytes(text), dataType);
    // Encrypt reports failure by returning no value. Throwing here keeps an incomplete form from
    // being sent.
    if (!data) throw base::CryptographicException("The data can't be encrypted.");
    return base::ToBase64(*data);
}

std::string Signature(std::string_view text, DataType dataType, std::string_view xmlPrivateKey = {}) {
    const auto signature = ZRCryptoUtils::SignData(base::AsBytes(text), dataType, xmlPrivateKey);
    if (!signature) throw base::CryptographicException("The data can't be signed.");
    return base::ToBase64(*signature);
}

/// Reads a signed response: the lengths of the signature and the data, followed by both.
ByteView VerifySignedData(ByteView answer, DataType dataType) {
    base::BinaryReader reader(answer);
    const int32_t signatureSize = reader.Read<int32_t>(), dataSize = reader.Read<int32_t>();
    const auto read = [&](int32_t size) {
        // The sizes come from the response, so they are checked before reading. The sign is tested
        // first because the cast would turn a negative size into a huge one. With 14 bytes after
        // the sizes and a signature of 4, a data size of 11 is rejected, as 10 bytes remain.
        if (size < 0 || static_cast<size_t>(size) > reader.Remaining())
            throw Answer::Exception(Error::SignatureConvertionError, "ParseAnswer. Wrong size " + std::to_string(size) +
                                                                         ". Answer is " +
                                                                         std::string(base::AsText(answer)));
        return reader.ReadBytes(size);
    };
    // The order matters: the signature precedes the data, and each read moves the reader forward.
    const ByteView signature = read(signatureSize), data = read(dataSize);
    if (!ZRCryptoUtils::VerifySign(data, signature, dataType))
        throw Answer::Exception(Error::InvalidSignature, "ParseAnswer. Wrong signature");
    // This is a view that owns no bytes, so the caller must keep the answer alive while using it.
    return data;
}

Bytes DecryptData(ByteView data, DataType dataType) {
    // Decrypt can fail by throwing or by returning no value. Both end in the same exception below,
    // and `failure` stays null in the second case.
    std::exception_ptr failure;
    try {
        if (auto plain = ZRCryptoUtils::Decrypt(data, dataType)) return *std::move(plain);
    } catch (...) {
        failure = std::current_exception();
    }
    // "Byte[]" stands for the encrypted data.
    std::string message = "ParseAnswer. Decrypting error of server's answer: Byte[]\n Exception: ";
    if (failure) message += base::ErrorText(failure);
    throw Answer::Exception(Error::DecryptingError, std::move(message), failure);
}

Utils::ResponsePayload ReadPayload(std::string_view text) {
    std::exception_ptr failure;
    try {
        // Reading an optional allows for a text that yields no payload; this is reported like a
        // parsing error, but without an inner exception.
        if (auto payload = JsonSerializer::FromJson<std::optional<Utils::ResponsePayload>>(text))
            return *std::move(payload);
    } catch (...) {
        failure = std::current_exception();
    }
    std::string message = "ParseAnswer. Error while JSON parsing from string: " + std::string(text);
    if (failure) message += "; ex: " + base::ErrorText(failure);
    throw Answer::Exception(Error::DecodingJSONError, std::move(message), failure);
}
}

std::string Utils::GetUpdateServerUrl(std::string_view relativePath) {
    return BX::Network::UriFunctions::Append(UpdateServerUrl, relativePath);
}

base::HttpForm Utils::PackData(const base::Json& values, DataType dataType, Protection protection) {
    std::string data = values.ToString(base::JsonWriter::Layout::Indented);
    if (HasAnyFlag(protection, Protection::RSA)) data = EncryptData(data, dataType);
    base::HttpForm form{{"data", data}};
    // Signs the data as it is sent, which is the Base64 text if it was encrypted. Signing before
    // the encryption would give a signature for a different text.
    if (HasAnyFlag(protection, Protection::Sign)) form.emplace_back("signature", Signature(data, dataType));
    return form;
}

base::HttpForm Utils::PackJsonSign(const base::Json& values, DataType dataType, std::string_view xmlPrivateKey) {
    // The text is created once and used for both fields, so the signature matches the sent text
    // exactly.
    const std::string data = values.ToString(base::JsonWriter::Layout::Indented);
    return {{"data_json", data}, {"data_sign", Signature(data, dataType, xmlPrivateKey)}};
}

Answer Utils::ParseAnswer(ByteView answer, DataType dataType, Protection protection) {
    ByteView data = HasAnyFlag(protection, Protection::Sign) ? VerifySignedData(answer, dataType) : answer;
    // Declared outside the condition because `data` and `text` are views of it until the end of
    // the function.
    Bytes decrypted;
    if (HasAnyFlag(protection, Protection::RSA)) data = decrypted = DecryptData(data, dataType);

    const std::string_view text = base::AsText(data);
    ResponsePayload payload = ReadPayload(text);
    // Database errors are added to the text, so CheckError reports them too: "Failed" and "locked"
    // become "Failed; DBError: locked".
    if (!payload.DBError.empty()) payload.ErrorText += "; DBError: " + payload.DBError;
    // The complete text is copied, since the answer must outlive the buffers that `text` refers
    // to.
    return {Error(payload.ErrorCode), std::string(text), std::move(payload.ErrorText), std::move(payload.StackTrace)};
}

// The URL and the form are taken by value, so that the coroutine owns them while it is suspended.
Duskel::Async::Task<Answer> Utils::PostDataAsync(std::string url, base::HttpForm form, base::CancellationToken token) {
    const base::HttpResponse response = co_await base::HttpClient::SendAsync(base::HttpRequest::Post(url, form), token);
    // Checked before the status code, which means nothing if no response has arrived.
    if (response.IsNetworkError()) throw base::IOException(response.Error);
    if (response.Code != 200)
        throw base::IOException("StatusCode is " + base::EnumText(base::HttpStatusCode(response.Code)));
    Answer answer = ParseAnswer(response.Body, DataType::ServerAnswer);
    // Errors reported by the service are thrown here, so an answer that is returned has
    // Error::None.
    answer.CheckError();
    co_return answer;
}

}
