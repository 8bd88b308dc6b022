#pragma once

#include "base/Enum.h"
#include "base/Record.h"
#include "net/connections/INetTransport.h"

// What players who talk with each other and the relay of their battle say, over reliable UDP. Each connection is the
// login of one player. Notes arrive all, and in order. Voices may be lost.

/// Nothing is known of places in a battle, so a positional channel is heard like the others.
ENUM(VoiceChannelType, uint8_t, NonPositional, Positional, Echo)

struct VoiceNote {
    INNER_ENUM(Kind, uint8_t, Login, LoggedIn, Join, Joined, Refused, Leave, Added, Removed)

    Kind What{};
    std::string Channel;
    std::string Text;     ///< a token, or whom the channel has now
    uint16_t Speaker = 0; ///< his number among all at the relay
    VoiceChannelType Type{};
    bool Transmits = false; ///< his voice goes there from now on
    WIRE_RECORD(VoiceNote)
};

/// 20 ms of a voice, packed.
struct VoicePacket {
    static constexpr size_t MaxSize = 400;

    uint16_t Speaker = 0; ///< the relay fills it in
    uint16_t Number = 0;  ///< grows by one with each packet of a speaker
    base::Bytes Sound;
};

/// On the network thread.
struct VoiceWire {
    static void Send(BX::Network::INetTransport& line, const VoiceNote& note);
    static void Send(BX::Network::INetTransport& line, const VoicePacket& packet);
    /// Which of both a message is. They throw for what is neither.
    static bool IsVoice(const BX::Network::NetMessageRaw& message);
    static VoiceNote ReadNote(const BX::Network::NetMessageRaw& message);
    static VoicePacket ReadPacket(const BX::Network::NetMessageRaw& message);

    /// Of the encrypted connection.
    static constexpr char Purpose[] = "voices";

    /// A login token says where the relay is: "rudp://127.0.0.1:40123/#secret".
    static std::string AddressIn(const std::string& loginToken) { return loginToken.substr(0, loginToken.find('#')); }
};
