#include "logging/LogEvent.h"

#include "base/Thread.h"
#include "logging/MessageTemplate.h"

namespace Aldermoor::Logging {

namespace {
TextStyle StyleOf(const LogValue& value, std::string_view format) {
    if (value.As<std::string>()) return format.find('l') != format.npos ? TextStyle::Plain : TextStyle::Quoted;
    const bool isComposed = value.As<LogValue::Structure>() || value.As<LogValue::Sequence>();
    return isComposed && format.find('j') != format.npos ? TextStyle::Json : TextStyle::Plain;
}
}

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
    if (const std::string& name = base::Thread::Current().Name(); !name.empty())
        event.AddPropertyIfAbsent("ThreadName", name);
}

std::string LogEvent::RenderMessage(std::string_view format) const {
    std::string message;
    for (const TemplatePiece& piece : ParseTemplate(MessageTemplate)) {
        const LogValue* value = piece.Name.empty() ? nullptr : FindProperty(piece.Name);
        message += value ? piece.Align(value->ToString(StyleOf(*value, format))) : std::string(piece.Text);
    }
    return message;
}

}
