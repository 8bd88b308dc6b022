#pragma once

#include "logging/LogEvent.h"

#include <span>

namespace Aldermoor::Logging {

/// A piece of a template: literal text, or a hole such as {Name}, {@Name}, {0}, {Name,-10} or {Name:format}.
struct TemplatePiece {
    std::string_view Text; // as it stands in the template; one brace of a doubled one
    std::string_view Name; // empty for literal text
    std::string_view Format;
    int Width = 0; // negative: the blanks come after the text

    std::string Align(std::string text) const;
};

/// The pieces refer to the template's text. What isn't a proper hole is literal text.
std::vector<TemplatePiece> ParseTemplate(std::string_view messageTemplate);

/// The values under the names of the holes: in their order, or by number when all holes are numbers.
std::vector<LogProperty> BindProperties(std::string_view messageTemplate, std::span<const LogValue> values);

}
