#pragma once

#include "game/battle/session/AccountGameplayInfo.h"

class VillageSessionBase;

/// What a player brings from his village into a battle: the heroes on his ship with what they wear, his locket, and how
/// far he is.
base::Ref<ZR_Core::AccountGameplayInfo> BroughtIntoBattle(const VillageSessionBase& village);
