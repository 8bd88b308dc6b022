#pragma once

#include "base/Bytes.h"
#include "base/Object.h"

#include <map>
#include <mutex>
#include <optional>
#include <string>

struct _ENetAddress;
struct _ENetHost;
struct evp_cipher_ctx_st; // of OpenSSL

namespace BX::Network::Rudp {

/// The secrets of the clients that a server lets in. Any thread.
class DatagramSecrets final : public base::Object {
public:
    void Add(std::string secret);
    void Remove(const std::string& secret);

private:
    friend class DatagramSeal;
    std::optional<std::string> Find(uint32_t id) const;

    mutable std::mutex m_mutex;
    std::map<uint32_t, std::string> m_all; // by what datagrams call them
};

/// Encrypts everything that a UDP socket of the library sends, and drops whatever comes to it that isn't encrypted, was
/// changed on the way, or has come before. For the network thread.
///
/// Client and server know a secret, which the client has got over TLS. A datagram goes out as
///
///     connection 8 bytes | number 4 | secret's id 4 | the library's datagram | tag 16
///
/// sealed with ChaCha20-Poly1305. No key is used twice with the same nonce, and no recording is accepted again:
///
/// - The client draws a random number for each connection. The keys are made from it and the secret, one for each way.
/// - The nonce is the datagram's number, which grows by one each time.
/// - The receiver remembers the latest numbers of each connection. The server never forgets a connection.
/// - An address belongs to the first client who has sent something from it.
///
/// Two servers that know the same secret need different purposes, or they would use the same keys.
class DatagramSeal final {
public:
    /// For a client's socket.
    DatagramSeal(int socket, std::string purpose, const std::string& secret);
    /// For a server's.
    DatagramSeal(int socket, std::string purpose, base::Ref<const DatagramSecrets> secrets);
    ~DatagramSeal();
    DatagramSeal(const DatagramSeal&) = delete;
    DatagramSeal& operator=(const DatagramSeal&) = delete;

    /// Decrypts the datagram that the library has just received, if its socket has a seal. False if it must be dropped.
    static bool Open(_ENetHost& host);

    /// The seal of a socket, or null.
    static DatagramSeal* Of(int socket);
    /// Encrypts a datagram that goes out in parts. The result is valid until the next one. It is empty if the datagram
    /// can't be sent: the other end is unknown, or all numbers are used up.
    base::ByteView Close(const _ENetAddress& to, std::span<const base::ByteView> parts);

private:
    using Key = std::array<uint8_t, 32>;
    struct Header {
        uint64_t Connection;
        uint32_t Number, Secret;
    };
    static constexpr size_t TagSize = 16;

    struct Connection {
        Key Incoming, Outgoing;
        uint32_t Secret;
        uint32_t Sent = 0;
        uint32_t Latest = 0; // the highest number that has come
        uint64_t Seen = 0;   // of the last 64 up to that one: a bit for each that has come

        bool IsNew(uint32_t number) const noexcept;
        void Note(uint32_t number) noexcept;
    };

    Key MakeKey(const std::string& secret, std::string_view way, uint64_t connection) const;
    std::optional<Connection> Meet(const Header& header) const;
    bool IsOfAnother(const _ENetAddress& address, uint32_t secret) const;
    bool TryOpen(_ENetHost& host);
    enum class Direction : uint8_t { Decrypt, Encrypt };
    bool Crypt(Direction direction, const Key& key, const Header& header, std::span<uint8_t> text, uint8_t* tag) const;

    const int m_socket;
    const std::string m_purpose;
    const base::Ref<const DatagramSecrets> m_secrets; // null at a client
    const std::unique_ptr<evp_cipher_ctx_st, void (*)(evp_cipher_ctx_st*)> m_cipher;
    std::map<uint64_t, Connection> m_connections;
    std::map<uint64_t, uint64_t> m_connectionAt; // by address
    std::map<uint32_t, int32_t> m_counts;        // of connections, by secret
    std::array<uint8_t, 4096 + sizeof(Header) + TagSize> m_closed;
};

}
