#include "net/core/NetExceptions.h"

namespace BX::Network {

namespace {
std::string MessageOf(const std::vector<std::exception_ptr>& errors) {
    std::string text = "One or more errors occurred.";
    for (const auto& error : errors) text += " (" + base::ErrorMessage(error) + ")";
    return text;
}
}

AggregateException::AggregateException(std::vector<std::exception_ptr> errors)
    : Exception(MessageOf(errors), errors.front()), m_errors(std::move(errors)) {}

}
