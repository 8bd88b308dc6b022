#pragma once

#include "ui/boards/BoardTypes.h"
#include "ui/boards/ZRMessageBoardPanel.h"

namespace ZR_Client::UI {

/// The callbacks and arguments for a message board. Buttons without a callback close it.
struct MessageBoardRequest {
    Handler<> FirstButtonCallback, SecondButtonCallback, ThirdButtonCallback;
    Handler<> DefaultCallback;   ///< called if another board replaces this one before the player has answered
    Handler<> PanelHideCallback; ///< called when the board starts to hide, for any reason
    MessageBoardArgs Args;

    /// Combines the properties in `row` with these callbacks. `hide` closes the board. Returns null and logs an error
    /// if the settings class for this board doesn't exist.
    base::Ref<ZRMessageBoardPanelSettings> MakeSettings(UIMessageBoardType type, const BoardType& row,
                                                        const Handler<>& hide);
};

}

using ZR_Client::UI::MessageBoardRequest;
