/*
 * Builds small PNG and JPEG files in memory and reads them back as full pictures or thumbnails.
 * The tests fix the order of rows, the rounding when a picture is made smaller, and the limits on
 * size. Damaged or oversized files must end in a FormatException.
 */
#include "engine/assets/Picture.h"

#include "base/Errors.h"
#include "engine/assets/Thumbnail.h"

#include <gtest/gtest.h>
#include <png.h>
#include <turbojpeg.h>

namespace engine {
namespace {

// Two columns and two rows, the upper row first: red and green above blue and half-transparent white.
constexpr uint8_t Pixels[] = {255, 0, 0, 255, 0, 255, 0, 255, 0, 0, 255, 255, 255, 255, 255, 128};

base::Bytes MakePng() {
    png_image image{.version = PNG_IMAGE_VERSION, .width = 2, .height = 2, .format = PNG_FORMAT_RGBA};
    base::Bytes content(10'000);
    // Holds the size of the buffer before the call and the number of bytes written after it, to
    // which the content is then cut.
    size_t size = content.size();
    png_image_write_to_memory(&image, content.data(), &size, 0, Pixels, 0, nullptr);
    content.resize(size);
    return content;
}

constexpr size_t HeaderEnd = 33; // the end of the PNG header, after which texts may follow

base::Bytes MakeJpeg(int width, int height) {
    // A single shade at the highest quality survives the compression, so the reader can be checked
    // for an exact value.
    const base::Bytes grey(width * height, 100);
    const tjhandle writer = tjInitCompress();
    uint8_t* content = nullptr;
    unsigned long size = 0;
    tjCompress2(writer, grey.data(), width, 0, height, TJPF_GRAY, &content, &size, TJSAMP_GRAY, 100, 0);
    const base::Bytes result(content, content + size);
    // The library allocated this buffer, because `content` was null, so the library must free it.
    tjFree(content);
    tjDestroy(writer);
    return result;
}

TEST(Picture, StartsWithTheLowestRow) {
    const Picture picture = Picture::FromFile(MakePng());
    EXPECT_EQ(picture.Size, (Vector2i{2, 2}));
    // The file stores the red and green row first, but here it comes second.
    EXPECT_EQ(picture.Pixels, (std::vector<Picture::Pixel>{
                                  {0, 0, 255, 255}, {255, 255, 255, 128}, {255, 0, 0, 255}, {0, 255, 0, 255}}));
}

TEST(Picture, IsReadFromJpeg) {
    const Picture picture = Picture::FromFile(MakeJpeg(20, 20));
    EXPECT_EQ(picture.Size, (Vector2i{20, 20}));
    EXPECT_EQ(picture.Pixels[0], (Picture::Pixel{100, 100, 100, 255}));
}

TEST(Picture, CanBeLoadedAtASmallerSize) {
    const Picture half = ReadThumbnail(MakePng(), /*side*/ 1, /*maxSourceSide*/ 100);
    // Each colour is 255 in two of four pixels, so its mean is 127.5, rounded to 128, without
    // weighting by opacity. Opacity is (3 * 255 + 128) / 4, about 223.
    EXPECT_EQ(half.Pixels, (std::vector<Picture::Pixel>{{128, 128, 128, 223}}));
    // Halving 301 x 99 once gives 151 x 50, which is still too wide for 100. The second time gives
    // 76 x 25, so fractions are rounded up.
    EXPECT_EQ(ReadThumbnail(MakeJpeg(301, 99), 100, 400).Size, (Vector2i{76, 25})); // halved until it fits
    // One pixel more than the largest source side of 400 is refused.
    EXPECT_THROW(ReadThumbnail(MakeJpeg(401, 99), 100, 400), base::FormatException);

    base::Bytes pngWithText = MakePng();
    // The length is given explicitly, because the text contains zero bytes, at which it would
    // otherwise end.
    constexpr std::string_view TextChunk("\0\0\0\3tEXta\0b\xDC\x49\xA2\x3B", 15);
    pngWithText.insert(pngWithText.begin() + HeaderEnd, TextChunk.begin(), TextChunk.end());
    EXPECT_EQ(Picture::FromFile(pngWithText).Metadata.size(), 1);
    EXPECT_TRUE(ReadThumbnail(pngWithText, 1, 100).Metadata.empty())
        << "otherwise a malicious file could use up the memory";
}

TEST(Picture, RejectsUnreadableFiles) {
    const base::Bytes png = MakePng(), jpeg = MakeJpeg(20, 20);
    base::Bytes manyPasses = jpeg;
    // The appended bytes are the only difference from the readable `jpeg`, so the refusal must
    // come from them.
    for (int i = 0; i < 100; ++i) manyPasses.insert(manyPasses.end(), {0xFF, 0xDA});
    const base::Bytes cases[] = {{},
                                 {1, 2, 3},
                                 {0xFF, 0xD8},
                                 {png.begin(), png.end() - 30},
                                 {jpeg.begin(), jpeg.begin() + 20},
                                 manyPasses,
                                 MakeJpeg(Picture::MaxSide + 1, 1),
                                 MakeJpeg(Picture::MaxSide, Picture::MaxSide / 2)}; // too many pixels
    for (const base::Bytes& content : cases)
        EXPECT_THROW(Picture::FromFile(content), base::FormatException) << content.size();

    base::Bytes oversized = png; // its text claims a size of 2 GB, which the library would allocate
    constexpr std::string_view Text("\x7F\xFF\xFF\xFFtEXta", 9);
    oversized.insert(oversized.begin() + HeaderEnd, Text.begin(), Text.end());
    try {
        Picture::FromFile(oversized);
        ADD_FAILURE() << "the file was accepted";
    } catch (const base::FormatException& error) {
        // Comparing the message makes sure that the file is refused for its missing bytes and not
        // for another error.
        EXPECT_EQ(error.Message(), "The picture can't be read: it is truncated.");
    }
}

}
}
