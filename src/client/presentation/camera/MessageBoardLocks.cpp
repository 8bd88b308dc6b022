#include "client/presentation/camera/MessageBoardLocks.h"

#include "core/utils/Singleton.h"
#include "ui/boards/IMessageBoardEvents.h"

void MessageBoardLocks::Track(BX::Core::Handler<bool> enableInput) {
    m_enableInput = std::move(enableInput);
    const auto boards = BX::Core::SingletonManual<IMessageBoardEvents>::Instance();
    if (!boards) return;
    m_subscriptions.Add(boards->EventShowMessage, Method<&MessageBoardLocks::OnShow>(this));
    m_subscriptions.Add(boards->EventHideMessage, Method<&MessageBoardLocks::OnHide>(this));
    m_subscriptions.Add(boards->EventAllMessageBoardsHidden, Method<&MessageBoardLocks::OnAllHidden>(this));
}
void MessageBoardLocks::End() {
    m_subscriptions.Clear();
    m_enableInput = nullptr;
    m_count = 0;
}

void MessageBoardLocks::OnShow() {
    m_count++;
    m_enableInput.SafeInvoke(false);
}
void MessageBoardLocks::OnHide() {
    if (m_count == 0) return; // the board was shown before Track was called
    m_count--;
    m_enableInput.SafeInvoke(true);
}
void MessageBoardLocks::OnAllHidden() {
    while (m_count > 0) OnHide();
}
