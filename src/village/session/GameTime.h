#pragma once

#include "game/data/util/ITimeController.h"

/// The time of the game's clock, in UTC. Villages use it because it is synchronised with the servers, so players can't
/// cheat by changing their own clock.
inline base::DateTime GameTime() { return BX::Core::SingletonManual<ITimeController>::Instance()->UtcNow(); }
