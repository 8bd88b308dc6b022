#pragma once

#include "app/singletons/SingletonSceneObject.h"
#include "core/collections/BXDictionary.h"
#include "core/events/Event.h"
#include "engine/device/Device.h"

namespace BX::Core::Engine {

/// The location of the language files: in the resources, or as separate files next to them.
ENUM(LoadType, int32_t, Resources, StreamingAssets)

/// The texts of the user interface in the current language. Languages have the engine's names in lower case: "english".
/// Each has a file of that name, or a folder with a file for each topic; see TextManagerUtils for the format.
class TextManager : public SingletonSceneObject<TextManager> {
public:
    /// Raised with the new language, after all texts were loaded.
    [[clang::no_destroy]] static inline ZRAction<std::string> EventLanguageChanged;

    const std::string& CurrentLanguage() const noexcept { return m_currentLanguage; }
    /// Loads the texts of a language. If it has no files, uses the default language. If a file is damaged or there are
    /// no files at all, throws FormatException and keeps the current texts.
    void SetCurrentLanguage(std::string language);
    /// Replaces the texts with those in the XML. If the XML is damaged, throws FormatException and keeps the current
    /// texts.
    void LoadXML(std::string_view xml);
    bool HasLanguage(const std::string& language) const { return !FilesOf(language).empty(); }

    /// Returns ">id<" if the ID is unknown.
    std::string Translate(std::string_view id) const;
    bool HasTranslate(std::string_view id) const { return m_texts.ContainsKey(id); }
    RECORD(TextManager)

protected:
    void Init() override;
    /// The language at program start: the device's, unless overridden.
    virtual std::string GetCurrentLanguage() const;

private:
    /// Returns the paths of the language's files.
    BXList<std::string> FilesOf(const std::string& language) const;
    /// Logs the topics for which the default language has a file, but this language doesn't.
    void WarnOfMissingFiles(const std::string& language, const BXList<std::string>& files) const;
    std::string Read(const std::string& file) const;

    engine::SystemLanguage DefaultLanguage = engine::SystemLanguage::English;
    std::string LanguagesFolder = "config/languages";
    std::string Extention = "xml";
    LoadType CurrentLoadType{};

    std::string m_currentLanguage;
    BXDictionary<std::string, std::string> m_texts;
};

}
