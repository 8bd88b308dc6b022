#pragma once

#include "core/events/Handler.h"
#include "game/data/kinds/TextMessage.h"

/// Shows why a server has refused a request: on the board with the same name as `message`, or on the general one if
/// there is none. Calls `onRead` when the player has closed the board.
void ShowServerError(TextMessage message, Handler<> onRead = nullptr);
