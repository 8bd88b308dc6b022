#include "engine/audio/AudioClip.h"

#include "base/Errors.h"

#include <sndfile.h>

namespace engine {

namespace {
/// What the library reads from.
struct Source {
    base::ByteView File;
    sf_count_t Place = 0;

    static sf_count_t Size(void* self) { return sf_count_t(static_cast<Source*>(self)->File.size()); }
    static sf_count_t Seek(sf_count_t offset, int from, void* self) {
        Source& source = *static_cast<Source*>(self);
        const sf_count_t start = from == SEEK_SET ? 0 : from == SEEK_CUR ? source.Place : Size(self);
        return source.Place = std::clamp<sf_count_t>(start + offset, 0, Size(self));
    }
    static sf_count_t Read(void* to, sf_count_t count, void* self) {
        Source& source = *static_cast<Source*>(self);
        count = std::min(count, Size(self) - source.Place);
        std::copy_n(source.File.data() + source.Place, count, static_cast<uint8_t*>(to));
        source.Place += count;
        return count;
    }
    static sf_count_t Tell(void* self) { return static_cast<Source*>(self)->Place; }
};
}

AudioClip::AudioClip(base::ByteView file) {
    constexpr sf_count_t MostFrames = 60 * 60 * 48'000; // an hour
    Source source{file};
    SF_VIRTUAL_IO access{Source::Size, Source::Seek, Source::Read, nullptr, Source::Tell};
    SF_INFO info{};
    const std::unique_ptr<SNDFILE, decltype(&sf_close)> reader(sf_open_virtual(&access, SFM_READ, &info, &source),
                                                               &sf_close);
    if (!reader || info.channels < 1 || info.channels > 2 || info.samplerate < 1 || info.frames > MostFrames)
        throw base::FormatException("The sound can't be read: " + std::string(sf_strerror(reader.get())));
    m_channelCount = info.channels;
    m_rate = info.samplerate;
    std::vector<int16_t> piece(size_t(info.channels) * 65536); // files may promise more than they have
    while (const sf_count_t count = sf_read_short(reader.get(), piece.data(), sf_count_t(piece.size())))
        m_samples.insert(m_samples.end(), piece.begin(), piece.begin() + count);
}

}
