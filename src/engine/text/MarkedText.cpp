/*
 * Splits a text with tags into letters and the looks they are drawn with. Reader goes through the
 * text once: a tag only moves the position and changes the current look, and any other character
 * becomes a letter with its position in the source and the index of its look. Letters and
 * LookIndices run in parallel, while Units has one more entry for the end. Escape prepares a text
 * so that reading it with tags shows its characters instead of obeying them.
 */
#include "engine/text/MarkedText.h"

#include "base/Describe.h"
#include "base/Text.h"
#include "engine/render/Material.h"
#include "engine/resources/Resources.h"

#include <charconv>

#include <hb.h>

namespace engine {

DESCRIBE(TextGradient, Base<Asset>, Upper, Lower)

namespace {
struct NamedColor {
    std::string_view Name;
    uint32_t Digits;
};
// The digits are red, green, blue and alpha, from the highest byte to the lowest. Names must match
// exactly, including case.
constexpr NamedColor Colors[] = {
    {"black", 0x000000FF},  {"blue", 0x0000FFFF},   {"brown", 0xA52A2AFF},  {"cyan", 0x00FFFFFF},
    {"green", 0x008000FF},  {"grey", 0x808080FF},   {"lime", 0x00FF00FF},   {"magenta", 0xFF00FFFF},
    {"maroon", 0x800000FF}, {"navy", 0x000080FF},   {"olive", 0x808000FF},  {"orange", 0xFFA500FF},
    {"purple", 0x800080FF}, {"red", 0xFF0000FF},    {"silver", 0xC0C0C0FF}, {"teal", 0x008080FF},
    {"white", 0xFFFFFFFF},  {"yellow", 0xFFFF00FF},
};

Color ColorOf(uint32_t digits) {
    const auto part = [&](int shift) { return float(digits >> shift & 255) / 255; };
    return {part(24), part(16), part(8), part(0)};
}

std::optional<Color> ReadColor(std::string_view text) {
    if (!text.starts_with('#')) {
        const auto named = std::ranges::find(Colors, text, &NamedColor::Name);
        return named == std::end(Colors) ? std::optional<Color>() : ColorOf(named->Digits);
    }
    text.remove_prefix(1);
    uint32_t digits = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), digits, 16);
    // The error needs no check of its own: an empty or overflowing number fails the test of the
    // length. Eight hexadecimal digits always fit.
    if (end != text.data() + text.size() || (text.size() != 6 && text.size() != 8)) return {};
    // Six digits get full alpha: FF8000 becomes FF8000FF.
    return ColorOf(text.size() == 6 ? digits << 8 | 255 : digits);
}

/// Escapes the next character, so that it doesn't start a tag.
constexpr char EscapeMark = 0x10;
/// Not shown. Escape adds it after each ^, since some labels would read ^ and the next letter as a formatting code.
constexpr char Separator = 0x11;

class Reader {
public:
    explicit Reader(ParsedText& text) : m_text(text) {
        m_text.Letters.clear();
        m_text.Units.clear();
        m_text.LookIndices.clear();
        m_text.Looks.resize(1); // the first one never changes
    }
    void Read(std::string_view text, bool hasTags) {
        // Each letter takes at least one byte, so the number of bytes is an upper bound.
        m_text.Letters.reserve(text.size());
        m_text.Units.reserve(text.size() + 1);
        m_text.LookIndices.reserve(text.size());
        while (!text.empty()) {
            // The mark is skipped and the next character added without looking for a tag, in the
            // same round. A mark at the very end has nothing to escape and becomes a letter.
            const bool isEscaped = hasTags && text.size() > 1 && text[0] == EscapeMark;
            const bool isMark = isEscaped || (hasTags && text[0] == Separator);
            const size_t markupLength = isMark ? 1 : hasTags ? ReadTag(text) : 0;
            m_unit += int32_t(markupLength); // markup is ASCII, so bytes and UTF-16 units are the same
            text.remove_prefix(markupLength);
            if (markupLength == 0 || isEscaped) AddLetter(base::PopCharacter(text));
        }
        // The end of the source, including markup after the last letter: "<b>Hi</b>" gives the
        // units 3, 4 and 9.
        m_text.Units.push_back(m_unit);
    }

private:
    struct OpenTag {
        // Points into the text being read or to a literal, so it is valid only during Read.
        std::string_view Name;
        uint32_t OuterLook; // the look to restore at its end
    };

