/*
 * Puts an encryption layer below ENet, keyed by socket number. Outgoing data enters through the
 * replaced enet_socket_send, which looks up the socket's seal and sends the result of Seal as a
 * single buffer. Incoming data enters through Open, which checks and decrypts it inside ENet's own
 * receive buffer. Both paths share the connection table: on a server, a connection appears there
 * when its first datagram has been decrypted, and Seal can answer an address only after that. A
 * client creates its single connection in the constructor.
 */
#include "net/udp/DatagramSeal.h"

#include "base/Format.h"
#include "base/OpenSsl.h"
#include "base/SecureRandom.h"

#include <dlfcn.h>
#include <enet/enet.h>
#include <openssl/evp.h>
#include <openssl/hmac.h>

namespace BX::Network::Rudp {

// ---- Secrets

/// Derives a value that can only be calculated with the secret.
static std::array<uint8_t, 32> Hash(const std::string& secret, const std::string& text) {
    std::array<uint8_t, 32> hash;
    base::RequireOpenSsl(HMAC(EVP_sha256(), secret.data(), static_cast<int>(secret.size()), base::AsBytes(text).data(),
                              text.size(), hash.data(), nullptr));
    return hash;
}

// The ID is sent unencrypted, so it is cut from a hash instead of the secret itself. The text
// \"id\" can't collide with the texts of MakeKey, which contain commas.
static uint32_t IdOf(const std::string& secret) {
    uint32_t id;
    std::memcpy(&id, Hash(secret, "id").data(), sizeof id);
    return id;
}

void DatagramSecrets::Add(std::string secret) {
    const uint32_t id = IdOf(secret);
    const std::lock_guard guard(m_mutex);
    m_secrets[id] = std::move(secret);
}

// This affects only connections that are still unknown. Existing ones hold derived keys and don't
// look up the secret again.
void DatagramSecrets::Remove(const std::string& secret) {
    const uint32_t id = IdOf(secret);
    const std::lock_guard guard(m_mutex);
    m_secrets.erase(id);
}

// Returns a copy, because a reference could dangle as soon as the lock is released and Remove
// runs.
std::optional<std::string> DatagramSecrets::Find(uint32_t id) const {
    const std::lock_guard guard(m_mutex);
    const auto found = m_secrets.find(id);
    return found == m_secrets.end() ? std::nullopt : std::optional(found->second);
}

// ---- Registered sockets

namespace {
std::mutex s_mutex;
// ENet's functions pass only a socket number, and this map leads from it to the seal. It isn't
// destroyed at exit, so late lookups still find a valid map.
[[clang::no_destroy]] std::map<int, DatagramSeal*> s_seals;
}

DatagramSeal* DatagramSeal::Find(int socket) {
    const std::lock_guard guard(s_mutex);
    const auto found = s_seals.find(socket);
    return found == s_seals.end() ? nullptr : found->second;
}

DatagramSeal::DatagramSeal(int socket, std::string purpose, base::Ref<const DatagramSecrets> secrets)
    : m_socket(socket), m_purpose(std::move(purpose)), m_secrets(std::move(secrets)),
      m_cipher(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free) {
    const std::lock_guard guard(s_mutex);
    s_seals[socket] = this;
}

// Without DatagramSecrets, AcceptConnection refuses every unknown connection, so the one created
// here remains the only one.
DatagramSeal::DatagramSeal(int socket, std::string purpose, const std::string& secret)
    : DatagramSeal(socket, std::move(purpose), base::Ref<const DatagramSecrets>()) {
    uint64_t connection;
    base::FillSecurely({reinterpret_cast<uint8_t*>(&connection), sizeof connection});
    // The labels name the direction of travel, so AcceptConnection assigns them the other way
    // round on the server. They must be the same texts on both sides.
    m_connections[connection] = {.Incoming = MakeKey(secret, "to client", connection),
                                 .Outgoing = MakeKey(secret, "to server", connection),
                                 .SecretId = IdOf(secret)};
}

// The entry is erased by socket number. Destroy a seal before registering another one for the same
// number, or the new entry is lost.
DatagramSeal::~DatagramSeal() {
    const std::lock_guard guard(s_mutex);
    s_seals.erase(m_socket);
}

// ---- Keys and sequence numbers

DatagramSeal::Key DatagramSeal::MakeKey(const std::string& secret, std::string_view direction,
                                        uint64_t connection) const {
    // For the purpose \"P\", the direction \"to server\" and connection 7, the hashed text is \"P,
    // to server, 7\". The 32 bytes of the hash are exactly the key length of the cipher.
    return Hash(secret, base::Format("{0}, {1}, {2}", m_purpose, direction, connection));
}

// If Latest is 100, number 90 has age 10 and is new while bit 10 is clear. Number 37 is the oldest
// that can still be accepted; 36 has age 64 and is refused.
bool DatagramSeal::Connection::IsNew(uint32_t number) const noexcept {
    if (number > Latest) return true;
    const uint32_t age = Latest - number;
    return age < 64 && !(ReceivedBits >> age & 1);
}

// Call this only for numbers that IsNew accepts, since an older one would shift by 64 or more.
void DatagramSeal::Connection::MarkReceived(uint32_t number) noexcept {
    if (number > Latest) {
        const uint32_t step = number - std::exchange(Latest, number);
        // Moving from 100 to 103 shifts by 3, so bit 3 now stands for 100. Shifting a 64-bit value
        // by 64 or more is undefined, hence the reset.
        ReceivedBits = step < 64 ? ReceivedBits << step : 0;
    }
    ReceivedBits |= uint64_t(1) << (Latest - number);
}

/// Encrypts or decrypts in place. Returns false if the text or the header was modified, or was encrypted with another
/// key.
bool DatagramSeal::Crypt(Direction direction, const Key& key, const Header& header, std::span<uint8_t> text,
                         uint8_t* tag) const {
    constexpr int NonceSize = 12; // covers the connection and the sequence number
    static_assert(offsetof(Header, SecretId) == NonceSize);
    EVP_CIPHER_CTX* const cipher = m_cipher.get();
    const auto* const bytes = reinterpret_cast<const uint8_t*>(&header);
    const bool encrypts = direction == Direction::Encrypt;
    int size = 0;
    // The order matters: when decrypting, the expected tag has to be set before the final step
    // compares it; when encrypting, it exists only afterwards. The update without an output buffer
    // authenticates the header, which stays readable. The text is overwritten before the tag is
    // checked, so after a failure its content must not be used.
    return EVP_CipherInit_ex(cipher, EVP_chacha20_poly1305(), nullptr, key.data(), bytes, encrypts) > 0 &&
           (encrypts || EVP_CIPHER_CTX_ctrl(cipher, EVP_CTRL_AEAD_SET_TAG, TagSize, tag) > 0) &&
           EVP_CipherUpdate(cipher, nullptr, &size, bytes, sizeof header) > 0 &&
           EVP_CipherUpdate(cipher, text.data(), &size, text.data(), static_cast<int>(text.size())) > 0 &&
           EVP_CipherFinal_ex(cipher, text.data() + size, &size) > 0 &&
           (!encrypts || EVP_CIPHER_CTX_ctrl(cipher, EVP_CTRL_AEAD_GET_TAG, TagSize, tag) > 0);
}

// ---- Received datagrams

static uint64_t NumberOf(const ENetAddress& address) { return uint64_t(address.host) << 16 | address.port; }

bool DatagramSeal::Open(ENetHost& host) {
    DatagramSeal* const seal = Find(host.socket);
    return !seal || seal->TryOpen(host);
}

/// Creates a connection that the server doesn't know yet. Returns nullopt if its client isn't allowed.
std::optional<DatagramSeal::Connection> DatagramSeal::AcceptConnection(const Header& header) const {
    constexpr int32_t MaxConnections = 1000; // per client; limits the memory, since connections are never removed
    const auto secret = m_secrets ? m_secrets->Find(header.SecretId) : std::nullopt;
    const auto count = m_connectionCounts.find(header.SecretId);
    if (!secret || (count != m_connectionCounts.end() && count->second >= MaxConnections)) return std::nullopt;
    return Connection{.Incoming = MakeKey(*secret, "to server", header.Connection),
                      .Outgoing = MakeKey(*secret, "to client", header.Connection),
                      .SecretId = header.SecretId};
}

/// ENet identifies players by their addresses. Without this check, a player could use another player's address to send
/// messages as that player and to read the answers.
bool DatagramSeal::BelongsToOtherClient(const ENetAddress& address, uint32_t secretId) const {
    // The same secret may come back from its address with a new connection. `at` finds every
    // entry, because TryOpen stores both maps together and connections stay.
    const auto entry = m_connectionByAddress.find(NumberOf(address));
    return entry != m_connectionByAddress.end() && m_connections.at(entry->second).SecretId != secretId;
}

bool DatagramSeal::TryOpen(ENetHost& host) {
    Header header;
    // At least 16 bytes of header and 16 of tag are needed; otherwise the length of the text below
    // would wrap around. A datagram of 100 bytes has 68 bytes of text.
    if (host.receivedDataLength < sizeof header + TagSize) return false;
    std::memcpy(&header, host.receivedData, sizeof header);
    const std::span text(host.receivedData + sizeof header, host.receivedDataLength - sizeof header - TagSize);
    const auto existing = m_connections.find(header.Connection);
    // Works on a copy, so a datagram that fails a check below changes neither the received numbers
    // nor the tables.
    auto connection = existing == m_connections.end() ? AcceptConnection(header) : std::optional(existing->second);
    if (!connection || !connection->IsNew(header.Number) ||
        BelongsToOtherClient(host.receivedAddress, connection->SecretId) ||
        !Crypt(Direction::Decrypt, connection->Incoming, header, text, text.data() + text.size()))
        return false;
    connection->MarkReceived(header.Number);
    if (existing == m_connections.end()) ++m_connectionCounts[header.SecretId];
    m_connections[header.Connection] = *connection;
    m_connectionByAddress[NumberOf(host.receivedAddress)] = header.Connection;
    // ENet continues with the decrypted text in place, as if header and tag had never been there.
    host.receivedData = text.data();
    host.receivedDataLength = text.size();
    return true;
}

// ---- Sent datagrams

base::ByteView DatagramSeal::Seal(const ENetAddress& to, std::span<const base::ByteView> parts) {
    const auto entry = m_connectionByAddress.find(NumberOf(to));
    // Without m_secrets, this is a client, which has only one connection.
    const auto found = !m_secrets                             ? m_connections.begin()
                       : entry != m_connectionByAddress.end() ? m_connections.find(entry->second)
                                                              : m_connections.end();
    // Stops at the last number instead of wrapping, because a repeated number would repeat a nonce
    // under the same key.
    if (found == m_connections.end() || found->second.Sent == std::numeric_limits<uint32_t>::max()) return {};
    Connection& connection = found->second;
    // The first number is 1. It is used up even if the parts turn out too long, which is harmless:
    // numbers may have gaps but must not repeat.
    const Header header{found->first, ++connection.Sent, connection.SecretId};
    std::memcpy(m_sealed.data(), &header, sizeof header);
    size_t end = sizeof header;
    for (const base::ByteView part : parts) {
        // The buffer has 4128 bytes, which leaves 4096 for ENet's data. After a part of 4000
        // bytes, `end` is 4016 and 96 bytes remain, so a part of 100 is refused.
        if (part.size() > m_sealed.size() - TagSize - end) return {};
        std::ranges::copy(part, m_sealed.data() + end);
        end += part.size();
    }
    const std::span text(m_sealed.data() + sizeof header, end - sizeof header);
    base::RequireOpenSsl(Crypt(Direction::Encrypt, connection.Outgoing, header, text, m_sealed.data() + end));
    return {m_sealed.data(), end + TagSize};
}

}

/// Overrides a function of ENet, which has no hook for sending: ENet calls it by name, and the program's definition is
/// found first.
int enet_socket_send(ENetSocket socket, const ENetAddress* to, const ENetBuffer* buffers, size_t count) {
    using BX::Network::Rudp::DatagramSeal;
    // RTLD_NEXT skips this definition and finds ENet's own; calling the function by name would
    // recurse.
    static const auto send = reinterpret_cast<decltype(&enet_socket_send)>(dlsym(RTLD_NEXT, "enet_socket_send"));
    DatagramSeal* const seal = DatagramSeal::Find(socket);
    if (!seal) return send(socket, to, buffers, count);
    std::array<base::ByteView, ENET_BUFFER_MAXIMUM> parts;
    std::transform(buffers, buffers + count, parts.begin(), [](const ENetBuffer& buffer) {
        return base::ByteView(static_cast<const uint8_t*>(buffer.data), buffer.dataLength);
    });
    const base::ByteView sealed = seal->Seal(*to, std::span(parts).first(count));
    const ENetBuffer buffer{const_cast<uint8_t*>(sealed.data()), sealed.size()};
    return sealed.empty() ? 0 : send(socket, to, &buffer, 1); // 0: ENet treats the datagram as lost
}
