/*
 * Fills a board that has a text field and, in some templates, a price. ReadArguments takes the
 * values out of the argument list and into the settings, and SetSettings then copies them from the
 * settings to the controls.
 */
#include "ui/boards/InputFieldMessageBoard.h"

#include "app/assets/AssetPathProvider.h"
#include "app/texts/Numbers.h"
#include "base/Describe.h"

DESCRIBE(InputFieldMessageBoardSettings, Base<ZRMessageBoardPanelSettings>, DefaultValue, Price, ResourceType)
DESCRIBE(InputFieldMessageBoard, Base<ZRMessageBoardPanel>, _inputField, _priceDummy, _priceLabel, _priceCurrencyIcon)

/// Of the boards with these settings, only the one that renames a clan has a price.
void InputFieldMessageBoardSettings::ReadArguments(MessageBoardArgs& arguments) {
    // The order of the calls is the order of the arguments: text, price, currency. What remains
    // moves up, so the next argument becomes {0} in the texts.
    DefaultValue = arguments.PopFirst<std::string>();
    // MessageType must be set before this call.
    if (MessageType != UIMessageBoardType::ChangeClanName) return;
    Price = arguments.PopFirst<int32_t>();
    ResourceType = arguments.PopFirst<::ResourceType>();
}

void InputFieldMessageBoard::SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) {
    ZRMessageBoardPanel::SetSettings(settings, arguments);
    // Throws std::bad_cast if the board is shown with settings of another class.
    const auto& boardSettings = dynamic_cast<const InputFieldMessageBoardSettings&>(settings);
    _inputField->SetText(boardSettings.DefaultValue);
    // A template without this object shows no price, so its label and icon aren't touched.
    if (!_priceDummy) return;
    _priceDummy->SetActive(boardSettings.Price > 0);
    _priceLabel.SetText(Numbers::FormatGrouped(boardSettings.Price));
    SetSprite(_priceCurrencyIcon, AssetPathProvider::MoneyIcon(boardSettings.ResourceType));
}
