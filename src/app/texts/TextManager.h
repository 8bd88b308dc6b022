#pragma once

#include "app/singletons/SingletonSceneObject.h"
#include "core/collections/BXDictionary.h"
#include "core/events/Event.h"
#include "engine/device/Device.h"

namespace BX::Core::Engine {

/// Where the files of the languages lie: among the resources, or as plain files beside them.
ENUM(LoadType, int32_t, Resources, StreamingAssets)

/// Has the texts of the interface in one language. Languages are called as the engine does, in small letters:
/// "english". Each has a file of that name, or a folder with a file for each subject; TextManagerUtils describes them.
class TextManager : public SingletonSceneObject<TextManager> {
public:
    /// Raised with the new language, which all texts have by then.
    [[clang::no_destroy]] static inline ZRAction<std::string> EventLanguageChanged;

    const std::string& CurrentLanguage() const noexcept { return m_currentLanguage; }
    /// Loads the texts. A language without files becomes the default one. Should a file be damaged or all be missing,
    /// the texts stay as they are, and a FormatException tells of it.
    void SetCurrentLanguage(std::string language);
    /// Replaces the texts by those of a file's text. They stay as they are when it is damaged: FormatException.
    void LoadXML(std::string_view xml);
    bool HasLanguage(const std::string& language) const { return !FilesOf(language).empty(); }

    /// ">id<" for an unknown one.
    std::string Translate(std::string_view id) const;
    bool HasTranslate(std::string_view id) const { return m_texts.ContainsKey(id); }
    RECORD(TextManager)

protected:
    void Init() override;
    /// With which language the program starts: that of the device, unless somebody knows better.
    virtual std::string GetCurrentLanguage() const;

private:
    /// The paths of a language's files.
    BXList<std::string> FilesOf(const std::string& language) const;
    /// Tells which subjects the default language has and this one lacks.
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
