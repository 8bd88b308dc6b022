#include "screens/shared/Refusals.h"

#include "app/utils/Assert.h"
#include "ui/boards/UIMessageBoard.h"

/// Messages without a board of their own use the general one, so that the player always gets an answer.
static UIMessageBoardType FindBoard(TextMessage message) {
    const std::string name = base::EnumText(message);
    if (const auto board = base::TryParseEnum<UIMessageBoardType>(name)) return *board;
    BX::Core::Assert::Throw("Wrong text message in answer! '" + name + "'"); // only logs this
    return UIMessageBoardType::Default;
}

void ShowServerError(TextMessage message, Handler<> onRead) {
    UIMessageBoard::Instance().ShowMessage(FindBoard(message), [onRead] {
        UIMessageBoard::Instance().HideAnswered();
        onRead.SafeInvoke();
    });
}
