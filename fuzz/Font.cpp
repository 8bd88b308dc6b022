#include "engine/render/Font.h"

#include "base/Errors.h"
#include "base/File.h"
#include "engine/render/DistanceField.h"

/// Downloaded archives can contain fonts. Every four bytes of the input change one byte of a valid font: first its
/// position, then the new value.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static const base::Bytes& validFont =
        *new base::Bytes(base::ReadFile("content/resources/fonts/AlegreyaSans-Medium.ttf"));
    base::Bytes file = validFont;
    for (; size >= 4; data += 4, size -= 4) file[(data[0] | data[1] << 8 | data[2] << 16) % file.size()] = data[3];
    try {
        const engine::Font font(file);
        std::vector<engine::Font::ShapedGlyph> glyphs;
        font.Shape(U"AVЖ 1", 0, 5, glyphs);
        for (const auto& glyph : glyphs) ToDistances(font.Draw(glyph.Glyph, 32), 4);
    } catch (const base::FormatException&) {
    }
    return 0;
}
