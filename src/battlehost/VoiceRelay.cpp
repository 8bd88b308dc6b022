#include "battlehost/VoiceRelay.h"

#include "base/Base64.h"
#include "base/Clock.h"
#include "base/Limits.h"
#include "base/SecureRandom.h"
#include "logging/AotLog.h"
#include "net/core/NetworkThread.h"
#include "services/voice/VoiceWire.h"

using namespace BX::Network;
using Aldermoor::Logging::AotLog;
using base::Ref;

namespace {
/// The permissions of a token. Only the latest token for a player and a channel is valid.
struct TokenScope {
    std::string User, Channel; ///< without a channel, the token is for logging in
    auto operator<=>(const TokenScope&) const = default;
};

struct VoiceClient final : base::Object {
    Ref<INetTransport> Transport;
    uint16_t Speaker = 0; ///< the number of this client in voice packets
    std::string User;     ///< empty until the client has logged in
    std::map<std::string, VoiceChannelType> Channels;
    std::string SpeakingChannel; ///< the channel to which the player speaks
    base::TimeSpan ConnectTime = base::Clock::Device().Elapsed();
    base::TimeSpan NextPacket; ///< when the next packet is due, which limits how much a client can send
};
}

/// Used only on the network thread, except for the tokens.
class VoiceRelay::VoiceRoom final : public base::Object {
public:
    std::string MakeToken(TokenScope scope) {
        std::vector<uint8_t> secret(24);
        base::FillSecurely(secret);
        std::string token = base::ToBase64(secret);
        const std::lock_guard guard(m_mutex);
        m_tokens[std::move(scope)] = token;
        return token;
    }

    void Accept(Ref<INetTransport> transport) {
        CloseOldPendingClients();
        const auto client = base::Make<VoiceClient>();
        client->Transport = std::move(transport);
        client->Speaker = ++m_lastSpeaker;
        m_clients.push_back(client);
        Serve(client);
    }
    Duskel::Async::Task<> CloseAsync() {
        co_await NetworkThread::Enter();
        for (const auto& client : std::vector(m_clients)) co_await client->Transport->DisposeAsync();
    }

private:
    /// Uses up a token. Returns its user, or nullopt if it isn't valid.
    std::optional<std::string> ConsumeToken(const std::string& token, const std::string& channel) {
        const std::lock_guard guard(m_mutex);
        const auto found = std::ranges::find_if(
            m_tokens, [&](const auto& entry) { return entry.second == token && entry.first.Channel == channel; });
        if (found == m_tokens.end()) return std::nullopt;
        return m_tokens.extract(found).key().User;
    }

    /// Disconnects clients that haven't logged in before the timeout. If too many others are still logging in, also
    /// disconnects the oldest of them.
    void CloseOldPendingClients() {
        constexpr base::TimeSpan LoginTimeout = std::chrono::seconds(10);
        const auto isPending = [](const Ref<VoiceClient>& client) { return client->User.empty(); };
        size_t pendingCount = std::ranges::count_if(m_clients, isPending); // without those that the loop has passed
        // Uses a copy of the list, since disconnected clients are removed from it.
        for (const auto& client : std::vector(m_clients)) {
            if (!isPending(client)) continue;
            const bool isLate = client->ConnectTime + LoginTimeout < base::Clock::Device().Elapsed();
            if (isLate || pendingCount >= base::Limits::MaxPendingBattleConnections)
                Duskel::Async::Ignore(client->Transport->DisposeAsync());
            --pendingCount;
        }
    }

    Duskel::Async::FireAndForget Serve(Ref<VoiceClient> client) {
        auto& messages = client->Transport->ReceivedMessages();
        try {
            while (co_await messages.WaitToReadAsync())
                for (Ref<NetMessageRaw> message; messages.TryRead(message);) {
                    if (VoiceProtocol::IsVoicePacket(*message))
                        Forward(*client, VoiceProtocol::ReadPacket(*message));
                    else
                        Answer(*client, VoiceProtocol::ReadControlMessage(*message));
                }
        } catch (const base::Exception&) {
            AotLog::Warning(std::current_exception(), "The voice relay has disconnected a client.");
        }
        while (!client->Channels.empty()) LeaveChannel(*client, client->Channels.begin()->first);
        co_await client->Transport->DisposeAsync();
        std::erase(m_clients, client);
    }

