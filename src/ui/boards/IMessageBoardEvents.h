#pragma once

#include "core/events/Event.h"

/// Events of the message boards, which inform or ask the player. While a board is shown, the player can't fight or turn
/// the camera. The class that shows them registers itself as SingletonManual<IMessageBoardEvents>.
struct IMessageBoardEvents {
    virtual ~IMessageBoardEvents() = default;
    ActionNative<> EventShowMessage;
    ActionNative<> EventHideMessage;
    ActionNative<> EventAllMessageBoardsHidden; ///< replaces the single EventHideMessage events
    virtual bool IsMessageShown() const { return false; }
};
