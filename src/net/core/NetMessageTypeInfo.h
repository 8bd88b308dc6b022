#pragma once

#include "base/Enum.h"
#include "base/Record.h"
#include "logging/AotLog.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

// What both ends of a connection know of a message class besides its members. One line in the source file of the class
// gives it its number on the wire, and what else differs from the usual:
//
//   MESSAGE(CmdHostsFoundDesc, 50004)
//   MESSAGE(CmdCharacterSynchDesc, 10097, .DefaultSendModes = PreserveNewest, .PoolSize = 32, .EventLevel = Debug)
//
// Nothing is inherited: a derived class has a line of its own, and an abstract one has none. The game's own command set
// has one table in place of these lines: protocol/core/MultiplayerCommands.h.

#define MESSAGE(Class, TypeId, ...)                                                                                    \
    [[maybe_unused]] static const bool BASE_UNIQUE(message) = [] {                                                     \
        using enum BX::Network::DeliveryMethod;                                                                        \
        using enum BX::Network::NetMessageSendModes;                                                                   \
        using enum BX::Network::LogEventLevel;                                                                         \
        constexpr BX::Network::NetMessageSettings settings{__VA_ARGS__};                                               \
        static_assert(settings.PoolSize > 0 && settings.HandleTimeout >= -1);                                          \
        static_assert(sizeof(#Class) <= 51, "The reason of a disconnect must have room for the name");                 \
        static_assert(std::is_default_constructible_v<Class>, "Messages are made by their pools");                     \
        static_assert(base::RecordAccess::HasOwnDescription<Class>, "The class needs WIRE_RECORD");                    \
        return BX::Network::NetMessageModule::Declare(&base::RecordTypeOf<Class>, TypeId, settings);                   \
    }();

namespace BX::Network {

using Aldermoor::Logging::AotLog;
using Aldermoor::Logging::LogEventLevel;
class CmdDesc;
class NetMessagePool;

/// How a message travels where the transport has a choice.
ENUM(DeliveryMethod, int32_t, Unreliable = 2, UnreliableSequenced = 2, ReliableUnordered = 35, ReliableSequenced = 35,
     ReliableOrdered = 67)
constexpr bool IsOrdered(DeliveryMethod method) { return method == DeliveryMethod::ReliableOrdered; }
constexpr bool IsReliable(DeliveryMethod method) {
    return IsOrdered(method) || method == DeliveryMethod::ReliableUnordered;
}

/// Whom a command is for, as the log of the developers groups them.
ENUM(CmdSendMode, int32_t, None = -1, Server, Others, OthersLoaded, All, AllLoaded, Optional)

/// The first bytes of every message.
FLAGS(NetMessageSendModes, uint16_t, None = 0,
      Compress = 1,       // the body is compressed
      PreserveNewest = 2) // the time of sending is told; unless in order, only the newest waiting one of a class counts

struct NetMessageSettings {
    DeliveryMethod DefaultDeliveryMethod = DeliveryMethod::ReliableOrdered;
    int32_t DefaultSequenceChannel = 0;
    NetMessageSendModes DefaultSendModes{};
    bool LogDetailed = false;    // log lines about a message have its content
    bool IsAdminMessage = false; // servers take it from this machine only
    int32_t PoolSize = 2;        // how many idle messages are kept
    LogEventLevel EventLevel = LogEventLevel::Information;
    LogEventLevel SentEventLevel = EventLevel;
    LogEventLevel ReceivedEventLevel = EventLevel;
    int32_t HandleTimeout = -1; // milliseconds after which the handling of a received message is cancelled; -1: never
};

/// There is one object for each message class. It lives for ever, so its address stands for the class.
class NetMessageTypeInfo : public NetMessageSettings {
public:
    NetMessageTypeInfo(const base::RecordType& type, int32_t typeId, const NetMessageSettings& settings);
    ~NetMessageTypeInfo();

    const base::RecordType& Type;
    const int32_t TypeId;
    const std::unique_ptr<NetMessagePool> Pool;

    /// The class without its namespace.
    std::string_view Name() const noexcept { return std::string_view(m_text).substr(0, m_text.find('[')); }
    /// "CmdPingDesc[1]"
    const std::string& ToString() const noexcept { return m_text; }

private:
    const std::string m_text;
};

namespace NetMessageModule {

/// Every message class of the program.
const std::vector<std::unique_ptr<const NetMessageTypeInfo>>& EnumerateNetMessageTypeInfos();
/// Null when no class has this number.
const NetMessageTypeInfo* MayGetNetMessageTypeInfo(int32_t typeId);
/// Throws InvalidOperationException for a class without a number.
const NetMessageTypeInfo& GetNetMessageTypeInfo(const base::RecordType& type);
template <class M> const NetMessageTypeInfo& GetNetMessageTypeInfo() {
    static_assert(base::RecordAccess::HasOwnDescription<M>, "The class needs WIRE_RECORD and MESSAGE");
    static const NetMessageTypeInfo& info = GetNetMessageTypeInfo(base::RecordTypeOf<M>());
    return info;
}

/// What MESSAGE calls.
bool Declare(const base::RecordType& (*type)(), int32_t typeId, const NetMessageSettings& settings);
/// The same by a table of messages: it declares the class with that name, as soon as there is one.
void Declare(const char* className, int32_t typeId, const NetMessageSettings& settings);

}

}
