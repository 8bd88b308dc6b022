/*
 * Finds word boundaries by letter case in a single pass, so the text is put in lower case last.
 */
#include "game/data/util/TypeNames.h"

#include "base/Text.h"

namespace ZR_Core::Utils {

using base::IsDigit, base::IsLower, base::IsUpper;

std::string ToLowerInvariantWithUnderscores(std::string_view name) {
    std::string text;
    for (size_t i = 0; i < name.size();) {
        const char c = name[i], next = i + 1 < name.size() ? name[i + 1] : '\0';
        // The last capital of a run belongs to the next word: in "UIPanel", "P" is followed by
        // "a", which gives "ui_panel". This also guarantees the extra character read below.
        const bool nextBeginsWord = IsUpper(c) && IsUpper(next) && i + 2 < name.size() && IsLower(name[i + 2]);
        text += c;
        ++i;
        if (!nextBeginsWord && !(IsLower(c) && (IsUpper(next) || IsDigit(next)))) continue;
        // No underscore follows the characters added here: "PvPMode" becomes "pv_pmode", and "UIUpTo" "ui_upto".
        text += '_';
        text += next;
        ++i;
        if (nextBeginsWord) text += name[i++];
    }
    return base::ToLower(text);
}

}
