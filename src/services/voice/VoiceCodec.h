#pragma once

#include "base/Bytes.h"

#include <array>
#include <map>
#include <memory>

struct OpusDecoder;
struct OpusEncoder;

/// 20 ms of sound.
struct VoiceFrame {
    static constexpr int32_t Rate = 16'000; ///< samples a second
    std::array<int16_t, Rate / 50> Samples{};

    /// From 0 to 1.
    float Loudness() const;
    /// Louder or softer. What would be too loud is cut.
    void Amplify(float factor);
};

class VoicePacker {
public:
    VoicePacker();
    ~VoicePacker();
    base::Bytes Pack(const VoiceFrame& frame);

private:
    OpusEncoder* const m_encoder;
};

/// What somebody says, made of packets that come late, twice or never.
class VoiceStream {
public:
    VoiceStream();
    ~VoiceStream();
    void Put(uint16_t number, base::Bytes packet);
    /// The next frame, also one that was lost. False while nothing is said.
    bool Take(VoiceFrame& frame);
    void Clear();

private:
    void CatchUp();
    void Unpack(const base::Bytes* packet, VoiceFrame& frame);

    OpusDecoder* const m_decoder;
    std::map<int64_t, base::Bytes> m_packets; // by number, without the turn from 65535 to 0
    int64_t m_last = 0;                       // that has come
    int64_t m_next = 0;                       // to be taken
    int32_t m_missing = 0;                    // one after the other
    bool m_isSpeaking = false;
};
