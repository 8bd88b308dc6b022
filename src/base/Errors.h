#pragma once

#include "base/StackTrace.h"

#include <exception>
#include <memory>
#include <string>
#include <string_view>
#include <typeinfo>

// The error types of the system, each with a message, an inner error and the stack trace of the throw. Everything that
// we throw derives from Exception; the functions at the end also accept exceptions of the standard library.

namespace base {

/// The full name of a type, with dots: "BX.Core.AssertionException".
std::string TypeName(const std::type_info& type);
template <class T> std::string TypeName() { return TypeName(typeid(T)); }
/// The readable name of a function, from its linker symbol.
std::string SymbolName(const char* symbol);

class Exception : public std::exception {
public:
    [[gnu::noinline]] explicit Exception(std::string message = {}, std::exception_ptr inner = nullptr);

    const char* what() const noexcept override { return m_message.c_str(); }
    const std::string& Message() const noexcept { return m_message; }
    /// The error that caused this one, or null.
    const std::exception_ptr& Inner() const noexcept { return m_inner; }
    /// Begins with the function that threw the exception.
    std::string StackText() const;
    /// The type, message, inner errors and stack trace.
    virtual std::string ToString() const;

protected:
    std::string m_message;

private:
    std::exception_ptr m_inner;
    std::shared_ptr<const StackTrace> m_stack; // shared, since exceptions are copied
};

#define BASE_EXCEPTION(Name, Base, Default)                                                                            \
    class Name : public Base {                                                                                         \
    public:                                                                                                            \
        explicit Name(std::string message = Default, std::exception_ptr inner = nullptr)                               \
            : Base(std::move(message), std::move(inner)) {}                                                            \
    };

BASE_EXCEPTION(NullReferenceException, Exception, "A required object is null.")
BASE_EXCEPTION(InvalidCastException, Exception, "The object has the wrong type.")
BASE_EXCEPTION(InvalidOperationException, Exception, "This isn't possible in the current state.")
BASE_EXCEPTION(ObjectDisposedException, InvalidOperationException, "The object was already disposed.")
BASE_EXCEPTION(NotSupportedException, Exception, "This isn't supported.")
BASE_EXCEPTION(NotImplementedException, Exception, "This isn't implemented.")
BASE_EXCEPTION(MissingMemberException, Exception, "There is no such member.")
BASE_EXCEPTION(KeyNotFoundException, Exception, "The dictionary doesn't contain this key.")
BASE_EXCEPTION(IndexOutOfRangeException, Exception, "The index is out of range.")
BASE_EXCEPTION(FormatException, Exception, "The format is invalid.")
BASE_EXCEPTION(OverflowException, Exception, "The number is too large.")
BASE_EXCEPTION(TimeoutException, Exception, "The operation has timed out.")
BASE_EXCEPTION(CryptographicException, Exception, "A cryptographic operation has failed.")
BASE_EXCEPTION(IOException, Exception, "Reading or writing has failed.")
BASE_EXCEPTION(FileInUseException, IOException, "The file is in use.")
BASE_EXCEPTION(EndOfStreamException, IOException, "The data ends too early.")
BASE_EXCEPTION(FileNotFoundException, IOException, "The file doesn't exist.")
/// Thrown when Thread::Interrupt interrupts a blocking wait of this thread.
BASE_EXCEPTION(ThreadInterruptedException, Exception, "The thread was interrupted while it was waiting.")

class ArgumentException : public Exception {
public:
    explicit ArgumentException(std::string message = "The argument is invalid.", std::string parameter = {},
                               std::exception_ptr inner = nullptr);
    const std::string& ParamName() const noexcept { return m_parameter; }

private:
    std::string m_parameter;
};

class ArgumentNullException : public ArgumentException {
public:
    explicit ArgumentNullException(std::string parameter, std::string message = "The argument is null.")
        : ArgumentException(std::move(message), std::move(parameter)) {}
};

class ArgumentOutOfRangeException : public ArgumentException {
public:
    explicit ArgumentOutOfRangeException(std::string parameter, std::string message = "The argument is out of range.")
        : ArgumentException(std::move(message), std::move(parameter)) {}
};

/// These functions describe errors of any type, for logs.
std::string ErrorTypeName(const std::exception_ptr& error);
std::string ErrorMessage(const std::exception_ptr& error);
/// Exception::ToString, or the type and message if the error isn't an Exception.
std::string ErrorText(const std::exception_ptr& error);

/// Returns the error as a T, or null if it has another type. Valid as long as `error` exists.
template <class T> const T* ErrorAs(const std::exception_ptr& error) {
    try {
        if (error) std::rethrow_exception(error);
    } catch (const T& found) {
        return &found;
    } catch (...) {
    }
    return nullptr;
}

}
