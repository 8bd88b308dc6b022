#pragma once

#include "base/Record.h"
#include "core/utils/IBalanceDesc.h"

namespace ZR_Core {

/// Patterns of words that a chat must not show.
struct ObsceneCensorDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "obscene_censor";
    int32_t ID = 0;
    std::string Letters;    // JSON: what may stand for a letter
    std::string Pretext;    // stands for {pretext} in the other patterns
    std::string BadWords;   // with {vowel} and {consonant} too
    std::string Exceptions; // allowed although they match
    RECORD(ObsceneCensorDesc)
};

/// The texts of a language, for servers.
struct LocalizationDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "host_localization";
    std::string Language;
    std::string Data; // XML
    RECORD(LocalizationDesc)
};

}
