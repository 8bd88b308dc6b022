#pragma once

#include "ui/boards/UIMessageBoard.h"
#include "ui/inputs/InputFieldAdapter.h"

/// Returns true if all fields are filled in. Otherwise tells the player and highlights the empty ones.
inline bool AreFilled(std::initializer_list<engine::Handle<InputFieldAdapter>> fields) {
    bool isComplete = true;
    for (const auto& field : fields) {
        if (!field->Text().empty()) continue;
        field->SetErrorColor();
        isComplete = false;
    }
    if (!isComplete) UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::AnyFieldEmpty);
    return isComplete;
}
