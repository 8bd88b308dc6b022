#pragma once

#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "game/data/kinds/Items.h"
#include "ui/boards/ZRMessageBoardPanel.h"

struct InputFieldMessageBoardSettings : ZRMessageBoardPanelSettings {
    std::string DefaultValue; ///< stands in the field at first
    int32_t Price = 0;        ///< none is shown for 0
    ::ResourceType ResourceType = ::ResourceType::Premium;
    void TakeFrom(MessageBoardArgs& arguments) override;
    RECORD(InputFieldMessageBoardSettings)
};

/// The player writes a text. Whoever asks reads it in the callback of the first button.
class InputFieldMessageBoard final : public ZRMessageBoardPanel {
public:
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    const std::string& Text() const { return _inputField->Text(); }
    RECORD(InputFieldMessageBoard)

private:
    engine::Handle<engine::InputField> _inputField;
    engine::Handle<engine::SceneObject> _priceDummy; // may be missing, and the next two with it
    TextAdapter _priceLabel;
    engine::Handle<engine::Image> _priceCurrencyIcon;
};
