#pragma once

#include "base/Bytes.h"

#include <array>
#include <map>
#include <memory>

struct OpusDecoder;
struct OpusEncoder;

/// 20 ms of audio.
struct VoiceFrame {
    static constexpr int32_t Rate = 16'000; ///< samples per second
    std::array<int16_t, Rate / 50> Samples{};

    /// From 0 to 1.
    float Loudness() const;
    /// Changes the volume. Values that are too loud are clipped.
    void Amplify(float factor);
};

class VoiceEncoder {
public:
    VoiceEncoder();
    ~VoiceEncoder();
    base::Bytes Encode(const VoiceFrame& frame);

private:
    OpusEncoder* const m_encoder;
};

/// Decodes the voice of one speaker from packets that can arrive late, twice or never.
class VoiceJitterBuffer {
public:
    VoiceJitterBuffer();
    ~VoiceJitterBuffer();
    void AddPacket(uint16_t number, base::Bytes packet);
    /// Sets `frame` to the next frame, even if its packet was lost. Returns false while the speaker is silent.
    bool PopFrame(VoiceFrame& frame);
    void Clear();

private:
    void DropOldPackets();
    void Decode(const base::Bytes* packet, VoiceFrame& frame);

    OpusDecoder* const m_decoder;
    std::map<int64_t, base::Bytes> m_packets; // by sequence number, without the overflow from 65535 to 0
    int64_t m_lastReceived = 0;               // the latest packet received
    int64_t m_next = 0;                       // the next packet to play
    int32_t m_missingFrames = 0;              // consecutive lost packets
    bool m_isSpeaking = false;
};
