/*
 * Builds a list of options when the page is first shown and keeps its rows up to date. Derived
 * pages supply the option values, fill the rows and apply a choice. A press of the select button
 * arrives through EventChosen, goes to Choose, and then all rows are updated, so that the previous
 * choice loses its mark too.
 */
#include "screens/options/ChoicesSubpanel.h"

#include "base/Describe.h"

DESCRIBE(ChoiceItem, Base<ZRScrollListItem>, m_icon, m_typeName, m_typeDescription, m_selectControl, m_moreControl,
         m_alreadySelectedDummy, m_selection)
DESCRIBE(ChoicesSubpanel, Base<Subpanel>, m_scrollList, m_scrollItemPath)

// ---- Item

void ChoiceItem::OnInit() {
    ZRScrollListItemOf::OnInit();
    m_subscriptions.Add(m_selectControl->EventClick, [this] { EventChosen.SafeInvoke(*this); });
    if (m_moreControl)
        m_subscriptions.Add(m_moreControl->EventClick, [this] { EventDetailsRequested.SafeInvoke(*this); });
}

void ChoiceItem::SetLook(const std::string& picturePath, const std::string& name, const std::string& description) {
    if (m_icon && !picturePath.empty()) SetSprite(m_icon, picturePath);
    m_typeName->SetText(name);
    if (m_typeDescription) m_typeDescription->SetText(description);
}

void ChoiceItem::SetChosen(bool isChosen, bool canBeChosen, bool hasMore) {
    // If canBeChosen is false, both the button and the mark are hidden, even for the option in
    // use.
    m_selectControl->GetObject().SetActive(canBeChosen && !isChosen);
    m_alreadySelectedDummy->SetActive(canBeChosen && isChosen);
    if (m_moreControl) m_moreControl->GetObject().SetActive(hasMore);
}

// ---- List

void ChoicesSubpanel::Show() {
    Subpanel::Show();
    // The rows stay when the page is hidden, so a later Show only updates them. After CleanUp they
    // are created anew.
    if (m_items.empty())
        for (const int32_t value : GetChoices()) AddItem(value);
    UpdateItems();
}

void ChoicesSubpanel::AddItem(int32_t value) {
    m_scrollList->AddItems<ChoiceItem>(m_scrollItemPath, 1, [this, value](ChoiceItem& item) {
        // Set before InitItem, because derived pages look up the picture and texts by this value.
        item.Value = value;
        item.SetHighlighted(false);
        InitItem(item);
        m_subscriptions.Add(item.EventOnClick, Method<&ChoicesSubpanel::OnItemClick>(this));
        m_subscriptions.Add(item.EventChosen, [this](ChoiceItem& chosen) {
            Choose(chosen.Value);
            UpdateItems();
        });
        m_subscriptions.Add(item.EventDetailsRequested, [this](ChoiceItem& choice) { ShowDetails(choice); });
        m_items.Add(item);
    });
}

void ChoicesSubpanel::UpdateItems() const {
    for (const auto& item : m_items) UpdateItem(*item);
}

void ChoicesSubpanel::OnItemClick(ChoiceItem& item) {
    if (m_lastSelected) m_lastSelected->ResetSelection();
    m_lastSelected = item;
    item.SetFirstSelected();
}

void ChoicesSubpanel::Hide() {
    // The field is emptied as well, so that the next click doesn't reset a row from an earlier
    // visit.
    if (const auto selected = std::exchange(m_lastSelected, nullptr)) selected->ResetSelection();
    Subpanel::Hide();
}

void ChoicesSubpanel::CleanUp() {
    m_items.Clear();
    m_scrollList->Clear();
    Subpanel::CleanUp();
}
