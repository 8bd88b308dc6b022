#include "engine/assets/Picture.h"

#include "base/Errors.h"
#include "engine/assets/Thumbnail.h"

#include <png.h>
#include <turbojpeg.h>

namespace engine {

namespace {
[[noreturn]] void ThrowUnreadable(std::string_view reason) {
    throw base::FormatException("The picture can't be read: " + std::string(reason));
}

Picture MakePicture(int64_t width, int64_t height, int32_t maxSide) {
    constexpr int64_t MaxPixels = 1 << 24; // more than 4 times the largest picture of the game
    if (std::max(width, height) > maxSide || width * height > MaxPixels) ThrowUnreadable("it is too large.");
    return {{int32_t(width), int32_t(height)}, std::vector<Picture::Pixel>(width * height), {}};
}

uint8_t* BytesOf(Picture& picture) { return reinterpret_cast<uint8_t*>(picture.Pixels.data()); }

/// Reads the text metadata of a PNG file. Rejects a file with a chunk that claims to be longer than the file, since the
/// library would allocate that much memory before reading it.
std::map<std::string, std::string> ReadMetadata(base::ByteView content) {
    constexpr size_t SignatureSize = 8, HeaderSize = 8, ChecksumSize = 4;
    std::map<std::string, std::string> metadata;
    for (size_t position = SignatureSize; position + HeaderSize <= content.size();) {
        size_t size = 0;
        for (const uint8_t byte : content.subspan(position, 4)) size = size << 8 | byte;
        const std::string_view kind = base::AsText(content.subspan(position + 4, 4));
        position += HeaderSize;
        if (size > content.size() - position) ThrowUnreadable("it is truncated.");
        if (kind == "IEND") break;
        const std::string_view text = base::AsText(content.subspan(position, size));
        if (const size_t end = text.find('\0'); kind == "tEXt" && end != text.npos)
            metadata.emplace(text.substr(0, end), text.substr(end + 1));
        position += std::min(size + ChecksumSize, content.size() - position);
    }
    return metadata;
}

Picture ReadPng(base::ByteView content, int32_t maxSide) {
    auto metadata = ReadMetadata(content);
    png_image image{.version = PNG_IMAGE_VERSION};
    const std::unique_ptr<png_image, decltype(&png_image_free)> owner(&image, &png_image_free);
    if (!png_image_begin_read_from_memory(&image, content.data(), content.size())) ThrowUnreadable(image.message);
    image.format = PNG_FORMAT_RGBA;
    Picture picture = MakePicture(image.width, image.height, maxSide);
    const png_int_32 upwards = -png_int_32(PNG_IMAGE_ROW_STRIDE(image));
    if (!png_image_finish_read(&image, nullptr, picture.Pixels.data(), upwards, nullptr))
        ThrowUnreadable(image.message);
    picture.Metadata = std::move(metadata);
    return picture;
}

/// True if a progressive JPEG has too many scans. Decoding a scan processes the whole picture, however little data the
/// scan contains.
bool HasTooManyScans(std::string_view jpeg) {
    constexpr std::string_view ScanBegin = "\xFF\xDA";
    constexpr int MaxScans = 30; // normal pictures have about 10, plus an embedded preview
    int count = 0;
    for (size_t at = 0; (at = jpeg.find(ScanBegin, at)) != jpeg.npos; at += ScanBegin.size()) ++count;
    return count > MaxScans;
}

Picture ReadJpeg(base::ByteView content, int32_t maxSide) {
    if (HasTooManyScans(base::AsText(content))) ThrowUnreadable("it has too many scans.");
    const std::unique_ptr<void, decltype(&tjDestroy)> reader(tjInitDecompress(), &tjDestroy);
    // A warning means that some data was missing, but the rest of the picture is usable.
    const auto check = [&](int result) {
        if (result != 0 && tjGetErrorCode(reader.get()) != TJERR_WARNING) ThrowUnreadable(tjGetErrorStr2(reader.get()));
    };
    int width = 0, height = 0, sampling = 0, colours = 0;
    check(tjDecompressHeader3(reader.get(), content.data(), content.size(), &width, &height, &sampling, &colours));
    Picture picture = MakePicture(width, height, maxSide);
    check(tjDecompress2(reader.get(), content.data(), content.size(), BytesOf(picture), width, 0, height, TJPF_RGBA,
                        TJFLAG_BOTTOMUP));
    return picture;
}

Picture ReadPicture(base::ByteView content, int32_t maxSide) {
    constexpr std::string_view JpegBegin = "\xFF\xD8";
    return base::AsText(content).starts_with(JpegBegin) ? ReadJpeg(content, maxSide) : ReadPng(content, maxSide);
}

/// Averages each block of four pixels. If a side is odd, the pixels at its end are used twice.
Picture Halved(const Picture& picture) {
    const auto [width, height] = std::pair(picture.Size.X, picture.Size.Y);
    Picture half{{(width + 1) / 2, (height + 1) / 2}, {}, {}};
    for (int32_t y = 0; y < height; y += 2)
        for (int32_t x = 0; x < width; x += 2) {
            const int32_t right = std::min(x + 1, width - 1), above = std::min(y + 1, height - 1);
            const auto mean = [&](uint8_t Picture::Pixel::*part) {
                const auto value = [&](int32_t column, int32_t row) {
                    return picture.Pixels[size_t(row) * width + column].*part;
                };
                return uint8_t((value(x, y) + value(right, y) + value(x, above) + value(right, above) + 2) / 4);
            };
            using Pixel = Picture::Pixel;
            half.Pixels.push_back({mean(&Pixel::Red), mean(&Pixel::Green), mean(&Pixel::Blue), mean(&Pixel::Opacity)});
        }
    return half;
}
}

Picture Picture::FromFile(base::ByteView content) { return ReadPicture(content, MaxSide); }

Picture ReadThumbnail(base::ByteView content, int32_t side, int32_t maxSourceSide) {
    Picture picture = ReadPicture(content, maxSourceSide);
    picture.Metadata.clear(); // a small file can have a quarter of a million entries, which would stay in memory
    while (std::max(picture.Size.X, picture.Size.Y) > side) picture = Halved(picture);
    return picture;
}

}
