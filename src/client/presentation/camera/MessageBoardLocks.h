#pragma once

#include "core/events/ViewSubscriptions.h"

/// Takes a camera from the player while message boards are shown: one lock for each.
class MessageBoardLocks {
public:
    /// The handler gets false for each board that comes, and true for each of these that goes.
    void Follow(BX::Core::Handler<bool> enableInput);
    /// Gives nothing back.
    void End();

private:
    void OnShow();
    void OnHide();
    void OnAllHidden();

    BX::Core::Handler<bool> m_enableInput;
    int32_t m_count = 0;
    ViewSubscriptions m_subscriptions;
};
