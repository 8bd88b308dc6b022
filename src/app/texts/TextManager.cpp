/*
 * Loads the texts of one language from XML files into a dictionary and looks them up by ID. At
 * start, Init picks a language and passes it to SetCurrentLanguage, which finds the files with
 * FilesOf, parses them into a local dictionary and replaces m_texts only when every file could be
 * read. FilesOf and Read both depend on CurrentLoadType and must agree on the form of the paths.
 */
#include "app/texts/TextManager.h"

#include "base/Describe.h"
#include "base/File.h"
#include "base/Text.h"
#include "core/utils/TextManagerUtils.h"
#include "engine/assets/TextAsset.h"
#include "engine/device/Folders.h"
#include "engine/resources/Resources.h"
#include "logging/AotLog.h"

namespace BX::Core::Engine {

DESCRIBE(TextManager, Base<engine::Component>, DefaultLanguage, LanguagesFolder, Extention, CurrentLoadType)

static std::string NameOf(engine::SystemLanguage language) { return base::ToLower(base::EnumText(language)); }

void TextManager::Init() {
    SingletonSceneObject::Init();
    SetCurrentLanguage(GetCurrentLanguage()); // returns the language to start with, not m_currentLanguage
}

std::string TextManager::GetCurrentLanguage() const { return NameOf(engine::Device::Current().Facts.Language); }

void TextManager::SetCurrentLanguage(std::string language) {
    BXList<std::string> files = FilesOf(language);
    // The assignment inside the argument also changes `language`, so the checks, warnings and
    // event below refer to the default language.
    if (files.empty()) files = FilesOf(language = NameOf(DefaultLanguage));
    // Falling back to the default language while it is already the current one ends here, without
    // an event.
    if (language == m_currentLanguage) return;
    if (files.empty()) throw base::FormatException("There are no text files for \"" + language + "\".");

    WarnOfMissingFiles(language, files);

    BXDictionary<std::string, std::string> texts;
    for (const std::string& file : files) {
        BXDictionary<std::string, std::string> fileTexts;
        try {
            TextManagerUtils::ParseXML(Read(file), fileTexts);
        } catch (const base::FormatException& error) {
            throw base::FormatException("The file '" + file + "' is damaged. " + error.Message());
        }
        for (auto& [id, text] : fileTexts) texts.Set(id, std::move(text));
    }
    // Both fields are set before the event, so that handlers that call Translate or
    // CurrentLanguage get the new language.
    m_texts = std::move(texts);
    m_currentLanguage = std::move(language);
    EventLanguageChanged.SafeInvoke(m_currentLanguage);
}

void TextManager::LoadXML(std::string_view xml) {
    BXDictionary<std::string, std::string> texts;
    TextManagerUtils::ParseXML(xml, texts);
    m_texts = std::move(texts);
}

BXList<std::string> TextManager::FilesOf(const std::string& language) const {
    // An empty name would otherwise search the languages folder itself.
    if (language.empty()) return {};
    const std::string folder = LanguagesFolder + "/" + language;
    BXList<std::string> files;
    if (CurrentLoadType == LoadType::Resources) {
        if (engine::Resources::Load<engine::TextAsset>(folder)) files.Add(folder);
        files.AddRange(engine::Resources::PathsIn(folder));
        return files;
    }
    if (const std::string single = folder + "." + Extention;
        std::filesystem::exists(engine::Folders::StreamingAssets() / single))
        files.Add(single);
    // With an error code, a folder that doesn't exist gives an empty loop instead of an exception.
    // A language that has only a single file needs that.
    std::error_code ignored;
    for (const auto& entry : std::filesystem::directory_iterator(engine::Folders::StreamingAssets() / folder, ignored))
        if (entry.path().extension() == "." + Extention) files.Add(folder + "/" + entry.path().filename().string());
    // The order of a directory iterator is unspecified. Sorting makes the files merge in the same
    // order on each device.
    std::ranges::sort(files);
    return files;
}

void TextManager::WarnOfMissingFiles(const std::string& language, const BXList<std::string>& files) const {
    const std::string folder = LanguagesFolder + "/" + language;
    // "config/languages/german.xml" without its extension equals the folder
    // "config/languages/german", but "config/languages/german/menu.xml" doesn't.
    const auto isSingle = [&](const std::string& file) {
        return std::filesystem::path(file).replace_extension() == folder;
    };
    if (files.Exists(isSingle)) return; // a single file may contain all texts
    for (const std::string& defaultFile : FilesOf(NameOf(DefaultLanguage))) {
        const std::string file = folder + "/" + std::filesystem::path(defaultFile).filename().string();
        if (!files.Contains(file)) Aldermoor::Logging::AotLog::Warning("The text file '{File}' is missing.", file);
    }
}

std::string TextManager::Read(const std::string& file) const {
    if (CurrentLoadType == LoadType::StreamingAssets)
        return base::ReadTextFile(engine::Folders::StreamingAssets() / file);
    return std::string(engine::Resources::Load<engine::TextAsset>(file)->Text());
}

std::string TextManager::Translate(std::string_view id) const {
    const std::string* text = m_texts.Find(id);
    return text ? *text : ">" + std::string(id) + "<";
}

}
