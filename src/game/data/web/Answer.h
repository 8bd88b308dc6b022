#pragma once

#include "base/Enum.h"
#include "base/Errors.h"

namespace HTTP {

/// Why a web service couldn't process a request. Servers send the number.
ENUM(Error, int32_t, None, UnknownError, ConnectionError, AnswerError,                                          //
     MissingField = 10, UnknownRequest, InvalidMode, InvalidMsgID,                                              //
     SignatureConvertionError = 20, InvalidSignature, EncryptingError, DecryptingError, DecodingJSONError,      //
     InvalidChecksum, InvalidJSON, PrivateKeyNotLoaded = 28, PublicKeyNotLoaded, GetHashError, SignDataError,   //
     VerifyDataError, DBAlreadyConnected = 40, DBConnectedNotInited, DBConnectionError, DBQuoteError, DBLocked, //
     QueryNotExecuted = 51, RowNotExist, NULLParams, UserErrors = 999)

/// The response of a web service.
struct Answer {
    class Exception;

    Error m_error{};
    std::string m_json; ///< the complete response; callers read their own members from it
    std::string m_errorText;
    std::string m_stackTrace; ///< stack trace of the server

    /// Throws Answer::Exception if the service reported an error.
    void CheckError() const;
};

class Answer::Exception : public base::Exception {
public:
    Exception(Error type, std::string message, std::exception_ptr inner = nullptr)
        : base::Exception(std::move(message), std::move(inner)), m_type(type) {}
    Error Type() const noexcept { return m_type; }
    /// Returns a single line of JSON.
    std::string ToString() const override;

private:
    Error m_type;
};

struct ErrorExt {
    /// True if the service rejected a user's action. All other errors are technical.
    static constexpr bool IsUserError(Error error) { return error >= Error::UserErrors; }
    static constexpr bool IsCommonError(Error error) { return !IsUserError(error); }
    /// False only for UserErrors itself.
    static constexpr bool NeedShowAssert(Error error) { return error != Error::UserErrors; }
    /// Returns UnknownError if the failure isn't an Answer::Exception.
    static Error GetErrorType(const std::exception_ptr& failure);
};

}
