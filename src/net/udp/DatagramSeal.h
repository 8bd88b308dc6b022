#pragma once

#include "base/Bytes.h"
#include "base/Object.h"

#include <map>
#include <mutex>
#include <optional>
#include <string>

struct _ENetAddress;
struct _ENetHost;
struct evp_cipher_ctx_st; // an OpenSSL type

namespace BX::Network::Rudp {

/// The secrets of the clients that a server accepts. Thread-safe.
class DatagramSecrets final : public base::Object {
public:
    void Add(std::string secret);
    void Remove(const std::string& secret);

private:
    friend class DatagramSeal;
    std::optional<std::string> Find(uint32_t id) const;

    mutable std::mutex m_mutex;
    std::map<uint32_t, std::string> m_secrets; // by the ID that datagrams contain
};

/// Encrypts everything that ENet sends on a UDP socket. Drops received datagrams that aren't encrypted, were modified,
/// or are replays. Only for the network thread.
///
/// Client and server share a secret, which the client has received over TLS. The format of a datagram is
///
///     connection 8 bytes | number 4 | secret's ID 4 | ENet's datagram | tag 16
///
/// sealed with ChaCha20-Poly1305. No key is used twice with the same nonce, and replayed datagrams are rejected:
///
/// - The client chooses a random number for each connection. The keys are derived from it and the secret, one for each
/// direction.
/// - The nonce contains the datagram's number, which increases by one each time.
/// - The receiver remembers the latest numbers of each connection. The server never forgets a connection.
/// - An address belongs to the first client that has sent something from it.
///
/// Two servers that know the same secret must have different purposes. Otherwise they would use the same keys.
class DatagramSeal final {
public:
    /// For the socket of a client.
    DatagramSeal(int socket, std::string purpose, const std::string& secret);
    /// For the socket of a server.
    DatagramSeal(int socket, std::string purpose, base::Ref<const DatagramSecrets> secrets);
    ~DatagramSeal();
    DatagramSeal(const DatagramSeal&) = delete;
    DatagramSeal& operator=(const DatagramSeal&) = delete;

    /// Decrypts the datagram that ENet has just received, if its socket has a seal. Returns false if it must be
    /// dropped.
    static bool Open(_ENetHost& host);

    /// Returns the seal of a socket, or null.
    static DatagramSeal* Find(int socket);
    /// Encrypts a datagram that consists of several parts. The result is valid until the next call. It is empty if the
    /// datagram can't be sent, because the receiver is unknown or all numbers are used up.
    base::ByteView Seal(const _ENetAddress& to, std::span<const base::ByteView> parts);

private:
    using Key = std::array<uint8_t, 32>;
    struct Header {
        uint64_t Connection;
        uint32_t Number, SecretId;
    };
    static constexpr size_t TagSize = 16;

    struct Connection {
        Key Incoming, Outgoing;
        uint32_t SecretId;
        uint32_t Sent = 0;
        uint32_t Latest = 0;       // the highest received number
        uint64_t ReceivedBits = 0; // a bit for each of the last 64 numbers, set if received

        bool IsNew(uint32_t number) const noexcept;
        void MarkReceived(uint32_t number) noexcept;
    };

    Key MakeKey(const std::string& secret, std::string_view direction, uint64_t connection) const;
    std::optional<Connection> AcceptConnection(const Header& header) const;
    bool BelongsToOtherClient(const _ENetAddress& address, uint32_t secretId) const;
    bool TryOpen(_ENetHost& host);
    enum class Direction : uint8_t { Decrypt, Encrypt };
    bool Crypt(Direction direction, const Key& key, const Header& header, std::span<uint8_t> text, uint8_t* tag) const;

    const int m_socket;
    const std::string m_purpose;
    const base::Ref<const DatagramSecrets> m_secrets; // null for a client
    const std::unique_ptr<evp_cipher_ctx_st, void (*)(evp_cipher_ctx_st*)> m_cipher;
    std::map<uint64_t, Connection> m_connections;
    std::map<uint64_t, uint64_t> m_connectionByAddress; // the latest connection of each address
    std::map<uint32_t, int32_t> m_connectionCounts;     // by secret ID
    std::array<uint8_t, 4096 + sizeof(Header) + TagSize> m_sealed;
};

}
