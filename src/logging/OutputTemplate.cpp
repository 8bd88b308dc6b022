#include "logging/OutputTemplate.h"

#include "base/Json.h"

namespace Aldermoor::Logging {

namespace {
using Pieces = std::vector<TemplatePiece>;

bool HasHole(const Pieces& pieces, const std::string& property) {
    return std::ranges::find(pieces, property, &TemplatePiece::Name) != pieces.end();
}

std::string RemainingProperties(const LogEvent& event, const Pieces& output) {
    const Pieces message = ParseTemplate(event.MessageTemplate);
    base::Json::Object remaining;
    for (const LogProperty& property : event.Properties)
        if (!HasHole(message, property.Name) && !HasHole(output, property.Name))
            remaining.push_back({property.Name, property.Value.ToJson()});
    return base::Json(std::move(remaining)).ToString();
}

std::string LevelText(LogEventLevel level, std::string_view format) {
    static constexpr const char* ShortNames[] = {"VRB", "DBG", "INF", "WRN", "ERR", "FTL"};
    return format == "u3" ? ShortNames[static_cast<size_t>(level)] : base::EnumText(level);
}

std::string PlaceholderText(const LogEvent& event, const TemplatePiece& hole, const Pieces& output) {
    if (hole.Name == "NewLine") return "\n";
    if (hole.Name == "Timestamp") return event.Timestamp.ToString(hole.Format.empty() ? TimestampPattern : hole.Format);
    if (hole.Name == "Message") return event.RenderMessage(hole.Format);
    if (hole.Name == "Level") return LevelText(event.Level, hole.Format);
    if (hole.Name == "Exception") return event.Exception ? base::ErrorText(event.Exception) + "\n" : "";
    if (hole.Name == "Properties") return RemainingProperties(event, output);
    const LogValue* value = event.FindProperty(hole.Name);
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
