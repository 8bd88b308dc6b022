#include "logging/OutputTemplate.h"

#include "base/Json.h"

namespace Aldermoor::Logging {

namespace {
using Pieces = std::vector<TemplatePiece>;

bool HasPlaceholder(const Pieces& pieces, const std::string& property) {
    return std::ranges::find(pieces, property, &TemplatePiece::Name) != pieces.end();
}

std::string RemainingProperties(const LogEvent& event, const Pieces& output) {
    const Pieces message = ParseTemplate(event.MessageTemplate);
    base::Json::Object remaining;
    for (const LogProperty& property : event.Properties)
        if (!HasPlaceholder(message, property.Name) && !HasPlaceholder(output, property.Name))
            remaining.push_back({property.Name, property.Value.ToJson()});
    return base::Json(std::move(remaining)).ToString();
}

std::string LevelText(LogEventLevel level, std::string_view format) {
    static constexpr const char* ShortNames[] = {"VRB", "DBG", "INF", "WRN", "ERR", "FTL"};
    return format == "u3" ? ShortNames[static_cast<size_t>(level)] : base::EnumText(level);
}

std::string PlaceholderText(const LogEvent& event, const TemplatePiece& placeholder, const Pieces& output) {
    if (placeholder.Name == "NewLine") return "\n";
    if (placeholder.Name == "Timestamp")
        return event.Timestamp.ToString(placeholder.Format.empty() ? TimestampPattern : placeholder.Format);
    if (placeholder.Name == "Message") return event.RenderMessage(placeholder.Format);
    if (placeholder.Name == "Level") return LevelText(event.Level, placeholder.Format);
    if (placeholder.Name == "Exception") return event.Exception ? base::ErrorText(event.Exception) + "\n" : "";
    if (placeholder.Name == "Properties") return RemainingProperties(event, output);
    const LogValue* value = event.FindProperty(placeholder.Name);
    return value ? value->ToString() : "";
}
}

std::string OutputTemplate::Render(const LogEvent& event) const {
    std::string text;
    for (const TemplatePiece& piece : m_pieces)
        if (piece.Name.empty())
            text += piece.Text;
        else
            text += piece.Align(PlaceholderText(event, piece, m_pieces));
    return text;
}

}