    void Answer(VoiceClient& client, const VoiceControlMessage& message) {
        using enum VoiceControlMessage::Kind;
        if (message.What == Login && client.User.empty()) return LogIn(client, message);
        if (client.User.empty()) throw base::Exception("The client hasn't identified itself.");
        if (message.What == Join) return JoinChannel(client, message);
        if (message.What == Leave) return LeaveChannel(client, message.Channel);
        throw base::Exception("Unknown request.");
    }

    void LogIn(VoiceClient& client, const VoiceControlMessage& message) {
        // The text contains the relay's address, then the token.
        const auto user = ConsumeToken(message.Text.substr(message.Text.find('#') + 1), "");
        if (!user) throw base::Exception("Unknown token.");
        client.User = *user;
        VoiceProtocol::Send(*client.Transport,
                            {.What = VoiceControlMessage::Kind::LoggedIn, .Speaker = client.Speaker});
    }

    void JoinChannel(VoiceClient& client, const VoiceControlMessage& message) {
        using enum VoiceControlMessage::Kind;
        if (message.Channel.empty() || client.Channels.contains(message.Channel)) return;
        if (ConsumeToken(message.Text, message.Channel) != client.User)
            return VoiceProtocol::Send(
                *client.Transport,
                {.What = Refused, .Channel = message.Channel, .Text = "The token is invalid or was already used."});
        VoiceProtocol::Send(*client.Transport, {.What = Joined, .Channel = message.Channel});
        client.Channels[message.Channel] = message.Type;
        if (message.Transmits) client.SpeakingChannel = message.Channel;
        const auto notify = [&](const VoiceClient& reader, const VoiceClient& member) {
            VoiceProtocol::Send(
                *reader.Transport,
                {.What = Added, .Channel = message.Channel, .Text = member.User, .Speaker = member.Speaker});
        };
        for (const auto& member : m_clients) {
            if (!member->Channels.contains(message.Channel)) continue;
            notify(client, *member);
            if (member.Get() != &client) notify(*member, client);
        }
    }

    void LeaveChannel(VoiceClient& client, const std::string& name) {
        const std::string channel = name; // a copy, since `name` may belong to the entry that is erased
        if (client.Channels.erase(channel) == 0) return;
        if (client.SpeakingChannel == channel) client.SpeakingChannel.clear();
        for (const auto& member : m_clients)
            if (member->Channels.contains(channel))
                VoiceProtocol::Send(
                    *member->Transport,
                    {.What = VoiceControlMessage::Kind::Removed, .Channel = channel, .Speaker = client.Speaker});
    }

    void Forward(VoiceClient& client, VoicePacket packet) {
        // Packets contain 20 ms, but a client whose clock is fast sends them a little more often.
        constexpr base::TimeSpan Length = std::chrono::milliseconds(18), MaxLead = std::chrono::seconds(1);
        const base::TimeSpan now = base::Clock::Device().Elapsed();
        if (client.SpeakingChannel.empty() || client.NextPacket > now + MaxLead) return;
        client.NextPacket = std::max(client.NextPacket, now) + Length;
        packet.Speaker = client.Speaker;
        for (const auto& member : m_clients) {
            const auto channel = member->Channels.find(client.SpeakingChannel);
            const bool isInChannel = channel != member->Channels.end();
            if (isInChannel && (member.Get() != &client || channel->second == VoiceChannelType::Echo))
                VoiceProtocol::Send(*member->Transport, packet);
        }
    }

    std::vector<Ref<VoiceClient>> m_clients;
    uint16_t m_lastSpeaker = 0;

    std::mutex m_mutex; // guards m_tokens
    std::map<TokenScope, std::string> m_tokens;
};

VoiceRelay::VoiceRelay(const BattlePort& port)
    : m_room(base::Make<VoiceRoom>()),
      m_listener(port.Listen({.Purpose = VoiceProtocol::Purpose},
                             [room = m_room](Ref<INetTransport> transport) { room->Accept(std::move(transport)); })) {}
VoiceRelay::~VoiceRelay() {
    m_listener->Stop();
    Duskel::Async::Wait(m_room->CloseAsync());
}

std::string VoiceRelay::MakeLoginToken(const std::string& user) {
    return m_listener->Url() + "#" + m_room->MakeToken({user, ""});
}
std::string VoiceRelay::MakeJoinToken(const std::string& user, const std::string& channel) {
    return m_room->MakeToken({user, channel});
}
