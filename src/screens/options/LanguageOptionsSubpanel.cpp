#include "screens/options/LanguageOptionsSubpanel.h"

#include "app/assets/AssetPathProvider.h"
#include "app/launch/ZRApplication.h"
#include "app/profile/Profile.h"
#include "app/texts/StringExt.h"
#include "app/texts/ZRTextManager.h"
#include "base/Describe.h"
#include "ui/boards/UIMessageBoard.h"

DESCRIBE(LanguageOptionsSubpanel, Base<ChoicesSubpanel>)

static ZRTextManager& Texts() { return ZRTextManager::Instance(); }

static void Speak(const std::string& language) {
    Texts().SetCurrentLanguage(language);
    Profile::Instance().Save();
}

BXList<int32_t> LanguageOptionsSubpanel::Choices() const {
    BXList<int32_t> all;
    for (int32_t i = 0; i < Texts().SupportedLanguages().Count(); ++i) all.Add(i);
    return all;
}

void LanguageOptionsSubpanel::Describe(ChoiceItem& item) const {
    const std::string& language = Texts().SupportedLanguages()[item.Value];
    item.SetLook(AssetPathProvider::LanguageIcon(language), StringExt::Translate("language_" + language), "");
}

void LanguageOptionsSubpanel::ShowState(ChoiceItem& item) const {
    item.SetChosen(Texts().SupportedLanguages()[item.Value] == Texts().CurrentLanguage());
}

/// The player sees the question in the language that he has chosen.
void LanguageOptionsSubpanel::Choose(int32_t value) {
    const std::string before = Texts().CurrentLanguage(), &language = Texts().SupportedLanguages()[value];
    if (language == before) return;
    Speak(language);
    const auto restart = [] {
        UIMessageBoard::Instance().HidePanel();
        ZRApplication::BeginRestart();
    };
    const auto goBack = [before, page = engine::Handle(*this)] {
        UIMessageBoard::Instance().HidePanel();
        Speak(before);
        if (page) page->ShowStates();
    };
    UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::ConfirmLanguageChange,
                                           {.FirstButtonCallback = restart, .SecondButtonCallback = goBack});
}
