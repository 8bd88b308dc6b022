#pragma once

#include "core/events/Event.h"

/// The boards that ask or tell the player something. While one is shown, he neither fights nor turns the camera.
/// Whoever shows them registers itself as SingletonManual<IMessageBoardEvents>.
struct IMessageBoardEvents {
    virtual ~IMessageBoardEvents() = default;
    ActionNative<> EventShowMessage;
    ActionNative<> EventHideMessage;
    ActionNative<> EventAllMessageBoardsHidden; ///< in place of one EventHideMessage for each
    virtual bool IsMessageShown() const { return false; }
};
