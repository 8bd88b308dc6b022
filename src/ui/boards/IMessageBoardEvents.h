#pragma once

#include "core/events/Event.h"

/// Events of the message boards, which inform or ask the player. While a board is shown, the player can't fight or turn
/// the camera. The class that shows the boards registers itself as SingletonManual<IMessageBoardEvents>.
struct IMessageBoardEvents {
    virtual ~IMessageBoardEvents() = default;
    ActionNative<> EventShowMessage;
    ActionNative<> EventHideMessage;
    ActionNative<> EventAllMessageBoardsHidden; ///< raised after EventHideMessage if no more boards are waiting
    virtual bool IsMessageShown() const { return false; }
};
