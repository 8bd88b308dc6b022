/*
 * Finds the parts of the logged-in player's village for the rest of the client. Each accessor
 * starts from the current session and follows its members to the part, and no result is kept here,
 * so a call always reflects the session of that moment. Where the session holds a controller under
 * its base type, the accessor casts it to the client's class.
 */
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
// Dereferences the session without a check, and all accessors below depend on it. Where there may
// be no village, call HasVillage() first.
VillageSessionClient& VillageSession() { return *VillageSessionClient::Current(); }

/// The session's constructor creates the client's versions of the controllers.
template <class T, class TBase> static T& CastToClient(const base::Ref<TBase>& controller) {
    // The cast isn't checked at run time: a controller of a different class would lead to
    // undefined behaviour, not to an exception. If the session creates another class, the matching
    // accessor has to change too.
    return static_cast<T&>(*controller);
}

OnlineVillage& PlayerSession() { return VillageSession(); }
VillageControllerClient& Village() { return CastToClient<VillageControllerClient>(VillageSession().VillageController); }
VillageBuildingsController& Buildings() { return *Village().VillageBuildingsController; }
// The same object as PlayerSession(), seen through another of its base classes.
VillageEvents& PlayerEvents() { return VillageSession(); }

TaskController& PlayerTasks() { return *VillageSession().TaskController; }
TutorialController& PlayerTutorial() { return *VillageSession().TutorialController; }
SeasonControllerClient& PlayerSeason() {
    return CastToClient<SeasonControllerClient>(VillageSession().SeasonController);
}
// The battle pass and the league belong to the season controller, which does the cast to the
// client's classes itself.
BattlePassControllerClient& PlayerBattlePass() { return PlayerSeason().BattlePass(); }
LeagueControllerClient& PlayerLeague() { return PlayerSeason().League(); }
ChallengeControllerClient& PlayerChallenges() {
    return CastToClient<ChallengeControllerClient>(VillageSession().ChallengeController);
}
// The cards and the equipment are both parts of the store controller, so there are two steps from
// the session to them.
CardsControllerClient& PlayerCardList() {
    return CastToClient<CardsControllerClient>(VillageSession().KnorrStoreController->CardsController);
}
KnorrEquipmentControllerClient& PlayerEquipmentStore() {
    return CastToClient<KnorrEquipmentControllerClient>(
        VillageSession().KnorrStoreController->KnorrEquipmentController);
}
SmileyControllerClient& PlayerEmotes() {
    return CastToClient<SmileyControllerClient>(VillageSession().SmileyController);
}
ZR_Client::Controllers::ClanController& PlayerClans() { return *VillageSession().ClanController; }
CommunicationControllerClient& PlayerChats() {
    return CastToClient<CommunicationControllerClient>(VillageSession().CommunicationController);
}

VillageCompleteProcessClient& PlayerPopups() { return *VillageSession().VillageCompleteProcessClient; }
// Not another view of PlayerTasks(): the session holds these two controllers as separate members.
TaskControllerClient& PlayerTaskAttention() { return *VillageSession().TaskControllerClient; }
RateInfoControllerClient& PlayerRatings() { return *VillageSession().RateInfoControllerClient; }
ViewedChatMessagesControllerClient& PlayerUnreadMessages() {
    return *VillageSession().ViewedChatMessagesControllerClient;
}
NewsModel& PlayerNews() { return *VillageSession().NewsModel; }
// Callers get the session's own queue, so whatever they remove from it is gone for everyone.
std::deque<ZR_Core::PlayerBattleRewardDesc>& PlayerBattleResults() { return VillageSession().BattleResults; }

BattleHostClustersController& BattleHostClusters() { return *VillageSession().BattleHostClustersController; }
ZR_Client::MetagameRequestController& MetagameService() { return *VillageSession().MetagameRequestController; }
ZR_Client::Controllers::CountriesController& Countries() { return *VillageSession().CountriesController; }
