#pragma once

#include "base/Enum.h"
#include "base/Record.h"
#include "net/connections/INetTransport.h"

// The protocol between voice clients and the relay of their battle, over reliable UDP. Each connection is the login of
// one player. Control messages are reliable and ordered; voice packets can be lost.

/// The relay doesn't know positions in the battle, so positional channels sound like the others.
ENUM(VoiceChannelType, uint8_t, NonPositional, Positional, Echo)

struct VoiceControlMessage {
    INNER_ENUM(Kind, uint8_t, Login, LoggedIn, Join, Joined, Refused, Leave, Added, Removed)

    Kind What{};
    std::string Channel;
    std::string Text;     ///< a token, the name of a participant, or the reason for a refusal
    uint16_t Speaker = 0; ///< the player's ID at the relay
    VoiceChannelType Type{};
    bool Transmits = false; ///< the player's voice is sent to this channel from now on
    WIRE_RECORD(VoiceControlMessage)
};

/// 20 ms of encoded voice.
struct VoicePacket {
    static constexpr size_t MaxSize = 400;

    uint16_t Speaker = 0; ///< set by the relay
    uint16_t Number = 0;  ///< counts the frames that the speaker has recorded, also those that weren't sent
    base::Bytes Sound;
};

/// Used on the network thread.
struct VoiceProtocol {
    static void Send(BX::Network::INetTransport& transport, const VoiceControlMessage& message);
    static void Send(BX::Network::INetTransport& transport, const VoicePacket& packet);
    /// Distinguishes the two types of messages. The functions below throw if a message is invalid.
    static bool IsVoicePacket(const BX::Network::NetMessageRaw& message);
    static VoiceControlMessage ReadControlMessage(const BX::Network::NetMessageRaw& message);
    static VoicePacket ReadPacket(const BX::Network::NetMessageRaw& message);

    /// The purpose of the encrypted connection. It differs from the battle's, because both use the same secrets.
    static constexpr char Purpose[] = "voices";

    /// Returns "rudp://127.0.0.1:40123/" for the login token "rudp://127.0.0.1:40123/#secret".
    static std::string RelayAddress(const std::string& loginToken) {
        return loginToken.substr(0, loginToken.find('#'));
    }
};
