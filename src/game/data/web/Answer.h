#pragma once

#include "base/Enum.h"
#include "base/Errors.h"

namespace HTTP {

/// What keeps a web service from doing what it was asked. Servers send the number.
ENUM(Error, int32_t, None, UnknownError, ConnectionError, AnswerError,                                          //
     MissingField = 10, UnknownRequest, InvalidMode, InvalidMsgID,                                              //
     SignatureConvertionError = 20, InvalidSignature, EncryptingError, DecryptingError, DecodingJSONError,      //
     InvalidChecksum, InvalidJSON, PrivateKeyNotLoaded = 28, PublicKeyNotLoaded, GetHashError, SignDataError,   //
     VerifyDataError, DBAlreadyConnected = 40, DBConnectedNotInited, DBConnectionError, DBQuoteError, DBLocked, //
     QueryNotExecuted = 51, RowNotExist, NULLParams, UserErrors = 999)

/// The answer of a web service.
struct Answer {
    class Exception;

    Error m_error{};
    std::string m_json; ///< all of it: callers read their own members from here
    std::string m_errorText;
    std::string m_stackTrace; ///< the server's

    /// Throws Answer::Exception when the service reports an error.
    void CheckError() const;
};

class Answer::Exception : public base::Exception {
public:
    Exception(Error type, std::string message, std::exception_ptr inner = nullptr)
        : base::Exception(std::move(message), std::move(inner)), m_type(type) {}
    Error Type() const noexcept { return m_type; }
    /// One line of JSON.
    std::string ToString() const override;

private:
    Error m_type;
};

struct ErrorExt {
    /// From here on the user did something that the service refuses; all other errors are its own.
    static constexpr bool IsUserError(Error error) { return error >= Error::UserErrors; }
    static constexpr bool IsCommonError(Error error) { return !IsUserError(error); }
    static constexpr bool NeedShowAssert(Error error) { return error != Error::UserErrors; }
    /// UnknownError for a failure that isn't an Answer::Exception.
    static Error GetErrorType(const std::exception_ptr& failure);
};

}
