#pragma once

#include "core/events/Handler.h"
#include "game/data/kinds/Items.h"

#include <string>

/// Tells the player that he lacks so much. Silver is offered for gold, and then the action follows. `sourceID` tells
/// what it is for.
void ShowNotEnoughResourceMessage(ResourceType resourceType, int32_t resourceAmount, const std::string& sourceID,
                                  Handler<> initialAction);
