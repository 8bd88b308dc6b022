#include "protocol/core/CmdValidator.h"

#include "base/RecordType.h"
#include "protocol/core/MultiplayerCommands.h"

#include <unordered_set>

namespace ZR_MultiplayerCore {

using BX::Network::CmdDesc;
using BX::Network::HandleFailure;
using BX::Network::NetMessageTypeInfo;
using BX::Network::NetTransportCloseStatus;

namespace {
/// Which of the commands of other sets the village host takes.
std::optional<CmdSequence> SequenceOnHost(const NetMessageTypeInfo& type) {
    constexpr std::string_view AfterConnect[] = {"CmdSyncGameTimeDesc", "CmdSetDeviceInfoDesc", "CmdSendCrashLogDesc"};
    if (std::ranges::count(AfterConnect, type.Name()))
        return CmdSequence{NetworkNodeType::Host, "CmdCanConnectHostDesc"};
    if (type.Type.Name().starts_with("BX.MasterServer.")) return CmdSequence{};
    return {};
}

/// What has to come before it; none for a command that the server doesn't take at all.
std::optional<CmdSequence> SequenceOn(NetworkNodeType server, const NetMessageTypeInfo& type) {
    const CommandInfo* command = MultiplayerCommands::Find(type.TypeId);
    if (command && command->Sequence.Server == server) return command->Sequence;
    if (server != NetworkNodeType::Host) return CmdSequence{};
    return command ? std::nullopt : SequenceOnHost(type);
}

NetworkNodeType AllowedSources(const NetMessageTypeInfo& type) {
    if (const CommandInfo* command = MultiplayerCommands::Find(type.TypeId)) return command->AllowedSources;
    constexpr std::string_view AllowedNamespaces[] = {"BX.MasterServer.", "BX.Analytics.", "BX.Network."};
    const bool isOfFramework =
        std::ranges::any_of(AllowedNamespaces, [&](auto name) { return type.Type.Name().starts_with(name); });
    return isOfFramework ? NetworkNodeType::Any : NetworkNodeType::None;
}

std::string BadSource(const NetMessageTypeInfo& type, NetworkNodeType sender) {
    return base::Format("MsgBadSource {0} {1}", type, base::EnumText(sender));
}

/// What one peer has sent to a server.
class SentCommands : public base::Object {
public:
    SentCommands(NetworkNodeType server, NetworkNodeType sender) : m_server(server), m_sender(sender) {}

    /// Throws HandleFailure::Rejected.
    void Validate(const CmdDesc& command) {
        const NetMessageTypeInfo& type = command.TypeInfo();
        if (!command.ReceiveInfo().IsLoopback && !IsInSequence(type))
            throw HandleFailure::Rejected(NetTransportCloseStatus::ProtocolError, "MsgNotAllowed " + type.ToString());
        if (!HasAnyFlag(AllowedSources(type), m_sender))
            throw HandleFailure::Rejected(NetTransportCloseStatus::ProtocolError, BadSource(type, m_sender));
    }

private:
    bool IsInSequence(const NetMessageTypeInfo& type) {
        m_received.insert(type.Name());
        const auto sequence = SequenceOn(m_server, type);
        return sequence && (!sequence->PrevCmd || m_received.contains(sequence->PrevCmd));
    }

    const NetworkNodeType m_server;
    const NetworkNodeType m_sender;
    std::unordered_set<std::string_view> m_received;
};
}

void CmdValidator::UseMessageValidationMiddleware(BX::Network::NetworkConnection& connection, NetworkNodeType server,
                                                  NetworkNodeType sender) {
    const bool isServer = HasAnyFlag(NetworkNodeType::Any, server) && std::has_single_bit(static_cast<uint32_t>(server));
    if (!isServer || server == NetworkNodeType::Client)
        throw base::ArgumentException("Unexpected networkNodeType: " + base::EnumText(server));
    connection.UseMiddleware([sent = base::Make<SentCommands>(server, sender)](auto message, const auto& next) {
        sent->Validate(*message);
        return next(std::move(message));
    });
}

void CmdValidator::UseSourceValidationMiddleware(BX::Network::NetworkConnection& connection, NetworkNodeType server) {
    connection.UseMiddleware([server](auto message, const auto& next) {
        const NetMessageTypeInfo& type = message->TypeInfo();
        const CommandInfo* command = MultiplayerCommands::Find(type.TypeId);
        const bool isDeclared = command && command->AllowedSources != NetworkNodeType::None;
        if (isDeclared && !HasAnyFlag(command->AllowedSources, server))
            throw BX::Network::ValidateException(BadSource(type, server));
        return next(std::move(message));
    });
}

}
