#include "ui/boards/MessageBoardContainer.h"

#include "core/diagnostics/Guards.h"
#include "engine/template/Instantiate.h"
#include "logging/AotLog.h"
#include "ui/panels/FirstError.h"

namespace BX::Core::Engine::UILegacy {

bool MessageBoardQueue::ShowMessage(MessageBoardPanel& board, base::Ref<MessageBoardPanelSettings> settings,
                                    Handler<MessageBoardButtonType> callback, MessageBoardArgs arguments) {
    Message message{board, std::move(settings), std::move(callback), std::move(arguments)};
    if (!m_current) return ShowNow(message), true;
    const bool isVisible = IsVisible(m_current->State());
    if (isVisible && m_current->Priority() >= message.Settings->Priority) return false;
    m_next = std::move(message);
    if (!isVisible) return true;
    HidePanel();
    EventDefaultCallback.SafeInvoke();
    return true;
}

/// It is the current board before anybody hears of it, so that it can be hidden whatever fails.
void MessageBoardQueue::ShowNow(const Message& message) {
    MessageBoardPanel& board = *message.Board;
    Aldermoor::Logging::AotLog::Warning("Show MessageBoard = {0}", base::TypeName(typeid(board)));
    FirstError errors;
    board.GetObject().SetActive(true);
    if (!errors.Try([&] { board.SetSettings(*message.Settings, message.Arguments); }))
        board.GetObject().SetActive(false);
    errors.Throw();
    board.SetCallback(message.Callback);
    m_current = board;
    board.Show();
    EventPanelShowInternal.SafeInvoke(*this, board);
    EventShowMessage.SafeInvoke();
}

void MessageBoardQueue::HidePanel() {
    ReferenceTypeGuard::ShouldNotBeNull(m_current, "CurrentMessageBoard");
    const auto board = m_current;
    board->Hide();
    EventPanelHideInternal.SafeInvoke(*this, *board);
    EventHideMessage.SafeInvoke();
}

/// The end of the hide is heard too, since others have switched off something as long as the board is there.
void MessageBoardQueue::HideAll() {
    m_next = {};
    if (!m_current) return;
    FirstError errors;
    errors.Try([&] { HidePanel(); });
    if (const auto board = std::exchange(m_current, nullptr)) errors.Try([&] { board->HideFinish(); });
    errors.Try([&] { EventAllMessageBoardsHidden.SafeInvoke(); });
    errors.Throw();
}

void MessageBoardQueue::UnloadInactivePanels() {
    FirstError errors;
    errors.Try([&] { HideAll(); });
    for (const auto& [key, board] : std::exchange(MessageBoards, {}))
        if (board) errors.Try([&] { DeInitMessageBoardPanel(*board); });
    errors.Throw();
}

void MessageBoardQueue::DeInitMessageBoardPanel(MessageBoardPanel& board) {
    FirstError errors;
    errors.Try([&] { EventPanelUnloadInternal.SafeInvoke(*this, nullptr, board); });
    errors.Try([&] { board.DeInit(); });
    board.GetObject().SetActive(false);
    engine::Destroy(board.GetObject());
    errors.Throw();
}

void MessageBoardQueue::Tick() {
    if (!m_current) return;
    m_current->Tick();
    if (!m_current || !IsHide(m_current->State())) return;
    m_current = nullptr;
    if (HasNextMessageBoard()) return ShowNow(std::exchange(m_next, {}));
    EventAllMessageBoardsHidden.SafeInvoke();
    EventOnActivityChanged.SafeInvoke();
}

BXList<engine::Handle<Panel>> MessageBoardQueue::ShownPanels() const {
    if (m_current && IsVisible(m_current->State())) return {m_current};
    return {};
}

BXList<IPanelContainer::LoadedPanel> MessageBoardQueue::LoadedPanels() const {
    BXList<LoadedPanel> loaded;
    for (const auto& [key, board] : MessageBoards) loaded.Add({nullptr, board});
    return loaded;
}

}
