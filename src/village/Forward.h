#pragma once

#include "base/Errors.h"
#include "base/Object.h"

// Forward declarations of a village's classes.
//
// Ownership: the session of a login owns its controllers, and the village controller owns the inventories, the stores
// and the buildings. They live as long as the session, so other code reaches them through it or keeps references to
// them. Init fills them at login, and DeInit empties them. Objects that come and go in between (heroes, items, cards,
// tasks, processes) are kept in the dictionaries of one controller as base::Ref; code that keeps one for longer than a
// call also holds a base::Ref. Balance records are constants that anybody may keep. Records that arrive in messages
// are copied, because messages are reset when they are released.
//
// Decisions: the village host and the client run the same code. The host has the final say, while the client shows the
// result of the player's actions immediately. Each action consists of a check and an operation. The check returns the
// reason why the action isn't possible (FindUpgradeObstacle). The operation (StartUpgrade) checks nothing again, pays
// first and ends by raising its event. Operations whose price only the host knows have a flag: if changeMoney is false,
// the client leaves the payment to the host's answer. If only the host may pick or create something (heroes, cards, new
// tasks), the operation raises an event that has no listeners in the client.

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
class Task; // a player's task; background work is a Task<>
}

namespace ZR_Core {}
using namespace ZR_Core; // the records that all of these classes use
