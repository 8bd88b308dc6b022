#pragma once

#include "client/village/Forward.h"

#include <deque>

namespace ZR_Core {
struct PlayerBattleRewardDesc;
}

/// Called at start-up: enables villages for players who log in, and registers the handlers for messages from the
/// village host.
void InstallVillage();

// Access to the village of the player who is logged in. Include only the headers of the parts that you use. The
// player's actions are functions in client/village/deeds/; the village must not be changed in any other way.

/// There is no village before the login, and in some tests.
bool HasVillage();

/// The player's name, account, friends and group, and requests to the host.
OnlineVillage& PlayersSession();
/// The player's possessions.
VillageControllerClient& Village();
/// The village's buildings.
VillageBuildingsController& Buildings();
/// Answers from the host, and actions of other players.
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

// Things that the player hasn't seen yet.

VillageCompleteProcessClient& PlayersPopups();
TaskControllerClient& PlayersTaskAttention();
RateInfoControllerClient& PlayersRates();
ViewedChatMessagesControllerClient& PlayersUnreadMessages();
NewsModel& PlayersNews();
/// The rewards of battles whose results haven't been shown to the player yet.
std::deque<ZR_Core::PlayerBattleRewardDesc>& PlayersBattleResults();

// The servers.

BattleHostClustersController& BattleHostClusters();
ZR_Client::MetagameRequestController& MetagameService();
ZR_Client::Controllers::CountriesController& Countries();
