/*
 * Sets up a village session for screen tests and plays the server's part in it. The constructor
 * fills the session, partly with messages sent through the inherited Host and partly by calling
 * the client's own controllers. MakeVeteran can then raise buildings, heroes and money on top of
 * that. AnswerRequest serves a test that passes on the messages of the client: it picks an answer
 * by the command's name and fills it with the private helpers below. Times come from the clock of
 * the test environment, so they don't depend on the real date.
 */
#pragma once

#include "base/RecordJson.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/SeasonControllerClient.h"
#include "client/village/VillageCompleteProcessClient.h"
#include "game/balance/BalanceManager.h"
#include "game/data/kinds/PlayerLooks.h"
#include "protocol/metagame/FriendCommands.h"
#include "protocol/metagame/ItemCommands.h"
#include "protocol/metagame/LeaderboardCommands.h"
#include "protocol/metagame/SeasonCommands.h"
#include "protocol/metagame/SmileyCommands.h"
#include "protocol/metagame/TaskCommands.h"
#include "protocol/metagame/TraderCommands.h"
#include "screens/ScreenTemplateTest.h"
#include "screens/TestChallenges.h"
#include "screens/TestSeason.h"
#include "village/buildings/Knorr.h"
#include "village/buildings/Videzevud.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/items/InventoryEquip.h"
#include "village/tasks/TaskController.h"

/// A village with a lot of content: the season has started, there are tasks, and the rankings are full. Names and
/// numbers are as long as they can be.
struct FilledVillageTest : ScreenTemplateTest {
    // 20 characters. Rankings, friends, blocked players and the leaders of the previous season all
    // use it.
    static constexpr const char* LongName = "Ragnhild of Hrafnsta";

    FilledVillageTest() {
        Village().AddPlayerStatistics(StatisticsActionType::TotalBattles, 60);
        BeginSeason();
        // These tasks arrive as messages from the host, whereas the daily ones below go straight
        // into the task controller.
        for (const int32_t task : {2, 1040, 1060, 1120}) AddTask(task);
        for (const int32_t task : {103, 204, 308}) Tasks().AddDailyTask(MakeTaskProgress(task));
        m_challenges.Begin();
        // The screen of the challenges sends a request before it opens.
        Host->OnMessage = [this] { m_challenges.SendAllAnswers(); };
        FillInventory();
        Village().Knorr().SetMaterialsSackCount(8);
        Village().Knorr().SetRunesSackCount(3);
        Village().Videzevud().SyncChestsState({{.Silver = 100, .State = ChestState::Opened},
                                               {.Silver = 150, .Level = 1, .State = ChestState::Closed},
                                               {.Gold = 5, .Level = 2}},
                                              /*countPoints*/ 4, base::TimeSpan::FromHours(5));
        // Removes the messages that the setup has caused, so that a test starts with only its own.
        Host->PopMessages();
    }
    ~FilledVillageTest() override {
        // The handler uses this object and m_challenges, which are destroyed before the inherited
        // members. It is replaced so that a late message can't call into a destroyed object.
        Host->OnMessage = [] {};
    }

