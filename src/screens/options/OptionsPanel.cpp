/*
 * Runs a list of tabs and the pages they open. The Tabs table serves both: OnInit() makes a list
 * item for each listed row, and a click goes through OnOptionSelected(), which moves the
 * highlight, to ShowSubpanel(), which finds the page in the same table. Three types have no page
 * there and can open a web page or a message instead. Show() selects the first tab, and Hide()
 * clears the selection for the next Show().
 */
#include "screens/options/OptionsPanel.h"

#include "app/profile/Profile.h"
#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "base/FindRow.h"
#include "client/workflow/MainManager.h"
#include "engine/web/Links.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/panels/ShowEither.h"

DESCRIBE(OptionsScrollItem::Picture, Type, Sprite)
DESCRIBE(OptionsScrollItem, Base<ZRScrollListItem>, m_optionName, m_selectedColor, m_onState, m_offState, m_icon,
         m_pictures, _newsNotification)
DESCRIBE(OptionsPanel, Base<SubpanelContainer>, m_gamepad, m_optionsScrollList, m_optionsScrollItemPath,
         m_subpanelsHolder, m_parentalControlOptionsSubpanel, m_graphicsOptionsSubpanel, m_soundOptionsSubpanel,
         m_villageOptionsSubpanel, m_languageOptionsSubpanel, m_creditsSubpanel, m_faqSubpanel, m_contactsSubpanel,
         m_cameraSubpanel, m_controlSubpanel, m_joystickPanelVariantsSubpanel, m_agreementSubpanel, m_privacySubpanel,
         m_scrollButtonsSelectable, _legalSettings)

// ---- Tab

void OptionsScrollItem::OnInit() {
    ZRScrollListItemOf::OnInit();
    // Must be read before the first SetSelection(), which overwrites the style's colour.
    m_defaultColor = m_optionName->Style().Color;
}

void OptionsScrollItem::SetOptionsType(OptionsSubpanelType type) {
    m_optionsType = type;
    m_optionName->SetText(StringExt::Translate(GetOptionsScrollItemName(type)));
    // A type without a picture leaves the icon as it is.
    if (const Picture* picture = m_pictures.Find([&](const Picture& each) { return each.Type == type; }))
        m_icon->Sprite = picture->Sprite;
}

void OptionsScrollItem::SetSelection(bool isSelected) {
    m_optionName->SetStyleColor(isSelected ? m_selectedColor : m_defaultColor);
    ShowEither(isSelected, m_onState, m_offState);
}

// ---- Panel

struct OptionsPanel::Tab {
    OptionsSubpanelType Type;
    // A pointer to a member, so that one static table can serve any panel object: this->* turns it
    // into that panel's own handle.
    Page OptionsPanel::*Page = nullptr; // null if the tab doesn't always show a page, see ShowSubpanel
    bool IsListed = true;
};

/// In the order of the list.
const OptionsPanel::Tab OptionsPanel::Tabs[] = {
    {OptionsSubpanelType::Village, &OptionsPanel::m_villageOptionsSubpanel},
    {OptionsSubpanelType::Graphics, &OptionsPanel::m_graphicsOptionsSubpanel},
    {OptionsSubpanelType::Sound, &OptionsPanel::m_soundOptionsSubpanel},
    {OptionsSubpanelType::Language, &OptionsPanel::m_languageOptionsSubpanel},
    {OptionsSubpanelType::Controls, &OptionsPanel::m_controlSubpanel},
    {OptionsSubpanelType::Camera, &OptionsPanel::m_cameraSubpanel},
    {OptionsSubpanelType::JoystickVariant, &OptionsPanel::m_joystickPanelVariantsSubpanel},
    {OptionsSubpanelType::ParentalControl, &OptionsPanel::m_parentalControlOptionsSubpanel},
    {OptionsSubpanelType::Credits, &OptionsPanel::m_creditsSubpanel},
    {OptionsSubpanelType::License},
    {OptionsSubpanelType::Privacy},
    {OptionsSubpanelType::Contacts},
    {OptionsSubpanelType::FAQ, &OptionsPanel::m_faqSubpanel, /*IsListed*/ false}, // players can't open this page
};

void OptionsPanel::OnInit() {
    m_gamepad->GetObject().SetActive(MainManager::SocialEnable); // SocialEnable is always true
    // OnDeInit() undoes this with the same two arguments.
    m_gamepad->ExternalAddComponent(*this, *m_scrollButtonsSelectable);
    for (const Tab& tab : Tabs)
        if (tab.IsListed) AddTab(tab.Type);
}

