#pragma once

#include "base/Enum.h"
#include "base/Record.h"
#include "logging/AotLog.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

// How a message class is identified, sent, handled and logged. A line in the source file of the class defines its type
// ID, which both sides of a connection have to know, and any settings that differ from the defaults:
//
//   MESSAGE(CmdGameListDesc, 50003)
//   MESSAGE(CmdPingDesc, 1, .PoolSize = 8, .EventLevel = Debug)
//
// Nothing is inherited: each derived class needs its own line, and abstract classes have none. The game's own command
// set uses a single table instead: protocol/core/MultiplayerCommands.h.

#define MESSAGE(Class, TypeId, ...)                                                                                    \
    [[maybe_unused]] static const bool BASE_UNIQUE(message) = [] {                                                     \
        using enum BX::Network::DeliveryMethod;                                                                        \
        using enum BX::Network::NetMessageSendModes;                                                                   \
        using enum BX::Network::LogEventLevel;                                                                         \
        constexpr BX::Network::NetMessageSettings settings{__VA_ARGS__};                                               \
        static_assert(settings.PoolSize > 0 && settings.HandleTimeout >= -1);                                          \
        static_assert(sizeof(#Class) <= 51, "The reason of a disconnect must have room for the name");                 \
        static_assert(std::is_default_constructible_v<Class>, "The pools of messages need a default constructor");     \
        static_assert(base::RecordAccess::HasOwnDescription<Class>, "The class needs WIRE_RECORD");                    \
        return BX::Network::NetMessageModule::Declare(&base::RecordTypeOf<Class>, TypeId, settings);                   \
    }();

namespace BX::Network {

using Aldermoor::Logging::AotLog;
using Aldermoor::Logging::LogEventLevel;
class CmdDesc;
class NetMessagePool;

/// How a message is delivered, if the transport supports it. Two names with the same number mean the same.
ENUM(DeliveryMethod, int32_t, Unreliable = 2, UnreliableSequenced = 2, ReliableUnordered = 35, ReliableSequenced = 35,
     ReliableOrdered = 67)
constexpr bool IsOrdered(DeliveryMethod method) { return method == DeliveryMethod::ReliableOrdered; }
constexpr bool IsReliable(DeliveryMethod method) {
    return IsOrdered(method) || method == DeliveryMethod::ReliableUnordered;
}

/// The recipients of a command, for log filters. Nothing uses it yet.
ENUM(CmdSendMode, int32_t, None = -1, Server, Others, OthersLoaded, All, AllLoaded, Optional)

/// Stored in the first bytes of every message.
FLAGS(NetMessageSendModes, uint16_t, None = 0,
      Compress = 1,       // the body is compressed
      PreserveNewest = 2) // contains the sending time; if unordered, it replaces older waiting messages of its class

struct NetMessageSettings {
    DeliveryMethod DefaultDeliveryMethod = DeliveryMethod::ReliableOrdered;
    int32_t DefaultSequenceChannel = 0;
    NetMessageSendModes DefaultSendModes{};
    bool LogDetailed = false;    // include the content in log lines
    bool IsAdminMessage = false; // servers only accept it from their own machine
    int32_t PoolSize = 2;        // the maximum number of idle messages
    LogEventLevel EventLevel = LogEventLevel::Information;
    LogEventLevel SentEventLevel = EventLevel;
    LogEventLevel ReceivedEventLevel = EventLevel;
    int32_t HandleTimeout = -1; // milliseconds until the handling of a received message is cancelled; -1: never
};

/// There is one object per message class. It is never destroyed, so its address identifies the class.
class NetMessageTypeInfo : public NetMessageSettings {
public:
    NetMessageTypeInfo(const base::RecordType& type, int32_t typeId, const NetMessageSettings& settings);
    ~NetMessageTypeInfo();

    const base::RecordType& Type;
    const int32_t TypeId;
    const std::unique_ptr<NetMessagePool> Pool;

    /// The name of the class without its namespace.
    std::string_view Name() const noexcept { return std::string_view(m_text).substr(0, m_text.find('[')); }
    /// "CmdPingDesc[1]"
    const std::string& ToString() const noexcept { return m_text; }

private:
    const std::string m_text;
};

namespace NetMessageModule {

/// All message classes of the program.
const std::vector<std::unique_ptr<const NetMessageTypeInfo>>& EnumerateNetMessageTypeInfos();
/// Returns null if there is no class with this ID.
const NetMessageTypeInfo* MayGetNetMessageTypeInfo(int32_t typeId);
/// Throws InvalidOperationException if the class has no type ID.
const NetMessageTypeInfo& GetNetMessageTypeInfo(const base::RecordType& type);
template <class M> const NetMessageTypeInfo& GetNetMessageTypeInfo() {
    static_assert(base::RecordAccess::HasOwnDescription<M>, "The class needs WIRE_RECORD and MESSAGE");
    static const NetMessageTypeInfo& info = GetNetMessageTypeInfo(base::RecordTypeOf<M>());
    return info;
}

/// Called by MESSAGE.
bool Declare(const base::RecordType& (*type)(), int32_t typeId, const NetMessageSettings& settings);
/// For tables of messages: declares the class with this name, if it exists.
void Declare(const char* className, int32_t typeId, const NetMessageSettings& settings);

}

}
