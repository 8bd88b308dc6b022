/*
 * Builds a list of ready-made client requests for village tests, together with helpers that put a
 * village into a state where such requests have something to act on. An entry holds a message type
 * and a function; run against a village and a realm, the function changes the village as needed,
 * fills in the request and returns it for the caller to send. The entries sit in five arrays by
 * subject, and GetTransactions joins them into one vector. They share the village they are run on,
 * so one entry sees what earlier ones left behind, and some entries follow on from the one before.
 * Preparation happens only when an entry is run, not when the arrays are built.
 */
#include "servers/village/Transactions.h"

#include "game/balance/BalanceManager.h"
#include "game/data/records/RewardContents.h"
#include "protocol/metagame/Account.h"
#include "protocol/metagame/AdvertCommands.h"
#include "protocol/metagame/BuildingCommands.h"
#include "protocol/metagame/CardCommands.h"
#include "protocol/metagame/ChallengeCommands.h"
#include "protocol/metagame/CharacterCommands.h"
#include "protocol/metagame/ItemCommands.h"
#include "protocol/metagame/ProductionCommands.h"
#include "protocol/metagame/Registration.h"
#include "protocol/metagame/RewardCommands.h"
#include "protocol/metagame/SeasonCommands.h"
#include "protocol/metagame/SmileyCommands.h"
#include "protocol/metagame/SquadCommands.h"
#include "protocol/metagame/TaskCommands.h"
#include "protocol/metagame/TraderCommands.h"
#include "servers/village/HostClient.h"
#include "village/buildings/Knorr.h"
#include "village/buildings/Shrine.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/UpgradeProcess.h"
#include "village/buildings/Videzevud.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/buildings/VillageController.h"
#include "village/cards/CardsControllerBase.h"
#include "village/challenges/ChallengeController.h"
#include "village/heroes/Arsenal.h"
#include "village/heroes/GreatHall.h"
#include "village/items/InventoryEquip.h"
#include "village/items/InventoryJunk.h"
#include "village/session/GameTime.h"
#include "village/session/SmileyControllerBase.h"
#include "village/tasks/Task.h"
#include "village/tasks/TaskController.h"
#include "village/trade/AdsController.h"

