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

/// How players read numbers, durations and places, in the words of their language.
struct StringUtils {
    // ---- Numbers. Groups of digits, counted from the right, stand apart.

    /// "1 234 567" for groups of 3.
    static std::string FormatNumberByDigitNumber(int64_t number, int32_t digitNumber);
    /// With that many decimals. A fraction that has fewer is left out: "12", but "12.25".
    static std::string FormatNumberByDigitNumber(float number, int32_t digitNumber, int32_t floatPartCount);
    static std::string FormatNumberByDigitNumber3(int32_t number) { return FormatNumberByDigitNumber(number, 3); }
    /// The number with that many decimals, unless they are all 0: "12", but "12.50".
    static std::string FormatNumberByDigitNumber3(float number, int32_t countOfCharsAfterPoint);
    /// "+5" for more than nothing.
    static std::string ToSignedString(int32_t value);
    /// A number from "i" to "xx"; empty for all others.
    static std::string ConvertToRomeDigit(int32_t value);

    // ---- Durations

    /// "1d 2h 5s": units that are 0 are left out.
    static std::string ConvertTimeSpanFull(base::TimeSpan time);
    /// The first units of the time, as many as `accuracy` says. Without `allowNegative`, less than nothing is nothing.
    static std::string ConvertTimeSpan(base::TimeSpan time, int32_t accuracy, bool allowNegative = false);
    /// The first two units, for the middle of a sentence.
    static std::string Duration(base::TimeSpan time);
    /// The largest unit alone, with weeks for more than 7 days.
    static std::string ConvertTimeSpanMinimized(base::TimeSpan time);

    // ---- Colours, for the three kinds of texts

    static std::string GetRichTextColored(std::string_view text, engine::Color color);
    static std::string GetStringColorRepresentation(engine::Color color);        ///< sprite texts, and ZRText too
    static std::string GetStringColorRepresentationSdfText(engine::Color color); ///< labels

    // ---- Names and places

    /// Where he is: in the village or a battle, alone or with a group.
    static std::string ConvertToLocation(const ZR_Core::ExtendedPlayerInfo& playerInfo);
    /// What the names of his animations begin with. Throws for those who have none.
    static std::string GetAnimationPrefix(CharacterViewType type);
    /// Where updates of the balance lie.
    static std::filesystem::path GetUpdatePath();

    // ---- Characters

    /// The characters of `text` that are among `allowedChars`, or all when these are none, without `notAllowedChars`.
    static std::string GetAllowedString(std::string_view text, std::string_view allowedChars,
                                        std::string_view notAllowedChars);
    /// What the font can't show becomes `replace`. Empty when it can't show that either.
    static std::string ReplaceUnsupportedCharacters(std::string_view text, const engine::Font& font,
                                                    std::string_view replace);
    /// The text with a capital at its start.
    static std::string TitleUpper(std::string_view text);
    /// Letters of the Latin alphabet, large and small.
    static std::string RandomString(int32_t size);
};

}
