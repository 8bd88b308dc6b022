/*
 * Makes the names of the client's village classes known without their definitions, so that a
 * header which merely points or refers to them compiles without including theirs. Code that
 * creates such an object or uses its members still needs the header that defines the class.
 */
#pragma once

#include "village/Forward.h"

// Forward declarations of the client's classes for the village.

class BattlePassControllerClient;
class CardsControllerClient;
class ChallengeControllerClient;
class CommunicationControllerClient;
class InvitedSocialFriendsControllerClient;
class KnorrEquipmentControllerClient;
class KnorrStoreControllerClient;
class LeagueControllerClient;
class NewsModel;
class OnlineVillage;
class RateInfoControllerClient;
class SeasonControllerClient;
class SmileyControllerClient;
class TaskControllerClient;
class ViewedChatMessagesControllerClient;
class VillageCompleteProcessClient;
class VillageControllerClient;
struct VillageEvents;
class VillageServices;
class VillageSessionClient;
class BattleHostClustersController;

namespace ZR_Client {
class MasterServerController;
class MetagameRequestController;
}
namespace ZR_Client::Controllers {
class ClanController;
class CountriesController;
}
