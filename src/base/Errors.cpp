#include "base/Errors.h"

#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>

namespace base {

namespace {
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

StackTrace StackTrace::Capture(size_t skip) noexcept {
    StackTrace trace;
    const int count = backtrace(trace.m_frames, MaxFrames);
    const int own = std::min(count, static_cast<int>(skip) + 1);
    std::copy(trace.m_frames + own, trace.m_frames + count, trace.m_frames);
    trace.m_count = static_cast<uint16_t>(count - own);
    return trace;
}

std::string StackTrace::ToString() const {
    std::string text;
    for (size_t i = 0; i < m_count; ++i) {
        Dl_info info{};
        const bool named = dladdr(m_frames[i], &info) && info.dli_sname;
        char address[32];
        std::snprintf(address, sizeof address, "0x%zx",
                      reinterpret_cast<size_t>(m_frames[i]) - reinterpret_cast<size_t>(info.dli_fbase));
        text += "   at ";
        text += named ? WithDots(Demangle(info.dli_sname)) : address;
        if (i + 1 < m_count) text += '\n';
    }
    return text;
}

Exception::Exception(std::string message, std::exception_ptr inner)
    : m_message(std::move(message)), m_inner(std::move(inner)),
      m_stack(std::make_shared<const StackTrace>(StackTrace::Capture(1))) {}

std::string Exception::ToString() const {
    std::string text = TypeName(typeid(*this));
    if (!m_message.empty()) text += ": " + m_message;
    if (m_inner) text += "\n ---> " + ErrorText(m_inner) + "\n   --- End of inner exception stack trace ---";
    if (const std::string stack = StackText(); !stack.empty()) text += "\n" + stack;
    return text;
}

ArgumentException::ArgumentException(std::string message, std::string parameter, std::exception_ptr inner)
    : Exception(std::move(message), std::move(inner)), m_parameter(std::move(parameter)) {
    if (!m_parameter.empty()) m_message += " (Parameter '" + m_parameter + "')";
}

std::string ErrorTypeName(const std::exception_ptr& error) {
    if (const auto* known = ErrorAs<std::exception>(error)) return TypeName(typeid(*known));
    return error ? "unknown" : "none";
}

std::string ErrorMessage(const std::exception_ptr& error) {
    const auto* known = ErrorAs<std::exception>(error);
    return known ? known->what() : "";
}

std::string ErrorText(const std::exception_ptr& error) {
    if (const auto* ours = ErrorAs<Exception>(error)) return ours->ToString();
    const std::string message = ErrorMessage(error);
    return message.empty() ? ErrorTypeName(error) : ErrorTypeName(error) + ": " + message;
}

}
