/*
 * Checks messages by who sent them and by which commands came before. ReceivedCommands does this
 * on a server: it remembers what one client has sent and consults the table of
 * MultiplayerCommands, the special rules for the host and the sequences in s_added. This history
 * lives in the middleware, so each client needs a middleware of its own.
 * UseSourceValidationMiddleware checks only the source of messages from a server. A refused
 * message causes an exception and isn't passed to the next step.
 */
#include "protocol/core/CmdValidator.h"

#include "base/RecordType.h"
#include "net/core/Uri.h"
#include "protocol/core/MultiplayerCommands.h"

#include <map>
#include <shared_mutex>
#include <unordered_set>

namespace ZR_MultiplayerCore {

using BX::Network::CmdDesc;
using BX::Network::HandleFailure;
using BX::Network::NetMessageTypeInfo;
using BX::Network::NetTransportCloseStatus;

namespace {
/// Returns the condition on which the village host accepts a command that isn't in the table of MultiplayerCommands, or
/// nullopt if it never does.
std::optional<CmdSequence> SequenceOnHost(const NetMessageTypeInfo& type) {
    constexpr std::string_view AfterConnect[] = {"CmdSyncGameTimeDesc", "CmdSetDeviceInfoDesc", "CmdSendCrashLogDesc"};
    if (std::ranges::count(AfterConnect, type.Name()))
        return CmdSequence{NetworkNodeType::Host, "CmdCanConnectHostDesc"};
    // An empty sequence and nullopt are opposites: the first accepts the command at any time, the
    // second never does.
    if (type.Type.Name().starts_with("BX.MasterServer.")) return CmdSequence{};
    // Yields nullopt, not an empty sequence.
    return {};
}

/// Returns the condition on which a server accepts a command, or nullopt if it never does.
std::optional<CmdSequence> SequenceOn(NetworkNodeType server, const NetMessageTypeInfo& type) {
    const CommandInfo* command = MultiplayerCommands::Find(type.TypeId);
    // An entry in the table only determines the order on the server that it names. On the host, a
    // command whose entry names another server ends up with nullopt below, even if SequenceOnHost
    // would know its name.
    if (command && command->Sequence.Server == server) return command->Sequence;
    if (server != NetworkNodeType::Host) return CmdSequence{}; // other servers accept it at any time
    return command ? std::nullopt : SequenceOnHost(type);
}

/// The sequences added by AddSequenceValidationToCmd.
class AddedSequences {
public:
    using Commands = std::vector<const NetMessageTypeInfo*>;

    void Add(NetworkNodeType server, const NetMessageTypeInfo& command, const Commands& previous) {
        std::lock_guard guard(m_mutex);
        Commands& sequence = m_sequences[{server, &command}];
        // Appends, so several calls for the same command add up, and all their predecessors are
        // required.
        sequence.insert(sequence.end(), previous.begin(), previous.end());
    }
    // Returns a copy, because another thread may extend the sequence as soon as the lock is
    // released.
    std::optional<Commands> Find(NetworkNodeType server, const NetMessageTypeInfo& command) const {
        std::shared_lock guard(m_mutex);
        const auto found = m_sequences.find({server, &command});
        return found == m_sequences.end() ? std::nullopt : std::optional(found->second);
    }

private:
    mutable std::shared_mutex m_mutex;
    // The key contains the address of the type information, so lookups only work if each type has
    // a single NetMessageTypeInfo object.
    std::map<std::pair<NetworkNodeType, const NetMessageTypeInfo*>, Commands> m_sequences;
} s_added;

std::string BadSource(const NetMessageTypeInfo& type, NetworkNodeType sender) {
    return base::Format("MsgBadSource {0} {1}", type, base::EnumText(sender));
}

/// The commands that a server has received from one client.
class ReceivedCommands : public base::Object {
public:
    ReceivedCommands(NetworkNodeType server, CmdValidator::SenderOf sender)
        : m_server(server), m_senderOf(std::move(sender)) {}

