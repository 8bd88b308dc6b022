/*
 * Looks up and adds the properties of a log event, and renders its message from the template.
 * Enrichers run through AddPropertyIfAbsent, so a value that the event has already wins over
 * theirs.
 */
#include "logging/LogEvent.h"

#include "base/Json.h"
#include "base/Thread.h"
#include "logging/MessageTemplate.h"

namespace Aldermoor::Logging {

// The pointer refers to the value inside Properties, so don't keep it while properties are added.
const LogValue* LogEvent::FindProperty(std::string_view name) const noexcept {
    const auto found = std::ranges::find(Properties, name, &LogProperty::Name);
    return found == Properties.end() ? nullptr : &found->Value;
}

void LogEvent::AddPropertyIfAbsent(std::string_view name, LogValue value) {
    if (!FindProperty(name)) Properties.push_back({std::string(name), std::move(value)});
}

void ThreadIdEnricher::Enrich(LogEvent& event) const {
    event.AddPropertyIfAbsent("ThreadId", base::Thread::Current().ManagedThreadId());
}

void ThreadNameEnricher::Enrich(LogEvent& event) const {
    // A thread without a name adds no property, rather than an empty one.
    if (const std::string& name = base::Thread::Current().Name(); !name.empty())
        event.AddPropertyIfAbsent("ThreadName", name);
}

std::string LogEvent::RenderMessage(std::string_view format) const {
    const bool hasQuotes = format.find('l') == format.npos; // "l" (literal) leaves them out
    std::string message;
    for (const TemplatePiece& piece : ParseTemplate(MessageTemplate)) {
        const LogValue* value = piece.Name.empty() ? nullptr : FindProperty(piece.Name);
        // Plain text and placeholders without a matching property both end up here and contribute
        // the piece's own text. For a property with the string Ann, the other branch writes "Ann"
        // in quotes, or without them if the format contains "l".
        if (!value)
            message += piece.Text;
        else
            message +=
                piece.Align(hasQuotes && value->As<std::string>() ? value->ToJson().ToString() : value->ToString());
    }
    return message;
}

}
