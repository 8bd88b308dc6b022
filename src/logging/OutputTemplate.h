#pragma once

#include "logging/MessageTemplate.h"

namespace Aldermoor::Logging {

/// The format in which a sink writes events. Placeholders: {Timestamp} or {Timestamp:pattern}, {Level} or {Level:u3},
/// {Message} or {Message:lj} (strings without quotes), {Exception}, {NewLine}, {Properties} for all properties that
/// don't appear elsewhere, and the name of any property. Placeholders without a value are left out.
class OutputTemplate {
public:
    explicit OutputTemplate(std::string text) : m_text(std::move(text)), m_pieces(ParseTemplate(m_text)) {}
    OutputTemplate(const OutputTemplate&) = delete;
    std::string Render(const LogEvent& event) const;

private:
    const std::string m_text;
    const std::vector<TemplatePiece> m_pieces;
};

}
