#pragma once

#include "ui/boards/UIMessageBoard.h"
#include "ui/inputs/InputFieldAdapter.h"

/// Whether there is something in each of them. If not, the player is told so, and sees where.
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
