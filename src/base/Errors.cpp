/*
 * Describes errors as text for logs: type names with dots, messages, inner errors and stack
 * traces. An Exception captures its stack when it is constructed, and the frames of its
 * constructors are dropped only when the text is requested. ToString and ErrorText call each
 * other, so a chain of inner errors is written recursively, each with its own stack.
 */
#include "base/Errors.h"

#include <cxxabi.h>

namespace base {

namespace {
// __cxa_demangle allocates the result with malloc, so it must be released with free. If the name
// can't be demangled, the status isn't 0 and the name is returned unchanged.
std::string Demangle(const char* name) {
    int status = 0;
    std::unique_ptr<char, decltype(&std::free)> text(abi::__cxa_demangle(name, nullptr, nullptr, &status), &std::free);
    return status == 0 ? text.get() : name;
}

std::string WithDots(std::string name) {
    for (size_t at = 0; (at = name.find("::", at)) != std::string::npos;) name.replace(at, 2, ".");
    return name;
}
}

std::string TypeName(const std::type_info& type) { return WithDots(Demangle(type.name())); }

std::string SymbolName(const char* symbol) { return WithDots(Demangle(symbol)); }

Exception::Exception(std::string message, std::exception_ptr inner)
    : m_message(std::move(message)), m_inner(std::move(inner)),
      m_stack(std::make_shared<const StackTrace>(StackTrace::Capture(1))) {}

/// Recognises constructors by the repeated name of their class: "BX.Network.HandleFailure.HandleFailure(...)".
/// Inlined functions are listed without their class, so every name that ends with "Exception" counts, too.
static bool IsConstructor(std::string_view method) {
    // The parameters are cut off first, since their types may contain dots, too. For
    // "BX.Network.HandleFailure.HandleFailure(...)", the name is "HandleFailure" and the text
    // before the last dot ends with ".HandleFailure".
    method = method.substr(0, method.find('('));
    const size_t dot = method.rfind('.');
    const std::string_view name = method.substr(dot + 1); // the full text if there is no dot
    return name.ends_with("Exception") ||
           (dot != method.npos && method.substr(0, dot).ends_with("." + std::string(name)));
}

std::string Exception::StackText() const {
    std::vector<StackFrame> frames = m_stack->Frames();
    // Removes only the constructors at the top. Constructors further down belong to the path that
    // led to the error and stay.
    frames.erase(frames.begin(),
                 std::ranges::find_if_not(frames, [](const StackFrame& frame) { return IsConstructor(frame.Method); }));
    return StackTrace::ToString(frames);
}

std::string Exception::ToString() const {
    // typeid of the object gives its dynamic type, so derived classes appear under their own names
    // without overriding this method.
    std::string text = TypeName(typeid(*this));
    if (!m_message.empty()) text += ": " + m_message;
    if (m_inner) text += "\n ---> " + ErrorText(m_inner) + "\n   --- End of inner exception stack trace ---";
    if (const std::string stack = StackText(); !stack.empty()) text += "\n" + stack;
    return text;
}

ArgumentException::ArgumentException(std::string message, std::string parameter, std::exception_ptr inner)
    : Exception(std::move(message), std::move(inner)), m_parameter(std::move(parameter)) {
    // Changes the message itself, so what() contains the parameter, too: "The argument is null.
    // (Parameter 'path')".
    if (!m_parameter.empty()) m_message += " (Parameter '" + m_parameter + "')";
}

std::string ErrorTypeName(const std::exception_ptr& error) {
    // An error that doesn't derive from std::exception is "unknown"; a null pointer is "none".
    if (const auto* exception = ErrorAs<std::exception>(error)) return TypeName(typeid(*exception));
    return error ? "unknown" : "none";
}

std::string ErrorMessage(const std::exception_ptr& error) {
    const auto* exception = ErrorAs<std::exception>(error);
    return exception ? exception->what() : "";
}

std::string ErrorText(const std::exception_ptr& error) {
    if (const auto* exception = ErrorAs<Exception>(error)) return exception->ToString();
    const std::string message = ErrorMessage(error);
    return message.empty() ? ErrorTypeName(error) : ErrorTypeName(error) + ": " + message;
}

}
