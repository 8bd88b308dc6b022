#pragma once

#include "base/DateTime.h"
#include "engine/render/Font.h"
#include "engine/scene/Color.h"
#include "game/data/kinds/CharacterKinds.h"

#include <filesystem>

namespace ZR_Core {
struct ExtendedPlayerInfo;
}

namespace ZR_Client::Utils {

/// Creates and changes texts. Numbers, durations and locations are formatted for players, in their language.
struct StringUtils {
    // ---- Numbers. Groups of digits are separated by spaces.

    /// Returns "1 234 567" for groups of 3.
    static std::string FormatNumberByDigitNumber(int64_t number, int32_t digitNumber);
    /// Uses `floatPartCount` decimals. A fraction with fewer digits is left out: with 2 decimals, 12.25 is "12.25", but
    /// 12.5 is "12".
    static std::string FormatNumberByDigitNumber(float number, int32_t digitNumber, int32_t floatPartCount);
    static std::string FormatNumberByDigitNumber3(int32_t number) { return FormatNumberByDigitNumber(number, 3); }
    /// Uses `countOfCharsAfterPoint` decimals, unless all of them are 0: "12", but "12.50".
    static std::string FormatNumberByDigitNumber3(float number, int32_t countOfCharsAfterPoint);
    /// Adds a plus sign to positive numbers: "+5".
    static std::string ToSignedString(int32_t value);
    /// Returns a Roman numeral from "i" to "xx", or an empty string for other numbers.
    static std::string ConvertToRomeDigit(int32_t value);

    // ---- Durations. Texts without seconds have a space at the end, except those from `Duration`.

    /// Returns a text like "1d 2h 5s". Units with the value 0 are left out.
    static std::string ConvertTimeSpanFull(base::TimeSpan time);
    /// Uses the `accuracy` largest units. Negative times are shown as 0, unless `allowNegative` is set.
    static std::string ConvertTimeSpan(base::TimeSpan time, int32_t accuracy, bool allowNegative = false);
    /// Returns the two largest units, for use within a sentence.
    static std::string Duration(base::TimeSpan time);
    /// Returns only the largest unit. Times of more than 7 days are in weeks.
    static std::string ConvertTimeSpanMinimized(base::TimeSpan time);

    // ---- Colours. The first function colours a text, the others return the code that starts a colour.

    static std::string GetRichTextColored(std::string_view text, engine::Color color);
    static std::string GetStringColorRepresentation(engine::Color color);        ///< for sprite texts and ZRText
    static std::string GetStringColorRepresentationSdfText(engine::Color color); ///< for labels

    // ---- Names and locations

    /// Returns where the player is: in the village or in a battle, alone or with a group.
    static std::string ConvertToLocation(const ZR_Core::ExtendedPlayerInfo& playerInfo);
    /// The prefix of the character's animation names. Throws if the character has none.
    static std::string GetAnimationPrefix(CharacterViewType type);
    /// The folder for downloaded balance updates.
    static std::filesystem::path GetUpdatePath();
    /// Converts the path of a project file to that of its resource: "Assets/resources/gui/red.mat" to "gui/red".
    static std::string ToResourcePath(std::string_view path);

    // ---- The characters of a text

    /// Keeps only the characters in `allowedChars` (all if it is empty) that aren't in `notAllowedChars`.
    static std::string GetAllowedString(std::string_view text, std::string_view allowedChars,
                                        std::string_view notAllowedChars);
    /// Replaces characters that the font doesn't contain with `replace`. Returns an empty string if the font doesn't
    /// contain `replace` either.
    static std::string ReplaceUnsupportedCharacters(std::string_view text, const engine::Font& font,
                                                    std::string_view replace);
    /// Converts the first character to upper case.
    static std::string TitleUpper(std::string_view text);
    /// Returns random Latin letters in upper and lower case.
    static std::string RandomString(int32_t size);
};

}
