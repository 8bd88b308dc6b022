#pragma once

#include "async/Task.h"
#include "base/Cancellation.h"
#include "base/HttpMessage.h"
#include "base/Json.h"
#include "base/Record.h"
#include "game/data/web/Answer.h"
#include "game/data/web/ZRCryptoUtils.h"

// Requests to the game's web services, and their responses.

namespace HTTP {

/// How a request or a response is protected.
FLAGS(Protection, uint8_t, None = 0, Sign = 1, RSA = 2)

struct Utils {
    /// Included in every response, in addition to the specific members.
    struct ResponsePayload {
        int32_t ErrorCode = 0; // an HTTP::Error
        std::string ErrorText;
        std::string DBError;
        std::string StackTrace;
        RECORD(ResponsePayload)
    };

    /// The URL of the server that provides the balance and the illustrated stories. Set at login.
    static inline std::string UpdateServerUrl;
    static std::string GetUpdateServerUrl(std::string_view relativePath);

    /// Creates the form that contains the values: "data", and "signature" if it is signed.
    static base::HttpForm PackData(const base::Json& values, ZR_Core::DataType dataType, Protection protection);
    /// Like PackData, but signs with the caller's key and uses the fields "data_json" and "data_sign".
    static base::HttpForm PackJsonSign(const base::Json& values, ZR_Core::DataType dataType,
                                       std::string_view xmlPrivateKey);

    /// Throws Answer::Exception if the bytes aren't a valid response. Errors reported by the service are handled by
    /// Answer::CheckError.
    static Answer ParseAnswer(base::ByteView answer, ZR_Core::DataType dataType,
                              Protection protection = Protection::None);
    /// Sends a form and returns the response. Also fails if the service reports an error.
    static Duskel::Async::Task<Answer> PostDataAsync(std::string url, base::HttpForm form,
                                                     base::CancellationToken token = {});
};

}
