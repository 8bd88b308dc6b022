#pragma once

#include "base/Errors.h"
#include "base/Object.h"

// The classes of a village, for headers that only refer to them.
//
// Who owns what. The session of a login owns its controllers, the village controller owns the inventories, the stores
// and the buildings; they live as long as the session, and everybody reaches them through it or refers to them with a
// reference. Init fills them at the login, and DeInit empties them. What comes and goes meanwhile (heroes, items,
// cards, tasks, processes) stands in the dictionaries of one controller with base::Ref: who keeps it for longer than a
// call holds a base::Ref too. Records of the balance are constants that anybody may keep. A message that brings a
// record takes it back, so what it brought is copied.
//
// Who decides. The village host and the client run this same code: the host's word counts, the client shows at once
// what the player does. An action is a question and a deed. The question tells why it isn't possible
// (FindUpgradeObstacle); the deed (StartUpgrade) asks nothing again, pays first, and ends with the event that tells of
// it. A price that only the host knows is a flag: with changeMoney false the client leaves it to the host's answer.
// What only the host may draw or make (heroes, cards, new tasks) is an event that nobody answers in the client.

class AdsController;
class Arsenal;
class CardsControllerBase;
class ChallengeController;
class ClanHall;
class CommunicationController;
class Drakkar;
class GreatHall;
class InventoryEquip;
class InventoryJunk;
class InvitedSocialFriendsControllerBase;
class Knorr;
class KnorrEquipmentControllerBase;
class KnorrStoreControllerBase;
class LeagueControllerBase;
class BattlePassControllerBase;
class PersonalOffersController;
class ProductionProcess;
class RaidController;
class ResourceConverter;
class SeasonControllerBase;
class Shipyard;
class Shrine;
class SmileyControllerBase;
class Smithy;
class SmithingProcess;
class StoreController;
class TaskController;
class Ting;
class TrialCharactersController;
class TutorialController;
class UpgradeProcess;
class Videzevud;
class VillageBuilding;
class VillageBuildingsController;
class VillageController;
class VillageGlyph;
class VillageProcess;
class VillageSessionBase;
class VillageSessionModuleContainer;
class VillageStatisticsController;
class WeeklyModeController;
struct VillageSessionDesc;

namespace Tasks {
class Task; // of a player; what runs in the background is a Task<>
}

namespace ZR_Core {}
using namespace ZR_Core; // the records that all of them work with
