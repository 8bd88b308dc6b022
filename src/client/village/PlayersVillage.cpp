#include "client/village/PlayersVillage.h"

#include "client/village/ChallengeControllerClient.h"
#include "client/village/CommunicationControllerClient.h"
#include "client/village/KnorrStoreControllerClient.h"
#include "client/village/SeasonControllerClient.h"
#include "client/village/SmileyControllerClient.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"

void InstallVillage() { VillageSessionClient::Install(); }

bool HasVillage() { return bool(VillageSessionClient::Current()); }
VillageSessionClient& PlayersVillage() { return *VillageSessionClient::Current(); }

/// What the session holds is the client's half of it: its constructor has made it.
template <class T, class TBase> static T& ClientsHalf(const base::Ref<TBase>& controller) {
    return static_cast<T&>(*controller);
}

OnlineVillage& PlayersSession() { return PlayersVillage(); }
VillageControllerClient& Village() { return ClientsHalf<VillageControllerClient>(PlayersVillage().VillageController); }
VillageBuildingsController& Buildings() { return *Village().VillageBuildingsController; }
VillageEvents& PlayersEvents() { return PlayersVillage(); }

TaskController& PlayersTasks() { return *PlayersVillage().TaskController; }
TutorialController& PlayersTutorial() { return *PlayersVillage().TutorialController; }
SeasonControllerClient& PlayersSeason() {
    return ClientsHalf<SeasonControllerClient>(PlayersVillage().SeasonController);
}
BattlePassControllerClient& PlayersBattlePass() { return PlayersSeason().BattlePass(); }
LeagueControllerClient& PlayersLeague() { return PlayersSeason().League(); }
ChallengeControllerClient& PlayersChallenges() {
    return ClientsHalf<ChallengeControllerClient>(PlayersVillage().ChallengeController);
}
CardsControllerClient& PlayersCards() {
    return ClientsHalf<CardsControllerClient>(PlayersVillage().KnorrStoreController->CardsController);
}
KnorrEquipmentControllerClient& PlayersEquipmentStore() {
    return ClientsHalf<KnorrEquipmentControllerClient>(PlayersVillage().KnorrStoreController->KnorrEquipmentController);
}
SmileyControllerClient& PlayersEmotes() {
    return ClientsHalf<SmileyControllerClient>(PlayersVillage().SmileyController);
}
ZR_Client::Controllers::ClanController& PlayersClans() { return *PlayersVillage().ClanController; }
CommunicationControllerClient& PlayersChats() {
    return ClientsHalf<CommunicationControllerClient>(PlayersVillage().CommunicationController);
}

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
