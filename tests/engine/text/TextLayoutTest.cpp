/*
 * Lays out texts with a real font and checks lines, sizes, glyphs and caret positions. ParsedText
 * turns a text with tags into letters, looks and positions; TextLayout breaks and places them
 * within a given size. Positions in a text count UTF-16 code units, not bytes or letters, and Y
 * points up, so lines further down have smaller values. Most expected widths are measured with the
 * same font instead of being written as numbers.
 */
#include "engine/text/TextLayout.h"

#include "base/File.h"
#include "base/Text.h"

#include <gmock/gmock.h>

namespace engine {
namespace {

using testing::ElementsAre;

struct TextLayoutTest : testing::Test {
    TextStyle Style{.Font = base::Make<Font>(base::ReadFile("content/resources/fonts/AlegreyaSans-Medium.ttf")),
                    .Size = 20};

    // A line knows only its first character, so it ends where the next one starts, and the last
    // one ends with the text. The pieces therefore include the spaces and line breaks at their
    // ends. A width of 0 means that there is no limit.
    std::vector<std::string> LinesOf(const std::string& text, float width) const {
        const TextLayout layout(text, Style, {width, 0});
        std::vector<std::string> lines;
        for (size_t i = 0; i < layout.Lines().size(); ++i) {
            const int32_t from = layout.Lines()[i].FirstCharacter;
            const bool isLast = i + 1 == layout.Lines().size();
            const int32_t to = isLast ? layout.CharacterCount() : layout.Lines()[i + 1].FirstCharacter;
            lines.push_back(base::Utf16Substring(text, from, to - from));
        }
        return lines;
    }
};

TEST_F(TextLayoutTest, AFittedTextGetsSmallerAndThenEndsWithDots) {
    Style.IsWrapped = false;
    Style.IsFitted = true;
    const std::string name = "Hakon the Long-winded";
    // The available width is a fraction of the width that the name has at its full size.
    const auto fitted = [&](float fraction) {
        return TextLayout(name, Style, {TextLayout(name, Style).Size().X * fraction, 30});
    };
    EXPECT_FLOAT_EQ(fitted(1.1f).Glyphs()[0].Size, 20);
    // At 88 % the text is still wider than 85 % of its full width, and at 84 % it fits: 20 * 0.84
    // = 16.8.
    EXPECT_NEAR(fitted(0.85f).Glyphs()[0].Size, 16.8f, 0.01f); // the text shrinks in steps of 4 %
    EXPECT_EQ(fitted(0.85f).Glyphs().size(), name.size());
    EXPECT_TRUE(fitted(0.85f).IsWrapped()) << "IsWrapped is also true for a text that was shrunk to fit";
    const TextLayout cut = fitted(0.5f);
    // The text shrinks to 80 % at most, and 20 * 0.8 = 16. As that is still too wide for half of
    // the space, the rest is cut off.
    EXPECT_FLOAT_EQ(cut.Glyphs()[0].Size, 16);
    // At 80 % of the size, 0.5 / 0.8 = 62 % of the letters fit, and the dots take some of that
    // room. For the 21 letters of the name, about 13 glyphs are expected.
    EXPECT_NEAR(float(cut.Glyphs().size()), float(name.size()) * 0.6f, 2); // half the width at 80 % of the size
    EXPECT_LE(cut.Size().X, TextLayout(name, Style).Size().X * 0.5f + 0.5f);
    // The count refers to the whole text, including the part that was cut off.
    EXPECT_EQ(cut.CharacterCount(), int32_t(name.size()));
    Style.IsWrapped = true;
    EXPECT_LE(TextLayout(name + " of the northern fjords", Style, {100, 50}).Size().Y, 50.5f);
    TextLayout("", Style, {1, 1}); // mustn't fail
}

/// Players may use any letter. Each one is tested next to others, since fonts kern pairs.
TEST_F(TextLayoutTest, EveryLetterCanBeLaidOut) {
    // The end of each range is excluded. The first range includes 0 and the surrogates, which
    // aren't letters on their own, and the layout has to get through them as well.
    constexpr std::pair<char32_t, char32_t> Ranges[] = {{0, 0x11000}, {0x1F000, 0x1FC00}, {0xE0000, 0xE0200}};
    constexpr char32_t BatchSize = 4000;
    for (const auto& [first, end] : Ranges)
        for (char32_t begin = first; begin < end; begin += BatchSize) {
            std::string text;
            // The last batch of a range is shorter. The range from 0xE0000, for example, has only
            // 512 letters.
            for (char32_t letter = begin; letter < std::min<char32_t>(end, begin + BatchSize); ++letter) {
                base::AppendCharacter(text, letter);
                text += "a";
                base::AppendCharacter(text, letter);
                text += "( ";
            }
            // The number of lines shows that the text was really laid out and not dropped at an
            // odd letter.
            EXPECT_GT(TextLayout(text, Style, {300, 0}).Lines().size(), 10) << uint32_t(begin);
        }
}

TEST_F(TextLayoutTest, BreaksLinesWhereLanguagesDo) {
    EXPECT_THAT(LinesOf("one two\nthree", 0), ElementsAre("one two\n", "three"));
    // A line may end after a hyphen. The space after a word stays on that word's line, even if it
    // no longer fits.
    EXPECT_THAT(LinesOf("a well-known word", 70), ElementsAre("a well-", "known ", "word"));
    // The dash stays with the word before it, so no line begins with a dash.
    EXPECT_THAT(LinesOf("Воин победил — снова", 100), ElementsAre("Воин ", "победил — ", "снова"));
    EXPECT_THAT(LinesOf("Donaudampfschiff", 60), ElementsAre("Donau", "dampfs", "chiff"))
        << "words too long for a line";
    // A line takes at least one letter, however narrow it is. Otherwise the layout would never get
    // to the end of the text.
    EXPECT_THAT(LinesOf("iiii", 0.1f), ElementsAre("i", "i", "i", "i")) << "no space at all";
    // A flag consists of two characters, which mustn't be separated.
    EXPECT_THAT(LinesOf("Hail! 🇳🇴 (🇮🇸) \uFFFF! one", 60), ElementsAre("Hail! 🇳🇴 ", "(🇮🇸) \uFFFF! ", "one"));
    EXPECT_THAT(LinesOf("", 50), ElementsAre(""));
    // A line break at the end starts another, empty line, where the caret can stand.
    EXPECT_THAT(LinesOf("end\n", 50), ElementsAre("end\n", ""));
    Style.IsWrapped = false;
    EXPECT_THAT(LinesOf("one two three", 10), ElementsAre("one two three"));
}

TEST_F(TextLayoutTest, ATextFitsIntoItsMeasuredSize) {
    // A box that is made exactly as wide as its text mustn't wrap the last word because of
    // rounding.
    for (const char* text : {"Rimehold", "AVAVA To", "победа 10:45"})
        EXPECT_EQ(LinesOf(text, TextLayout(text, Style).Size().X).size(), 1) << text;
}

TEST_F(TextLayoutTest, OutlinesWidenTheGapsBetweenWords) {
    const auto width = [this](const char* text) { return TextLayout(text, Style).Size().X; };
    // These are measured before the outline is set. The lambda reads the Style anew in each call,
    // so the same calls give the new widths below.
    const float wordWidth = width("word"), textWidth = width("two words");
    const auto outlined = base::Make<Material>();
    outlined->SetNumber("_Outline", 3);
    Style.Material = outlined;
    EXPECT_FLOAT_EQ(width("word"), wordWidth);
    // The outline of 3 is added once for each space, and this text has one.
    EXPECT_FLOAT_EQ(width("two words"), textWidth + 3);
}

TEST_F(TextLayoutTest, IsAlignedByItsAnchor) {
    const Vector2f size = TextLayout("word", Style).Size();
    const auto cornerAt = [&](TextAnchor anchor) {
        Style.Anchor = anchor;
        const TextLayout layout("word", Style, {200, 100});
        return std::pair(layout.Lines()[0].Left, layout.Lines()[0].Top);
    };
    EXPECT_EQ(cornerAt(TextAnchor::UpperLeft), std::pair(0.0f, 0.0f));
    // Top is 0 at the upper edge and negative below it. With a text height of 24, for example, it
    // is (24 - 100) / 2 = -38 in the middle and 24 - 100 = -76 at the bottom.
    EXPECT_EQ(cornerAt(TextAnchor::MiddleCenter), std::pair((200 - size.X) / 2, (size.Y - 100) / 2));
    EXPECT_EQ(cornerAt(TextAnchor::LowerRight), std::pair(200 - size.X, size.Y - 100));
}

TEST_F(TextLayoutTest, TagsChangeLettersAndTakeNoSpace) {
    const auto widthOf = [&](const char* text) { return TextLayout(text, Style).Size().X; };
    const float plain = widthOf("red");
    // Bold and italic letters take the same space as plain ones, and a tag needn't be closed.
    EXPECT_EQ(widthOf("<color=red>r<b>e</b></color><i>d"), plain);
    EXPECT_FLOAT_EQ(widthOf("<size=40>red</size>"), 2 * plain);
    EXPECT_FLOAT_EQ(widthOf("<gradient>red</gradient>"), plain);
    for (const char* text : {"a < b", "<color=reddish>", "</b>", "<>", "<size=-5>", "<size=1e9>", "<b", "<i></b>"}) {
        Style.HasTags = true;
        // The same text is measured with and without tags. Equal widths mean that the tag was left
        // in the text as ordinary letters.
        const float widthWithTags = widthOf(text);
        Style.HasTags = false;
        // Invalid tags are plain text. The "<i>" of the last text is valid, but its "</b>" isn't: no "<b>" is open.
        const bool hasValidTag = std::string_view(text) == "<i></b>";
        EXPECT_EQ(widthWithTags, widthOf(hasValidTag ? "</b>" : text)) << text;
    }
}

TEST_F(TextLayoutTest, ReusingALayoutGivesTheSameResultAsANewOne) {
    // The first text leaves several lines, a wrapped state and a bold look behind, none of which
    // may show up in the second one.
    TextLayout layout("<b><color=red>one two</color></b>\nthree", Style, {30, 0});
    EXPECT_TRUE(layout.IsWrapped());
    layout.Set("four", Style, {300, 0});
    EXPECT_FALSE(layout.IsWrapped());
    EXPECT_EQ(layout.Lines().size(), 1);
    EXPECT_EQ(layout.Size().X, TextLayout("four", Style).Size().X);
    EXPECT_FALSE(layout.LookOf(layout.Glyphs()[0]).IsBold);
}

/// The line-breaking library treats U+FFFF as the end.
TEST_F(TextLayoutTest, NoCharacterEndsTheText) {
    // The text has 7 characters, and U+FFFF is the third. If it ended the text, the count would be
    // far below 5. The width of 1 makes the layout look for line breaks throughout the text.
    EXPECT_GT(TextLayout("a \uFFFF b c", Style, {1, 0}).CharacterCount(), 5);
}

/// Letters keep the order in which they were typed, whatever control characters are in between. Otherwise, a player
/// could imitate another one with a reversed name.
TEST_F(TextLayoutTest, ControlCharactersDoNotReverseLetters) {
    const float width = TextLayout("nimda", Style).Size().X;
    // Under the Unicode rules for bidirectional text, these characters can change the direction of
    // what follows them.
    for (const char* controlCharacter : {"\u202E", "\u202B", "\u2067", "\u200F", "\u061C"}) {
        const TextLayout layout(controlCharacter + std::string("nimda"), Style);
        EXPECT_FLOAT_EQ(layout.Size().X, width) << "the control character has no width";
        // The first check is about the order of the letters in the text, the second about their
        // places from left to right. Reversed letters would break one of the two.
        EXPECT_TRUE(std::ranges::is_sorted(layout.Glyphs(), {}, &TextLayout::Glyph::Letter));
        EXPECT_TRUE(std::ranges::is_sorted(layout.Glyphs(), {}, [](const auto& glyph) { return glyph.Pen.X; }));
    }
    // The last word is long and has no spaces, so it has to be broken between letters.
    const TextLayout mixed("Hail שלום עולם and مرحبا بالعالم, friends! שלוםעולםשלוםעולםשלוםעולם", Style, {120, 0});
    EXPECT_GT(mixed.Lines().size(), 2u);
    for (const auto& line : mixed.Lines()) EXPECT_LE(line.Width, 120.5f);
}

/// Each mark is positioned relative to the letter and all previous marks, so their number is limited.
TEST(ParsedTextTest, ALetterHasFewMarks) {
    std::string text = "a";
    for (int i = 0; i < 1000; ++i) text += "\u0301";
    const ParsedText marked = ParsedText::Read(text + "b");
    // Most of the 1000 marks are dropped, but Units still refers to positions in the original
    // text. It has one more entry than Letters for the end: 1 + 1000 + 1 = 1002.
    EXPECT_LT(marked.Letters.size(), 20u);
    EXPECT_EQ(marked.Letters.back(), U'b');
    EXPECT_EQ(marked.Units.back(), 1002) << "the caret position is still correct";
    EXPECT_EQ(marked.Units.size(), marked.Letters.size() + 1);
}

TEST_F(TextLayoutTest, LongTextsAreLaidOutQuickly) {
    std::string text;
    for (int i = 0; i < 300'000; ++i) text += "a\n";
    const TextLayout layout(text, Style, {100, 100});
    EXPECT_LT(layout.Lines().size(), 20'000u); // only the beginning is laid out
    // Although the layout stops early, the count covers 300,000 lines of two characters each.
    EXPECT_EQ(layout.CharacterCount(), 600'000);
}

/// Changes a font so that its glyphs are 60 times their normal size.
TEST(FontTest, SkipsGlyphsThatAreTooLarge) {
    base::Bytes file = base::ReadFile("content/resources/fonts/AlegreyaSans-Medium.ttf");
    constexpr std::string_view Head = "head";
    // The table directory is at the start of a font file, so the first match is the entry of this
    // table. Its tag and checksum take 8 bytes; the next 4 are the table's offset, with the
    // highest byte first.
    const auto entry = std::search(file.begin(), file.end(), Head.begin(), Head.end());
    const size_t table = entry[8] << 24 | entry[9] << 16 | entry[10] << 8 | entry[11];
    constexpr size_t UnitsPerEmOffset = 18;
    // The two bytes are one number with the high byte first: 0 * 256 + 16 = 16 units per em. The
    // outlines keep their coordinates, so they become much larger in relation to the font size.
    file[table + UnitsPerEmOffset] = 0;
    file[table + UnitsPerEmOffset + 1] = 16;
    const Font font(file);
    EXPECT_TRUE(font.Draw(font.GlyphOf(U'W'), 96).Pixels.empty());
    // A small glyph at a small size is still drawn. The limit applies to the size of the picture
    // and doesn't reject the font as a whole.
    EXPECT_FALSE(font.Draw(font.GlyphOf(U'.'), 1).Pixels.empty());
}

TEST(ParsedTextTest, ColoursHaveAShortFormAndPlayersTextsContainNoTags) {
    const ParsedText text = ParsedText::Read("a<#FF000080>b</color>" + ParsedText::Escape("<b>c</b><#00FF00>"));
    EXPECT_EQ(text.Letters, U"ab<b>c</b><#00FF00>");
    // LookIndices leads from a letter to its look. The last two digits of the tag are the opacity:
    // hexadecimal 80 is 128 of 255.
    EXPECT_EQ(text.Looks[text.LookIndices[1]].Color, Color(1, 0, 0, 128 / 255.f));
    // The escaped part starts at letter 2, and none of its tags may have an effect.
    for (size_t i = 2; i < text.Letters.size(); i++) {
        EXPECT_FALSE(text.Looks[text.LookIndices[i]].IsBold);
        EXPECT_FALSE(text.Looks[text.LookIndices[i]].Color);
    }
    // The escaped text keeps its own "^" signs, and the tags around it still work.
    EXPECT_EQ(ParsedText::Read("<b>" + ParsedText::Escape("^<i>^") + "</b>!").Letters, U"^<i>^!");
}

TEST_F(TextLayoutTest, KnowsWhereTheCaretIs) {
    const TextLayout layout("Жук 😀 b\nend", Style, {300, 0});
    const auto caretAt = [&](int32_t character) {
        const auto [top, height] = layout.CaretBefore(character);
        // The point is a little to the right of the caret and halfway down its line, so it belongs
        // clearly to this line and not to a neighbouring one.
        return Vector2f{top.X + 0.1f, top.Y - height / 2};
    };
    // Position 5 is left out, because it is inside the emoji, where no caret can stand.
    for (const int32_t character : {0, 3, 4, 6, 9, 11}) // the emoji consists of two code units
        EXPECT_EQ(layout.CharacterAt(caretAt(character)), character);
    // The line break is character 8. Position 9 would already be on the next line.
    EXPECT_EQ(layout.CharacterAt({1000, 0}), 8) << "before the line break";
    EXPECT_EQ(layout.CharacterAt({1000, -1000}), layout.CharacterCount());
}

}
}
