#pragma once

#include "core/events/Handler.h"
#include "game/data/kinds/Items.h"

#include <string>

/// Tells the player that silver or gold is missing; `resourceAmount` is how much. If they buy the missing silver for
/// gold, `initialAction` is called afterwards. `sourceID` names the purpose.
void ShowNotEnoughResourceMessage(ResourceType resourceType, int32_t resourceAmount, const std::string& sourceID,
                                  Handler<> initialAction);
