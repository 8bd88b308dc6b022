#pragma once

#include "core/events/Handler.h"
#include "game/data/kinds/TextMessage.h"

/// Tells the player why a server has refused something, on the board that has the message's name. `onRead` follows when
/// he has closed it.
void ShowRefusal(TextMessage message, Handler<> onRead = nullptr);
