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
    std::string User, Channel; ///< without a channel, it is for logging in
    auto operator<=>(const TokenScope&) const = default;
};

struct VoiceClient final : base::Object {
    Ref<INetTransport> Line;
    uint16_t Speaker = 0;
    std::string User; ///< empty until the client has logged in
    std::map<std::string, VoiceChannelType> Channels;
    std::string SpeakingChannel; ///< the channel to which the player speaks
    base::TimeSpan Came = base::Clock::Device().Elapsed();
    base::TimeSpan NextPacket; ///< limits how much a client can send
};
}

/// Used only on the network thread, except for the tokens.
class VoiceRelay::VoiceRoom final : public base::Object {
public:
    std::string MakeToken(TokenScope right) {
        std::vector<uint8_t> secret(24);
        base::FillSecurely(secret);
        std::string token = base::ToBase64(secret);
        const std::lock_guard guard(m_mutex);
        m_tokens[std::move(right)] = token;
        return token;
    }

    void Accept(Ref<INetTransport> line) {
        CloseOldPendingClients();
        const auto guest = base::Make<VoiceClient>();
        guest->Line = std::move(line);
        guest->Speaker = ++m_lastSpeaker;
        m_clients.push_back(guest);
        Serve(guest);
    }
    Duskel::Async::Task<> CloseAsync() {
        co_await NetworkThread::Enter();
        for (const auto& guest : std::vector(m_clients)) co_await guest->Line->DisposeAsync();
    }

private:
    /// Uses up a token. Returns its user, or nullopt if it isn't valid.
    std::optional<std::string> ConsumeToken(const std::string& token, const std::string& channel) {
        const std::lock_guard guard(m_mutex);
        const auto found = std::ranges::find_if(
            m_tokens, [&](const auto& known) { return known.second == token && known.first.Channel == channel; });
        if (found == m_tokens.end()) return std::nullopt;
        return m_tokens.extract(found).key().User;
    }

    /// Disconnects the oldest connections that haven't logged in.
    void CloseOldPendingClients() {
        constexpr base::TimeSpan Patience = std::chrono::seconds(10);
        const auto isStranger = [](const Ref<VoiceClient>& guest) { return guest->User.empty(); };
        size_t count = std::ranges::count_if(m_clients, isStranger);
        for (const auto& guest :
             std::vector(m_clients)) { // a copy, since disconnecting removes the guest from the list
            if (!isStranger(guest)) continue;
            const bool isLate = guest->Came + Patience < base::Clock::Device().Elapsed();
            if (isLate || count >= base::Limits::MaxPendingBattleConnections)
                Duskel::Async::Ignore(guest->Line->DisposeAsync());
            --count;
        }
    }

    Duskel::Async::FireAndForget Serve(Ref<VoiceClient> guest) {
        auto& messages = guest->Line->ReceivedMessages();
        try {
            while (co_await messages.WaitToReadAsync())
                for (Ref<NetMessageRaw> message; messages.TryRead(message);) {
                    if (VoiceProtocol::IsVoicePacket(*message))
                        Forward(*guest, VoiceProtocol::ReadPacket(*message));
                    else
                        Answer(*guest, VoiceProtocol::ReadControlMessage(*message));
                }
        } catch (const base::Exception&) {
            AotLog::Warning(std::current_exception(), "The relay for voices sends somebody away.");
        }
        while (!guest->Channels.empty()) Leave(*guest, guest->Channels.begin()->first);
        co_await guest->Line->DisposeAsync();
        std::erase(m_clients, guest);
    }

    void Answer(VoiceClient& guest, const VoiceControlMessage& note) {
        using enum VoiceControlMessage::Kind;
        if (note.What == Login && guest.User.empty()) return LogIn(guest, note);
        if (guest.User.empty()) throw base::Exception("The client hasn't identified itself.");
        if (note.What == Join) return LetIn(guest, note);
        if (note.What == Leave) return this->Leave(guest, note.Channel);
        throw base::Exception("Nobody asks that.");
    }

    void LogIn(VoiceClient& guest, const VoiceControlMessage& note) {
        const auto user =
            ConsumeToken(note.Text.substr(note.Text.find('#') + 1), ""); // the token follows the relay's address
        if (!user) throw base::Exception("Nobody has this token.");
        guest.User = *user;
        VoiceProtocol::Send(*guest.Line, {.What = VoiceControlMessage::Kind::LoggedIn, .Speaker = guest.Speaker});
    }

    void LetIn(VoiceClient& guest, const VoiceControlMessage& note) {
        using enum VoiceControlMessage::Kind;
        if (note.Channel.empty() || guest.Channels.contains(note.Channel)) return;
        if (ConsumeToken(note.Text, note.Channel) != guest.User)
            return VoiceProtocol::Send(*guest.Line,
                                       {.What = Refused, .Channel = note.Channel, .Text = "The token is used up."});
        VoiceProtocol::Send(*guest.Line, {.What = Joined, .Channel = note.Channel});
        guest.Channels[note.Channel] = note.Type;
        if (note.Transmits) guest.SpeakingChannel = note.Channel;
        const auto notify = [&](const VoiceClient& reader, const VoiceClient& member) {
            VoiceProtocol::Send(
                *reader.Line, {.What = Added, .Channel = note.Channel, .Text = member.User, .Speaker = member.Speaker});
        };
        for (const auto& member : m_clients) {
            if (!member->Channels.contains(note.Channel)) continue;
            notify(guest, *member);
            if (member.Get() != &guest) notify(*member, guest);
        }
    }

    void Leave(VoiceClient& guest, const std::string& name) {
        const std::string channel = name; // a copy, since `name` may belong to the entry that is erased
        if (guest.Channels.erase(channel) == 0) return;
        if (guest.SpeakingChannel == channel) guest.SpeakingChannel.clear();
        for (const auto& member : m_clients)
            if (member->Channels.contains(channel))
                VoiceProtocol::Send(
                    *member->Line,
                    {.What = VoiceControlMessage::Kind::Removed, .Channel = channel, .Speaker = guest.Speaker});
    }

    void Forward(VoiceClient& guest, VoicePacket packet) {
        constexpr base::TimeSpan Length = std::chrono::milliseconds(18), Most = std::chrono::seconds(1);
        const base::TimeSpan now = base::Clock::Device().Elapsed();
        if (guest.SpeakingChannel.empty() || guest.NextPacket > now + Most) return;
        guest.NextPacket = std::max(guest.NextPacket, now) + Length;
        packet.Speaker = guest.Speaker;
        for (const auto& member : m_clients) {
            const auto channel = member->Channels.find(guest.SpeakingChannel);
            const bool isHere = channel != member->Channels.end();
            if (isHere && (member.Get() != &guest || channel->second == VoiceChannelType::Echo))
                VoiceProtocol::Send(*member->Line, packet);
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
                             [hall = m_room](Ref<INetTransport> line) { hall->Accept(std::move(line)); })) {}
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
