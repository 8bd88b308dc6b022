#pragma once

#include "logging/LogEvent.h"

#include <span>

namespace Aldermoor::Logging {

/// A piece of a template: literal text, or a placeholder such as {Name}, {@Name}, {0}, {Name,-10} or {Name:format}.
struct TemplatePiece {
    std::string_view Text; // as in the template; a doubled brace becomes a single one
    std::string_view Name; // empty for literal text
    std::string_view Format;
    int Width = 0; // negative: left-aligned

    std::string Align(std::string text) const;
};

/// Splits a template into pieces, which refer to its text. Invalid placeholders become literal text.
std::vector<TemplatePiece> ParseTemplate(std::string_view messageTemplate);

/// Assigns the values to the names of the placeholders: in order, or by index if all names are numbers.
std::vector<LogProperty> BindProperties(std::string_view messageTemplate, std::span<const LogValue> values);

}
