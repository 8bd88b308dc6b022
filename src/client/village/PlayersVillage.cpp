#include "client/village/PlayersVillage.h"

#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"

bool HasVillage() { return bool(VillageSessionClient::Current()); }
VillageSessionClient& PlayersVillage() { return *VillageSessionClient::Current(); }

OnlineVillage& PlayersSession() { return PlayersVillage(); }
VillageControllerClient& Village() { return *PlayersVillage().VillageController; }
VillageBuildingsController& Buildings() { return *Village().VillageBuildingsController; }

TaskController& PlayersTasks() { return *PlayersVillage().TaskController; }
TutorialController& PlayersTutorial() { return *PlayersVillage().TutorialController; }
SeasonControllerClient& PlayersSeason() { return *PlayersVillage().SeasonController; }
BattlePassControllerClient& PlayersBattlePass() { return PlayersVillage().BattlePassController(); }
LeagueControllerClient& PlayersLeague() { return PlayersVillage().LeagueController(); }
CardsControllerClient& PlayersCards() { return PlayersVillage().CardsController(); }
ZR_Client::Controllers::ClanController& PlayersClans() { return *PlayersVillage().ClanController; }
