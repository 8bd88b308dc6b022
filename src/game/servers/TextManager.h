#pragma once

#include "core/collections/BXDictionary.h"
#include "core/utils/Singleton.h"
#include "game/data/balance/Texts.h"

namespace ZR_Core {

/// The texts that servers send to players, in the languages of the balance. Not thread-safe.
class TextManager : public BX::Core::Singleton<TextManager> {
public:
    /// Adds languages. Throws ArgumentException if a language has already been added, and KeyNotFoundException if
    /// "english" is missing.
    void SetLocalization(const BXList<LocalizationDesc>& localizationDescs);
    /// Falls back to English, and then to ">id<". Logs missing texts.
    std::string Translate(const std::string& id, const std::string& lang) const;
    bool HasTranslate(const std::string& id, const std::string& lang, bool withWarning) const;

private:
    void Validate() const;

    BXDictionary<std::string, BXDictionary<std::string, std::string>> m_locals; // by language in lower case, then by ID
};

}
