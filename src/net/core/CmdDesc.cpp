/*
 * Implements the life of a message: it gets its send or receive information, and returns to its
 * pool with the last reference. The accessors throw as long as their part is missing. Requests and
 * answers additionally carry an ID, which is all that their base class writes.
 */
#include "net/core/CmdDesc.h"

#include "base/Clock.h"
#include "base/Describe.h"
#include "base/Wire.h"
#include "net/core/NetMessagePool.h"

namespace BX::Network {

DESCRIBE(CmdDesc)
WIRE(CmdDesc)

DESCRIBE(ICmdRequestDesc, Base<CmdDesc>, InJsonObject(Named(m_requestId, "RequestID")))

DESCRIBE(CmdResponseDesc, Base<ICmdRequestDesc>)
WIRE(CmdResponseDesc, Base<ICmdRequestDesc>)
MESSAGE(CmdResponseDesc, 2, .PoolSize = 8)

// Some error texts in this file are old, and stay as they are although they are misspelt.

namespace {
template <class T> const T& RequireSet(const T* value) {
    if (!value) throw base::InvalidOperationException("Value in not initialized.");
    return *value;
}
template <class T> const T* ToPointer(const std::optional<T>& value) { return value ? &*value : nullptr; }
}

NetMessageSendInfo::NetMessageSendInfo(NetMessageSendModes modes, std::optional<base::DateTime> timestamp)
    : Modes(modes), Timestamp(timestamp) {
    if (timestamp && timestamp->Kind() != base::DateTimeKind::Utc)
        throw base::ArgumentException("Timestamp kink is not Utc.", "timestamp");
    if (!timestamp && HasAnyFlag(modes, NetMessageSendModes::PreserveNewest))
        throw base::ArgumentException("There is mode 'PreserveNewest', but no timestamp specified.", "timestamp");
}

const NetMessageTypeInfo& CmdDesc::TypeInfo() const { return RequireSet(m_typeInfo); }
const NetMessageReceiveInfo& CmdDesc::ReceiveInfo() const { return RequireSet(ToPointer(m_receiveInfo)); }
const NetMessageSendInfo& CmdDesc::SendInfo() const { return RequireSet(ToPointer(m_sendInfo)); }

void CmdDesc::InitializeReceiveInfo(NetMessageReceiveInfo info) {
    info.Timestamp = base::Clock::Device().UtcNow();
    // A timeout of 0 counts as one, and only negative values mean none. Without a source of its
    // own, the message's CancellationToken falls back to OnAborted. TypeInfo throws for a message
    // that isn't from a pool.
    if (TypeInfo().HandleTimeout >= 0) info.Cancellation.emplace({info.OnAborted});
    m_receiveInfo = std::move(info);
}

void CmdDesc::OnUnreferenced() const noexcept {
    // Only pooled messages have a type info. Others were created directly and are deleted.
    if (m_typeInfo)
        m_typeInfo->Pool->Return(const_cast<CmdDesc&>(*this));
    else
        delete this;
}

void CmdDesc::Reset() {
    base::ClearRecord(*this);
    // Derived classes drop here what DESCRIBE doesn't list, such as the Payload of CmdPayloadDesc.
    // The type info is kept, since the message needs it to find its pool again.
    Clear();
    m_receiveInfo.reset();
    m_sendInfo.reset();
    Revive();
}

uint32_t ICmdRequestDesc::RequestID() const {
    if (!m_requestId) throw base::InvalidOperationException("Request id is not set.");
    return *m_requestId;
}
void ICmdRequestDesc::WriteTo(base::BinaryWriter& writer) const { writer.Write(RequestID()); }
void ICmdRequestDesc::ReadFrom(base::BinaryReader& reader) { m_requestId = reader.Read<uint32_t>(); }

}
