#pragma once

#include "client/village/Forward.h"

#include <deque>

namespace ZR_Core {
struct PlayerBattleRewardDesc;
}

/// At start-up: who logs in gets a village, and messages of its host are understood.
void InstallVillage();

// Access to the logged-in player's village for other code. Include those parts that you use. What he does there
// is a function of client/village/deeds/; nobody changes the village in any other way.

/// None is there before the login, and in some tests.
bool HasVillage();

/// His name and account, his friends and his group, and any question to the host.
OnlineVillage& PlayersSession();
/// The player's possessions.
VillageControllerClient& Village();
/// What stands in it.
VillageBuildingsController& Buildings();
/// What the host has answered, and what others do.
VillageEvents& PlayersEvents();

TaskController& PlayersTasks();
TutorialController& PlayersTutorial();
SeasonControllerClient& PlayersSeason();
BattlePassControllerClient& PlayersBattlePass();
LeagueControllerClient& PlayersLeague();
ChallengeControllerClient& PlayersChallenges();
CardsControllerClient& PlayersCards();
KnorrEquipmentControllerClient& PlayersEquipmentStore();
SmileyControllerClient& PlayersEmotes();
ZR_Client::Controllers::ClanController& PlayersClans();
CommunicationControllerClient& PlayersChats();

// What he hasn't seen yet.

VillageCompleteProcessClient& PlayersPopups();
TaskControllerClient& PlayersTaskAttention();
RateInfoControllerClient& PlayersRates();
ViewedChatMessagesControllerClient& PlayersUnreadMessages();
NewsModel& PlayersNews();
/// What battles have brought whose results nobody has shown him.
std::deque<ZR_Core::PlayerBattleRewardDesc>& PlayersBattleResults();

// The servers around it.

BattleHostClustersController& BattleHostClusters();
ZR_Client::MetagameRequestController& MetagameService();
ZR_Client::Controllers::CountriesController& Countries();
