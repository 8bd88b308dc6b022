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

BASE_EXCEPTION(NullReferenceException, Exception, "Object reference not set to an instance of an object.")
BASE_EXCEPTION(InvalidCastException, Exception, "Specified cast is not valid.")
BASE_EXCEPTION(InvalidOperationException, Exception, "Operation is not valid due to the current state of the object.")
BASE_EXCEPTION(ObjectDisposedException, InvalidOperationException, "Cannot access a disposed object.")
BASE_EXCEPTION(NotSupportedException, Exception, "Specified method is not supported.")
BASE_EXCEPTION(NotImplementedException, Exception, "The method or operation is not implemented.")
BASE_EXCEPTION(MissingMemberException, Exception, "Attempted to access a missing member.")
BASE_EXCEPTION(KeyNotFoundException, Exception, "The given key was not present in the dictionary.")
BASE_EXCEPTION(IndexOutOfRangeException, Exception, "Index was outside the bounds of the array.")
BASE_EXCEPTION(FormatException, Exception, "One of the identified items was in an invalid format.")
BASE_EXCEPTION(OverflowException, Exception, "Arithmetic operation resulted in an overflow.")
BASE_EXCEPTION(TimeoutException, Exception, "The operation has timed out.")
BASE_EXCEPTION(CryptographicException, Exception, "Error occurred during a cryptographic operation.")
BASE_EXCEPTION(IOException, Exception, "I/O error occurred.")
BASE_EXCEPTION(FileInUseException, IOException, "The file is in use.")
BASE_EXCEPTION(EndOfStreamException, IOException, "Unable to read beyond the end of the stream.")
BASE_EXCEPTION(FileNotFoundException, IOException, "Unable to find the specified file.")
/// Thrown when Thread::Interrupt interrupts a blocking wait of this thread.
BASE_EXCEPTION(ThreadInterruptedException, Exception, "Thread was interrupted from a waiting state.")

class ArgumentException : public Exception {
public:
    explicit ArgumentException(std::string message = "Value does not fall within the expected range.",
                               std::string parameter = {}, std::exception_ptr inner = nullptr);
    const std::string& ParamName() const noexcept { return m_parameter; }

private:
    std::string m_parameter;
};

class ArgumentNullException : public ArgumentException {
public:
    explicit ArgumentNullException(std::string parameter, std::string message = "Value cannot be null.")
        : ArgumentException(std::move(message), std::move(parameter)) {}
};

class ArgumentOutOfRangeException : public ArgumentException {
public:
    explicit ArgumentOutOfRangeException(
        std::string parameter, std::string message = "Specified argument was out of the range of valid values.")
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
