#pragma once

#include "async/TaskFunctions.h"
#include "net/connections/INetTransport.h"
#include "net/core/NetMessageFraming.h"

#include <functional>

namespace BX::Network::test {

/// A client and a server for a single connection.
struct TestConnection {
    base::Ref<INetClient> Client;
    /// Returns the transport at the server's end, or null until it exists. The test itself acts as the server.
    std::function<base::Ref<INetTransport>()> Server;
};

/// Ends connections in every possible way, with a new connection each time. Each listener must be notified exactly
/// once, both ends must see the same reason, and nothing may leak.
void TestEndings(const std::function<TestConnection()>& makeConnection);

/// Sends raw bytes directly over a transport.
inline void SendBytes(INetTransport& from, base::ByteView bytes,
                      DeliveryMethod deliveryMethod = DeliveryMethod::ReliableOrdered) {
    auto task = SendMessageTask::Rent(CmdDesc::Get<CmdResponseDesc>(), {}); // any class: only the bytes are sent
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
