/*
 * Parses the texts of each language into a dictionary and looks them up by language and ID.
 * SetLocalization must run first, since Translate relies on the English texts being there. It ends
 * with Validate, which compares sizes, and Translate asks HasTranslate before it reads a text.
 */
#include "game/servers/TextManager.h"

#include "base/Format.h"
#include "base/Text.h"
#include "core/utils/TextManagerUtils.h"
#include "logging/Logger.h"

namespace ZR_Core {

using BX::Core::Logger;

static const std::string DefaultLanguage = "english";

void TextManager::SetLocalization(const BXList<LocalizationDesc>& localizationDescs) {
    for (const LocalizationDesc& language : localizationDescs) {
        BXDictionary<std::string, std::string> texts;
        BX::Core::TextManagerUtils::ParseXML(language.Data, texts);
        // The name is stored as given but looked up in lower case, so it must arrive in lower
        // case.
        m_locals.Add(language.Language, std::move(texts));
    }
    Validate();
}

void TextManager::Validate() const {
    const size_t count = m_locals[DefaultLanguage].size();
    // Compares counts alone, so languages with different IDs but equally many texts pass.
    for (const auto& [language, texts] : m_locals)
        if (texts.size() != count)
            // This warning's text is fixed, including its mistakes.
            Logger::LogWarning(
                base::Format("Language {0} have diferent count of records than default language", language));
}

bool TextManager::HasTranslate(const std::string& id, const std::string& lang, bool withWarning) const {
    const std::string language = base::ToLower(lang);
    const auto* texts = m_locals.Find(language);
    // An unknown language gives no warning, even if withWarning is set.
    if (!texts) return false;
    const bool exists = texts->ContainsKey(id);
    if (!exists && withWarning) Logger::LogWarning(base::Format("No such key {0} for language {1}", id, language));
    return exists;
}

std::string TextManager::Translate(const std::string& id, const std::string& lang) const {
    if (HasTranslate(id, lang, /*withWarning*/ true)) return m_locals[base::ToLower(lang)][id];
    if (const std::string* text = m_locals[DefaultLanguage].Find(id)) return *text;
    Logger::LogWarning(base::Format("No id {0} for default language", id));
    return ">" + id + "<";
}

}
