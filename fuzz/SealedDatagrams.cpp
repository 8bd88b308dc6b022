#include "net/udp/DatagramSeal.h"

#include <enet/enet.h>

using namespace BX::Network::Rudp;

/// The fuzzer can't guess the secret, so every datagram must be rejected, whatever its size and secret ID.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static const auto secrets = [] {
        const auto all = base::Make<DatagramSecrets>();
        all->Add("Shield");
        return all;
    }();
    constexpr int Socket = 1;
    // DatagramSeal::Open finds this seal by its socket.
    static const auto& server = *new DatagramSeal(Socket, /*purpose*/ "", base::Ref<const DatagramSecrets>(secrets));
    (void)server;
    ENetHost host{};
    host.socket = Socket;
    host.receivedData = host.packetData[0];
    host.receivedDataLength = std::min(size, sizeof host.packetData[0]);
    std::copy_n(data, host.receivedDataLength, host.receivedData);
    if (DatagramSeal::Open(host)) std::abort();
    return 0;
}
