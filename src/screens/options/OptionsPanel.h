#pragma once

#include "client/workflow/LegalShortcutsSettings.h"
#include "screens/shared/Notifications.h"
#include "ui/lists/ZRScrollList.h"
#include "ui/lists/ZRScrollListItem.h"
#include "ui/navigation/GamepadFrames.h"
#include "ui/screens/SubpanelContainer.h"
#include "ui/texts/ZRText.h"

ENUM(OptionsSubpanelType, int32_t, Undefined, Sound, Language, FAQ, Credits, Contacts, Camera, Controls, License,
     ParentalControl, Graphics, JoystickVariant, Privacy, Village)
/// Returns the text ID of the tab.
inline std::string GetOptionsScrollItemName(OptionsSubpanelType type) {
    return base::EnumText(type) + "_options_panel";
}

/// A tab in the list next to the page.
class OptionsScrollItem final : public ZRScrollListItemOf<OptionsScrollItem> {
public:
    struct Picture {
        OptionsSubpanelType Type{};
        base::Ref<engine::Sprite> Sprite;
        RECORD(Picture)
    };

    void OnInit() override;
    OptionsSubpanelType OptionsType() const noexcept { return m_optionsType; }
    void SetOptionsType(OptionsSubpanelType type);
    void SetSelection(bool isSelected);
    UpdateNotification& NewsNotification() const { return *_newsNotification; }
    RECORD(OptionsScrollItem)

private:
    engine::Handle<ZRText> m_optionName;
    engine::Color m_selectedColor{1, 0.92156863f, 0.015686275f, 1};
    engine::Handle<engine::SceneObject> m_onState, m_offState;
    engine::Handle<engine::Image> m_icon;
    BXList<Picture> m_pictures;
    engine::Handle<UpdateNotification> _newsNotification;

    engine::Color m_defaultColor; // from the template
    OptionsSubpanelType m_optionsType{};
};

/// All options and help pages. Always opens with the first tab.
class OptionsPanel final : public SubpanelContainer {
public:
    void OnInit() override;
    void OnDeInit() override;
    void Show() override;
    void Hide() override;
    const engine::Handle<GamepadPanelBehaviour>& Gamepad() const noexcept { return m_gamepad; }
    RECORD(OptionsPanel)

protected:
    void InitSubpanel(Subpanel& subpanel) override;
    void DeInitSubpanel(Subpanel& subpanel) override;

private:
    using Page = engine::Handle<Subpanel>;
    struct Tab;
    static const Tab Tabs[];

    void AddTab(OptionsSubpanelType type);
    void OnOptionSelected(OptionsScrollItem& tab);
    void ShowSubpanel(OptionsSubpanelType type); // unlike ShowSubPanel, can also open a web page or a message
    void ShowPage(const Page& page) { ShowSubPanel(*m_subpanelsHolder, *page); }
    /// Opens the web page. Shows the in-game page if there is no browser, or while the game has no web page.
    void ShowLegal(const std::string& url, const Page& page);
    void ShowContacts();

    engine::Handle<GamepadPanelBehaviour> m_gamepad;
    engine::Handle<ZRScrollList> m_optionsScrollList;
    std::string m_optionsScrollItemPath;
    engine::Handle<engine::SceneObject> m_subpanelsHolder;
    Page m_parentalControlOptionsSubpanel, m_graphicsOptionsSubpanel, m_soundOptionsSubpanel, m_villageOptionsSubpanel,
        m_languageOptionsSubpanel, m_creditsSubpanel, m_faqSubpanel, m_contactsSubpanel, m_cameraSubpanel,
        m_controlSubpanel, m_joystickPanelVariantsSubpanel, m_agreementSubpanel, m_privacySubpanel;
    engine::Handle<SelectableItem> m_scrollButtonsSelectable; // the tab list, for gamepads
    base::Ref<ZR_Client::LegalShortcutsSettings> _legalSettings;

    GamepadFrames m_frames{m_gamepad};
    BXList<engine::Handle<OptionsScrollItem>> m_optionsScrollItems;
    engine::Handle<OptionsScrollItem> m_selectedOptionsItem;
};
