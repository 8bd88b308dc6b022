#pragma once

#include "screens/shared/items/HeroCard.h"
#include "screens/shared/prices/Prices.h"
#include "ui/boards/ZRMessageBoardPanel.h"
#include "ui/context/ContextMenuOpener.h"
#include "ui/inputs/InputFieldAdapter.h"
#include "ui/navigation/GamepadWidgets.h"

struct ZRHireCharacterMessageBoardSettings final : ZRMessageBoardPanelSettings {
    ZR_Core::StoreCharacterInfo StoreCharacterInfo;
    void ReadArguments(MessageBoardArgs& arguments) override;
    RECORD(ZRHireCharacterMessageBoardSettings)
};

/// Lets the player choose the level of a character before hiring it.
class ZRHireCharacterMessageBoard final : public ZRMessageBoardPanel {
public:
    void OnInit() override;
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    /// The character with the chosen level and its price. Read it in the callback of the first button.
    const ZR_Core::StoreCharacterInfo& StoreCharacterInfo() const noexcept { return m_hero; }
    RECORD(ZRHireCharacterMessageBoard)

private:
    void OnLevelSliderValueChanged(float value);
    void Refresh();

    engine::Handle<PriceBehaviour> _priceBehaviour;
    engine::Handle<HeroCard> m_card;
    engine::Handle<ZR_Client::UI::Common::SliderAdapter> _sliderAdapter;
    engine::Handle<ZRText> _textDesc, _levelText;

    ZR_Core::StoreCharacterInfo m_hero;
};

struct ZRRenameCharacterMessageBoardSettings final : ZRMessageBoardPanelSettings {
    std::string CharacterName;
    int32_t CharactersLimit = 0; ///< the maximum length of the name
    bool IsPlayer = false;
    ::ResourceType ResourceType{};
    /// The price if the player has no free renaming left. -1 if the player still has the default name, which can always
    /// be changed for free.
    int32_t ResourceCount = -1;
    void ReadArguments(MessageBoardArgs& arguments) override;
    RECORD(ZRRenameCharacterMessageBoardSettings)
};

/// Renames a character or the player. If this costs something, the price is shown in a menu.
class ZRRenameCharacterMessageBoard final : public ZRMessageBoardPanel {
public:
    void OnInit() override;
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    /// Read it in the callback of the first button.
    const std::string& Text() const { return m_characterNameInputField->Text(); }
    const std::string& StartValue() const noexcept { return m_startValue; }
    void ShowContextMenu();
    RECORD(ZRRenameCharacterMessageBoard)

private:
    void OnInputValueChanged(const std::string& text);

    engine::Handle<ZR_Client::UI::Common::InputFieldAdapter> m_characterNameInputField;
    engine::Handle<engine::SceneObject> m_optionsButton;
    engine::Handle<ContextMenuOpener> m_contextMenuOpener;

    std::string m_startValue;
    bool m_isPlayer = false;
    ResourceType m_resourceType{};
    int32_t m_resourceCount = 0;
};
