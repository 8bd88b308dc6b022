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
VillageSessionClient& VillageSession() { return *VillageSessionClient::Current(); }

/// The session's constructor creates the client's versions of the controllers.
template <class T, class TBase> static T& ClientsHalf(const base::Ref<TBase>& controller) {
    return static_cast<T&>(*controller);
}

OnlineVillage& PlayersSession() { return VillageSession(); }
VillageControllerClient& Village() { return ClientsHalf<VillageControllerClient>(VillageSession().VillageController); }
VillageBuildingsController& Buildings() { return *Village().VillageBuildingsController; }
VillageEvents& PlayersEvents() { return VillageSession(); }

TaskController& PlayersTasks() { return *VillageSession().TaskController; }
TutorialController& PlayersTutorial() { return *VillageSession().TutorialController; }
SeasonControllerClient& PlayersSeason() {
    return ClientsHalf<SeasonControllerClient>(VillageSession().SeasonController);
}
BattlePassControllerClient& PlayersBattlePass() { return PlayersSeason().BattlePass(); }
LeagueControllerClient& PlayersLeague() { return PlayersSeason().League(); }
ChallengeControllerClient& PlayersChallenges() {
    return ClientsHalf<ChallengeControllerClient>(VillageSession().ChallengeController);
}
CardsControllerClient& PlayersCards() {
    return ClientsHalf<CardsControllerClient>(VillageSession().KnorrStoreController->CardsController);
}
KnorrEquipmentControllerClient& PlayersEquipmentStore() {
    return ClientsHalf<KnorrEquipmentControllerClient>(VillageSession().KnorrStoreController->KnorrEquipmentController);
}
SmileyControllerClient& PlayersEmotes() {
    return ClientsHalf<SmileyControllerClient>(VillageSession().SmileyController);
}
ZR_Client::Controllers::ClanController& PlayersClans() { return *VillageSession().ClanController; }
CommunicationControllerClient& PlayersChats() {
    return ClientsHalf<CommunicationControllerClient>(VillageSession().CommunicationController);
}

VillageCompleteProcessClient& PlayersPopups() { return *VillageSession().VillageCompleteProcessClient; }
TaskControllerClient& PlayersTaskAttention() { return *VillageSession().TaskControllerClient; }
RateInfoControllerClient& PlayersRates() { return *VillageSession().RateInfoControllerClient; }
ViewedChatMessagesControllerClient& PlayersUnreadMessages() {
    return *VillageSession().ViewedChatMessagesControllerClient;
}
NewsModel& PlayersNews() { return *VillageSession().NewsModel; }
std::deque<ZR_Core::PlayerBattleRewardDesc>& PlayersBattleResults() { return VillageSession().BattleResults; }

BattleHostClustersController& BattleHostClusters() { return *VillageSession().BattleHostClustersController; }
ZR_Client::MetagameRequestController& MetagameService() { return *VillageSession().MetagameRequestController; }
ZR_Client::Controllers::CountriesController& Countries() { return *VillageSession().CountriesController; }