    /// Makes the player a veteran: buildings of the highest level, 40 heroes, a lot of money, and the best league.
    void MakeVeteran() {
        auto& village = Village();
        // ChangeResourceCount expects a difference. With 500 silver, a target of 8'771'282 adds
        // 8'770'782, and a target below the present count gives a negative change.
        const auto setCount = [&](ResourceType money, int32_t count) {
            village.ChangeResourceCount(money, count - village.GetResourceCount(money), ResourceChangeReason{});
        };
        // Enough money for the upgrades below, and still less than the int32_t limit of
        // 2'147'483'647. The amount that the screens show is set after the upgrades.
        setCount(ResourceType::Silver, 2'000'000'000);
        for (const auto& [type, building] : village.VillageBuildingsController->Buildings())
            while (building->IsUpgradeAvailable()) {
                // Each upgrade is finished at once instead of waiting for its time. The loop
                // relies on the building to report at some point that no further upgrade is
                // available.
                building->StartUpgrade();
                building->FinishUpgradeProcess();
            }
        constexpr int32_t HeroCount = 40;
        village.AdditionalRaidCharacterSlotCount = HeroCount;
        AddHiredHero(CharacterViewType::Ingvarr, 4999); // so the season's last reward is gold instead of this hero
        // Heroes who are already in the arsenal count too, so the total becomes 40. The types
        // repeat in fives: 5000 gives type 1, 5004 gives type 5, and 5005 gives type 1 again.
        for (int32_t id = 5000; village.Arsenal().TotalCharactersCount() < HeroCount; ++id)
            AddHiredHero(CharacterViewType(1 + id % 5), id);
        setCount(ResourceType::Silver, 8'771'282);
        setCount(ResourceType::Premium, 1'234'567);
        village.Knorr().SetMaterialsSackCount(345);
        village.Knorr().SetRunesSackCount(234);
        village.AddBattlePoints(5'000'000);
        // Adds only what is missing: at 1640 trophies, it would be 5350.
        PlayerLeague().HackAddTrophies(6990 - PlayerLeague().Trophies());
        for (const int32_t hero : village.Arsenal().Characters().Keys()) village.Arsenal().AddValor(hero, 60'000);
        DiscardPopups();
        Host->PopMessages();
    }

    /// Lets the host answer a request. Returns false if there is no answer to it.
    bool AnswerRequest(const std::string& message, int32_t playerCount = 30) {
        using namespace ZR_MultiplayerCore;
        // A message is the name of its command followed by a JSON object. The names are compared
        // including the ending "Desc", so that a longer command with the same beginning isn't
        // mistaken for this one.
        if (message.starts_with("CmdGetLeaderboardDesc"))
            Host->SendToClient<CmdGetLeaderboardAnswerDesc>(
                [&](auto& answer) { FillRanking(answer.Leaderboard, playerCount); });
        else if (message.starts_with("CmdGetPreviousSeasonLeadersDesc"))
            Host->SendToClient<CmdGetPreviousSeasonLeadersAnswerDesc>([](auto& answer) {
                for (int32_t i = 1; i <= 3; ++i)
                    answer.PreviousSeasonLeaders.Add({.Place = i, .Name = LongName, .Trophies = 10000 - i});
            });
        else if (message.starts_with("CmdGetSmileysDesc"))
            Host->SendToClient<CmdGetSmileysAnswerDesc>([](auto& answer) {
                using enum ::SmileyType;
                // Cool is owned but not in use, and Crazy below isn't owned, so each of these
                // states occurs.
                answer.AllPlayerSmileys = {Laugh, Cry, Cool};
                answer.UsedPlayerSmileys = {Laugh, Cry};
                answer.BuyableSmileys = {Crazy};
            });
        else if (message.starts_with("CmdUnpackResourcesDesc"))
            Host->SendToClient<CmdUnpackResourcesAnswerDesc>([](auto& answer) {
                answer.CraftingResourceType = CraftingResourceType::Material;
                // Goes through three types in three qualities each: i = 5 gives type 1 in quality
                // 2.
                for (int32_t i = 0; i < 9; ++i) answer.Materials.Add({MaterialType(i / 3), MaterialQuality(i % 3), 37});
            });
        else if (message.starts_with("CmdGetKnorrEquipmentDesc"))
            Host->SendToClient<CmdGetKnorrEquipmentAnswerDesc>([&](auto& answer) {
                answer.NextRefreshTime = Environment->Clock.UtcNow().AddHours(23);
                answer.StoreSectionDesc.RefreshCost = 25'000;
                FillEquipmentOffers(answer.StoreSectionDesc.Assortment);
            });
        else if (message.starts_with("CmdGetAdditionalInfoFriendDesc"))
            Host->SendToClient<CmdGetAdditionalInfoFriendAnswerDesc>([&](auto& answer) {
                // Skips the name of the command, because only the part from the first brace is
                // JSON. A message without a brace would make substr throw.
                const auto request =
                    base::FromJson<CmdGetAdditionalInfoFriendDesc>(std::string_view(message).substr(message.find('{')));
                answer.ListType = request.ListType;
                // Answers for exactly the accounts in the request, in the same order.
                for (const int32_t account : request.AccountIDs) answer.Infos.Add(MakePlayerInfo(account));
            });
        else if (message.starts_with("CmdGetBlackListDesc"))
            Host->SendToClient<CmdGetBlackListAnswerDesc>([this](auto& answer) {
                for (int32_t account = 1; account <= 12; ++account) answer.Entries.Add(MakePlayerInfo(account));
            });
        else
            return false;
        return true;
    }

private:
    /// Discards the pop-ups about everything that MakeVeteran has done. They would cover each screen for a while.
    void DiscardPopups() const {
        auto& popups = *Session->VillageCompleteProcessClient;
        // Removes every pop-up that it is given. The same handler starts and stops the collection,
        // so it stays in use only during this method.
        const Handler<const CompleteProcessArgs::Popup&> discard = [&](const auto& popup) { popups.Deregister(popup); };
        popups.StartCompleteProcessCollection(discard, nullptr);
        popups.StopCompleteProcessCollection(discard, nullptr);
    }

    // Initialized after the base class, whose host, session and clock it needs, and before the
    // constructor's body, which calls Begin.
    const TestChallenges m_challenges{*Host, PlayerSession().AccountID, Environment->Clock.UtcNow()};

    /// Some players are in their villages, some in battles, and some offline.
    ZR_Core::ExtendedPlayerInfo MakePlayerInfo(int32_t account) const {
        // The remainder by 3 decides the state: account 4 is in a battle, 5 is in the village, and
        // 6 is offline. Account numbers must stay small enough for 1000 * account to fit into
        // int32_t.
        return {.AccountId = account,
                .Name = LongName,
                .AvatarType = AvatarType(account),
                .IsOnline = account % 3 != 0,
                .IsInBattle = account % 3 == 1,
                .LastOnline = Environment->Clock.UtcNow().AddDays(-account),
                .CanBeInvited = true,
                .BattlePoints = 1000 * account,
                .Trophies = 1'234'567,
                .Metascore = 98'765,
                .CharactersCount = 7};
    }
    TaskController& Tasks() const { return PlayerTasks(); }
    ZR_Core::TaskProgressDesc MakeTaskProgress(int32_t id) const {
        // The description is dereferenced at once, so the id must exist in the balance data.
        return Tasks().CreateProgress(*ZR_Core::Managers::BalanceManager::Instance().GetTaskDescByID(id),
                                      /*premium*/ false);
    }
    void AddTask(int32_t id) const {
        Host->SendToClient<ZR_MultiplayerCore::CmdCreateTaskDesc>(
            [&](auto& message) { message.TaskProgress = MakeTaskProgress(id); });
    }

    /// Fills the inventory almost completely, with all types of items.
    void FillInventory() const {
        const auto& recipes = ZR_Core::Managers::BalanceManager::Instance().CraftingRecipes;
        int32_t number = 0;
        for (const auto& [id, recipe] : recipes) {
            // Takes every seventh recipe, which spreads the items over the whole list. It stops
            // adding when fewer than three slots are free, so the inventory isn't completely full.
            if (++number % 7 != 0 || Village().InventoryEquip->AvailableSlots() < 3) continue;
            ZR_Core::EquipmentItemDesc item;
            // The number also counts skipped recipes, so the ids are unique but have gaps:
            // 100'007, 100'014, and so on. The qualities of these two are 1 and 2, and item 28 is
            // the first unique one.
            item.DBID = 100'000 + number;
            item.BalanceID = id;
            item.MainMaterial = MaterialQuality(number % 3);
            item.IsUnique = number % 4 == 0;
            item.GlyphSlots.Add(base::Make<ZR_Core::GlyphSlot>(NoEffect, 1));
            Village().InventoryEquip->AddUnequippedItemToInventory(item, /*usesReservedSlot*/ false);
        }
    }
    /// Adds offers at the full price, at a discount and for free, as well as bought and claimed ones.
    static void FillEquipmentOffers(auto& offers) {
        const auto recipes = ZR_Core::Managers::BalanceManager::Instance().CraftingRecipes.Keys();
        // The first pair sets the type for the whole list, since the other braces have none of
        // their own. The number is the discount price: 0 is free, and 128'000 equals the full
        // price.
        for (const auto& [price, isBought] :
             {std::pair(0, false), {96'000, false}, {128'000, false}, {128'000, true}, {0, true}}) {
            auto& offer = offers.Add({});
            // The offer has already been added, so the ids run from 1 to 5. The recipes at 9, 18,
            // 27, 36 and 45 are used below, which needs at least 46 recipes.
            offer.ID = offers.Count();
            offer.Price = 128'000;
            offer.DiscountPrice = price;
            offer.Bought = isBought;
            offer.Element.BalanceID = recipes[offer.ID * 9];
            offer.Element.IsUnique = offer.ID == 2;
            offer.Element.GlyphSlots.Add(base::Make<ZR_Core::GlyphSlot>(NoEffect, 1));
        }
    }
    void BeginSeason() const {
        // Builds the answer to a season request by hand and gives it directly to the player's
        // season, without the host.
        const auto season = BX::Network::CmdDesc::Get<ZR_MultiplayerCore::CmdGetSeasonAnswerDesc>();
        season->BattlePassCommandDesc = MakeTestSeason(Environment->Clock.UtcNow());
        season->SeasonNumber = season->BattlePassCommandDesc.SeasonNumber;
        auto& league = season->LeagueCommandDesc;
        league.Trophies = 1640;
        league.MaxTrophies = 1680;
        // This must be a reference, because the rewards are added to the row after it has been
        // stored in the league.
        auto& row = league.LeagueRewards.Add({.LeagueNumber = 7});
        const auto sacks = base::FromJson<ZR_Core::RewardDesc>(
            R"({ "Type": "MaterialsSacks", "BalanceDesc": { "MaterialsSackCount": 3 } })");
        // Only the first reward is taken, because the list is still empty when its argument is
        // evaluated. With 1640 trophies now and 1680 at best, the 1680 reward is above the present
        // count but not above the maximum, and 1800 is beyond both.
        for (const int32_t value : {1320, 1440, 1560, 1680, 1800})
            row.Rewards.Add({.Value = value, .Reward = sacks, .Taken = row.Rewards.empty()});
        PlayerSeason().Refresh(*season);
    }
    // The player is in fourth place, so a ranking with fewer than four entries doesn't contain
    // them. The last positions show every kind of change: place 3 was 2, place 4 was 4, and place
    // 5 was 6. Every third player has no clan.
    void FillRanking(auto& players, int32_t count) const {
        for (int32_t i = 1; i <= count; ++i)
            players.Add({.BaseInfo = {.AccountId = i == 4 ? PlayerSession().AccountID : i,
                                      .Name = LongName,
                                      .Trophies = 10'000 - i,
                                      .Metascore = 900,
                                      .CharactersCount = 7,
                                      .ClanName = i % 3 ? "The Wolves of Winter" : ""},
                         .LastPosition = i + i % 3 - 1,
                         .CurrentPosition = i});
    }
};
