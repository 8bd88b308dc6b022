/*
 * Builds the small texts that the client displays or uses as keys: numbers, durations, colour
 * tags, player locations, animation prefixes, resource paths and filtered input. The functions
 * keep no state of their own, but translated words depend on the current language. Number
 * functions share the digit grouping of Numbers, the colour functions differ only in the format
 * they give to Colored, and the character filters are built on TransformCharacters.
 */
#include "app/texts/StringUtils.h"

#include "app/texts/Numbers.h"
#include "app/texts/StringExt.h"
#include "app/utils/Assert.h"
#include "base/Format.h"
#include "base/Rounding.h"
#include "base/Text.h"
#include "core/utils/StringUtils.h"
#include "engine/device/Folders.h"
#include "game/data/records/PlayerRecords.h"
#include "game/data/util/TimeSpanExtensions.h"

namespace ZR_Client::Utils {

using base::TimeSpan;

// ---- Numbers

std::string StringUtils::FormatNumberByDigitNumber(int64_t number, int32_t digitNumber) {
    return Numbers::FormatGrouped(number, digitNumber);
}

// Splits the number into a whole part, which is grouped, and a rounded fraction, which is written
// separately. With two decimals, 1234.567 becomes 1234 and 0.57.
std::string StringUtils::FormatNumberByDigitNumber(float number, int32_t digitNumber, int32_t floatPartCount) {
    const double unit = std::pow(10, floatPartCount), magnitude = std::abs(double(number));
    double whole = std::trunc(magnitude);
    float fraction = static_cast<float>(std::nearbyint((magnitude - whole) * unit) / unit);
    // Rounding can carry into the whole part: 1.999 with two decimals gives the fraction 100 / 100
    // = 1, so the number becomes 2 with no fraction.
    if (fraction >= 1) {
        fraction -= 1;
        whole += 1;
    }
    // The sign is taken from the original number, because the whole part of -0.25 is 0 and would
    // lose it.
    std::string text = (number < 0 ? "-" : "") + Numbers::FormatGrouped(base::TowardZero<int64_t>(whole), digitNumber);
    const std::string decimals = base::ToText(fraction); // such as "0.25"
    if (int32_t(decimals.size()) >= floatPartCount + 2)  // a fraction with fewer digits is left out
        text += Numbers::LocalizeDecimalPoint(decimals.substr(1, floatPartCount + 1));
    return text;
}

// The "N" format groups digits with commas, which are swapped for the separator used elsewhere.
// `countOfCharsAfterPoint` must be at least 1, since the code below expects a decimal point.
std::string StringUtils::FormatNumberByDigitNumber3(float number, int32_t countOfCharsAfterPoint) {
    const std::string text =
        base::Replace(base::ToText(number, "N" + std::to_string(countOfCharsAfterPoint)), ",", Numbers::GroupSeparator);
    const size_t point = text.find('.');
    if (point == text.npos) {
        BX::Core::Engine::Assert::Throw(text + "is not determined fractional part");
        return text;
    }
    // Decimals are dropped only if they are all zeros: "5.00" becomes "5", while "5.10" keeps both
    // digits.
    return text.find_first_not_of('0', point + 1) == text.npos ? text.substr(0, point)
                                                               : Numbers::LocalizeDecimalPoint(text);
}

std::string StringUtils::ToSignedString(int32_t value) {
    // Zero gets no sign, and a negative number brings its own minus.
    return (value > 0 ? "+" : "") + Numbers::FormatGrouped(value);
}

std::string StringUtils::ConvertToRomeDigit(int32_t value) {
    // The limit also keeps the index into Tens within its three entries. 14 gives "x" + "iv", and
    // 20 gives "xx" + "".
    if (value < 1 || value > 20) return "";
    static constexpr const char* Ones[] = {"", "i", "ii", "iii", "iv", "v", "vi", "vii", "viii", "ix"};
    static constexpr const char* Tens[] = {"", "x", "xx"};
    return std::string(Tens[value / 10]) + Ones[value % 10];
}

// ---- Durations

std::string StringUtils::ConvertTimeSpanFull(TimeSpan time) {
    // Negating first lets the rest deal with positive counts only, and the minus sign appears
    // once, in front of the largest unit.
    if (time < TimeSpan::Zero) return "-" + ConvertTimeSpanFull(TimeSpan::Zero - time);
    std::string text;
    const auto add = [&](int32_t count, const char* unit) {
        if (count > 0) text += std::to_string(count) + StringExt::Translate(unit) + " ";
    };
    add(time.Days(), "days_short");
    add(time.Hours(), "hours_short");
    add(time.Minutes(), "minutes_short");
    // A duration without any larger unit still shows its seconds, so zero gives "0" with the unit
    // instead of an empty text. A whole minute leaves the seconds out and ends with a space.
    if (time.Seconds() > 0 || text.empty())
        text += std::to_string(time.Seconds()) + StringExt::Translate("seconds_short");
    return text;
}

std::string StringUtils::ConvertTimeSpan(TimeSpan time, int32_t accuracy, bool allowNegative) {
    const TimeSpan floored = ZR_Core::Utils::TimeSpanExtensions::Floor(time, accuracy);
    // The sign is tested after flooring, so the clamp applies to the value that would be
    // displayed.
    return ConvertTimeSpanFull(floored < TimeSpan::Zero && !allowNegative ? TimeSpan::Zero : floored);
}

// Trims the space that ConvertTimeSpanFull leaves behind when the last unit written isn't seconds.
std::string StringUtils::Duration(TimeSpan time) { return std::string(base::TrimEnd(ConvertTimeSpan(time, 2))); }

std::string StringUtils::ConvertTimeSpanMinimized(TimeSpan time) {
    const auto write = [](int32_t count, const char* unit) {
        return std::to_string(count) + " " + StringExt::Translate(unit);
    };
    // TotalDays includes the fraction, so 7 days and 1 hour already count as 1 week, while exactly
    // 7 days fall through to the next line.
    if (time.TotalDays() > 7) return write(time.Days() / 7, "weeks_short") + " ";
    if (time.Days() >= 1) return write(time.Days(), "days_short") + " ";
    if (time.Hours() >= 1) return write(time.Hours(), "hours_short") + " ";
    if (time.Minutes() >= 1) return write(time.Minutes(), "minutes_short") + " ";
    return write(time.Seconds(), "seconds_short");
}

// ---- Colours

static std::string Colored(const char* format, engine::Color color, std::string_view text = {}) {
    // Channels are expected in the range 0 to 1, which maps to 00 to FF, two digits each.
    // Fractions are cut off, so 0.5 gives 127, or 7F.
    const auto channel = [](float value) { return base::TowardZero(value * 255); };
    // The text is argument {4}, which only the rich text format uses; the other formats simply
    // don't mention it.
    return base::Format(format, channel(color.Red), channel(color.Green), channel(color.Blue), channel(color.Opacity),
                        text);
}

std::string StringUtils::GetRichTextColored(std::string_view text, engine::Color color) {
    return Colored("<color=#{0:X2}{1:X2}{2:X2}{3:X2}>{4}</color>", color, text);
}
std::string StringUtils::GetStringColorRepresentation(engine::Color color) {
    return Colored("^C{0:X2}{1:X2}{2:X2}{3:X2}", color);
}
std::string StringUtils::GetStringColorRepresentationSdfText(engine::Color color) {
    return Colored("<#{0:X2}{1:X2}{2:X2}{3:X2}>", color);
}

// ---- Names and locations

std::string StringUtils::ConvertToLocation(const ZR_Core::ExtendedPlayerInfo& playerInfo) {
    std::string location = StringExt::Translate("lbl_location_village");
    // The village remains the location unless the player is in battle and the arena type is known.
    if (playerInfo.IsInBattle && playerInfo.ArenaType)
        location = StringExt::SetMessageArgs(StringExt::Translate("lbl_location_arena_format"),
                                             StringExt::Translate(base::EnumText(*playerInfo.ArenaType)));
    if (!playerInfo.IsInGroup) return location;
    // The group text wraps the location found so far, so a player can be shown as in a group and
    // in an arena at once.
    return StringExt::SetMessageArgs(StringExt::Translate("lbl_location_group_format"), location);
}

std::string StringUtils::GetAnimationPrefix(CharacterViewType type) {
    using enum CharacterViewType;
    // Variants of a character share a prefix, so the result can't be mapped back to one type. A
    // new type needs a case here, or the call throws.
    switch (type) {
    case Swordsman: return "sw";
    case Spearman: return "sp";
    case Strider: return "str";
    case Axefighter: return "ax";
    case Berserk: return "b";
    case Rurik: return "r";
    case Gunnar: return "gn";
    case Witch: return "h";
    case Brynhildr: return "br";
    case Stirfus: return "st";
    case Ingvarr: return "i";
    case Murdoch: return "mr";
    case Eogan: return "eo";
    case Weylin: return "wl";
    case Galvin: return "gl";
    case Fergus: return "fr";
    case Guardian:
    case GuardianTrollheim: return "g";
    case Peasant: return "p";
    case Militiaman:
    case MilitiamanTrollheim: return "m";
    case Lancelot:
    case Lancelot01:
    case Lancelot02: return "lc";
    case Priest: return "pr";
    }
    throw base::Exception("GetAnimationPrefix. Unknown CharacterViewType " + base::EnumText(type));
}

std::filesystem::path StringUtils::GetUpdatePath() { return engine::Folders::PersistentData / "Updates" / "Json"; }

// Makes a path relative to the resource root and removes its extension:
// "Assets/resources/units/a.anim" becomes "units/a". The comparison is case-sensitive, and a path
// outside the root keeps its folders.
std::string StringUtils::ToResourcePath(std::string_view path) {
    if (path.empty()) return "";
    constexpr std::string_view Root = "Assets/resources/";
    if (path.starts_with(Root)) path.remove_prefix(Root.size());
    // Returns at the first match, so just one extension is removed: "a.xml.mat" becomes "a.xml".
    for (const std::string_view extension : {".template", ".anim", ".asset", ".xml", ".mat"})
        if (path.ends_with(extension)) return std::string(path.substr(0, path.size() - extension.size()));
    BX::Core::Engine::Assert::Throw("Unsupported asset extension");
    return std::string(path);
}

// ---- The characters of a text

/// Replaces each character with what `change` returns: the same character, another text, or an empty string.
template <class F> static std::string TransformCharacters(std::string_view text, F change) {
    std::string changed;
    while (!text.empty()) {
        const std::string_view rest = text;
        const char32_t character = base::PopCharacter(text);
        // PopCharacter shortens `text` from the front, so the difference in length is the size of
        // the character in bytes. Passing those bytes lets `change` return the character unaltered
        // without encoding it again.
        changed += change(character, rest.substr(0, rest.size() - text.size()));
    }
    return changed;
}

std::string StringUtils::GetAllowedString(std::string_view text, std::string_view allowedChars,
                                          std::string_view notAllowedChars) {
    return TransformCharacters(text, [&](char32_t, std::string_view character) {
        // An empty `allowedChars` allows everything, and `notAllowedChars` wins if a character is
        // in both. With no allowed list and "12" forbidden, "a1b2" becomes "ab".
        const bool isAllowed = allowedChars.empty() || allowedChars.find(character) != allowedChars.npos;
        return isAllowed && notAllowedChars.find(character) == notAllowedChars.npos ? character : "";
    });
}

std::string StringUtils::ReplaceUnsupportedCharacters(std::string_view text, const engine::Font& font,
                                                      std::string_view replace) {
    bool canReplace = true;
    // Only walks through the characters of the replacement; the returned text is ignored. An empty
    // replacement passes the check, and unsupported characters are then removed.
    TransformCharacters(replace, [&](char32_t character, std::string_view) {
        canReplace &= font.Has(character);
        return "";
    });
    // A replacement that the font lacks would put unsupported characters back into the result, so
    // the text is given up altogether.
    if (!canReplace) {
        BX::Core::Engine::Assert::Throw("Font not contain character " + std::string(replace));
        return "";
    }
    return TransformCharacters(
        text, [&](char32_t character, std::string_view original) { return font.Has(character) ? original : replace; });
}

std::string StringUtils::TitleUpper(std::string_view text) {
    if (text.empty()) return "";
    std::string title;
    // PopCharacter also removes the first character from `text`, which leaves exactly the rest to
    // append: "rune" becomes "R" + "une".
    base::AppendCharacter(title, base::ToUpper(base::PopCharacter(text)));
    return title.append(text);
}

std::string StringUtils::RandomString(int32_t size) {
    return BX::Core::StringUtils::RandomString(size, "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz");
}

}
