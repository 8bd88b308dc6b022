#pragma once

#include "game/battle/session/AccountGameplayInfo.h"

class VillageSessionBase;

/// Everything that a player brings from the village into a battle: the heroes on the ship with their equipment, the
/// locket, and the player's progress.
base::Ref<ZR_Core::AccountGameplayInfo> MakeBattleLoadout(const VillageSessionBase& session);
