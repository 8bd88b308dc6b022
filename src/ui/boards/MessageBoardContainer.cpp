/*
 * Decides which message board is on the screen and which ones wait. ShowMessage shows a board at
 * once if there is no current one, and otherwise queues it by priority. Hiding only starts the
 * process: the board stays current until Tick finds that it is hidden, clears it and shows the
 * next. Handlers may call back into the queue at nearly every step, so fields are updated before
 * events are raised, and errors are collected so that one failing handler doesn't block the boards
 * after it.
 */
#include "ui/boards/MessageBoardContainer.h"

#include "engine/template/Instantiate.h"
#include "logging/AotLog.h"
#include "ui/panels/FirstError.h"

namespace BX::Core::Engine::UILegacy {

bool MessageBoardQueue::ShowMessage(MessageBoardPanel& board, base::Ref<MessageBoardPanelSettings> settings,
                                    Handler<MessageBoardButtonType> callback, MessageBoardArgs arguments) {
    Message message{board, std::move(settings), std::move(callback), std::move(arguments)};
    if (!m_current) return ShowNow(std::move(message)), true;
    // The current board may already be hiding. The new one then waits for Tick, and the subject of
    // the old one no longer counts as a duplicate.
    const bool isVisible = IsVisible(m_current->State());
    const std::string& subject = message.Settings->Subject;
    const auto isSame = [&](const Message& other) { return other.Settings->Subject == subject; };
    if (!subject.empty() && ((isVisible && m_settings->Subject == subject) || m_waitingMessages.Exists(isSame)))
        return false;
    const int32_t priority = message.Settings->Priority;
    // Finds the first waiting board with a lower priority, so boards of equal priority keep their
    // order of arrival. With 3, 1, 1 waiting, a new 2 goes to index 1, and a new 1 goes to the
    // end.
    const auto* const next =
        m_waitingMessages.Find([priority](const Message& other) { return other.Settings->Priority < priority; });
    m_waitingMessages.Insert(next ? next - m_waitingMessages.data() : m_waitingMessages.size(), std::move(message));
    // The new board is queued before this, so handlers of the dismissed board already find it
    // waiting. Tick shows it when the old one has hidden.
    if (isVisible && m_current->Priority() < priority) DismissCurrent();
    return true;
}

/// Hides the current board before the player has answered.
void MessageBoardQueue::DismissCurrent() {
    // Keeps the settings alive, because a handler called while hiding may clear m_settings.
    const auto dismissed = m_settings;
    MessageBoardQueue::HidePanel(); // not the override, which may keep the board
    EventDefaultCallback.SafeInvoke();
    dismissed->DefaultCallback.SafeInvoke();
}

int32_t MessageBoardQueue::MaxPriority() const {
    const int32_t current = m_current ? m_current->Priority() : 0;
    // The queue is sorted, so its first entry has the highest priority of those waiting.
    return m_waitingMessages.empty() ? current : std::max(current, m_waitingMessages[0].Settings->Priority);
}

void MessageBoardQueue::RemoveWaiting(const std::function<bool(const MessageBoardPanelSettings&)>& shouldRemove) {
    m_waitingMessages.RemoveAll([&](const Message& message) { return shouldRemove(*message.Settings); });
}

/// Sets the current board before raising events, so that it can be hidden even if a handler fails.
void MessageBoardQueue::ShowNow(Message message) {
    MessageBoardPanel& board = *message.Board;
    Aldermoor::Logging::AotLog::Warning("Show MessageBoard = {0}", base::TypeName(typeid(board)));
    FirstError errors;
    board.GetObject().SetActive(true);
    if (!errors.Try([&] { board.SetSettings(*message.Settings, message.Arguments); }))
        board.GetObject().SetActive(false);
    // Leaves before m_current is set, so a board that couldn't be filled doesn't block the queue.
    errors.Throw();
    // Must follow SetSettings, which removes the callback.
    board.SetCallback(message.Callback);
    // Boards are reused, so ClearCurrent has to remove this again. Otherwise the callback would
    // also run for later messages.
    board.EventHideStart += message.Settings->PanelHideCallback;
    m_current = board;
    m_settings = std::move(message.Settings);
    board.Show();
    // Set before the events, so that a handler that hides the board at once still causes the
    // matching hide events.
    m_isAnnounced = true;
    EventPanelShowInternal.SafeInvoke(*this, board);
    EventShowMessage.SafeInvoke();
}

void MessageBoardQueue::HidePanel() {
    const auto board = m_current;
    if (!board || !IsVisible(board->State())) return;
    board->Hide();
    NotifyHidden(*board);
}

/// Raises the events once for each announced board, even if it was hidden by other code.
void MessageBoardQueue::NotifyHidden(MessageBoardPanel& board) {
    // The flag is reset before the events are raised, so a handler that hides the board again
    // doesn't repeat them.
    if (!std::exchange(m_isAnnounced, false)) return;
    EventPanelHideInternal.SafeInvoke(*this, board);
    EventHideMessage.SafeInvoke();
}

/// Another board can be shown after this.
void MessageBoardQueue::ClearCurrent() {
    // Both fields are emptied before the events, so a handler can call ShowMessage and have its
    // board shown immediately. There must be a current board.
    const auto board = std::exchange(m_current, nullptr);
    const auto settings = std::exchange(m_settings, nullptr);
    board->EventHideStart -= settings->PanelHideCallback;
    NotifyHidden(*board);
}

/// Also calls HideFinish, since other code enables things again only when EventHideFinish is raised.
void MessageBoardQueue::HideAll() {
    FirstError errors;
    const auto board = m_current;
    errors.Try([&] { MessageBoardQueue::HidePanel(); }); // not the override, which may keep the board
    // Done after hiding, so that boards queued by the hide handlers are dropped too.
    m_waitingMessages.Clear();
    if (!board) return;
    errors.Try([&] { ClearCurrent(); });
    errors.Try([&] { board->HideFinish(); });
    errors.Try([&] { EventAllMessageBoardsHidden.SafeInvoke(); });
    errors.Throw();
}

void MessageBoardQueue::UnloadInactivePanels() {
    FirstError errors;
    errors.Try([&] { HideAll(); });
    // The dictionary is emptied first, so handlers that run during the unloading no longer find
    // these boards in it.
    for (const auto& [key, board] : std::exchange(MessageBoards, {}))
        if (board) errors.Try([&] { DeInitMessageBoardPanel(*board); });
    errors.Throw();
}

void MessageBoardQueue::DeInitMessageBoardPanel(MessageBoardPanel& board) {
    FirstError errors;
    // Raised while the board still exists. An error here or in DeInit is held back until the
    // object has been destroyed.
    errors.Try([&] { EventPanelUnloadInternal.SafeInvoke(*this, nullptr, board); });
    errors.Try([&] { board.DeInit(); });
    board.GetObject().SetActive(false);
    engine::Destroy(board.GetObject());
    errors.Throw();
}

void MessageBoardQueue::Tick() {
    if (!m_current) return;
    m_current->Tick();
    // Checked again, because the board's own tick may have led to HideAll, which clears it.
    if (!m_current || !IsHide(m_current->State())) return;
    FirstError errors;
    errors.Try([&] { ClearCurrent(); });
    // A handler in ClearCurrent may already have shown a board. In that case the waiting ones stay
    // in the queue.
    while (!m_current && HasNextMessageBoard()) // if one board fails, the next one is shown
        errors.Try([&] {
            // Taken out of the queue before it is shown, so a board that fails isn't tried again
            // and the loop ends.
            Message next = std::move(m_waitingMessages[0]);
            m_waitingMessages.RemoveAt(0);
            ShowNow(std::move(next));
        });
    if (!m_current) {
        errors.Try([&] { EventAllMessageBoardsHidden.SafeInvoke(); });
        errors.Try([&] { EventOnActivityChanged.SafeInvoke(); });
    }
    errors.Throw();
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
