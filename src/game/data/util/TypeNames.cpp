#include "game/data/util/TypeNames.h"

#include "base/Text.h"

namespace ZR_Core::Utils {

using base::IsDigit, base::IsLower, base::IsUpper;

std::string ToLowerInvariantWithUnderscores(std::string_view name) {
    std::string text;
    for (size_t at = 0; at < name.size();) {
        const char c = name[at], next = at + 1 < name.size() ? name[at + 1] : '\0';
        const bool beginsWord = IsUpper(c) && IsUpper(next) && at + 2 < name.size() && IsLower(name[at + 2]);
        text += c;
        ++at;
        if (!beginsWord && !(IsLower(c) && (IsUpper(next) || IsDigit(next)))) continue;
        // The character after an underscore never gets another underscore: "PvPMode" becomes "pv_pmode".
        text += '_';
        text += next;
        ++at;
        if (beginsWord) text += name[at++];
    }
    return base::ToLower(text);
}

}
