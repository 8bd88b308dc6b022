/*
 * Sends messages over a client connection and waits for the reply to the last one. The handler
 * from the constructor completes m_answer, which Exchange awaits. Frame ticks the context once and
 * sends without waiting.
 */
#include "Exchange.h"

#include "base/Describe.h"
#include "base/Wire.h"

using namespace BX::Network;

DESCRIBE(CmdLoadBenchDesc, Base<CmdDesc>, Uid, X, Y, Z, Angle)
WIRE(CmdLoadBenchDesc, Uid, X, Y, Z, Angle)
MESSAGE(CmdLoadBenchDesc, 102, .PoolSize = 256, .EventLevel = Debug)

ConnectionClient::ConnectionClient(base::Ref<ClientNetworkConnection> connection)
    : m_connection(std::move(connection)) {
    m_connection->AddHandler<CmdLoadBenchDesc>([this](CmdLoadBenchDesc&) { m_answer->TryComplete(); });
    m_context->RunTask([this] { return m_connection->ConnectAsync(); });
}

ConnectionClient::~ConnectionClient() {
    m_connection->Dispose();
    m_context->RunTask([this] { return m_connection->WhenLifetimeCompleted(); });
}

void ConnectionClient::Exchange(int count) {
    // m_answer is still complete from the previous exchange, or from its initial value. Without
    // the reset, the wait below would end at once.
    m_answer->Reuse();
    for (; count > 0; --count) m_connection->Send(CmdDesc::Get<CmdLoadBenchDesc>());
    // The server is set up to return only the last of these messages.
    m_context->RunTask([this]() -> Duskel::Async::Task<> { return *m_answer; });
}

void ConnectionClient::Frame() {
    m_context->Tick();
    m_connection->Send(CmdDesc::Get<CmdLoadBenchDesc>());
}