    /// Throws HandleFailure::Rejected.
    void Validate(const CmdDesc& command) {
        const NetMessageTypeInfo& type = command.TypeInfo();
        // Admin messages are judged only by where they come from. They skip the checks of order
        // and source and aren't recorded as received.
        if (type.IsAdminMessage) return ValidateIsLocal(command);
        // Commands that the server sends to itself may come in any order.
        if (!command.ReceiveInfo().IsLoopback && !IsInSequence(type))
            throw HandleFailure::Rejected(NetTransportCloseStatus::ProtocolError, "MsgNotAllowed " + type.ToString());
        const NetworkNodeType sender = m_senderOf(command);
        // A command whose allowed sources are None is refused here for every sender, since no flag
        // can match.
        if (!HasAnyFlag(CmdValidator::AllowedSources(type), sender))
            throw HandleFailure::Rejected(NetTransportCloseStatus::ProtocolError, BadSource(type, sender));
    }

private:
    static void ValidateIsLocal(const CmdDesc& command) {
        const auto connection = command.ReceiveInfo().Connection.Lock();
        // If the connection is already gone, the origin can't be determined, and the command is
        // refused.
        if (!connection || BX::Network::Uri::Parse(connection->Url()).Host != "127.0.0.1")
            throw HandleFailure::Rejected(NetTransportCloseStatus::PolicyViolation, "NotLoopback");
    }
    // Also records the command, so it isn't a mere query. Commands that the server sends to itself
    // don't get here and therefore don't count as predecessors for others.
    bool IsInSequence(const NetMessageTypeInfo& type) {
        m_received.insert(type.Name());
        if (m_allowed.contains(&type)) return true;
        // For example, if CmdSyncGameTimeDesc has no entry in the table, the host gets a sequence
        // with CmdCanConnectHostDesc as PrevCmd. The command is refused until that name is in
        // m_received, and is accepted from then on.
        const auto sequence = SequenceOn(m_server, type);
        const auto extraRequirements = s_added.Find(m_server, type);
        // With extra requirements, a command can be allowed even if SequenceOn returns nullopt.
        const bool isAllowed = (sequence || extraRequirements) &&
                               (!sequence || !sequence->PrevCmd || m_received.contains(sequence->PrevCmd)) &&
                               (!extraRequirements || std::ranges::all_of(*extraRequirements, [&](auto* previous) {
                                   return m_received.contains(previous->Name());
                               }));
        // Only acceptance is remembered. A refused command is examined again next time, because
        // its predecessors may have arrived by then.
        if (isAllowed) m_allowed.insert(&type);
        return isAllowed;
    }

    const NetworkNodeType m_server;
    const CmdValidator::SenderOf m_senderOf;
    // The views point into the names of the type information, which must outlive this object.
    std::unordered_set<std::string_view> m_received;
    std::unordered_set<const NetMessageTypeInfo*> m_allowed; // once allowed, a command stays allowed
};
}

NetworkNodeType CmdValidator::AllowedSources(const NetMessageTypeInfo& type) {
    // The table takes precedence over the namespaces, even if its entry allows no source at all.
    if (const CommandInfo* command = MultiplayerCommands::Find(type.TypeId)) return command->AllowedSources;
    constexpr std::string_view AllowedNamespaces[] = {"BX.MasterServer.", "BX.Analytics.", "BX.Network."};
    // The names end with a dot so that only whole namespaces match: a type in "BX.NetworkTools."
    // doesn't begin with "BX.Network.".
    const bool isOfFramework =
        std::ranges::any_of(AllowedNamespaces, [&](auto name) { return type.Type.Name().starts_with(name); });
    return isOfFramework ? NetworkNodeType::Any : NetworkNodeType::None;
}

// Affects all validators for this kind of server, including those already in use, but not commands
// that a client has already been allowed to send.
void CmdValidator::AddSequenceValidationToCmd(NetworkNodeType server, const NetMessageTypeInfo& command,
                                              std::vector<const NetMessageTypeInfo*> previous) {
    s_added.Add(server, command, previous);
}

BX::Network::NetMessageHandleMiddleware CmdValidator::CreateMessageValidationMiddleware(NetworkNodeType server,
                                                                                        SenderOf sender) {
    // The value must be exactly one known flag. A combination such as 4 | 8 = 12 has two bits set
    // and is refused, as is 0.
    const bool isSingleType =
        HasAnyFlag(NetworkNodeType::Any, server) && std::has_single_bit(static_cast<uint32_t>(server));
    if (!isSingleType || server == NetworkNodeType::Client)
        throw base::ArgumentException("Unexpected networkNodeType: " + base::EnumText(server));
    // The lambda holds a reference to the history, so copies of the middleware share it instead of
    // starting over.
    return [received = base::Make<ReceivedCommands>(server, std::move(sender))](auto message, const auto& next) {
        // Has to come before the move, after which `message` can no longer be used.
        received->Validate(*message);
        return next(std::move(message));
    };
}

// Here `server` is the sender at the other end of the connection, not the machine that runs the
// check.
void CmdValidator::UseSourceValidationMiddleware(BX::Network::NetworkConnection& connection, NetworkNodeType server) {
    connection.UseMiddleware([server](auto message, const auto& next) {
        const NetMessageTypeInfo& type = message->TypeInfo();
        const CommandInfo* command = MultiplayerCommands::Find(type.TypeId);
        // Commands without an entry, or whose entry allows no source, pass through here, whereas
        // ReceivedCommands refuses the latter.
        const bool isDeclared = command && command->AllowedSources != NetworkNodeType::None;
        if (isDeclared && !HasAnyFlag(command->AllowedSources, server))
            throw BX::Network::ValidateException(BadSource(type, server));
        return next(std::move(message));
    });
}

}
