#pragma once

#include "base/Bytes.h"
#include "engine/assets/Asset.h"

#include <functional>

namespace engine {

/// A sound. It stays compressed, or even on disk, until it is played, since only a few of the loaded sounds play at a
/// time.
class AudioClip final : public Asset {
public:
    /// Reads WAV, FLAC, Ogg and MP3. Throws FormatException. Thread-safe.
    explicit AudioClip(base::ByteView file);
    /// Frees the file's memory; from now on, `read` loads the file whenever the sound is played, on any thread.
    void SetReader(std::function<base::Bytes()> read);

    /// In seconds.
    float Length() const noexcept { return float(m_sampleCount) / float(m_channelCount * m_rate); }
    int32_t ChannelCount() const noexcept { return m_channelCount; } // 1 or 2
    int32_t Rate() const noexcept { return m_rate; }                 // samples per second
    /// Returns the samples, with the channels interleaved. Takes about 20 ms for a minute of music. Thread-safe.
    std::vector<int16_t> Decode() const;
    size_t MemorySize() const override { return m_file.size(); }

private:
    base::Bytes m_file;
    size_t m_sampleCount = 0;
    int32_t m_channelCount = 1, m_rate = 1;
    std::function<base::Bytes()> m_reload; // empty: the file stays in memory
};

}
