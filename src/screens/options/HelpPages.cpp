/*
 * Runs two help pages that start from a list of topics: one sends a message to support, the other
 * answers common questions. Both create their rows in OnInit with AddTopics, and a click uses the
 * row's Topic as an index into the page's own categories. In the FAQ, a selected category fills
 * FAQCategoryBehaviour and takes the place of the list. The back button leads to HideCategoryInfo,
 * which clears the entries and returns to the list.
 */
#include "screens/options/HelpPages.h"

#include "app/texts/StringExt.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/workflow/MainManager.h"
#include "screens/shared/ContactBoard.h"
#include "screens/shared/Labels.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/panels/ShowEither.h"

DESCRIBE(TopicItem, Base<ZRScrollListItem>, m_label)
DESCRIBE(ContactsSubpanel, Base<Subpanel>, m_contactItemPath, m_scrollList, m_contactCategories)
DESCRIBE(FAQCategoryEntry, m_header, m_text, m_isSocial)
DESCRIBE(FAQCategory, m_name, m_entries)
DESCRIBE(FAQCategoryBehaviour, Base<UIBehaviourBase>, m_categoryName, m_scrollList, m_entryScrollItemPath,
         OPERATION(OnBackButtonClick))
DESCRIBE(FAQSubpanel, Base<Subpanel>, m_categoriesListDummy, m_categoryDummy, m_categoryInfo, m_categoryItemPath,
         m_scrollList, m_faqCategories, m_backSelectable, m_gamepadSubpanel)

/// Creates one row for each text, in order.
template <class F>
static void AddTopics(ZRScrollList& list, const std::string& path, const BXList<std::string>& names, F onClick) {
    // The index is the row's only link to its data, so the names need the same order and number as
    // the categories that onClick reads.
    for (int32_t i = 0; i < names.Count(); ++i)
        list.AddItems<TopicItem>(path, 1, [&](TopicItem& row) {
            row.Topic = i;
            row.SetText(names[i]);
            row.EventOnClick += onClick;
        });
}

// ---- Messages to support

std::string GetReportMessage(ZR_MultiplayerCore::ProblemReportType type) {
    return TextProvider::Named("ReportMessage_", type);
}

void ContactsSubpanel::OnInit() {
    BXList<std::string> names;
    for (const ProblemReportType type : m_contactCategories) names.Add(GetReportMessage(type));
    AddTopics(*m_scrollList, m_contactItemPath, names,
              [this](TopicItem& row) { SendMail(m_contactCategories[row.Topic]); });
}

void ContactsSubpanel::CleanUp() {
    m_scrollList->Clear();
    Subpanel::CleanUp();
}

void ContactsSubpanel::SendMail(ProblemReportType type) {
    auto& boards = UIMessageBoard::Instance();
    // The callback can use boards after SendMail has returned, because it refers to the single
    // instance and not to a local object.
    boards.ShowMessage(UIMessageBoardType::ContactWithUs, [type, &boards] {
        // Copied before HidePanel, because the board that holds the text may not be current
        // afterwards. The cast throws if another kind of message is open.
        const std::string text = dynamic_cast<ZRContactWithUsMessageBoard&>(*boards.CurrentMessage()).Text();
        boards.HidePanel();
        // Without a text the board just closes: nothing is sent and no confirmation appears.
        if (text.empty()) return;
        MultiPlayerManager::Instance().SendProblemReportMessage(type, text);
        boards.ShowMessage(UIMessageBoardType::EmailWithProblemSended);
    });
}

// ---- FAQ

void FAQCategoryBehaviour::SetCategory(const FAQCategory& category) {
    m_categoryName->SetText(StringExt::Translate(category.m_name));
    int32_t number = 0;
    // Entries are added to those already in the list, so FAQSubpanel calls Clear when a category
    // is left.
    for (const FAQCategoryEntry& entry : category.m_entries) {
        // Skipped before the number is raised, so the numbering has no gaps. If the second of
        // three entries is left out, the others are 1 and 2.
        if (entry.m_isSocial && !MainManager::SocialEnable) continue;
        const std::string question = std::to_string(++number) + ". " + StringExt::Translate(entry.m_header);
        m_scrollList->AddItems<TextLabelsScrollItem>(m_entryScrollItemPath, 1, [&](TextLabelsScrollItem& row) {
            row.SetLabels({question, GetAnswer(entry)});
        });
    }
}

std::string FAQCategoryBehaviour::GetAnswer(const FAQCategoryEntry& entry) {
    // An answer that depends on the controls has no translation under its plain id, but one for
    // each input type with the type's number appended: for type 1, the id "Jump" becomes "Jump_1".
    // Key names are only inserted into these.
    if (StringExt::HasTranslate(entry.m_text)) return StringExt::Translate(entry.m_text);
    return KeyHints::InsertKeys(StringExt::Translate(
        entry.m_text + "_" + std::to_string(int32_t(CursorController::Instance().LastInputType()))));
}

// Works only inside an FAQSubpanel; the cast throws for another panel.
void FAQCategoryBehaviour::OnBackButtonClick() { dynamic_cast<FAQSubpanel&>(*Panel()).HideCategoryInfo(); }

void FAQSubpanel::OnInit() {
    BXList<std::string> names;
    for (const FAQCategory& category : m_faqCategories) names.Add(StringExt::Translate(category.m_name));
    AddTopics(*m_scrollList, m_categoryItemPath, names, [this](TopicItem& row) { OnCategorySelected(row); });
}

void FAQSubpanel::CleanUp() {
    m_scrollList->Clear();
    Subpanel::CleanUp();
}

void FAQSubpanel::Show() {
    Subpanel::Show();
    // The page opens with the list of categories, so a row remembered from an earlier visit is
    // dropped.
    m_lastSelectable = nullptr;
    ShowCategory(false);
}

void FAQSubpanel::Hide() {
    // The page can be closed while a category is open. Without this, its entries would still be
    // there when the next one is added.
    m_categoryInfo->Clear();
    Subpanel::Hide();
}

void FAQSubpanel::ShowCategory(bool isShown) { ShowEither(isShown, m_categoryDummy, m_categoriesListDummy); }

void FAQSubpanel::OnCategorySelected(TopicItem& row) {
    m_categoryInfo->SetCategory(m_faqCategories[row.Topic]);
    ShowCategory(true);
    // The clicked row is hidden now, so the gamepad selection moves to the back button. The row is
    // remembered, and HideCategoryInfo selects it again.
    m_gamepadSubpanel->SelectItem(m_backSelectable);
    m_lastSelectable = row.GetObject().Get<SelectableItem>();
}

void FAQSubpanel::HideCategoryInfo() {
    m_categoryInfo->Clear();
    ShowCategory(false);
    m_gamepadSubpanel->SelectItem(m_lastSelectable);
}
