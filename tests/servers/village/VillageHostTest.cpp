/*
 * Plays clients against village servers that run inside the test, and checks both what arrives at
 * the connection and what the host keeps. A test usually adds a player, opens a connection,
 * prepares the host's village directly through Modify, and then lets messages through with Sync or
 * RunUntil before it checks their effects. Two long tests also keep the client's own copy of the
 * village, apply the same actions to both sides and compare them as text. Game time is moved by
 * hand, so hours of work or months of absence need no waiting.
 */
#include "EnvironmentNumber.h"
#include "core/utils/RandomUtils.h"
#include "game/balance/BalanceManager.h"
#include "protocol/core/MultiplayerCommands.h"
#include "protocol/metagame/BuildingCommands.h"
#include "protocol/metagame/ChatCommands.h"
#include "protocol/metagame/InvitationCommands.h"
#include "protocol/metagame/ItemCommands.h"
#include "protocol/metagame/ProductionCommands.h"
#include "protocol/metagame/RewardCommands.h"
#include "protocol/metagame/TaskCommands.h"
#include "protocol/metagame/TraderCommands.h"
#include "protocol/metagame/VillageActionCommands.h"
#include "protocol/services/ReportCommands.h"
#include "servers/village/AllVillageRequests.h"
#include "servers/village/HostClient.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/UpgradeProcess.h"
#include "village/buildings/VillageController.h"
#include "village/cards/CardsControllerBase.h"
#include "village/heroes/GreatHall.h"
#include "village/items/InventoryEquip.h"
#include "village/player/RandomPlayer.h"
#include "village/player/SameVillage.h"
#include "village/session/GameTime.h"
#include "village/tasks/TaskController.h"
#include "village/trade/PersonalOffersController.h"

#include <gmock/gmock.h>

