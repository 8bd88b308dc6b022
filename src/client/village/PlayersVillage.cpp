#include "client/village/PlayersVillage.h"

#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"

VillageSessionClient& PlayersVillage() { return *VillageSessionClient::Current(); }

VillageControllerClient& Village() { return *PlayersVillage().VillageController; }

VillageBuildingsController& Buildings() { return *Village().VillageBuildingsController; }
