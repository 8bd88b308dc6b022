#pragma once

#include "protocol/services/ReportCommands.h"
#include "ui/lists/ZRScrollList.h"
#include "ui/lists/ZRScrollListItem.h"
#include "ui/navigation/GamepadSubpanelBehaviour.h"
#include "ui/screens/Subpanel.h"
#include "ui/texts/ZRText.h"

/// An entry in a list of topics: subjects of messages to the support team, or categories of questions.
class TopicItem final : public ZRScrollListItemOf<TopicItem> {
public:
    int32_t Topic = 0; ///< the index in the page's list
    void SetText(std::string text) { m_label->SetText(std::move(text)); }
    RECORD(TopicItem)

private:
    engine::Handle<ZRText> m_label;
};

/// Returns the type's name in the list of topics.
std::string GetReportMessage(ZR_MultiplayerCore::ProblemReportType type);

/// Lets the player write to support.
class ContactsSubpanel final : public Subpanel {
public:
    using ProblemReportType = ZR_MultiplayerCore::ProblemReportType;

    void OnInit() override;
    /// Asks the player for a message about this type of problem and sends it.
    static void SendMail(ProblemReportType type);
    RECORD(ContactsSubpanel)

private:
    void CleanUp() override;

    std::string m_contactItemPath;
    engine::Handle<ZRScrollList> m_scrollList;
    BXList<ProblemReportType> m_contactCategories;
};

struct FAQCategoryEntry {
    std::string m_header, m_text; // text IDs; see FAQCategoryBehaviour
    bool m_isSocial = false;      // for questions about friends and other players
    RECORD(FAQCategoryEntry)
};
struct FAQCategory {
    std::string m_name; // a text ID
    BXList<FAQCategoryEntry> m_entries;
    RECORD(FAQCategory)
};

/// A category of questions with their answers. An answer can depend on the input device: its text ID then ends with "_"
/// and the number of the input type.
class FAQCategoryBehaviour final : public UIBehaviourBase {
public:
    void SetCategory(const FAQCategory& category);
    void Clear() { m_scrollList->Clear(); }
    void OnBackButtonClick();
    RECORD(FAQCategoryBehaviour)

private:
    static std::string GetAnswer(const FAQCategoryEntry& entry);

    engine::Handle<ZRText> m_categoryName;
    engine::Handle<ZRScrollList> m_scrollList;
    std::string m_entryScrollItemPath;
};

/// Frequently asked questions.
class FAQSubpanel final : public Subpanel {
public:
    void OnInit() override;
    void Show() override;
    void Hide() override;
    void HideCategoryInfo();
    RECORD(FAQSubpanel)

private:
    void CleanUp() override;
    void OnCategorySelected(TopicItem& row);
    void ShowCategory(bool isShown);

    engine::Handle<engine::SceneObject> m_categoriesListDummy, m_categoryDummy;
    engine::Handle<FAQCategoryBehaviour> m_categoryInfo;
    std::string m_categoryItemPath;
    engine::Handle<ZRScrollList> m_scrollList;
    BXList<FAQCategory> m_faqCategories;
    engine::Handle<SelectableItem> m_backSelectable;
    engine::Handle<GamepadSubpanelBehaviour> m_gamepadSubpanel;

    engine::Handle<SelectableItem> m_lastSelectable; // of the category that was opened last
};
