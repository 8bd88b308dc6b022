/*
 * Checks connections whose datagrams are encrypted with a secret that the client and the listener
 * share. Clients connect directly or through a relay, which can record, repeat and add datagrams,
 * and the listener hands accepted connections to a service that the tests inspect. Connect returns
 * null when the server stays silent, which is how a refusal looks from outside. Secrets is shared
 * with the running listener, so changes to it affect later connections.
 */
#include "net/udp/DatagramSeal.h"

#include "RudpListener.h"
#include "TamperingRelay.h"
#include "net/connections/AcceptingService.h"
#include "net/connections/ConnectionFixture.h"
#include "net/connections/ManyConnections.h"
#include "net/core/NetExceptions.h"
#include "net/udp/RudpClient.h"

#include <openssl/evp.h>
#include <openssl/hmac.h>

namespace BX::Network::test {
namespace {

using base::Ref;
using Duskel::Async::Wait;
using Rudp::RudpConfiguration;

struct DatagramSealTest : testing::Test {
    DatagramSealTest() { Secrets->Add("Shield"); }
    /// Returns null if the server doesn't answer.
    static Ref<INetTransport> Connect(RudpConfiguration configuration) {
        configuration.ConnectionTimeout = std::chrono::milliseconds(500);
        const auto connecting = base::Make<Rudp::RudpClient>(std::move(configuration))->ConnectAsync({});
        Wait(connecting);
        // Only a failed connection becomes null. Other exceptions still fail the test.
        try {
            return connecting.GetResult();
        } catch (const NetworkConnectException&) {
            return nullptr;
        }
    }
    const Ref<Rudp::DatagramSecrets> Secrets = base::Make<Rudp::DatagramSecrets>();
};

TEST_F(DatagramSealTest, EncryptedConnectionsWorkLikeUnencryptedOnes) {
    constexpr Rudp::SimulationOptions BadNetwork{.Loss = 0.05f,
                                                 .DuplicatesChance = 0.05f,
                                                 .MinimumLatency = std::chrono::milliseconds(20),
                                                 .RandomLatency = std::chrono::milliseconds(10)};
    TestEndings([&] {
        const auto service = base::Make<AcceptingService>();
        const auto listener = std::make_shared<RudpListener>(service, RudpConfiguration{.Secrets = Secrets});
        // The function returned here holds the service and the listener, so both live as long as
        // the connection under test.
        return TestConnection{base::Make<Rudp::RudpClient>(RudpConfiguration{
                                  .Url = listener->Url(), .SimulationOptions = BadNetwork, .Secret = "Shield"}),
                              [service, listener] { return service->Client(); }};
    });
    const auto server = base::Make<CountingServer>();
    const RudpListener listener(server, {.MaximumConnections = 1000, .Secrets = Secrets});
    TestManyConnections(*server, [&] {
        return base::Make<Rudp::RudpClient>(RudpConfiguration{.Url = listener.Url(), .Secret = "Shield"});
    });
}

/// Counts the connections.
struct CountingService final : AcceptingService {
    void Accept(Ref<INetTransport> client) override {
        ++Count;
        AcceptingService::Accept(std::move(client));
    }
    // Atomic, so a test can read it while the listener accepts clients.
    std::atomic<int> Count = 0;
};

TEST_F(DatagramSealTest, PreventsReadingChangingAndReplayingDatagrams) {
    const auto service = base::Make<CountingService>();
    const RudpListener listener(service, {.Secrets = Secrets});
    const TamperingRelay relay(listener.Url());
    const auto client = Connect({.Url = relay.Url, .Secret = "Shield"});
    ASSERT_TRUE(client);
    const std::string text = "To the ships!";
    // One message goes each way, since the two directions must both be unreadable to the relay.
    for (const auto& [from, to] : {std::pair(client, service->Client()), {service->Client(), client}}) {
        SendBytes(*from, base::AsBytes(text), DeliveryMethod::ReliableOrdered);
        Wait(to->ReceivedMessages().WaitToReadAsync());
        Ref<NetMessageRaw> message;
        ASSERT_TRUE(to->ReceivedMessages().TryRead(message));
        EXPECT_EQ(base::AsText(message->Bytes.Written()), text);
    }
    EXPECT_FALSE(relay.HasSeenText(text));
    EXPECT_FALSE(relay.HasSeenText("bx.network")) << "the server's greeting must be encrypted, too";
    relay.ReplayToServer();
    Wait(client->DisposeAsync());
    relay.ReplayToServer(); // the client is gone, but the server still rejects repeated datagrams of its connection
    const auto next = Connect({.Url = listener.Url(), .Secret = "Shield"});
    ASSERT_TRUE(next); // by now, the server has read all repeated datagrams
    // The first client and this one. None of the repeated datagrams has opened another connection.
    EXPECT_EQ(service->Count, 2);
    Wait(next->DisposeAsync());
}

/// Returns a datagram that a modified client can send: encrypted for its own connection, but with the ID of another
/// client's secret. DatagramSeal.h describes the format.
std::string ForgeDatagram(const std::string& secret, const std::string& ownDatagram, const std::string& otherDatagram) {
    // "late" is the datagram's number: as an integer, it is higher than all previous ones, so this isn't a replay.
    const std::string header = ownDatagram.substr(0, 8) + "late" + otherDatagram.substr(12, 4);
    // The header has 16 bytes: eight for the connection, four for the datagram's number and four
    // for the ID of the secret. The last four are the part taken from the other client.
    uint64_t connection;
    std::memcpy(&connection, header.data(), sizeof connection);
    // The text for the key starts with the listener's purpose, which is empty.
    const std::string keyText = base::Format(", to server, {0}", connection);
    uint8_t key[32];
    HMAC(EVP_sha256(), secret.data(), int(secret.size()), base::AsBytes(keyText).data(), keyText.size(), key, nullptr);
    const std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> cipher(EVP_CIPHER_CTX_new(),
                                                                                 EVP_CIPHER_CTX_free);
    uint8_t text[] = "ENet ignores this", tag[16];
    int size;
    // The nonce is the first 12 bytes of the header, that is, the connection and the number. It is
    // unique as long as no number repeats within a connection.
    EVP_EncryptInit_ex(cipher.get(), EVP_chacha20_poly1305(), nullptr, key, base::AsBytes(header).data());
    // Without an output buffer, this only authenticates the header. It stays readable, but
    // changing it would invalidate the tag.
    EVP_EncryptUpdate(cipher.get(), nullptr, &size, base::AsBytes(header).data(), int(header.size()));
    EVP_EncryptUpdate(cipher.get(), text, &size, text, sizeof text);
    EVP_EncryptFinal_ex(cipher.get(), text + size, &size);
    // The tag exists only after the final step, so this can't move up.
    EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_AEAD_GET_TAG, sizeof tag, tag);
    return header + std::string(base::AsText(text)) + std::string(base::AsText(tag));
}

TEST_F(DatagramSealTest, ClientsCannotUseTheAddressOfAnother) {
    Secrets->Add("Sword");
    const auto service = base::Make<CountingService>();
    const RudpListener listener(service, {.Secrets = Secrets});
    const TamperingRelay sharedAddress(listener.Url()); // the server sees a single address for all clients behind it
    const auto owner = Connect({.Url = sharedAddress.Url, .Secret = "Shield"});
    ASSERT_TRUE(owner);
    const auto ownerOnServer = service->Client();
    const TamperingRelay otherAddress(listener.Url());
    const auto fromOtherAddress = Connect({.Url = otherAddress.Url, .Secret = "Sword"});
    ASSERT_TRUE(fromOtherAddress);

    // The key fits the connection of the "Sword" client, and only the secret's ID is that of
    // "Shield". It is sent from the owner's address and before the owner's message, so reading
    // that message shows that the address wasn't taken over.
    sharedAddress.SendToServer(ForgeDatagram("Sword", otherAddress.FirstDatagram(), sharedAddress.FirstDatagram()));
    SendBytes(*owner, base::AsBytes("To the ships!"));
    Wait(ownerOnServer->ReceivedMessages().WaitToReadAsync());
    Ref<NetMessageRaw> message;
    EXPECT_TRUE(ownerOnServer->ReceivedMessages().TryRead(message)) << "the address still belongs to its owner";
    // Even an honest client with a valid secret gets no connection from an address that another
    // one is using.
    EXPECT_FALSE(Connect({.Url = sharedAddress.Url, .Secret = "Sword"}));
    EXPECT_EQ(service->Count, 2);
    Wait(fromOtherAddress->DisposeAsync());
    Wait(owner->DisposeAsync());
}

/// Reading a datagram that is too long fails. The server must continue with the next ones immediately.
TEST_F(DatagramSealTest, UnknownSendersDoNotDelayOthers) {
    const auto service = base::Make<CountingService>();
    const RudpListener listener(service, {.Secrets = Secrets});
    TamperingRelay::SendOversized(listener.Url(), 30);
    // Connect gives up after half a second, so it returns null if the 30 failed reads hold the
    // server up for longer.
    const auto client = Connect({.Url = listener.Url(), .Secret = "Shield"});
    ASSERT_TRUE(client);
    Wait(client->DisposeAsync());
}

TEST_F(DatagramSealTest, UnknownSendersGetNoAnswer) {
    const auto service = base::Make<CountingService>();
    const RudpListener listener(service, {.Secrets = Secrets, .Purpose = "battle"});
    // The attempts fail for different reasons: no secret, an unknown secret, and a purpose that
    // differs from the listener's and so leads to another key.
    EXPECT_FALSE(Connect({.Url = listener.Url()}));
    EXPECT_FALSE(Connect({.Url = listener.Url(), .Secret = "Sword", .Purpose = "battle"}));
    EXPECT_FALSE(Connect({.Url = listener.Url(), .Secret = "Shield", .Purpose = "voices"}));
    // The last attempt has the right secret and purpose, so only this removal can make it fail. It
    // takes effect while the listener is running.
    Secrets->Remove("Shield");
    EXPECT_FALSE(Connect({.Url = listener.Url(), .Secret = "Shield", .Purpose = "battle"}));
    EXPECT_EQ(service->Count, 0);
}

}
}
