#pragma once

#include "logging/MessageTemplate.h"

namespace Aldermoor::Logging {

/// The line or lines that a sink writes of each event. Holes: {Timestamp} or {Timestamp:pattern}, {Level} or
/// {Level:u3}, {Message} or {Message:lj} (texts without quotes), {Exception}, {NewLine}, {Properties} for all
/// properties that are shown nowhere else, and the name of any property. A hole without a value leaves nothing.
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
