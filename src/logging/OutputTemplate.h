#pragma once

#include "logging/LogEvent.h"

namespace Aldermoor::Logging {

/// The line or lines that a sink writes of each event. Holes: {Timestamp} or {Timestamp:pattern}, {Level} or
/// {Level:u3}, {Message} or {Message:lj} (texts without quotes), {Exception}, {NewLine}, {Properties} for all
/// properties that are shown nowhere else, and the name of any property. A hole without a value leaves nothing.
class OutputTemplate {
public:
    explicit OutputTemplate(std::string text) : m_text(std::move(text)) {}
    std::string Render(const LogEvent& event) const;

private:
    std::string m_text;
};

}
