#pragma once

#include "core/events/ViewSubscriptions.h"

/// Disables the player's camera input while message boards are shown: one lock for each board.
class MessageBoardLocks {
public:
    /// The handler is called with false when a board appears, and with true when it disappears.
    void Track(BX::Core::Handler<bool> enableInput);
    /// Doesn't enable the input again.
    void End();

private:
    void OnShow();
    void OnHide();
    void OnAllHidden();

    BX::Core::Handler<bool> m_enableInput;
    int32_t m_count = 0;
    ViewSubscriptions m_subscriptions;
};
