/*
 * Fills a list of choices with the supported languages and switches the game to the chosen one. A
 * choice's value is an index in SupportedLanguages(), which the other methods turn back into a
 * language. Choosing a different language only opens a question: its first button saves the
 * language and restarts the game, its second one redraws the items.
 */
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

static void SetLanguage(const std::string& language) {
    Texts().SetCurrentLanguage(language);
    Profile::Instance().Save();
}

BXList<int32_t> LanguageOptionsSubpanel::GetChoices() const {
    BXList<int32_t> all;
    for (int32_t i = 0; i < Texts().SupportedLanguages().Count(); ++i) all.Add(i);
    return all;
}

void LanguageOptionsSubpanel::InitItem(ChoiceItem& item) const {
    const std::string& language = Texts().SupportedLanguages()[item.Value];
    item.SetLook(AssetPathProvider::LanguageIcon(language), StringExt::Translate("language_" + language), "");
}

void LanguageOptionsSubpanel::UpdateItem(ChoiceItem& item) const {
    item.SetChosen(Texts().SupportedLanguages()[item.Value] == Texts().CurrentLanguage());
}

/// Asks before changing the language, so that players who chose the wrong one can still read the question.
void LanguageOptionsSubpanel::Choose(int32_t value) {
    const std::string language = Texts().SupportedLanguages()[value];
    // The current language needs neither a question nor a restart.
    if (language == Texts().CurrentLanguage()) return;
    const auto restart = [language] {
        UIMessageBoard::Instance().HidePanel();
        SetLanguage(language);
        ZRApplication::BeginRestart();
    };
    // The question can outlast the page, so the callback holds a handle and checks it before
    // redrawing the items.
    const auto stay = [page = engine::Handle(*this)] {
        UIMessageBoard::Instance().HidePanel();
        if (page) page->UpdateItems();
    };
    UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::ConfirmLanguageChange,
                                           {.FirstButtonCallback = restart, .SecondButtonCallback = stay});
}
