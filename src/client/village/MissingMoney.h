#pragma once

#include "core/events/Handler.h"
#include "game/data/kinds/Items.h"

#include <string>

/// Tells the player that this amount of silver or gold is missing. If they buy the missing silver for gold,
/// `initialAction` is called afterwards. `sourceID` names what the player wants to pay for.
void ShowNotEnoughResourceMessage(ResourceType resourceType, int32_t resourceAmount, const std::string& sourceID,
                                  Handler<> initialAction);