    /// Limits the number of combining marks, since each is positioned relative to the letter and all previous marks.
    bool HasTooManyMarks(char32_t letter) {
        constexpr int MaxMarks = 8;
        constexpr char32_t FirstMark = 0x300;
        // Letters below the first combining mark skip the lookup.
        const auto kind = letter < FirstMark ? HB_UNICODE_GENERAL_CATEGORY_OTHER_LETTER
                                             : hb_unicode_general_category(hb_unicode_funcs_get_default(), letter);
        // The enclosing marks lie between these two categories, so the range covers all three
        // kinds. Eight marks in a row are kept, and more are dropped until another letter resets
        // the count.
        const bool isMark =
            kind >= HB_UNICODE_GENERAL_CATEGORY_SPACING_MARK && kind <= HB_UNICODE_GENERAL_CATEGORY_NON_SPACING_MARK;
        m_marks = isMark ? m_marks + 1 : 0;
        return m_marks > MaxMarks;
    }
    /// Limits the length, since laying out a very long text would block the game.
    bool IsFull() const {
        constexpr size_t MaxLetters = 20'000;
        return m_text.Letters.size() >= MaxLetters;
    }
    void AddLetter(char32_t letter) {
        if (IsFull() || HasTooManyMarks(letter)) {
            // Dropped letters still count, so that later positions match the source. Characters
            // above 0xFFFF take two UTF-16 units.
            m_unit += letter > 0xFFFF ? 2 : 1;
            return;
        }
        if (letter < U' ' && letter != U'\n') letter = U' ';       // fonts have no glyphs for control characters
        if (letter == 0xFFFF) letter = base::ReplacementCharacter; // the line-breaking library treats it as the end
        m_text.Letters.push_back(letter);
        m_text.Units.push_back(m_unit);
        m_text.LookIndices.push_back(m_look);
        m_unit += letter > 0xFFFF ? 2 : 1;
    }

    /// Returns the length of the tag at the start of the text, or 0 if there is none.
    size_t ReadTag(std::string_view text) {
        constexpr size_t MaxTagLength = 96;
        // The limit also keeps a text with many "<" but no ">" from being searched to its end each
        // time.
        const size_t end = text.substr(0, MaxTagLength).find('>');
        if (text[0] != '<' || end == text.npos) return 0;
        const std::string_view inside = text.substr(1, end - 1);
        // With 0, Read shows the "<" as a letter. This is how unknown tags and plain comparisons
        // stay visible.
        return (inside.starts_with('/') ? EndTag(inside.substr(1)) : BeginTag(inside)) ? end + 1 : 0;
    }

