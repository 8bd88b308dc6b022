#pragma once

#include "core/collections/BXDictionary.h"
#include "core/utils/Singleton.h"
#include "game/data/balance/Texts.h"

namespace ZR_Core {

/// The texts that servers send to players, in the languages of the balance. One thread at a time.
class TextManager : public BX::Core::Singleton<TextManager> {
public:
    /// Adds languages. Throws ArgumentException for one that is there already, and KeyNotFoundException without
    /// "english".
    void SetLocalization(const BXList<LocalizationDesc>& localizationDescs);
    /// In English where the language lacks the text, and ">id<" where that lacks it too. The log tells what is missing.
    std::string Translate(const std::string& id, const std::string& lang) const;
    bool HasTranslate(const std::string& id, const std::string& lang, bool withWarning) const;

private:
    void Validate() const;

    BXDictionary<std::string, BXDictionary<std::string, std::string>> m_locals; // by language in small letters, and id
};

}
