/*
 * Takes layout options from the first two bytes and the text from the rest, then looks up carets
 * and characters, even beyond the end.
 */
#include "base/File.h"
#include "engine/resources/AssetLibrary.h"
#include "engine/text/TextLayout.h"

/// Lays out texts of players and servers, with tags and any available width.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static const auto& font =
        *new base::Ref(base::Make<engine::Font>(base::ReadFile("content/resources/fonts/AlegreyaSans-Medium.ttf")));
    [[maybe_unused]] static const auto& assets = *new engine::AssetLibrary; // tags may name gradients
    if (size < 2) return 0;
    const std::string_view text(reinterpret_cast<const char*>(data + 2), size - 2);
    // The first byte picks one of nine anchors and, below 200, turns tags on: 10 gives anchor 1
    // with tags, 250 gives anchor 7 without.
    const engine::TextLayout layout(
        text, {.Font = font, .Anchor = engine::TextAnchor(data[0] % 9), .HasTags = data[0] < 200}, {float(data[1]), 0});
    for (const int32_t character :
         {0, layout.CharacterCount() / 2, layout.CharacterCount(), layout.CharacterCount() + 9})
        layout.CharacterAt(layout.CaretBefore(character).Top);
    return 0;
}