    bool BeginTag(std::string_view inside) {
        const size_t equals = std::min(inside.find('='), inside.size());
        const std::string_view name = inside.substr(0, equals);
        // Without "=", the name is everything and the value is empty. The minimum keeps substr
        // from throwing.
        const std::string_view value = base::Trim(inside.substr(std::min(equals + 1, inside.size())));
        // A copy of the current look, so nested tags add to the outer ones, and a tag that fails
        // leaves no trace.
        ParsedText::Look look = m_text.Looks[m_look];
        // A plain color also ends the gradient of an outer tag, which would otherwise keep its
        // lower color.
        if (name == "color" && (look.Color = ReadColor(value))) return look.LowerColor.reset(), PushTag(name, look);
        // The short form is stored as "color", so that </color> closes it.
        if (name.starts_with('#') && (look.Color = ReadColor(name)))
            return look.LowerColor.reset(), PushTag("color", look);
        // Fonts and gradients count as tags even if nothing could be loaded. The markup stays
        // hidden, its end tag still matches, and the look is unchanged.
        if (name == "font") return ReadMaterial(value, look), PushTag(name, look);
        if (name == "gradient") return ReadGradient(value, look), PushTag(name, look);
        if (name == "size" && (look.Size = ReadSize(value))) return PushTag(name, look);
        // Compares everything inside the brackets, so a "b" with a value is no tag.
        if (inside == "b") return look.IsBold = true, PushTag(name, look);
        if (inside == "i") return look.IsItalic = true, PushTag(name, look);
        return false;
    }
    /// Names can't lead to other folders, in case a text written by players wasn't escaped.
    template <class A> static base::Ref<A> LoadNamed(const char* folder, std::string_view quoted) {
        if (quoted.size() < 3 || quoted.find_first_of("./\\") != quoted.npos) return nullptr;
        // The first and last characters are removed as the quotes, so "gold" in quotes loads
        // gradients/gold. A shorter value than three characters has no name between them.
        return Resources::Load<A>(folder + std::string(quoted.substr(1, quoted.size() - 2)));
    }
    static void ReadMaterial(std::string_view value, ParsedText::Look& look) {
        constexpr std::string_view Material = "material=";
        // The material must come last in the tag, since its name is taken from everything that
        // follows. The font's own name is ignored.
        const size_t start = value.find(Material);
        if (start == value.npos) return;
        if (const auto material = LoadNamed<engine::Material>("materials/", value.substr(start + Material.size())))
            look.EdgeColor = material->ColorOf("_OutlineColor");
    }
    static void ReadGradient(std::string_view quoted, ParsedText::Look& look) {
        const auto gradient = LoadNamed<TextGradient>("gradients/", quoted);
        if (!gradient) return;
        look.Color = gradient->Upper;
        look.LowerColor = gradient->Lower;
    }
    static std::optional<float> ReadSize(std::string_view value) {
        constexpr float MaxSize = 1000;
        const auto size = base::TryParse<float>(value);
        // Comparing with 0 also rejects NaN, and the maximum rejects infinity.
        return size && *size > 0 && *size <= MaxSize ? size : std::nullopt;
    }
    bool PushTag(std::string_view name, const ParsedText::Look& look) {
        // Remembers the outer look by its index, which stays valid while Looks grows.
        m_openTags.push_back({name, m_look});
        m_look = uint32_t(m_text.Looks.size());
        m_text.Looks.push_back(look);
        return true;
    }

    /// Closes the innermost tag, which must have this name.
    bool EndTag(std::string_view name) {
        // Tags must be closed in reverse order: in "<b><i>x</b>", the end tag doesn't match and is
        // shown as text. Tags left open last to the end.
        if (m_openTags.empty() || m_openTags.back().Name != name) return false;
        m_look = m_openTags.back().OuterLook;
        m_openTags.pop_back();
        return true;
    }

    ParsedText& m_text;
    std::vector<OpenTag> m_openTags;
    uint32_t m_look = 0;
    int32_t m_unit = 0, m_marks = 0;
};
}

void ParsedText::Set(std::string_view text, bool hasTags) { Reader(*this).Read(text, hasTags); }
ParsedText ParsedText::Read(std::string_view text) {
    ParsedText read;
    read.Set(text, /*hasTags*/ true);
    return read;
}

std::string ParsedText::Escape(std::string_view text) {
    std::string escaped;
    for (const char letter : text) {
        // Marks that are already in the text are removed, so only those added here have an effect.
        if (letter == EscapeMark || letter == Separator) continue;
        if (letter == '<') escaped += EscapeMark;
        escaped += letter;
        // "a<b^c" becomes a, EscapeMark, <, b, ^, Separator, c. The result must be read with tags,
        // since otherwise both marks are below the space character and would be shown as spaces.
        if (letter == '^') escaped += Separator;
    }
    return escaped;
}

}
