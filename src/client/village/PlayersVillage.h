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
// player's actions are functions in client/village/actions/; the village must not be changed in any other way.

/// There is no village before the login, and in some tests.
bool HasVillage();

/// The player's name, account, friends and group, and requests to the host.
OnlineVillage& PlayerSession();
/// The player's possessions.
VillageControllerClient& Village();
/// The village's buildings.
VillageBuildingsController& Buildings();
/// Answers from the host, and actions of other players.
VillageEvents& PlayerEvents();

TaskController& PlayerTasks();
TutorialController& PlayerTutorial();
SeasonControllerClient& PlayerSeason();
BattlePassControllerClient& PlayerBattlePass();
LeagueControllerClient& PlayerLeague();
ChallengeControllerClient& PlayerChallenges();
CardsControllerClient& PlayerCardList();
KnorrEquipmentControllerClient& PlayerEquipmentStore();
SmileyControllerClient& PlayerEmotes();
ZR_Client::Controllers::ClanController& PlayerClans();
CommunicationControllerClient& PlayerChats();

// Things that the player hasn't seen yet.

VillageCompleteProcessClient& PlayerPopups();
TaskControllerClient& PlayerTaskAttention();
/// How other players have rated the player after battles.
RateInfoControllerClient& PlayerRatings();
ViewedChatMessagesControllerClient& PlayerUnreadMessages();
NewsModel& PlayerNews();
/// The rewards of battles whose results haven't been shown to the player yet.
std::deque<ZR_Core::PlayerBattleRewardDesc>& PlayerBattleResults();

// The servers.

BattleHostClustersController& BattleHostClusters();
ZR_Client::MetagameRequestController& MetagameService();
ZR_Client::Controllers::CountriesController& Countries();
