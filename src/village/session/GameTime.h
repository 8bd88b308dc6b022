#pragma once

#include "game/data/util/ITimeController.h"

/// What the game's clock says, in universal time. A village goes by it, so that players can't turn their own clock.
inline base::DateTime GameTime() { return BX::Core::SingletonManual<ITimeController>::Instance()->UtcNow(); }
