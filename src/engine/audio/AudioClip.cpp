#include "engine/audio/AudioClip.h"

#include "base/Errors.h"

#include <sndfile.h>

namespace engine {

namespace {
/// Lets libsndfile read a file from memory.
struct Source {
    base::ByteView File;
    sf_count_t Position = 0;

    static sf_count_t Size(void* self) { return sf_count_t(static_cast<Source*>(self)->File.size()); }
    static sf_count_t Seek(sf_count_t offset, int from, void* self) {
        Source& source = *static_cast<Source*>(self);
        const sf_count_t start = from == SEEK_SET ? 0 : from == SEEK_CUR ? source.Position : Size(self);
        return source.Position = std::clamp<sf_count_t>(start + offset, 0, Size(self));
    }
    static sf_count_t Read(void* to, sf_count_t count, void* self) {
        Source& source = *static_cast<Source*>(self);
        count = std::min(count, Size(self) - source.Position);
        std::copy_n(source.File.data() + source.Position, count, static_cast<uint8_t*>(to));
        source.Position += count;
        return count;
    }
    static sf_count_t Tell(void* self) { return static_cast<Source*>(self)->Position; }
};

/// True if all chunks of a WAV file are complete. If a LIST chunk claims to be longer than the file, the library
/// searches for its items beyond the end.
bool HasCompleteChunks(base::ByteView wave) {
    constexpr size_t FileHeaderSize = 12, ChunkHeaderSize = 8;
    for (size_t at = FileHeaderSize; at + ChunkHeaderSize <= wave.size();) {
        const std::string_view name = base::AsText(wave.subspan(at, 4));
        uint32_t size = 0;
        std::memcpy(&size, &wave[at + 4], sizeof size);
        at += ChunkHeaderSize;
        if (size > wave.size() - at) return name == "data"; // the library accepts truncated sample data
        at += size + size % 2;
    }
    return true;
}

/// The library supports many more formats, but is less robust with the rare ones.
bool IsSupportedFormat(base::ByteView file) {
    constexpr size_t HeaderSize = 10; // of ID3 tags, which may precede all formats
    while (base::AsText(file).starts_with("ID3") && file.size() > HeaderSize) {
        const size_t size = size_t(file[6]) << 21 | file[7] << 14 | file[8] << 7 | file[9];
        file = file.subspan(std::min(size + HeaderSize, file.size()));
    }
    const std::string_view text = base::AsText(file);
    if (text.starts_with("RIFF")) return HasCompleteChunks(file);
    const bool isMp3 = file.size() > 1 && file[0] == 0xFF && (file[1] & 0xE0) == 0xE0;
    return isMp3 || text.starts_with("fLaC") || text.starts_with("OggS");
}

/// Decodes a file from start to end.
class SoundDecoder {
public:
    explicit SoundDecoder(base::ByteView file) : m_source{file} {
        constexpr sf_count_t MaxFrames = 10 * 60 * 48'000; // ten minutes
        if (!IsSupportedFormat(file))
            throw base::FormatException("The sound can't be read: its format isn't supported.");
        SF_VIRTUAL_IO access{Source::Size, Source::Seek, Source::Read, nullptr, Source::Tell};
        m_reader.reset(sf_open_virtual(&access, SFM_READ, &Info, &m_source));
        if (!m_reader) throw base::FormatException("The sound can't be read: " + std::string(sf_strerror(nullptr)));
        if (Info.channels < 1 || Info.channels > 2 || Info.samplerate < 1 || Info.frames > MaxFrames)
            throw base::FormatException("The sound can't be read: it has more than two channels, or is too long.");
        m_piece.resize(size_t(Info.channels) * 65536);
    }
    /// Returns the next samples; empty at the end. Count them to get the length, because Info.frames may be too high.
    std::span<const int16_t> Next() {
        const sf_count_t count = sf_read_short(m_reader.get(), m_piece.data(), sf_count_t(m_piece.size()));
        return {m_piece.data(), size_t(count)};
    }

    SF_INFO Info{};

private:
    Source m_source;
    std::unique_ptr<SNDFILE, decltype(&sf_close)> m_reader{nullptr, &sf_close};
    std::vector<int16_t> m_piece;
};
}

AudioClip::AudioClip(base::ByteView file) : m_file(file.begin(), file.end()) {
    SoundDecoder decoder(m_file);
    m_channelCount = decoder.Info.channels;
    m_rate = decoder.Info.samplerate;
    while (const size_t count = decoder.Next().size()) m_sampleCount += count;
}

void AudioClip::SetReader(std::function<base::Bytes()> read) {
    m_reload = std::move(read);
    m_file = base::Bytes();
}

std::vector<int16_t> AudioClip::Decode() const {
    std::vector<int16_t> samples;
    samples.reserve(m_sampleCount);
    const base::Bytes reloadedFile = m_reload ? m_reload() : base::Bytes();
    SoundDecoder decoder(m_reload ? reloadedFile : m_file);
    for (auto piece = decoder.Next(); !piece.empty(); piece = decoder.Next())
        samples.insert(samples.end(), piece.begin(), piece.end());
    return samples;
}
}
