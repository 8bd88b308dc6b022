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
struct VoiceRight {
    std::string User, Channel; ///< without a channel, it is for logging in
    auto operator<=>(const VoiceRight&) const = default;
};

struct VoiceGuest final : base::Object {
    Ref<INetTransport> Line;
    uint16_t Speaker = 0;
    std::string User; ///< empty until the client has logged in
    std::map<std::string, VoiceChannelType> Channels;
    std::string Transmits; ///< the channel to which the player speaks
    base::TimeSpan Came = base::Clock::Device().Elapsed();
    base::TimeSpan NextPacket; ///< limits how much a client can send
};
}

/// Used only on the network thread, except for the tokens.
class VoiceRelay::Hall final : public base::Object {
public:
    std::string MakeToken(VoiceRight right) {
        std::vector<uint8_t> secret(24);
        base::FillSecurely(secret);
        std::string token = base::ToBase64(secret);
        const std::lock_guard guard(m_mutex);
        m_tokens[std::move(right)] = token;
        return token;
    }

    void Accept(Ref<INetTransport> line) {
        SendStrangersAway();
        const auto guest = base::Make<VoiceGuest>();
        guest->Line = std::move(line);
        guest->Speaker = ++m_lastSpeaker;
        m_guests.push_back(guest);
        Serve(guest);
    }
    Duskel::Async::Task<> CloseAsync() {
        co_await NetworkThread::Enter();
        for (const auto& guest : std::vector(m_guests)) co_await guest->Line->DisposeAsync();
    }

private:
    /// Uses up a token. Returns its user, or nullopt if it isn't valid.
    std::optional<std::string> Take(const std::string& token, const std::string& channel) {
        const std::lock_guard guard(m_mutex);
        const auto found = std::ranges::find_if(
            m_tokens, [&](const auto& known) { return known.second == token && known.first.Channel == channel; });
        if (found == m_tokens.end()) return std::nullopt;
        return m_tokens.extract(found).key().User;
    }

    /// Disconnects the oldest connections that haven't logged in.
    void SendStrangersAway() {
        constexpr base::TimeSpan Patience = std::chrono::seconds(10);
        const auto isStranger = [](const Ref<VoiceGuest>& guest) { return guest->User.empty(); };
        size_t count = std::ranges::count_if(m_guests, isStranger);
        for (const auto& guest : std::vector(m_guests)) { // a copy, since disconnecting removes the guest from the list
            if (!isStranger(guest)) continue;
            const bool isLate = guest->Came + Patience < base::Clock::Device().Elapsed();
            if (isLate || count >= base::Limits::StrangersInBattle) Duskel::Async::Ignore(guest->Line->DisposeAsync());
            --count;
        }
    }

    Duskel::Async::FireAndForget Serve(Ref<VoiceGuest> guest) {
        auto& messages = guest->Line->ReceivedMessages();
        try {
            while (co_await messages.WaitToReadAsync())
                for (Ref<NetMessageRaw> message; messages.TryRead(message);) {
                    if (VoiceWire::IsVoice(*message))
                        PassOn(*guest, VoiceWire::ReadPacket(*message));
                    else
                        Answer(*guest, VoiceWire::ReadNote(*message));
                }
        } catch (const base::Exception&) {
            AotLog::Warning(std::current_exception(), "The relay for voices sends somebody away.");
        }
        while (!guest->Channels.empty()) Leave(*guest, guest->Channels.begin()->first);
        co_await guest->Line->DisposeAsync();
        std::erase(m_guests, guest);
    }

    void Answer(VoiceGuest& guest, const VoiceNote& note) {
        using enum VoiceNote::Kind;
        if (note.What == Login && guest.User.empty()) return LogIn(guest, note);
        if (guest.User.empty()) throw base::Exception("He hasn't said who he is.");
        if (note.What == Join) return LetIn(guest, note);
        if (note.What == Leave) return this->Leave(guest, note.Channel);
        throw base::Exception("Nobody asks that.");
    }

    void LogIn(VoiceGuest& guest, const VoiceNote& note) {
        const auto user = Take(note.Text.substr(note.Text.find('#') + 1), ""); // the token follows the relay's address
        if (!user) throw base::Exception("Nobody has this token.");
        guest.User = *user;
        VoiceWire::Send(*guest.Line, {.What = VoiceNote::Kind::LoggedIn, .Speaker = guest.Speaker});
    }

    void LetIn(VoiceGuest& guest, const VoiceNote& note) {
        using enum VoiceNote::Kind;
        if (note.Channel.empty() || guest.Channels.contains(note.Channel)) return;
        if (Take(note.Text, note.Channel) != guest.User)
            return VoiceWire::Send(*guest.Line,
                                   {.What = Refused, .Channel = note.Channel, .Text = "The token is used up."});
        VoiceWire::Send(*guest.Line, {.What = Joined, .Channel = note.Channel});
        guest.Channels[note.Channel] = note.Type;
        if (note.Transmits) guest.Transmits = note.Channel;
        const auto tell = [&](const VoiceGuest& reader, const VoiceGuest& member) {
            VoiceWire::Send(*reader.Line,
                            {.What = Added, .Channel = note.Channel, .Text = member.User, .Speaker = member.Speaker});
        };
        for (const auto& member : m_guests) {
            if (!member->Channels.contains(note.Channel)) continue;
            tell(guest, *member);
            if (member.Get() != &guest) tell(*member, guest);
        }
    }

    void Leave(VoiceGuest& guest, const std::string& name) {
        const std::string channel = name; // a copy, since `name` may belong to the entry that is erased
        if (guest.Channels.erase(channel) == 0) return;
        if (guest.Transmits == channel) guest.Transmits.clear();
        for (const auto& member : m_guests)
            if (member->Channels.contains(channel))
                VoiceWire::Send(*member->Line,
                                {.What = VoiceNote::Kind::Removed, .Channel = channel, .Speaker = guest.Speaker});
    }

    void PassOn(VoiceGuest& guest, VoicePacket packet) {
        constexpr base::TimeSpan Length = std::chrono::milliseconds(18), Most = std::chrono::seconds(1);
        const base::TimeSpan now = base::Clock::Device().Elapsed();
        if (guest.Transmits.empty() || guest.NextPacket > now + Most) return;
        guest.NextPacket = std::max(guest.NextPacket, now) + Length;
        packet.Speaker = guest.Speaker;
        for (const auto& member : m_guests) {
            const auto channel = member->Channels.find(guest.Transmits);
            const bool isHere = channel != member->Channels.end();
            if (isHere && (member.Get() != &guest || channel->second == VoiceChannelType::Echo))
                VoiceWire::Send(*member->Line, packet);
        }
    }

    std::vector<Ref<VoiceGuest>> m_guests;
    uint16_t m_lastSpeaker = 0;

    std::mutex m_mutex; // guards m_tokens
    std::map<VoiceRight, std::string> m_tokens;
};

VoiceRelay::VoiceRelay(const PlayersPort& port)
    : m_hall(base::Make<Hall>()),
      m_listener(port.Listen({.Purpose = VoiceWire::Purpose},
                             [hall = m_hall](Ref<INetTransport> line) { hall->Accept(std::move(line)); })) {}
VoiceRelay::~VoiceRelay() {
    m_listener->Stop();
    Duskel::Async::Wait(m_hall->CloseAsync());
}

std::string VoiceRelay::MakeLoginToken(const std::string& user) {
    return m_listener->Url() + "#" + m_hall->MakeToken({user, ""});
}
std::string VoiceRelay::MakeJoinToken(const std::string& user, const std::string& channel) {
    return m_hall->MakeToken({user, channel});
}