void OptionsPanel::AddTab(OptionsSubpanelType type) {
    m_optionsScrollList->AddItems<OptionsScrollItem>(m_optionsScrollItemPath, 1, [this, type](OptionsScrollItem& tab) {
        tab.SetOptionsType(type);
        tab.SetSelection(false);
        m_subscriptions.Add(tab.EventOnClick, Method<&OptionsPanel::OnOptionSelected>(this));
        m_optionsScrollItems.Add(tab);
        if (type == OptionsSubpanelType::JoystickVariant)
            tab.NewsNotification().UpdateSettings(OneTimeNotificationType::OptionsButtons, "");
    });
}

void OptionsPanel::OnDeInit() {
    m_optionsScrollItems.Clear();
    m_optionsScrollList->Clear();
    m_gamepad->ExternalRemoveComponent(*this, *m_scrollButtonsSelectable);
}

// The frames get a subpanel after the base class has set it up, and DeInitSubpanel() takes the
// steps in reverse.
void OptionsPanel::InitSubpanel(Subpanel& subpanel) {
    SubpanelContainer::InitSubpanel(subpanel);
    m_frames.AddSubpanel(subpanel);
}
void OptionsPanel::DeInitSubpanel(Subpanel& subpanel) {
    m_frames.RemoveSubpanel(subpanel);
    SubpanelContainer::DeInitSubpanel(subpanel);
}

void OptionsPanel::Show() {
    SubpanelContainer::Show();
    m_gamepad->SelectItem(m_scrollButtonsSelectable);
    if (!m_optionsScrollItems.empty()) OnOptionSelected(*m_optionsScrollItems[0]);
}

void OptionsPanel::Hide() {
    for (const auto& tab : m_optionsScrollItems) tab->SetSelection(false);
    // Without this, closing the panel on the first tab would break the next Show():
    // OnOptionSelected() would take its call for a repeated click and return before showing the
    // page.
    m_selectedOptionsItem = nullptr;
    SubpanelContainer::Hide();
}

// ---- Pages

void OptionsPanel::OnOptionSelected(OptionsScrollItem& tab) {
    // For example, a second click on Sound does nothing, as its row has a page. The row of
    // Contacts has none, so a second click asks for the e-mail address again if it is still empty.
    const bool alwaysShowsPage = base::FindRow(Tabs, &Tab::Type, tab.OptionsType()).Page;
    if (alwaysShowsPage && m_selectedOptionsItem == engine::Handle(tab)) return; // other tabs react to each click
    if (m_selectedOptionsItem) m_selectedOptionsItem->SetSelection(false);
    m_selectedOptionsItem = tab;
    tab.SetSelection(true);
    ShowSubpanel(tab.OptionsType());
}

void OptionsPanel::ShowSubpanel(OptionsSubpanelType type) {
    // The types whose row has no page must return before the last line, which would otherwise
    // apply a null member pointer.
    if (type == OptionsSubpanelType::License) return ShowLegal(_legalSettings->UserAgreementUrl(), m_agreementSubpanel);
    if (type == OptionsSubpanelType::Privacy) return ShowLegal(_legalSettings->PrivacyUrl(), m_privacySubpanel);
    if (type == OptionsSubpanelType::Contacts) return ShowContacts();
    ShowPage(this->*base::FindRow(Tabs, &Tab::Type, type).Page);
}

void OptionsPanel::ShowLegal(const std::string& url, const Page& page) {
    // When the link opens, the subpanel shown before stays, although the highlight has already
    // moved to this tab.
    if (!engine::OpenLink(url)) ShowPage(page);
}

/// Asks for an e-mail address first, because support answers by e-mail.
void OptionsPanel::ShowContacts() {
    if (!Profile::Instance().AuthenticationSettings.PlayerEmail.empty()) return ShowPage(m_contactsSubpanel);
    // No page opens in this case. The button closes the message and leads to the account page.
    UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::NeedEmailToContactWithUs, [] {
        UIMessageBoard::Instance().HidePanel();
        VillageSubpanels::Open(
            [](VillageSubpanels& subpanels) { subpanels.ForceShowAccount(/*showWithMailArrow*/ false); });
    });
}
