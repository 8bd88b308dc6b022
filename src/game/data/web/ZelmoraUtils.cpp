/*
 * Rebuilds the signed text from the sorted fields, appends the secret and compares the MD5 hash of
 * the result with the field "sig".
 */
#include "game/data/web/ZelmoraUtils.h"

#include "base/Text.h"
#include "core/utils/CryptoUtils.h"

#include <map>

namespace ZR_Core::Utils {

bool ZelmoraUtils::ValidateSignature(const std::string& appSecret,
                                     const BXDictionary<std::string, std::string>& fields) {
    const std::string* signature = fields.Find("sig");
    if (!signature) return false;
    // Sorted alphabetically: case is compared last, and underscores come before digits and letters.
    std::map<std::pair<std::string, std::string>, std::string> sorted;
    // The space sorts "a_b" before "a1"; the original name as second key keeps "A" and "a" apart.
    for (const auto& [name, value] : fields)
        if (name != "sig") sorted[{base::ToLower(base::Replace(name, "_", " ")), name}] = name + "=" + value;
    std::string text;
    // There are no separators: "a=1" and "b=2" give "a=1b=2".
    for (const auto& [key, field] : sorted) text += field;
    return BX::Core::CryptoUtils::GetMD5Hash(text + appSecret) == *signature;
}

}
