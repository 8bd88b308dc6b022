#pragma once

#include "ui/boards/BoardTypes.h"
#include "ui/boards/ZRMessageBoardPanel.h"

namespace ZR_Client::UI {

/// What happens with a board. A button without a callback closes it.
struct MessageBoardRequest {
    Handler<> FirstButtonCallback, SecondButtonCallback, ThirdButtonCallback;
    Handler<> DefaultCallback;   ///< a more important board pushes this one out, before the player has chosen
    Handler<> PanelHideCallback; ///< it begins to hide, for whatever reason
    MessageBoardArgs Args;       ///< for its settings and texts, see BoardTypes.cpp

    /// What the row offers, with these callbacks. `hide` closes the board. Null, with a line in the log, while the
    /// program lacks the settings of this kind of board.
    base::Ref<ZRMessageBoardPanelSettings> MakeSettings(UIMessageBoardType type, const BoardType& row,
                                                        const Handler<>& hide);
};

}

using ZR_Client::UI::MessageBoardRequest;
