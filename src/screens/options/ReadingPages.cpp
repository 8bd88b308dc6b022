/*
 * Shows two kinds of long text. The credits are built from an XML document in OnInit(), and
 * OnTick() scrolls them; it shares a flag, a position and a timer with PauseAutoScroll(), which
 * the list's event calls. The other page builds its rows at the first Show() and again only after
 * CleanUp().
 */
#include "screens/options/ReadingPages.h"

#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "base/Xml.h"
#include "engine/routine/Time.h"
#include "screens/shared/Labels.h"

DESCRIBE(CreditsSubpanel, Base<Subpanel>, m_scrollList, m_companyLogoPrototype, m_departmentLinePrototype,
         m_developerLinePrototype, m_spacePrototype, m_creditsXML, m_autoScrollSpeed, m_autoScrollReEnableTime)
DESCRIBE(LicenseSubpanel::LicenseItem, m_header, m_text)
DESCRIBE(LicenseSubpanel, Base<Subpanel>, m_scrollList, m_licenseItems, m_itemPrototypePath, m_itemHeaderPrototypePath)

// ---- Credits

void CreditsSubpanel::OnInit() {
    // Rows keep the order of the document, and elements with other names are skipped.
    for (const base::XmlElement& element : base::XmlElement::Parse(m_creditsXML->Text()).Children) {
        if (element.Name == "CompanyLogo")
            AddRow(m_companyLogoPrototype, {});
        else if (element.Name == "Department")
            AddRow(m_departmentLinePrototype, {element.Child("Name").Text});
        else if (element.Name == "Developer")
            AddRow(m_developerLinePrototype, {element.Child("Title").Text, element.Child("Name").Text});
        else if (element.Name == "Space")
            AddRow(m_spacePrototype, {});
    }
}

void CreditsSubpanel::AddRow(const Row& row, const BXList<std::string>& texts) {
    m_scrollList->AddItems<ZRScrollListItem>(*row, 1, [&](ZRScrollListItem& item) {
        // A row with texts needs a prototype with a TextLabelsScrollItem, or the cast throws
        // std::bad_cast. Rows without texts can use any list item.
        if (!texts.empty()) dynamic_cast<TextLabelsScrollItem&>(item).SetLabels(texts);
    });
}

void CreditsSubpanel::Show() {
    Subpanel::Show();
    m_currentScrollPercent = 0;
    m_scrollList->SetScrollPercentWithoutEvent(0);
    PauseAutoScroll();
    // Hide() removes this handler, so each Show() adds it anew.
    m_scrollList->EventValueChanged += Method<&CreditsSubpanel::PauseAutoScroll>(this);
}

void CreditsSubpanel::Hide() {
    m_scrollList->EventValueChanged -= Method<&CreditsSubpanel::PauseAutoScroll>(this);
    Subpanel::Hide();
}

void CreditsSubpanel::CleanUp() {
    m_scrollList->Clear();
    Subpanel::CleanUp();
}

void CreditsSubpanel::PauseAutoScroll() {
    m_autoscrollEnabled = false;
    m_currentAutoScrollReEnableTimer = m_autoScrollReEnableTime;
}

void CreditsSubpanel::OnTick() {
    const float seconds = engine::Time::RealFrameTime();
    if (m_autoscrollEnabled) {
        // The event would call PauseAutoScroll(), and the list would stop its own scrolling.
        m_scrollList->SetScrollPercentWithoutEvent(m_currentScrollPercent);
        // At the default speed of 0.05, a frame of 0.02 seconds adds 0.001, so the whole list
        // takes 20 seconds.
        m_currentScrollPercent += m_autoScrollSpeed * seconds;
    } else if ((m_currentAutoScrollReEnableTimer -= seconds) <= 0) {
        m_autoscrollEnabled = true;
        // Scrolling goes on from where the player left the list, not from where it paused.
        m_currentScrollPercent = m_scrollList->Value();
    }
}

// ---- Licence

void LicenseSubpanel::Show() {
    Subpanel::Show();
    // Reads and clears the flag in one step, so that showing the page again doesn't add the rows
    // twice.
    if (!std::exchange(m_needUpdate, false)) return;
    for (const LicenseItem& section : m_licenseItems) {
        AddText(m_itemHeaderPrototypePath, section.m_header);
        for (const std::string& id : section.m_text) AddText(m_itemPrototypePath, id);
    }
}

void LicenseSubpanel::AddText(const std::string& path, const std::string& id) {
    m_scrollList->AddItems<TextLabelsScrollItem>(
        path, 1, [&](TextLabelsScrollItem& item) { item.SetLabels({StringExt::Translate(id)}); });
}

void LicenseSubpanel::CleanUp() {
    ClearScrollList();
    m_needUpdate = true;
    Subpanel::CleanUp();
}
