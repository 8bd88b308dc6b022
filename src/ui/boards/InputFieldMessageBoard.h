#pragma once

#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "game/data/kinds/Items.h"
#include "ui/boards/ZRMessageBoardPanel.h"

struct InputFieldMessageBoardSettings : ZRMessageBoardPanelSettings {
    std::string DefaultValue; ///< the initial text
    int32_t Price = 0;        ///< not shown if 0
    ::ResourceType ResourceType = ::ResourceType::Premium;
    void ReadArguments(MessageBoardArgs& arguments) override;
    RECORD(InputFieldMessageBoardSettings)
};

/// Lets the player enter a text. Read it in the callback of the first button.
class InputFieldMessageBoard final : public ZRMessageBoardPanel {
public:
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    const std::string& Text() const { return _inputField->Text(); }
    RECORD(InputFieldMessageBoard)

private:
    engine::Handle<engine::InputField> _inputField;
    engine::Handle<engine::SceneObject> _priceDummy; // optional, like the next two
    TextAdapter _priceLabel;
    engine::Handle<engine::Image> _priceCurrencyIcon;
};
