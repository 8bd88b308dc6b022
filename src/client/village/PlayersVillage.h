#pragma once

#include "client/village/Forward.h"

// The one way of screens to the village of the player who is logged in. VillageSessionClient::Current() tells whether
// somebody is.

/// What he does, and the host's word on it.
VillageSessionClient& PlayersVillage();
/// What he has.
VillageControllerClient& Village();
/// What stands in it.
VillageBuildingsController& Buildings();
