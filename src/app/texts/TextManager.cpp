#include "app/texts/TextManager.h"

#include "base/Describe.h"
#include "base/File.h"
#include "base/Text.h"
#include "core/utils/TextManagerUtils.h"
#include "engine/device/Folders.h"
#include "engine/resources/Resources.h"
#include "engine/resources/TextAsset.h"

namespace BX::Core::Engine {

DESCRIBE(TextManager, Base<engine::Component>, DefaultLanguage, LanguagesFolder, Extention, CurrentLoadType)

static std::string NameOf(engine::SystemLanguage language) { return base::ToLower(base::EnumText(language)); }

void TextManager::Init() {
    SingletonSceneObject::Init();
    SetCurrentLanguage(GetCurrentLanguage());
}

std::string TextManager::GetCurrentLanguage() const { return NameOf(engine::Device::Current().Facts.Language); }

void TextManager::SetCurrentLanguage(std::string language) {
    std::optional<std::string> file = ReadFile(language);
    if (!file) file = ReadFile(language = NameOf(DefaultLanguage));
    if (language == m_currentLanguage) return;
    if (!file) throw base::FormatException("There is no file with the texts of \"" + language + "\".");

    try {
        LoadXML(*file);
    } catch (const base::FormatException& error) {
        throw base::FormatException("The file '" + LanguagesFolder + "/" + language + "' is damaged. " +
                                    error.Message());
    }
    m_currentLanguage = std::move(language);
    EventLanguageChanged.SafeInvoke(m_currentLanguage);
}

void TextManager::LoadXML(std::string_view xml) {
    BXDictionary<std::string, std::string> texts;
    TextManagerUtils::ParseXML(xml, texts);
    m_texts = std::move(texts);
}

std::optional<std::string> TextManager::ReadFile(const std::string& language) const {
    if (language.empty()) return {};
    if (CurrentLoadType == LoadType::Resources) {
        const auto asset = engine::Resources::Load<engine::TextAsset>(LanguagesFolder + "/" + language);
        return asset ? std::optional(std::string(asset->Text())) : std::nullopt;
    }
    const std::filesystem::path path =
        engine::Folders::StreamingAssets() / LanguagesFolder / (language + "." + Extention);
    if (!std::filesystem::exists(path)) return {};
    return base::ReadTextFile(path);
}

std::string TextManager::Translate(std::string_view id) const {
    const std::string* text = m_texts.Find(id);
    return text ? *text : ">" + std::string(id) + "<";
}

}
