#include "net/core/NetMessageEnricher.h"

#include "base/Json.h"

namespace BX::Network {

// Describes messages for people. The content comes from LogValue and RecordText, which leave out secret members.
namespace {
using Aldermoor::Logging::LogValue;
using base::Json;

template <class V> void SetUnless(V defaultValue, Json& json, std::string_view name, V value) {
    if (value != defaultValue) json.Set(name, LogValue(value).ToJson());
}

/// Adds only values that differ from those of most messages.
void AddDelivery(Json& json, const CmdDesc& message) {
    SetUnless(DeliveryMethod::ReliableOrdered, json, "DeliveryMethod", message.DeliveryMethod);
    SetUnless(0, json, "SequenceChannel", message.SequenceChannel);
}

void AddReceiveInfo(Json& json, const CmdDesc& message) {
    json.Set("ReceiveTimestamp", message.ReceiveInfo().Timestamp.ToString(base::DateTime::Iso8601));
    SetUnless(false, json, "IsLoopback", message.ReceiveInfo().IsLoopback);
}

Json SendInfoOf(const CmdDesc& message) {
    Json json;
    const auto& [modes, timestamp] = message.SendInfo();
    SetUnless(NetMessageSendModes::None, json, "Modes", modes);
    if (timestamp) json.Set("Timestamp", timestamp->ToString(base::DateTime::Iso8601));
    return json;
}

void AddContent(Json& json, const CmdDesc& message) {
    const Json content = LogValue(message).ToJson();
    for (const auto& [name, value] : content.Members())
        if (name != "RequestID") json.Set(name, value); // Enrich adds it as "RequestId"
}

std::string ToFullJson(const CmdDesc& message) {
    Json json;
    json.Set("Type", message.TypeInfo().Name());
    json.Set("TypeId", message.TypeInfo().TypeId);
    AddDelivery(json, message);
    if (message.IsReceived()) {
        json.Set("ConnectionId", message.ReceiveInfo().ConnectionId);
        AddReceiveInfo(json, message);
    }
    try {
        json.Set("Content", Json::Parse(base::RecordText(message)));
    } catch (...) {
        json.Set("ContentError", base::ErrorText(std::current_exception()));
    }
    return json.ToString(base::JsonWriter::Layout::Indented);
}
}

std::string CmdDesc::ToString(std::string_view format) const {
    if (format.empty()) return TypeInfo().ToString();
    if (format == "json") return ToFullJson(*this);
    throw base::ArgumentException("Unknown format '" + std::string(format) + "'.", "format");
}

void NetMessageEnricher::Enrich(Aldermoor::Logging::LogEvent& event) const {
    const CmdDesc& message = *m_message;
    Json json;
    if (message.TypeInfo().LogDetailed) AddContent(json, message);
    json.Set("TypeInfo", message.ToString());
    AddDelivery(json, message);
    if (message.IsReceived()) {
        AddReceiveInfo(json.Set("ReceiveInfo", nullptr), message);
        SetUnless(Json(), json, "SendInfo", SendInfoOf(message)); // how the other side sent it
    }
    if (const auto* request = dynamic_cast<const ICmdRequestDesc*>(&message))
        json.Set("RequestId", request->RequestID());
    event.AddPropertyIfAbsent("NetMessage", std::move(json));
}

}
