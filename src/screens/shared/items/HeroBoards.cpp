#include "screens/shared/items/HeroBoards.h"

#include "app/texts/Numbers.h"
#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "game/balance/BalanceManager.h"
#include "screens/shared/prices/StoreCharacterInfoUtils.h"
#include "village/buildings/SmallBuildings.h"

using ZR_Client::UI::ContextMenu::ContextButtonSettings;

DESCRIBE(ZRHireCharacterMessageBoardSettings, Base<ZRMessageBoardPanelSettings>, StoreCharacterInfo)
DESCRIBE(ZRHireCharacterMessageBoard, Base<ZRMessageBoardPanel>, _priceBehaviour, m_card, _sliderAdapter, _textDesc,
         _levelText)
DESCRIBE(ZRRenameCharacterMessageBoardSettings, Base<ZRMessageBoardPanelSettings>, CharacterName, CharactersLimit,
         IsPlayer, ResourceType, ResourceCount)
DESCRIBE(ZRRenameCharacterMessageBoard, Base<ZRMessageBoardPanel>, m_characterNameInputField, m_optionsButton,
         m_contextMenuOpener, OPERATION(ShowContextMenu))

// ---- Hiring

void ZRHireCharacterMessageBoardSettings::ReadArguments(MessageBoardArgs& arguments) {
    StoreCharacterInfo = arguments.At<ZR_Core::StoreCharacterInfo>(0);
}

void ZRHireCharacterMessageBoard::OnInit() {
    ZRMessageBoardPanel::OnInit();
    m_subscriptions.Add(_sliderAdapter->EventValueChanged,
                        Method<&ZRHireCharacterMessageBoard::OnLevelSliderValueChanged>(this));
}

void ZRHireCharacterMessageBoard::SetSettings(const MessageBoardPanelSettings& settings,
                                              const MessageBoardArgs& arguments) {
    ZRMessageBoardPanel::SetSettings(settings, arguments);
    m_hero = dynamic_cast<const ZRHireCharacterMessageBoardSettings&>(settings).StoreCharacterInfo;
    const int32_t shipLevel = Village().Drakkar().Level();
    const int32_t highest = ZR_Core::Managers::BalanceManager::Instance().GetCharacterMaxLevelToHire(shipLevel);
    engine::Slider& slider = *_sliderAdapter->Slider();
    slider.Min = 1;
    slider.Max = float(highest);
    slider.SetValueWithoutEvent(float(m_hero.Level));
    _textDesc->SetText(StringExt::SetMessageArgs(StringExt::Translate("lbl_hire_character_desc"), shipLevel, highest));
    Refresh();
}

void ZRHireCharacterMessageBoard::OnLevelSliderValueChanged(float value) {
    m_hero.Level = int32_t(value);
    Refresh();
}

void ZRHireCharacterMessageBoard::Refresh() {
    StoreCharacterInfoUtils::UpdatePrice(m_hero);
    _levelText->SetText(StringExt::SetMessageArgs(StringExt::Translate("lbl_level"), m_hero.Level));
    _priceBehaviour->SetInfo(m_hero.Price, m_hero.ResourceType, /*useEnoughResourceColor*/ true);
    m_card->Show(m_hero);
}

// ---- Renaming

void ZRRenameCharacterMessageBoardSettings::ReadArguments(MessageBoardArgs& arguments) {
    CharacterName = arguments.PopFirst<std::string>();
    CharactersLimit = arguments.PopFirst<int32_t>();
    IsPlayer = arguments.PopFirst<bool>();
    if (!IsPlayer) return;
    ResourceType = arguments.PopFirst<::ResourceType>();
    ResourceCount = arguments.PopFirst<int32_t>();
}

void ZRRenameCharacterMessageBoard::OnInit() {
    ZRMessageBoardPanel::OnInit();
    m_subscriptions.Add(m_characterNameInputField->EventValueChanged,
                        Method<&ZRRenameCharacterMessageBoard::OnInputValueChanged>(this));
}

void ZRRenameCharacterMessageBoard::SetSettings(const MessageBoardPanelSettings& settings,
                                                const MessageBoardArgs& arguments) {
    ZRMessageBoardPanel::SetSettings(settings, arguments);
    const auto& boardSettings = dynamic_cast<const ZRRenameCharacterMessageBoardSettings&>(settings);
    m_startValue = boardSettings.CharacterName;
    m_isPlayer = boardSettings.IsPlayer;
    m_resourceType = boardSettings.ResourceType;
    m_resourceCount = boardSettings.ResourceCount;
    m_characterNameInputField->SetCharactersLimit(boardSettings.CharactersLimit);
    m_characterNameInputField->SetText(boardSettings.CharacterName);
    OnInputValueChanged(boardSettings.CharacterName);
}

void ZRRenameCharacterMessageBoard::OnInputValueChanged(const std::string& text) {
    // A price of -1 means that renaming is free.
    const bool isNew = text != m_startValue,
               isFree = !m_isPlayer || m_resourceCount < 0 || Village().FreeRenameCount() > 0;
    Buttons()[0]->GetObject().SetActive(isNew && isFree);
    m_optionsButton->SetActive(isNew && !isFree);
}

void ZRRenameCharacterMessageBoard::ShowContextMenu() {
    const bool isGold = m_resourceType == ResourceType::Premium;
    m_contextMenuOpener->CreateContextMenu(
        {ContextButtonSettings{.Name = StringExt::Translate("lbl_rename"),
                               .Callback = [this] { Buttons()[0]->EventClick.SafeInvoke(Buttons()[0]->ButtonType); },
                               .Cost = Numbers::FormatGrouped(m_resourceCount),
                               .PriceType = isGold ? ContextItemPriceType::Premium : ContextItemPriceType::Silver}});
}
