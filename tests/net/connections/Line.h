#pragma once

#include "async/TaskFunctions.h"
#include "net/connections/INetTransport.h"
#include "net/core/NetMessageFraming.h"

#include <functional>

namespace BX::Network::test {

/// The way from a client to a server, for one connection.
struct Line {
    base::Ref<INetClient> Client;
    /// The transport at the server's end; null until it is there. It is for the test, which is the server.
    std::function<base::Ref<INetTransport>()> Server;
};

/// Ends a connection in every way there is, each time over a new line. Each time everybody must be told once, both ends
/// must know the same reason, and nothing may be left.
void TestEndings(const std::function<Line()>& makeLine);

/// Sends what is in `bytes` over a transport without a connection.
inline void SendBytes(INetTransport& from, base::ByteView bytes,
                      DeliveryMethod deliveryMethod = DeliveryMethod::ReliableOrdered) {
    auto task = SendMessageTask::Rent(CmdDesc::Get<CmdResponseDesc>(), {});
    task->Bytes = NetMessageRaw::Rent(deliveryMethod, 0);
    task->Bytes->Bytes.WriteBytes(bytes);
    Duskel::Async::Wait(from.PushSendMessageTaskAsync(std::move(task)));
}
inline void SendMessage(INetTransport& from, const CmdDesc& message, const NetMessageSendInfo& sendInfo = {}) {
    base::BinaryWriter bytes;
    NetMessageFailure failure;
    NetMessageModule::TrySerialize(message, sendInfo, bytes, failure);
    SendBytes(from, bytes.Written(), message.DeliveryMethod);
}

}