namespace GameServers::test {
namespace {

using namespace std::chrono_literals;
using namespace ZR_MultiplayerCore;
using testing::IsEmpty;

// Two sets of names are compared: the messages that have a handler, and those that the protocol
// allows a client to send after CmdGetVillageDesc.
TEST(AllVillageRequests, HandleAllMessagesThatClientsCanSend) {
    std::set<std::string_view> handledMessages, allowedMessages;
    // A set would silently swallow a second handler for the same message, so the result of each
    // insertion is checked too.
    for (const VillageRequestHandler& row : AllVillageRequests())
        EXPECT_TRUE(handledMessages.insert(row.Message().Name()).second);
    // The host accepts requests from players once their client has asked for the village.
    for (const CommandInfo& command : MultiplayerCommands::All())
        if (command.Sequence.PrevCmd && command.Sequence.PrevCmd == std::string_view("CmdGetVillageDesc") &&
            HasAnyFlag(command.AllowedSources, NetworkNodeType::Client))
            allowedMessages.insert(command.Name);
    // Equality covers both directions: a command without a handler fails here, and so does a
    // handler for a message that clients may not send at this point.
    EXPECT_EQ(handledMessages, allowedMessages);
}

// Google Test makes a new fixture for each test, so the members of TestServers are created anew
// each time.
struct VillageHostTest : testing::Test, TestServers {};

/// A second answer would end the player's connection.
TEST_F(VillageHostTest, AnswersEachRequestOnce) {
    ServerConnection connection(*this, AddPlayer("Ann"));
    // The empty function leaves the request as it was created. What it says doesn't matter here,
    // only that it is answered.
    EXPECT_TRUE(connection.SendRequest<ZR_MultiplayerCore::CmdLogEventDesc>([](auto&) {}));
    EXPECT_TRUE(connection.SendRequest<ZR_MultiplayerCore::CmdLoadChannelChatDesc>([](auto&) {}));
    // SendRequest is content with the first answer. A second one could still be on its way, and
    // without this call the test would end before it could close the connection.
    connection.Sync();
    EXPECT_TRUE(connection.IsOpen()) << *connection.DisconnectReason;
}

TEST_F(VillageHostTest, EndlessRequestsOnlyDisconnectTheirSender) {
    ServerConnection ann(*this, AddPlayer("Ann")), eve(*this, AddPlayer("Eve"));
    // Send doesn't wait for answers, unlike SendRequest, so the messages pile up at the host.
    for (int i = 0; i < 5000; ++i) eve.Send<ZR_MultiplayerCore::CmdGetVillageDesc>();
    // Ann has to get through while Eve's messages are still being dealt with, so this comes before
    // the wait for Eve's disconnection.
    ann.Sync();
    EXPECT_TRUE(ann.IsOpen()) << *ann.DisconnectReason;
    RunUntil([&] { return !eve.IsOpen(); });
    EXPECT_EQ(*eve.DisconnectReason, "NotValidated") << "she has sent too many messages";
}

/// The data must survive if the host is killed afterwards.
TEST_F(VillageHostTest, SavesFinishedWorkBeforeItNotifiesThePlayer) {
    const auto ann = AddPlayer("Ann");
    ServerConnection connection(*this, ann);
    connection.IgnoreOtherMessages();
    int32_t item = 0;
    connection.HandleMessages<ZR_MultiplayerCore::CmdPlayerEquipmentItemCreatedInSmithyDesc>(
        [&](auto& message) { item = message.Item->DBID; });
    // The work is started in the host's village itself, so the test needs no request for it and no
    // answer to one.
    Servers->Realm->Villages->Modify(ann.Info.ID, [](HostVillage& village) {
        village.VillageController->Smithy().StartProductionProcess(ItemToForge(village), GameTime(), /*discount*/ 0);
    });
    // Time moves by a minute per round, so the test needn't know how long the item takes. Zero
    // stands for "no message yet", so the item's DBID must be another number.
    RunUntil([&] {
        AdvanceTime(1min);
        return item != 0;
    });
    // The village is read from the store and not through Modify, because only what has been
    // written counts. Nothing runs the servers between the end of the loop and this line, so a
    // save that is merely planned for later would be noticed.
    EXPECT_TRUE(Servers->StoredVillages->Load(ann.Info.ID).PlayerEquipmentItems.Exists([&](const auto& storedItem) {
        return storedItem->DBID == item;
    }));
}

TEST_F(VillageHostTest, ReportsDataThatTheDiskHasLost) {
    const auto ann = AddPlayer("Ann");
    // This connection is a temporary object that ends with the statement. Ann is therefore no
    // longer connected when her stored village is replaced below.
    const int32_t before = ServerConnection(*this, ann).Village->News.Count();
    // The text breaks off within a key, as after an interrupted write, so it can't be parsed as
    // JSON.
    Servers->Store->Put("villages", ann.Info.ID, "", "{\"VillageDesc\": {\"Sil");
    const ServerConnection connection(*this, ann);
    // The number is compared with that of the first login, so the news that a new village has
    // anyway don't matter. The check must stop the test on failure, because the next line reads
    // the last entry.
    ASSERT_EQ(connection.Village->News.Count(), before + 1);
    EXPECT_EQ(connection.Village->News.Last().NewsType(), ZR_Core::NewsType::MessageBoard);
}

// The first round reports 50 invited friends and claims the reward for one. The second round logs
// in again, reports nothing and claims the reward for five, which works only if the host has kept
// the number.
TEST_F(VillageHostTest, RewardsInvitationsEvenAfterANewLogin) {
    const auto ann = AddPlayer("Ann");
    for (const int32_t id : {1264, 1265}) { // the tasks to invite one friend and to invite five
        Servers->Realm->Villages->Modify(ann.Info.ID, [=](HostVillage& village) {
            TaskController& tasks = *village.TaskController;
            // The village may have this task already, in which case it must not get it a second
            // time.
            if (tasks.GeneralTasks().ContainsKey(id)) return;
            const auto desc = ZR_Core::Managers::BalanceManager::Instance().GeneralTaskDescs[id];
            tasks.CreateTask(tasks.CreateProgress(*desc, /*premium*/ false));
        });
        // Each round has its own connection, which closes at the end of the loop's body. The
        // second round is thus a real new login.
        ServerConnection connection(*this, Servers->Accounts->Renew(ann.Info.ID));
        connection.IgnoreOtherMessages();
        if (id == 1264) // these invitations are enough for both tasks
            connection.SendAndWait<CmdInvitedSocialFriendsAnswerDesc, CmdInvitedSocialFriendsDesc>([](auto& request) {
                for (int32_t user = 1; user <= 50; ++user) request.InvitesVK.Add(base::Decimal(user));
            });
        // No answer is awaited here. Sync lets the host handle the claim, and its success is then
        // read from the host's own tasks.
        connection.Send<CmdTakeTaskRewardDesc>([=](auto& request) { request.TaskID = id; });
        connection.Sync();
        EXPECT_TRUE(connection.IsOpen()) << *connection.DisconnectReason;
        EXPECT_TRUE(Servers->Realm->Villages->Modify(
            ann.Info.ID, [=](HostVillage& village) { return village.TaskController->IsGeneralTaskRewardTaken(id); }));
    }
}

TEST_F(VillageHostTest, NotifiesPlayersWhenTheirAddressIsConfirmed) {
    const auto ann = AddPlayer("Ann");
    ServerConnection connection(*this, ann);
    connection.IgnoreOtherMessages();
    bool isNotified = false;
    connection.HandleMessages<CmdProcessVillageActionDesc>([&](auto& message) {
        isNotified =
            message.Actions.Exists([](auto& action) { return action.Type() == VillageActionType::ConfirmEmail; });
    });
    const int64_t device = *Servers->Accounts->DeviceOf(ann.Info.ID, ann.Info.Token);
    // The address is linked through the accounts and not by a request on this connection, so the
    // message can only come from the server's own initiative.
    EXPECT_EQ(Servers->Accounts->LinkMail(ann.Info.ID, "ann@mail.is", "longship", {}, device), TextMessage::None);
    connection.Sync();
    EXPECT_TRUE(isNotified);
}

TEST_F(VillageHostTest, PlayersWithAHighTitleGetNoOffersOfHeroes) {
    // The case with 0 points is the counter-check: if no such offers appeared within two weeks at
    // all, the second case would prove nothing.
    for (const int32_t points : {0, Rules().VipPointsForStopPremiumCharacterOffer}) {
        const auto player = AddPlayer("Ann" + base::ToText(points));
        const auto countOffers = [=](HostVillage& village) {
            // AddVIPPoints takes a difference, so the present number is subtracted to arrive at
            // exactly the wanted total. With a target of 0 and 5 points in the village, it adds
            // -5. On later days it usually adds 0.
            village.VillageController->AddVIPPoints(points - village.VillageController->VIPPoints());
            return std::ranges::count_if(village.VillageController->PersonalOffersController->CurrentOffers(),
                                         [](const auto& offer) { return IsPremiumCharacter(offer->OfferType); });
        };
        int64_t offers = 0;
        // An offer that stays for several days is counted on each of them. That does no harm,
        // since only the difference between none and some is used.
        for (int32_t day = 0; day < 14; ++day) {
            offers += Servers->Realm->Villages->Modify(player.Info.ID, countOffers);
            AdvanceTime(24h);
        }
        // Both sides are truth values: with 0 points there must be offers, and at the limit there
        // must be none.
        EXPECT_EQ(offers > 0, points == 0);
    }
}

/// While a player is away, seasons, challenges, tasks and the smiths' work end.
TEST_F(VillageHostTest, ReturningPlayersGetTheVillageOfTheHost) {
    // The fixed seed makes a failure repeatable, and the variable SEED allows other courses of
    // events to be tried.
    BX::Core::RandomUtils::Seed(uint32_t(EnvironmentNumber("SEED", 1)));
    const auto ann = AddPlayer("Ann");
    // The absences add up, as it is the same village in all rounds: at the last login at least 554
    // days have passed since the first.
    for (const int32_t days : {0, 1, 5, 8, 40, 100, 400}) {
        SCOPED_TRACE(days);
        AdvanceTime(24h * days);
        // The copy and the client can be made only when the host's village has arrived, hence the
        // optional values. The function passed to the connection fills both, the copy first,
        // because the client works on it.
        std::optional<TestVillage> ownVillage;
        std::optional<BareClient> hostClient;
        ServerConnection connection(*this, Servers->Accounts->Renew(ann.Info.ID), [&](ServerConnection& entered) {
            hostClient.emplace(*this, entered, ownVillage.emplace(*entered.Village, base::Make<CardsControllerBase>()));
        });
        // If the login failed, the function was not called and both values are empty. The test
        // must stop before they are used.
        ASSERT_TRUE(hostClient);
        TestVillage& copy = *ownVillage;
        BareClient& client = *hostClient;
        EXPECT_FALSE(connection.Village->VillageDesc.FreeBlessingStarted) << "the client must start the blessing";
        // False is expected after 0, 1 and 5 days, and true from 8 days on.
        EXPECT_EQ(copy.VillageController->FreeBlessingShouldBeStartedAfterBattle, days >= 8); // after a week away
        // The order matters: the host brings its tasks up to date, its messages reach the client,
        // and only then does the client follow. Compared earlier, the two sides would differ
        // merely because messages are still on their way.
        const auto compare = [&] {
            GetVillage(ann); // so that the host updates the tasks that it has just added
            connection.Sync();
            client.SyncWithHost();
            // The village is passed by value, so sorting and clearing change neither the copy nor
            // the host's data.
            const auto toText = [](VillageSessionDesc village) {
                // The order of the tasks differs, because the client removes some of them a moment later.
                std::ranges::sort(village.TasksDesc.TasksProgress, {}, &TaskProgressDesc::DescID);
                // The host doesn't send this, and may have started the current weekend's offer before this login.
                village.VillageDesc.PersonalOffersDesc.NextWeekendOfferStartTime = {};
                return ToComparableText(village);
            };
            // The texts of whole villages are long. Reporting just the first difference keeps a
            // failure readable.
            const auto [found, expected] = FindFirstDifference(toText(copy.Save()), toText(GetVillage(ann)));
            EXPECT_EQ(found, expected);
        };
        compare();
        for (int32_t battle = 0; battle < 6; ++battle) client.Fight();
        std::string reason;
        for (const int32_t task : copy.TaskController->GeneralTasks().Keys()) // so that tasks of all types follow
            if (copy.TaskController->CanTakeTaskReward(task, reason)) client.ClaimTaskReward(task);
        // The host's village chooses the item, and the client then forges it, so both sides work
        // on the same one.
        client.Forge(Servers->Realm->Villages->Modify(ann.Info.ID, ItemToForge));
        // Three steps of 8 hours make up a day, and a comparison after each shows more closely
        // when the two sides part.
        for (int32_t i = 0; i < 3; ++i) {
            copy.AdvanceTime(8h);
            // The copy has just moved on by itself. The host needs a turn as well to finish what
            // is now due, or it would lag behind in the comparison.
            Servers->Realm->Tick();
            compare();
        }
        EXPECT_TRUE(connection.IsOpen()) << *connection.DisconnectReason;
    }
    // This shows that the long absences really led to a task of this type. Otherwise the
    // comparisons above might pass without ever having met one.
    EXPECT_TRUE(GetVillage(ann).TasksDesc.TasksProgress.Exists(
        [](auto& task) { return task.TaskType() == TaskType::GeneralTaskChallengeSeasonTopN; }));
    EXPECT_THAT(Events, IsEmpty()); // no unhandled errors
}

/// The player mustn't be disconnected because there is no room for another item.
TEST_F(VillageHostTest, ItemsThatWaitForRoomCanBeScrapped) {
    const auto ann = AddPlayer("Ann");
    ServerConnection connection(*this, ann);
    const auto inVillage = [&](auto action) { return Servers->Realm->Villages->Modify(ann.Info.ID, action); };
    // Returns the price of the work. It reads the process at index 0, so the smithy must be empty
    // before the call.
    const auto forge = [](HostVillage& village) {
        Smithy& smithy = village.VillageController->Smithy();
        smithy.StartProductionProcess(ItemToForge(village), GameTime(), /*discount*/ 0);
        return smithy.TryGetProcessByIndex(0)->Cost();
    };
    // The request names just the building, not the item. The result is empty if no answer came, so
    // callers check it before they read it.
    const auto cancelForging = [&] {
        return connection.SendAndWait<CmdSmithingProcessCancelledDesc, CmdCancelProductionProcessDesc>(
            [](auto& request) { request.BuildingType = VillageBuildingType::Smithy; });
    };
    const int32_t price = inVillage(forge);
    const auto refund = cancelForging();
    ASSERT_TRUE(refund) << *connection.DisconnectReason;
    // The tolerance of 1 leaves the direction of rounding open: for a price of 101, the exact
    // share is 80.8, and both 80 and 81 are accepted.
    EXPECT_NEAR(refund->ReturnedResourceCount, 0.8 * price, 1) << "80 % of the price is returned";
    // The item is asked for again after the cancellation, so ItemToForge must choose the same one
    // as before for the materials to be comparable.
    const auto materials = inVillage(ItemToForge).Materials;
    // The loop below uses one index for both lists, so a different length must end the test here.
    ASSERT_EQ(refund->ReturnedMaterials.Count(), materials.Count());
    // Here just the nearest whole number passes: of 3 pieces, 2.4 would be due, so 2 is accepted
    // and 3 is not.
    for (int32_t i = 0; i < materials.Count(); ++i)
        EXPECT_NEAR(refund->ReturnedMaterials[i].Count, 0.8 * materials[i].Count, 0.5);

    // The item is finished, but all slots are taken.
    inVillage([&](HostVillage& village) {
        // The order creates the situation: the work starts while there is room, then all slots are
        // reserved, and only then is it finished. The smithy's tick finds no slot for the item, so
        // the process stays.
        forge(village);
        VillageController& owner = *village.VillageController;
        while (owner.InventoryEquip->HasAvailableSlot()) owner.InventoryEquip->ReserveSlot();
        owner.Smithy().TryGetProcessByIndex(0)->FinishInstantly(/*changeMoney*/ false);
        owner.Smithy().Tick();
    });
    // The same request that cancelled running work above now has to scrap a finished item.
    const auto scrapped = cancelForging();
    ASSERT_TRUE(scrapped) << *connection.DisconnectReason;
    EXPECT_FALSE(scrapped->ReturnedMaterials.empty());
    EXPECT_TRUE(
        inVillage([](HostVillage& village) { return village.VillageController->Smithy().Processes().empty(); }));
}

/// The smithy's screen offers the upgrade, so the host must accept it.
TEST_F(VillageHostTest, UpgradesTheSmithyWhileItsItemsWaitForRoom) {
    const auto ann = AddPlayer("Ann");
    ServerConnection connection(*this, ann);
    connection.IgnoreOtherMessages();
    const auto inVillage = [&](auto action) { return Servers->Realm->Villages->Modify(ann.Info.ID, action); };
    inVillage([](HostVillage& village) {
        VillageController& owner = *village.VillageController;
        // Silver, battle points and a finished upgrade of the great hall come first, so that the
        // smithy's upgrade isn't refused for want of them. What remains is the item without a
        // slot.
        owner.ChangeResourceCount(ResourceType::Silver, 1'000'000, {});
        owner.AddBattlePoints(100'000);
        owner.GreatHall().StartUpgrade();
        base::Ref(owner.GreatHall().UpgradeProcess())->FinishInstantly(/*changeMoney*/ false);
        owner.Smithy().StartProductionProcess(ItemToForge(village), GameTime(), /*discount*/ 0);
        while (owner.InventoryEquip->HasAvailableSlot()) owner.InventoryEquip->ReserveSlot();
    });
    // No answer is awaited. Whether the host has accepted the request is read from its smithy
    // after Sync.
    const auto upgrade = [&] {
        connection.Send<CmdUpgradeBuildingDesc>(
            [](auto& request) { request.BuildingType = VillageBuildingType::Smithy; });
        connection.Sync();
        return inVillage([](HostVillage& village) { return village.VillageController->Smithy().IsUpgrading(); });
    };
    // This is long enough for the item to be finished, so the upgrade is requested while it waits
    // for a slot.
    AdvanceTime(10h);
    EXPECT_TRUE(upgrade()) << *connection.DisconnectReason;
}

/// Work finishes when the player returns, so that their game can show what is new.
TEST_F(VillageHostTest, FinishesNoWorkWhileThePlayerIsAway) {
    const auto ann = AddPlayer("Ann");
    const auto inVillage = [&](auto action) { return Servers->Realm->Villages->Modify(ann.Info.ID, action); };
    inVillage([](HostVillage& village) {
        village.VillageController->Smithy().StartProductionProcess(ItemToForge(village), GameTime(), /*discount*/ 0);
    });
    AdvanceTime(10h);
    // Even an action that does nothing makes the host open the village. That alone must not
    // complete the forging that is due by now.
    inVillage([](HostVillage&) {}); // another player looks at the village
    int32_t items = 0;
    // The handler is set while the connection is being entered, because the message may follow the
    // login at once. Set after the constructor, it could come too late.
    ServerConnection connection(*this, Servers->Accounts->Renew(ann.Info.ID), [&](ServerConnection& entered) {
        entered.IgnoreOtherMessages();
        entered.HandleMessages<ZR_MultiplayerCore::CmdPlayerEquipmentItemCreatedInSmithyDesc>([&](auto&) { ++items; });
    });
    ASSERT_TRUE(connection.Village);
    // The village that is sent at login must still contain the process. The client can then see it
    // end, instead of finding an item that has appeared without notice.
    EXPECT_EQ(connection.Village->VillageDesc.SmithyDesc.Processes.Count(), 1);
    connection.Sync();
    // Exactly one message is expected: none would mean that the work was lost or unannounced, and
    // two that it was finished twice.
    EXPECT_EQ(items, 1);
    EXPECT_TRUE(
        inVillage([](HostVillage& village) { return village.VillageController->Smithy().Processes().empty(); }));
}

/// The client may cancel work that has just finished, and that the host therefore doesn't have any more.
TEST_F(VillageHostTest, AnswersWhenFinishedWorkIsCancelled) {
    const auto ann = AddPlayer("Ann");
    // Nothing is started in this village. To the host, that is the same as work that has already
    // ended: there is no process to cancel.
    ServerConnection connection(*this, ann);
    const auto forging = connection.SendAndWait<CmdSmithingProcessCancelledDesc, CmdCancelProductionProcessDesc>(
        [](auto& request) { request.BuildingType = VillageBuildingType::Smithy; });
    // Two things are checked for each request: that there is an answer at all, and that it says
    // no. A client that waits for the answer would otherwise hang.
    ASSERT_TRUE(forging) << *connection.DisconnectReason;
    EXPECT_FALSE(forging->CanceledSuccessfully);
    const auto upgrade = connection.SendAndWait<CmdCancelUpgradeAnswerDesc, CmdCancelUpgradeDesc>(
        [](auto& request) { request.BuildingType = VillageBuildingType::Smithy; });
    ASSERT_TRUE(upgrade) << *connection.DisconnectReason;
    EXPECT_FALSE(upgrade->CanceledSuccessfully);
}

TEST_F(VillageHostTest, KeepsTheTradersGiftAmongNewGoods) {
    const auto ann = AddPlayer("Ann");
    ServerConnection connection(*this, ann);
    // Returns the offer's ID and that of its content, or two zeros if nothing is free. It is
    // generic because the two requests below may have answers of different types.
    const auto giftOf = [](const auto& answer) {
        const auto* const gift =
            answer->StoreSectionDesc.Assortment.Find([](const auto& offer) { return offer.IsFree(); });
        return gift ? std::pair(gift->ID, gift->Element.BalanceID) : std::pair(0, 0);
    };
    // The silver is there so that new goods can't be refused for lack of money.
    Servers->Realm->Villages->Modify(ann.Info.ID, [](HostVillage& village) {
        village.VillageController->ChangeResourceCount(ResourceType::Silver, 10'000, {});
    });
    const auto before = connection.SendRequest<CmdGetKnorrEquipmentDesc>([](auto&) {});
    ASSERT_TRUE(before) << *connection.DisconnectReason;
    // Without this check, two answers without any gift would both give zeros and pass the
    // comparison below.
    ASSERT_NE(giftOf(before).first, 0) << "new players have a gift";
    const auto after = connection.SendRequest<CmdRefreshKnorrEquipmentDesc>([](auto&) {});
    ASSERT_TRUE(after) << *connection.DisconnectReason;
    EXPECT_EQ(giftOf(after), giftOf(before));
    // The gift must take up one of the usual places, not come on top of a full set of new goods.
    EXPECT_EQ(after->StoreSectionDesc.Assortment.Count(), before->StoreSectionDesc.Assortment.Count());
}

TEST_F(VillageHostTest, NotifiesMembersAboutTheGoldOfTheirClan) {
    const auto ann = AddPlayer("Ann");
    ServerConnection connection(*this, ann);
    connection.IgnoreOtherMessages();
    BXList<ZR_Core::BonusTransmitterDesc> bonuses;
    connection.HandleMessages<CmdGenerateVidezevudOfferingsAnswerDesc>( // about new chests or bonuses
        [&](auto& message) { bonuses = message.Bonuses; });
    Servers->Realm->Clans->ChangeResource(ann.Info.ID, ResourceType::Premium, 50); // as when a clan distributes gold
    connection.Sync();
    // The next lines read the first bonus, so the test must stop here if the list is empty.
    ASSERT_EQ(bonuses.Count(), 1);
    EXPECT_EQ(bonuses[0].Reason, ReasonType::ClanGold);
    const auto goldOf = [&] {
        return Servers->Realm->Villages->Modify(ann.Info.ID,
                                                [](HostVillage& village) { return village.VillageController->Gold(); });
    };
    // The gold is read after the notice and before the acceptance. The 50 pieces must therefore
    // come from accepting the bonus, not from the notice itself.
    const int32_t before = goldOf();
    connection.Send<CmdAcceptBonusesDesc>([&](auto& request) { request.Bonuses = {bonuses[0].ID}; });
    connection.Sync();
    EXPECT_EQ(goldOf(), before + 50);
}

TEST_F(VillageHostTest, ServesAPlayerForAMonth) {
    BX::Core::RandomUtils::Seed(uint32_t(EnvironmentNumber("SEED", 1)));
    const auto ann = AddPlayer("Ann");
    ServerConnection connection(*this, ann);
    ASSERT_TRUE(connection.Village);
    // Three objects build on each other: the copy starts from the village received at login, the
    // client acts on the copy and tells the host, and the player picks random actions for the
    // client.
    TestVillage copy(*connection.Village, base::Make<CardsControllerBase>());
    BareClient client(*this, connection, copy);
    RandomPlayer player(copy, client);
    connection.Sync();
    // The first Sync lets the host handle earlier requests before the clock moves, so that it
    // doesn't date them later than the copy does. The second brings in what the new time has
    // caused.
    const auto advanceTime = [&](base::TimeSpan time) {
        connection.Sync();
        copy.AdvanceTime(time);
        connection.Sync();
        client.SyncWithHost();
        // A change of the VIP status has to be confirmed on both sides: directly in the copy, and
        // by a message at the host. With just one of them, the villages would differ.
        copy.VillageController->UpdatePrevVIPPoints();
        connection.Send<CmdConfirmChangeVIPStatusDesc>();
    };
    // Returns the result so that the caller can end the test. A fatal check inside the function
    // would leave only the function.
    const auto compare = [&] {
        connection.Sync();
        const std::string host = ToComparableText(GetVillage(ann));
        const std::string mine = ToComparableText(copy.Save());
        const auto [found, expected] = FindFirstDifference(mine, host);
        EXPECT_EQ(found, expected);
        return found == expected;
    };
    // Setting EACH to another number than 0 compares after every action, which points to the
    // action at fault but takes longer. DAYS changes the length of the run.
    const bool comparesEachAction = EnvironmentNumber("EACH", 0) != 0;
    for (int32_t day = 1; day <= EnvironmentNumber("DAYS", 30); ++day) {
        SCOPED_TRACE(day);
        for (int32_t battle = 0; battle < 10; ++battle) {
            client.Fight();
            for (int32_t i = 0; i < 8; ++i) {
                player.DoRandomAction();
                advanceTime(10min);
                ASSERT_TRUE(connection.IsOpen()) << *connection.DisconnectReason;
                if (comparesEachAction) ASSERT_TRUE(compare());
            }
        }
        // The first difference ends the test, since later days would mostly repeat its
        // consequences.
        ASSERT_TRUE(compare());
        // The day's 10 battles with 8 actions of 10 minutes each have used 800 minutes. The
        // remaining 640 minutes pass here, so that each round is exactly one day.
        advanceTime(24h - 10 * 80min);
    }
    EXPECT_THAT(Events, IsEmpty()); // no unhandled errors
}

}
}
