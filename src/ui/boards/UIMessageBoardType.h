#pragma once

#include "base/Enum.h"

namespace ZR_Client::UI {

/// What boards are about. Their texts are called "MessageBoard_QuitGame".
ENUM(UIMessageBoardType, int32_t, Default = -1, QuitGame = 779)

}

using ZR_Client::UI::UIMessageBoardType;
