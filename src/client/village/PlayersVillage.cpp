#include "client/village/PlayersVillage.h"

#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"

void InstallVillage() { VillageSessionClient::Install(); }

bool HasVillage() { return bool(VillageSessionClient::Current()); }
VillageSessionClient& PlayersVillage() { return *VillageSessionClient::Current(); }

OnlineVillage& PlayersSession() { return PlayersVillage(); }
VillageControllerClient& Village() { return *PlayersVillage().VillageController; }
VillageBuildingsController& Buildings() { return *Village().VillageBuildingsController; }
VillageEvents& PlayersEvents() { return PlayersVillage(); }

TaskController& PlayersTasks() { return *PlayersVillage().TaskController; }
TutorialController& PlayersTutorial() { return *PlayersVillage().TutorialController; }
SeasonControllerClient& PlayersSeason() { return *PlayersVillage().SeasonController; }
BattlePassControllerClient& PlayersBattlePass() { return PlayersVillage().BattlePassController(); }
LeagueControllerClient& PlayersLeague() { return PlayersVillage().LeagueController(); }
ChallengeControllerClient& PlayersChallenges() { return *PlayersVillage().ChallengeController; }
CardsControllerClient& PlayersCards() { return PlayersVillage().CardsController(); }
KnorrEquipmentControllerClient& PlayersEquipmentStore() { return PlayersVillage().KnorrEquipmentController(); }
SmileyControllerClient& PlayersEmotes() { return *PlayersVillage().SmileyController; }
ZR_Client::Controllers::ClanController& PlayersClans() { return *PlayersVillage().ClanController; }
CommunicationControllerClient& PlayersChats() { return *PlayersVillage().CommunicationController; }

VillageCompleteProcessClient& PlayersPopups() { return *PlayersVillage().VillageCompleteProcessClient; }
TaskControllerClient& PlayersTaskAttention() { return *PlayersVillage().TaskControllerClient; }
RateInfoControllerClient& PlayersRates() { return *PlayersVillage().RateInfoControllerClient; }
ViewedChatMessagesControllerClient& PlayersUnreadMessages() {
    return *PlayersVillage().ViewedChatMessagesControllerClient;
}
NewsModel& PlayersNews() { return *PlayersVillage().NewsModel; }
std::deque<ZR_Core::PlayerBattleRewardDesc>& PlayersBattleResults() { return PlayersVillage().BattleResults; }

BattleHostClustersController& BattleHostClusters() { return *PlayersVillage().BattleHostClustersController; }
ZR_Client::MetagameRequestController& MetagameService() { return *PlayersVillage().MetagameRequestController; }
ZR_Client::Controllers::CountriesController& Countries() { return *PlayersVillage().CountriesController; }
