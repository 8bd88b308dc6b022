#pragma once

#include "protocol/services/ReportCommands.h"
#include "ui/lists/ZRScrollList.h"
#include "ui/lists/ZRScrollListItem.h"
#include "ui/navigation/GamepadSubpanelBehaviour.h"
#include "ui/screens/Subpanel.h"
#include "ui/texts/ZRText.h"

// Pages for players who have a question.

/// What the question is about.
class TopicItem final : public ZRScrollListItemOf<TopicItem> {
public:
    int32_t Topic = 0; ///< which of the page's
    void SetText(std::string text) { m_label->SetText(std::move(text)); }
    RECORD(TopicItem)

private:
    engine::Handle<ZRText> m_label;
};

std::string GetReportMessage(ZR_MultiplayerCore::ProblemReportType type);

/// The player writes to the support.
class ContactsSubpanel final : public Subpanel {
public:
    using ProblemReportType = ZR_MultiplayerCore::ProblemReportType;

    void OnInit() override;
    /// Asks him what he has to say about that, and sends it.
    static void SendMail(ProblemReportType type);
    RECORD(ContactsSubpanel)

private:
    void CleanUp() override;

    std::string m_contactItemPath;
    engine::Handle<ZRScrollList> m_scrollList;
    BXList<ProblemReportType> m_contactCategories;
};

struct FAQCategoryEntry {
    std::string m_header, m_text; // ids of texts; see FAQCategoryBehaviour
    bool m_isSocial = false;      // it is about friends and others
    RECORD(FAQCategoryEntry)
};
struct FAQCategory {
    std::string m_name; // id of a text
    BXList<FAQCategoryEntry> m_entries;
    RECORD(FAQCategory)
};

/// The questions about one subject, with their answers. An answer may differ for fingers, keys and gamepads: then its
/// id ends with "_" and the number of that input.
class FAQCategoryBehaviour final : public UIBehaviourBase {
public:
    void SetCategory(const FAQCategory& category);
    void Clear() { m_scrollList->Clear(); }
    void OnBackButtonClick();
    RECORD(FAQCategoryBehaviour)

private:
    static std::string AnswerOf(const FAQCategoryEntry& entry);

    engine::Handle<ZRText> m_categoryName;
    engine::Handle<ZRScrollList> m_scrollList;
    std::string m_entryScrollItemPath;
};

/// What players ask again and again.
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
