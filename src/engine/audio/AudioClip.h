#pragma once

#include "base/Bytes.h"
#include "engine/resources/Asset.h"

namespace engine {

/// A sound, ready to be played.
class AudioClip final : public Asset {
public:
    /// Reads WAV, FLAC, Ogg and MP3. Any thread. Throws FormatException.
    explicit AudioClip(base::ByteView file);

    /// In seconds.
    float Length() const noexcept { return float(m_samples.size()) / float(m_channelCount * m_rate); }
    int32_t ChannelCount() const noexcept { return m_channelCount; } // 1 or 2
    int32_t Rate() const noexcept { return m_rate; }                 // samples a second
    /// Those of the channels in turn.
    const std::vector<int16_t>& Samples() const noexcept { return m_samples; }
    size_t MemorySize() const override { return m_samples.size() * sizeof m_samples[0]; }

private:
    std::vector<int16_t> m_samples;
    int32_t m_channelCount = 1, m_rate = 1;
};

}
