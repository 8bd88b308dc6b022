#pragma once

#include "core/events/Handler.h"
#include "game/data/kinds/TextMessage.h"

/// Shows why a server has refused a request, on the board with the message's name. Calls `onRead` when the player has
/// closed it.
void ShowServerError(TextMessage message, Handler<> onRead = nullptr);
