/*
 * Turns up to three optional texts into the single message of an AssertionException, which also
 * keeps its own copy of each. Dots and line ends are normalised while the parts are joined.
 * Assert::Throw is independent of this and hands its text to the logger.
 */
#include "core/diagnostics/Assert.h"

#include "logging/Logger.h"

namespace BX::Core {

namespace {
void RemoveDotsAndLineEnds(std::string& text) {
    while (text.ends_with('.') || text.ends_with('\n')) {
        // A CRLF counts as one line end, so "Failed.\r\n" loses two characters, then the dot, and
        // becomes "Failed".
        const bool isCrLf = text.ends_with("\r\n");
        text.resize(text.size() - (isCrLf ? 2 : 1));
    }
}

void EndWithDot(std::string& text) {
    RemoveDotsAndLineEnds(text);
    text += '.';
}

bool HasSeveralLines(const std::string& text) { return text.find('\n') != text.npos; }

std::string ConstructMessage(MaybeText assertion, MaybeText because, MaybeText additionalInfo) {
    std::string message(assertion.value_or("The unspecified assertion should be true"));
    RemoveDotsAndLineEnds(message);
    if (because) {
        if (HasSeveralLines(message)) message += '\n';
        message += " because ";
        message += *because;
    }
    EndWithDot(message);
    if (additionalInfo) {
        // The message already contains the reason here, so a line break in either puts the
        // additional text on its own line. Otherwise the result is like "A should be B because C.
        // D."
        message += HasSeveralLines(message) ? '\n' : ' ';
        message += *additionalInfo;
        EndWithDot(message);
    }
    return message;
}

// Copies the text, since a view could dangle once the exception has left the scope that built it.
std::optional<std::string> ToOwnedText(MaybeText text) {
    return text ? std::optional<std::string>(*text) : std::nullopt;
}
}

/// Only logs, despite its name.
void Assert::Throw(std::string_view message) noexcept { Logger::LogAssert(message); }

AssertionException::AssertionException(MaybeText assertion, MaybeText because, MaybeText additionalInfo,
                                       std::exception_ptr innerException)
    : Exception(ConstructMessage(assertion, because, additionalInfo), std::move(innerException)),
      Assertion(ToOwnedText(assertion)), Because(ToOwnedText(because)), AdditionalInfo(ToOwnedText(additionalInfo)) {}

}
