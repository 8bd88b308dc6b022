#pragma once

#include "async/Task.h"
#include "base/Cancellation.h"
#include "base/HttpMessage.h"
#include "base/Json.h"
#include "base/Record.h"
#include "game/data/web/Answer.h"
#include "game/data/web/ZRCryptoUtils.h"

// Requests to the game's web services and their answers.

namespace HTTP {

/// What a request or an answer has beside its text.
FLAGS(Protection, uint8_t, None = 0, Sign = 1, RSA = 2)

struct Utils {
    /// Stands in every answer, beside members of its own.
    struct ResponsePayload {
        int32_t ErrorCode = 0; // an HTTP::Error
        std::string ErrorText;
        std::string DBError;
        std::string StackTrace;
        RECORD(ResponsePayload)
    };

    /// The server that has the balance and tells of maintenance. Set by the program.
    static inline std::string UpdateServerUrl;
    static std::string GetUpdateServerUrl(std::string_view relativePath);

    /// The form that carries the values: "data", and "signature" when it is signed.
    static base::HttpForm PackData(const base::Json& values, ZR_Core::DataType dataType, Protection protection);
    /// The same with a key of the caller's: "data_json" and "data_sign".
    static base::HttpForm PackJsonSign(const base::Json& values, ZR_Core::DataType dataType,
                                       std::string_view xmlPrivateKey);

    /// Throws Answer::Exception for bytes that are no answer. What the service reports is left to Answer::CheckError.
    static Answer ParseAnswer(base::ByteView answer, ZR_Core::DataType dataType,
                              Protection protection = Protection::None);
    /// Sends a form and gives the answer. Fails also with what the service reports.
    static Duskel::Async::Task<Answer> PostDataAsync(std::string url, base::HttpForm form,
                                                     base::CancellationToken token = {});
};

}
