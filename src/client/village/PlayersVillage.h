#pragma once

#include "client/village/Forward.h"

// The one way of screens to the village of the player who is logged in, and to its parts. Include those that you use.

/// None is there before the login, and in some tests.
bool HasVillage();
/// What he does, and the host's word on it. Much stands in its header, and so it changes often: take what follows where
/// that is enough.
VillageSessionClient& PlayersVillage();

/// Who he is, his friends and his group, and any question to the host.
OnlineVillage& PlayersSession();
/// What he has.
VillageControllerClient& Village();
/// What stands in it.
VillageBuildingsController& Buildings();

TaskController& PlayersTasks();
TutorialController& PlayersTutorial();
SeasonControllerClient& PlayersSeason();
BattlePassControllerClient& PlayersBattlePass();
LeagueControllerClient& PlayersLeague();
CardsControllerClient& PlayersCards();
ZR_Client::Controllers::ClanController& PlayersClans();
