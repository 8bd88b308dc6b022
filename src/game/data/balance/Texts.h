#pragma once

#include "base/Record.h"
#include "core/utils/IBalanceDesc.h"

namespace ZR_Core {

/// Patterns of words that are censored in chats.
struct ObsceneCensorDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "obscene_censor";
    int32_t ID = 0;
    std::string Letters;    // JSON: the characters that can replace a letter
    std::string Pretext;    // replaces {pretext} in the other patterns
    std::string BadWords;   // can also contain {vowel} and {consonant}
    std::string Exceptions; // allowed even if they match
    RECORD(ObsceneCensorDesc)
};

/// The texts of a language, for use by servers.
struct LocalizationDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "host_localization";
    std::string Language;
    std::string Data; // XML
    RECORD(LocalizationDesc)
};

}
