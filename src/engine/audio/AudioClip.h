#pragma once

#include "base/Bytes.h"
#include "engine/assets/Asset.h"

#include <functional>

namespace engine {

/// A sound. It stays packed, or even in its file, until it is heard: of all that are loaded, that are few at a time.
class AudioClip final : public Asset {
public:
    /// Reads WAV, FLAC, Ogg and MP3. Any thread. Throws FormatException.
    explicit AudioClip(base::ByteView file);
    /// From now on the file is read when somebody wants to hear it, on any thread. Its memory goes.
    void SetReader(std::function<base::Bytes()> read);

    /// In seconds.
    float Length() const noexcept { return float(m_sampleCount) / float(m_channelCount * m_rate); }
    int32_t ChannelCount() const noexcept { return m_channelCount; } // 1 or 2
    int32_t Rate() const noexcept { return m_rate; }                 // samples a second
    /// The samples of the channels in turn. A minute of music takes some 20 ms. Any thread.
    std::vector<int16_t> Unpack() const;
    size_t MemorySize() const override { return m_file.size(); }

private:
    base::Bytes m_file;
    size_t m_sampleCount = 0;
    int32_t m_channelCount = 1, m_rate = 1;
    std::function<base::Bytes()> m_read; // none: the file stays
};

}