namespace GameServers::test {

using namespace ZR_MultiplayerCore;
using BX::Network::CmdDesc;
using ZR_Core::Managers::BalanceManager;
static const BalanceManager& Balance() { return BalanceManager::Instance(); }

// Gives the village money, materials, character slots, building levels and season progress, so
// that requests are less likely to fail for want of them. Resources are added before the upgrades
// because the upgrades are finished with the changeMoney flag set.
void MakeRich(HostVillage& village) {
    VillageController& owner = *village.VillageController;
    owner.ChangeResourceCount(ResourceType::Silver, 1'000'000, {});
    owner.ChangeResourceCount(ResourceType::Premium, 1'000'000, {});
    // Tops up only the type and quality pairs that the inventory already lists; it creates no new
    // pairs.
    for (const auto& material : owner.InventoryJunk->Materials())
        owner.InventoryJunk->AddMaterials(material->Desc().Type, material->Desc().Quality, 1000);
    for (const auto type : base::EnumValues<RuneType>()) owner.InventoryJunk->AddRunes(type, 1000);
    // These are ordinary slots. The Drakkar kind is left alone, and CmdBuyCharactersCountDesc
    // below asks for one of those.
    for (int32_t i = 0; i < 30; ++i) owner.AddAdditionalCharacterSlot(/*isDrakkarSlot*/ false);
    // A pass raises a building by one upgrade at most, so five passes give up to five upgrades
    // each. Availability is checked afresh in each pass, so a building that was blocked in the
    // first can still be raised in a later one.
    for (int32_t i = 0; i < 5; ++i)
        for (const auto& [type, building] : owner.VillageBuildingsController->Buildings()) {
            if (!building->IsUpgradeAvailable()) continue;
            building->StartUpgrade();
            // Finishing at once leaves no upgrade running from this loop, so the building can be
            // considered again in the next pass.
            base::Ref(building->UpgradeProcess())->FinishInstantly(/*changeMoney*/ true);
        }
    owner.AddBattlePoints(100'000);
    village.Season->League->SetTrophies(1000);
    village.Season->BattlePass->SetPremium();
}

// Pushes the progress of each given task far forward and returns the ID of the last one whose
// reward can be taken, or -1 if there is none. The village is const here, but its task controller
// is still changed through the pointer.
int32_t CompleteTasks(const HostVillage& village, const TaskController::TasksById& tasks) {
    int32_t completedTask = -1;
    std::string error;
    for (const auto& task : tasks.Values()) {
        // The cast gives null for tasks without daily progress, and those skip the adjustment. For
        // daily ones the stored score is set to -1'000'000, which lies 2'000'000 below the score
        // passed to UpdateProgressTask.
        if (auto* dailyProgress = dynamic_cast<DailyTaskProgress*>(task->Progress.AdditionalSettings.Get()))
            dailyProgress->LastStatisticScore = -1'000'000; // much has happened since the task began
        village.TaskController->UpdateProgressTask(*task, 1'000'000, /*failed*/ false);
        // The error text is required by the call but not read; a refusal just leaves the earlier
        // result in place.
        if (village.TaskController->CanTakeTaskReward(task->ID(), error)) completedTask = task->ID();
    }
    return completedTask;
}

namespace {

// Wraps a preparation function for message type M into a Transaction. M is named by the caller and
// F is deduced from the lambda, which is copied into the closure, so the entry can be run
// repeatedly and asks for a request object on each run.
template <class M, class F> Transaction MakeTransaction(F prepare) {
    return {BX::Network::NetMessageModule::GetNetMessageTypeInfo<M>,
            [prepare](HostVillage& village, Realm& realm) -> ClientRequest {
                auto request = CmdDesc::Get<M>();
                // Decided at compile time by the number of parameters: a lambda taking (village,
                // request, realm) gets the realm, one taking (village, request) does not. This
                // lets most entries leave out a parameter they do not use.
                if constexpr (std::is_invocable_v<F, HostVillage&, M&, Realm&>)
                    prepare(village, *request, realm);
                else
                    prepare(village, *request);
                return base::Ref<CmdDesc>(request);
            }};
}

// Returns a building with an upgrade in progress, starting one if necessary. The search for a
// running upgrade covers all buildings before any is started, so repeated calls do not pile up
// upgrades. Throws if nothing is running and nothing can be started.
VillageBuilding& GetUpgradingBuilding(HostVillage& village) {
    const auto& all = village.VillageController->VillageBuildingsController->Buildings();
    for (const auto& [type, building] : all)
        if (building->IsUpgrading()) return *building;
    for (const auto& [type, building] : all)
        if (building->IsUpgradeAvailable()) {
            building->StartUpgrade();
            return *building;
        }
    throw base::InvalidOperationException("No building can be upgraded.");
}
int32_t GetForgingProcess(HostVillage& village) {
    Smithy& smithy = village.VillageController->Smithy();
    // An existing process is reused, so entries run one after another start a new one only when
    // the list is empty.
    if (smithy.Processes().empty()) smithy.StartProductionProcess(ItemToForge(village), GameTime(), 0);
    return smithy.Processes().begin()->Key;
}
// Adds a new item on each call and returns the ID the village gave it. Since it has just been
// created, no hero wears it, and destroying or reforging it does not touch a hero's equipment.
int32_t GetUnwornItem(HostVillage& village) {
    const RecipeDesc recipe = ItemToForge(village);
    EquipmentItemDesc item;
    item.BalanceID = recipe.ID;
    // The lowest-sounding quality is chosen on purpose to differ from the Ordinary quality that
    // the reforging request asks for.
    item.MainMaterial = MaterialQuality::Trash;
    return village.AddItem(item, /*usesReservedSlot*/ false).DBID;
}
/// Returns a hero who has reached a new level, so that the dice can be rolled.
int32_t GetHeroWithDice(HostVillage& village) {
    Arsenal& heroes = village.VillageController->Arsenal();
    const int32_t hero = heroes.Characters().begin()->Key;
    // Valor is added only when the first hero has no increase pending, so calls that follow
    // without spending it leave the hero unchanged.
    if (heroes.Characters()[hero]->CanIncreaseParamsCount == 0) heroes.AddValor(hero, 3000);
    return hero;
}
// Applies a change to a copy of the advert state and hands it back through SetDesc, so the
// controller receives the new state as a whole instead of being altered field by field.
template <class F> void ChangeAdverts(HostVillage& village, F change) {
    AdsDesc ads = village.AdsController->Desc();
    change(ads);
    village.AdsController->SetDesc(ads);
}
// Carries over only the type of the reward; amounts and other details are not copied.
RewardActivateDesc MakeActivation(const RewardDesc& reward) { return RewardActivateDesc(reward.Type()); }

const Transaction BuildingTransactions[] = {
    MakeTransaction<CmdUpgradeBuildingDesc>([](HostVillage& village, auto& request) {
        // There is no break, so the last building that can be upgraded wins. If none can,
        // BuildingType keeps its default value.
        for (const auto& [type, building] : village.VillageController->VillageBuildingsController->Buildings())
            if (building->IsUpgradeAvailable()) request.BuildingType = type;
        request.Time = GameTime();
    }),
    MakeTransaction<CmdInstantFinishUpgradeDesc>(
        [](auto& village, auto& request) { request.BuildingType = GetUpgradingBuilding(village).BuildingType(); }),
    MakeTransaction<CmdCancelUpgradeDesc>(
        [](auto& village, auto& request) { request.BuildingType = GetUpgradingBuilding(village).BuildingType(); }),
    MakeTransaction<CmdBuySmithDesc>([](auto&, auto&) {}),
    MakeTransaction<CmdStartSmithingProcessDesc>([](auto& village, auto& request) {
        const RecipeDesc item = ItemToForge(village);
        request.BalanceID = item.ID;
        request.MainMaterialQuality = item.MainMaterialQuality();
    }),
    MakeTransaction<CmdFinishProductionProcessInstantlyDesc>([](auto& village, auto& request) {
        request.BuildingType = VillageBuildingType::Smithy;
        // Makes sure a process exists before naming it, so this entry does not depend on the
        // smithing entry above having been run.
        request.ProcessIndex = GetForgingProcess(village);
    }),
    MakeTransaction<CmdStartReforgingProcessDesc>([](auto& village, auto& request) {
        // The item starts out with Trash as its main material, so asking for Ordinary is a real
        // change of quality.
        request.ItemID = GetUnwornItem(village);
        request.MainMaterialQuality = MaterialQuality::Ordinary;
    }),
    MakeTransaction<CmdCancelProductionProcessDesc>([](auto& village, auto& request) {
        request.BuildingType = VillageBuildingType::Smithy;
        request.ProcessIndex = GetForgingProcess(village);
    }),
    MakeTransaction<CmdStartRunespellProcessDesc>([](auto&, auto& request) {
        request.BalanceID = int32_t(Balance().GlyphTypes[GlyphActivity::Passive][0]);
        request.Count = 1;
    }),
    MakeTransaction<CmdCollectVidezevudOfferingsDesc>([](HostVillage& village, auto& request) {
        // Points are added before the search because CanOpen picks the chest by the state after
        // them. The result of Find is used directly, so at least one chest must be openable with
        // these 10 points.
        Videzevud& offerings = village.VillageController->Videzevud();
        offerings.AddChestOpenPoints(10);
        request.ChestLevel = offerings.AllChests().Find(CanOpen)->Level;
    }),
    MakeTransaction<CmdPurchasePremiumTimeDesc>([](auto&, auto& request) {
        request.PurchaseDescID = Balance().GeneralSettings->PremiumAccountPurchases.begin()->Key;
    }),
    MakeTransaction<CmdConvertResourceDesc>([](auto&, auto& request) {
        request.ResourceConversionPair = ResourceConversionPair::SilverForGold;
        // A free amount is enough here, while the discrete conversion below takes its amount from
        // the first step in the balance table, so it follows changes to that table.
        request.TargetResourceAmount = 100;
    }),
    MakeTransaction<CmdDiscreteConvertResourceDesc>([](auto&, auto& request) {
        request.ResourceConversionPair = ResourceConversionPair::SilverForGold;
        request.TargetResourceAmount =
            Balance().ResourceConversionRates[ResourceConversionPair::SilverForGold]->DiscreteConversionDesc[0].Target;
    }),
};

const Transaction HeroTransactions[] = {
    MakeTransaction<CmdBuyCharacterDesc>([](HostVillage& village, auto& request) {
        // A reference, so the assignments below fill the request itself and not a copy.
        StoreCharacterInfo& hero = request.StoreCharacterInfo;
        hero.CharacterType = CharacterType::Berserk;
        hero.Level = 1;
        hero.ResourceType = ResourceType::Silver;
        // The price is computed by the village's own hall for the same type and level, discounts
        // included, so the request agrees with the village even when balance values or offers
        // change.
        hero.Price = village.VillageController->GreatHall().GetPrice(hero.CharacterType, hero.Level,
                                                                     /*withDiscount*/ true, /*withPersonalOffer*/ true);
    }),
    MakeTransaction<CmdBuyAllCharactersBundleDesc>([](auto&, auto&) {}),
    MakeTransaction<CmdBuyCharactersCountDesc>([](auto&, auto& request) { request.IsDrakkarSlot = true; }),
    MakeTransaction<CmdThrowDiceDesc>(
        [](auto& village, auto& request) { request.CharacterDBID = GetHeroWithDice(village); }),
    MakeTransaction<CmdIncreaseLevelDesc>(
        [](auto& village, auto& request) { request.CharacterDBID = GetHeroWithDice(village); }),
    MakeTransaction<CmdWipeCharacterDesc>(
        [](auto& village, auto& request) { request.CharacterDBID = GetHeroWithDice(village); }),
    MakeTransaction<CmdDeleteCharacterDesc>(
        [](auto& village, auto& request) { request.CharacterDBID = GetHeroWithDice(village); }),
    MakeTransaction<CmdDestroyEquipmentItemDesc>(
        [](auto& village, auto& request) { request.ItemDBID = GetUnwornItem(village); }),
    MakeTransaction<CmdDestroyGlyphDesc>([](HostVillage& village, auto& request) {
        // The glyph is added first, so there is one to destroy whatever the inventory held before.
        request.GlyphBalanceID = Balance().GlyphTypes[GlyphActivity::Passive][0];
        village.VillageController->InventoryJunk->AddGlyphs(request.GlyphBalanceID, 1);
    }),
};

const Transaction TradeTransactions[] = {
    MakeTransaction<CmdBuyCardDesc>([](HostVillage& village, auto& request) {
        request.StoreCardID = village.CardsController().StoreCards().begin()->Key;
    }),
    MakeTransaction<CmdApplyCardDesc>([](HostVillage& village, auto& request) {
        // Gives the player one material card, using the first material entry in the balance; the
        // break prevents handing out one for each such entry.
        for (const auto& settings : Balance().CardsSettings)
            if (settings->Type() == CardType::Material) {
                village.CardsController().AddCardToPlayer(settings->ID, CardQuality::Ordinary, 1);
                break;
            }
        // CardID is the key under which the player's cards are stored, so it is looked up there
        // after the card was added. If several material cards are held, the last one is used.
        for (const auto& [id, card] : village.CardsController().PlayerCards())
            if (card.Type() == CardType::Material) request.CardID = id;
        request.SetCardType(CardType::Material);
    }),
    MakeTransaction<CmdRefreshKnorrCardsDesc>([](auto&, auto&) {}),
    MakeTransaction<CmdRefreshKnorrEquipmentDesc>([](auto&, auto&) {}),
    MakeTransaction<CmdBuyEquipmentDesc>(
        [](HostVillage& village, auto& request) { request.ID = village.Equipment->m_desc.Assortment[0].ID; }),
    MakeTransaction<CmdBuyResourcesDesc>(
        [](auto&, auto& request) { request.CraftingResourceType = CraftingResourceType::Rune; }),
    MakeTransaction<CmdUnpackResourcesDesc>([](HostVillage& village, auto& request) {
        // The sack count equals the requested Count of 2, so the request unpacks exactly what was
        // put there.
        village.VillageController->Knorr().SetRunesSackCount(2);
        request.CraftingResourceType = CraftingResourceType::Rune;
        request.Count = 2;
    }),
    MakeTransaction<CmdBuyDrakkarHeadDesc>([](HostVillage& village, auto& request) {
        const Knorr& knorr = village.VillageController->Knorr();
        // Needed only as an argument for the check; its value is not read. The last head that is
        // neither owned nor forbidden is chosen.
        Knorr::NotAllowedToBuyHeadReason reason{};
        for (const auto& head : Balance().DrakkarHeads)
            if (!knorr.IsHeadOwned(*head) && knorr.IsBuyDrakkarHeadAllowed(*head, reason))
                request.HeadType = head->Type;
    }),
    MakeTransaction<CmdBuyRingDesc>([](HostVillage& village, auto& request) {
        // The search below tests only whether a ring is owned, not which VIP status it is sold
        // under, so the points have to come first to cover whichever ring is picked.
        village.VillageController->AddVIPPoints(100'000);
        for (const auto& [status, sold] : Balance().VIPRings)
            for (const VIPRingDesc& ring : sold->VIPRings)
                if (!village.VillageController->Knorr().IsRingOwned(ring)) request.RingType = ring.RingType;
    }),
    MakeTransaction<CmdBuySmileyDesc>(
        [](HostVillage& village, auto& request) { request.Smiley = village.SmileyController->BuyableSmileys[0]; }),
    MakeTransaction<CmdWatchAdStreakDesc>([](HostVillage& village, auto& request) {
        RenewAdverts(village);
        request.Index = 1;
    }),
    MakeTransaction<CmdCollectAdStreakRewardDesc>([](HostVillage& village, auto& request) {
        // Adverts are renewed first, then advert 1 is watched, then the reward for the same index
        // is requested. The entry does its own watching, so it does not rely on the watch entry
        // above.
        RenewAdverts(village);
        village.AdsController->WatchAdStreak(1);
        request.Index = 1;
    }),
    MakeTransaction<CmdCollectAdOfferRewardDesc>([](HostVillage& village, auto&) {
        RenewAdverts(village);
        village.AdsController->WatchAdOffer();
    }),
    MakeTransaction<CmdWatchAdIapDesc>([](HostVillage& village, auto& request) {
        RenewAdverts(village);
        request.Type = village.AdsController->Desc().IapAds[0]->Type;
    }),
    MakeTransaction<CmdCollectAdIapRewardDesc>([](HostVillage& village, auto& request) {
        // The type is read after the renewal, because that may change the list, and the same type
        // is then both watched and claimed.
        RenewAdverts(village);
        request.Type = village.AdsController->Desc().IapAds[0]->Type;
        village.AdsController->WatchAdIap(request.Type);
    }),
    MakeTransaction<CmdSpeedUpCraftForAdDesc>([](HostVillage& village, auto& request) {
        // Restores the speed-ups on each run, so those used by an earlier entry do not stop this
        // one.
        ChangeAdverts(village, [](AdsDesc& ads) { ads.RestoreInterBattleSpeedUps(AdsController::BalanceDesc()); });
        request.BuildingType = VillageBuildingType::Smithy;
        request.ProcessId = GetForgingProcess(village);
    }),
    MakeTransaction<CmdSpeedUpUpgradeForAdDesc>([](HostVillage& village, auto& request) {
        ChangeAdverts(village, [](AdsDesc& ads) { ads.RestoreInterBattleSpeedUps(AdsController::BalanceDesc()); });
        request.BuildingType = GetUpgradingBuilding(village).BuildingType();
    }),
};

const Transaction RewardTransactions[] = {
    MakeTransaction<CmdTakeTaskRewardDesc>([](auto& village, auto& request) {
        // The same message type is used again below for daily tasks, so a message type does not
        // identify a single entry in the list.
        request.TaskID = CompleteTasks(village, village.TaskController->GeneralTasks());
    }),
    MakeTransaction<CmdTakeTaskRewardDesc>([](auto& village, auto& request) {
        request.TaskID = CompleteTasks(village, village.TaskController->DailyTasks());
    }),
    MakeTransaction<CmdChangeDailyTaskDesc>([](HostVillage& village, auto& request) {
        for (const auto& [id, task] : village.TaskController->DailyTasks())
            if (village.TaskController->CanChangeDailyTask(id)) request.TaskID = id;
    }),
    MakeTransaction<CmdTakeDailyRewardDesc>([](auto&, auto& request) {
        // The day and the reward passed to MakeActivation must match; both refer to day 1.
        request.Day = 1;
        request.RewardActivateDesc = MakeActivation(Balance().GetDailyRewardDesc(1)->Desc);
    }),
    MakeTransaction<CmdAcceptBonusesDesc>([](HostVillage& village, auto& request) {
        BonusTransmitterDesc bonus;
        bonus.ID = 7;
        // A cast to a reference throws std::bad_cast on a mismatch, so this line also demands that
        // a new bonus describes a resource reward.
        dynamic_cast<ChangeResourceCountRewardDesc&>(*bonus.BalanceDesc).ResourceCount = 70;
        // Stored under the same ID that the request then lists, so the village knows the bonus the
        // client accepts.
        village.ReceivedBonuses.Set(bonus.ID, bonus);
        request.Bonuses = {bonus.ID};
    }),
    MakeTransaction<CmdBattlePassOpenNextLevelDesc>([](auto&, auto&) {}),
    MakeTransaction<CmdTakeBattlePassRewardDesc>([](HostVillage& village, auto& request) {
        // Seasons and levels are counted from 1 but stored from 0: season 3 is read from
        // Seasons[2], and level 1 from Levels[0].
        const BattlePassDesc& pass = village.Season->BattlePass->Desc;
        request.Level = 1;
        request.RewardActivateDesc =
            MakeActivation(Balance().BattlePass->Seasons[pass.SeasonID - 1].Levels[0].FreeReward);
    }),
    MakeTransaction<CmdTakeBattlePassCacheDesc>([](HostVillage& village, auto&) {
        // Puts a leftover of 70 silver from the previous season directly into the pass, so there
        // is something to collect without playing through a season change.
        village.Season->BattlePass->Desc.PrevSeasonCache = 70;
        village.Season->BattlePass->Desc.PrevSeasonCacheResourceType = ResourceType::Silver;
    }),
    MakeTransaction<CmdTakeLeagueRewardDesc>([](HostVillage& village, auto& request) {
        for (const auto& league : village.Season->League->ForClient().LeagueRewards)
            for (int32_t i = 0; i < league.Rewards.Count(); ++i) {
                // Rewards that cannot be taken are skipped. The three request fields are set
                // together for each one that can, so they always describe the same reward, and the
                // last match wins. The index counts from 0 in both the check and the request.
                if (village.Season->League->CanTakeReward(league.LeagueNumber, i) != LeagueError::NoError) continue;
                request.LeagueNumber = league.LeagueNumber;
                request.RewardIndex = i;
                request.RewardActivateDesc = MakeActivation(*league.Rewards[i].Reward);
            }
    }),
    MakeTransaction<CmdProcessExtraLeagueRewardDesc>([](HostVillage& village, auto& request) {
        request.LeagueReward.LeagueNumber = 3;
        request.LeagueReward.Silver = 70;
        // Added after the fields are filled, so the village's stored reward has the same league
        // and silver amount as the request.
        village.ServerData.LeagueRewards.Add(request.LeagueReward);
    }),
    MakeTransaction<BX::Challenges::Core::CmdJoinChallengeDesc>([](HostVillage& village, auto& request) {
        for (const auto& [id, challenge] : village.ChallengeController->Challenges())
            if (village.ChallengeController->CanJoin(id) == ChallengeJoiningResult::Success) request.ChallengeID = id;
    }),
    MakeTransaction<BX::Challenges::Core::CmdTakeChallengeRewardDesc>(
        [](HostVillage& village, auto& request, Realm& realm) {
            // This entry needs the realm as well as the village, because the challenge is joined
            // and ended on the realm's side.
            ChallengeController& challenges = *village.ChallengeController;
            const auto canJoin = [&](int32_t id) { return challenges.CanJoin(id) == ChallengeJoiningResult::Success; };
            // Some tests let days pass between transactions, so the challenge joined by the one above may be gone.
            if (challenges.ChallengesResults().empty())
                if (const BXList<int32_t> open = challenges.Challenges().Keys().FindAll(canJoin); !open.empty())
                    challenges.JoinChallenge(realm.Challenges->Join(village.AccountID, open[0]));
            request.ChallengeID = challenges.ChallengesResults().begin()->Key;
            const auto& challenge = village.ChallengeController->GetChallengeDesc(request.ChallengeID);
            // Shifts the end times so that the chosen challenge finishes now. With a finish date
            // of 500 and a game time of 200 the shift is -300, and 500 - 300 gives 200. Tick
            // follows, so that the realm works with the new times before the reward is requested.
            realm.Challenges->ShiftEndTimes(GameTime() - challenge.FinishDate);
            realm.Challenges->Tick();
        }),
    MakeTransaction<CmdChangeNameDesc>([](auto&, auto& request) { request.NewName = "Gudrun"; }),
};

/// Makes a request to the web service.
template <class F> Transaction MakeWebTransaction(F prepare) {
    // Web requests have no message type, so nullptr takes its place; code that reads the type must
    // check for this. The explicit return type turns the HTTP request into a ClientRequest.
    return {nullptr, [prepare](HostVillage& village, Realm&) -> ClientRequest { return prepare(village); }};
}
/// Returns an item that a hero wears, always the same one.
int32_t GetWornItem(const HostVillage& village) {
    // Starting and applying an enchantment are separate requests that must name the same item,
    // which is why neither picks one at random. At least one item has to be worn.
    return village.VillageController->InventoryEquip->EquipmentItems().begin()->Key;
}
base::HttpRequest MakePutRequest(const std::string& pathAndQuery) {
    // The text is appended as it is, without escaping, so callers pass a path and query that are
    // already valid in a URL.
    return {.Method = "PUT", .Url = "/metagame/player/" + pathAndQuery};
}

const Transaction WebTransactions[] = {
    MakeWebTransaction(
        [](auto&) { return MakePutRequest("exchange-resources?amount=20&from=WoodCommon&to=WoodRare"); }),
    MakeWebTransaction([](HostVillage& village) {
        const auto glyph = Balance().GlyphTypes[GlyphActivity::Passive][0];
        // Adds the glyph that the request names by its text form; the commands above pass the same
        // glyph as a number or enum value.
        village.VillageController->InventoryJunk->AddGlyphs(glyph, 1);
        return MakePutRequest("start-item-enchantment?existingSlotIndex=0&equipmentItemId=" +
                              std::to_string(GetWornItem(village)) + "&glyphType=" + base::EnumText(glyph));
    }),
    MakeWebTransaction([](HostVillage& village) {
        // Starts no enchantment of its own, so it belongs after the entry above, which starts one
        // on the same item.
        return MakePutRequest("apply-item-enchantment?optionSlotIndex=1&equipmentItemId=" +
                              std::to_string(GetWornItem(village)));
    }),
    MakeWebTransaction([](auto&) {
        // Creating a clan uses POST with a JSON body instead of query parameters, so it does not
        // go through MakePutRequest.
        const ClanRecords::CreateClanRequest riders{.Name = "Riders", .CountryCode = "gb"};
        return base::HttpRequest{
            .Method = "POST", .Url = "/metagame/clans", .Body = base::ToBytes(base::AsBytes(base::ToJson(riders)))};
    }),
};

}

// Returns copies of all entries, group by group and in the order written. Keep that order when
// adding entries, since some build on the one before. Spans are used because the arrays differ in
// length and so in type.
std::vector<Transaction> GetTransactions() {
    std::vector<Transaction> all;
    for (const std::span<const Transaction> group : std::initializer_list<std::span<const Transaction>>{
             BuildingTransactions, HeroTransactions, TradeTransactions, RewardTransactions, WebTransactions})
        all.insert(all.end(), group.begin(), group.end());
    return all;
}

}
