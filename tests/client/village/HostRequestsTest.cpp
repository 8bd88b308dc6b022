/*
 * Follows requests of the client until an answer, a cancellation or a closed connection ends them,
 * and checks that the village changes as the host allows and that the input doesn't stay blocked.
 * The first tests await the tasks that PlayerActions return, with GetErrorName turning the outcome
 * into text. Later ones use actions without a task, where the state of the input, events and sent
 * messages show what happened. The last test records the order of local changes and messages.
 */
#include "client/village/CardsControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "client/village/VillageSessionTest.h"
#include "client/village/actions/BuildingActions.h"
#include "client/village/actions/ChatActions.h"
#include "client/village/actions/CraftActions.h"
#include "client/village/actions/FriendActions.h"
#include "client/village/actions/GroupActions.h"
#include "client/village/actions/HeroActions.h"
#include "client/village/actions/TradeActions.h"
#include "game/balance/BalanceManager.h"
#include "game/data/balance/CardBalance.h"
#include "game/data/kinds/EffectTypes.h"
#include "protocol/metagame/BattleGroupCommands.h"
#include "protocol/metagame/ChatCommands.h"
#include "protocol/metagame/FriendCommands.h"
#include "protocol/metagame/ProductionCommands.h"
#include "protocol/metagame/RewardCommands.h"
#include "protocol/metagame/StatisticCommands.h"
#include "protocol/metagame/TraderCommands.h"
#include "screens/shared/prices/StoreCharacterInfoUtils.h"
#include "village/buildings/Shrine.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/Videzevud.h"
#include "village/heroes/Arsenal.h"
#include "village/items/InventoryEquip.h"
#include "village/items/InventoryJunk.h"

using namespace ZR_MultiplayerCore;
using Duskel::Async::Task;
using testing::ElementsAre;
using testing::IsEmpty;
using ZR_Core::Managers::BalanceManager;

namespace {

/// Requests that block the input until the host answers. Whatever the host does, the input must be unblocked in the
/// end.
struct HostRequestsTest : VillageSessionTest {
    /// Returns the task's error, or an empty text.
    std::string GetErrorName(const Task<>& task) {
        // Await throws the error that ended the task, so one comparison with "" tells success from
        // failure.
        try {
            Await(task);
            return "";
        } catch (...) {
            // The pointer is null for an error of another type. It is then reported as void, not
            // as an empty text, which would look like success.
            const auto* const error = base::ErrorAs<base::Exception>(std::current_exception());
            return base::TypeName(error ? typeid(*error) : typeid(void));
        }
    }
    // Replaces the recipe's materials with 2 pieces of ordinary metal, so that the tests don't
    // depend on what the first recipe needs.
    RecipeDesc Sword() {
        RecipeDesc recipe = *Village().Smithy().Recipes()[0];
        recipe.Materials = {{.Type = MaterialType::Metal, .Quality = MaterialQuality::Ordinary, .Count = 2}};
        return recipe;
    }
    int32_t CountForgingProcesses() { return Village().Smithy().Processes().Count(); }
    // Once cancelled, the source has to be replaced before another request can use it.
    base::CancellationSource Cancellation;
};

// Sending the request must not start the work. The process appears after the answer, which also
// brings the start time.
TEST_F(HostRequestsTest, TheSmithStartsWhenTheHostAnswers) {
    const auto forge = PlayerActions::SmithyStartProductionProcess(Sword(), nullptr, Cancellation.Token());
    EXPECT_FALSE(IsInputFree());
    EXPECT_EQ(CountForgingProcesses(), 0);
    EXPECT_EQ(Host->PopMessages().size(), 1u);
    Host->SendToClient<CmdStartSmithingProcessAnswerDesc>(
        [&](auto& answer) { answer.StartTime = Environment->UtcNow(); });
    // Awaiting the task lets the client finish handling the answer, so the process is counted
    // afterwards.
    EXPECT_EQ(GetErrorName(forge), "");
    EXPECT_EQ(CountForgingProcesses(), 1);
    EXPECT_TRUE(IsInputFree());
}

TEST_F(HostRequestsTest, ForgingUsesUpTheCard) {
    CardDesc card;
    card.SetType(CardType::RethrowDice); // any type, since no card is for forging yet
    // This number must show up in the CardList of the request.
    card.Card->ID = 12;
    card.Card->SettingsID = BalanceManager::Instance().CardsSettings[0]->ID;
    Session->CardsController().AddCardToPlayer(card);
    // The local card owns the object behind this pointer, and it outlives the request.
    const auto forge = PlayerActions::SmithyStartProductionProcess(Sword(), card.Card.Get(), Cancellation.Token());
    EXPECT_THAT(Host->PopMessages(), ElementsAre(testing::HasSubstr(R"("CardList":[12])")));
    Host->SendToClient<CmdStartSmithingProcessAnswerDesc>();
    EXPECT_EQ(GetErrorName(forge), "");
    EXPECT_THAT(Session->CardsController().PlayerCards(), IsEmpty());
}

// Three attempts fail in different ways: cancelled, lost with the connection, and made without a
// connection. None may start a process, report an error or leave the input blocked.
TEST_F(HostRequestsTest, WorkOnlyStartsIfTheHostAnswers) {
    // The token is fetched at each call, so calls after the replacement of Cancellation use the
    // new source.
    const auto forge = [&] {
        return PlayerActions::SmithyStartProductionProcess(Sword(), nullptr, Cancellation.Token());
    };
    const auto cancelledRequest = forge();
    Cancellation.Cancel();
    EXPECT_EQ(GetErrorName(cancelledRequest), "");
    EXPECT_TRUE(IsInputFree());

    // With the cancelled source, the next request would not get as far as the lost connection.
    Cancellation = {};
    const auto lostRequest = forge();
    // A second request of another kind is open at the same time, and the closed connection has to
    // end both.
    const auto replay = PlayerActions::SharedReplay("Look!", 5);
    Host->CloseConnection();
    EXPECT_EQ(GetErrorName(lostRequest), "");
    EXPECT_EQ(GetErrorName(replay), "");
    EXPECT_TRUE(IsInputFree());
    EXPECT_EQ(GetErrorName(forge()), "") << "the host is disconnected";
    EXPECT_TRUE(IsInputFree());
    EXPECT_EQ(CountForgingProcesses(), 0);
}

TEST_F(HostRequestsTest, CallersAreToldWhyARequestFailed) {
    // Every type gets 50 runes, so that a lack of runes can't be the reason for the refusal.
    for (const RuneType type : base::EnumValues<RuneType>()) Village().InventoryJunk->AddRunes(type, 50);
    const int32_t runes = Village().InventoryJunk->GetRune(RuneType::Ordinary)->Count;
    const auto refused = PlayerActions::StartRunespellProcess(CharacterEffectType::Life01, 1);
    Host->SendToClient<CmdStartRunespellProcessAnswerDesc>(
        [](auto& answer) { answer.DisallowReason = NotAllowedToStartRunespellReason::NotEnoughMoney; });
    EXPECT_EQ(GetErrorName(refused), "");
    // A refusal is a normal result and not an error, and it costs no runes.
    EXPECT_EQ(refused.GetResult(), NotAllowedToStartRunespellReason::NotEnoughMoney);
    EXPECT_EQ(Village().InventoryJunk->GetRune(RuneType::Ordinary)->Count, runes);

    Village().Videzevud().SyncChestsState({{.State = ChestState::Closed}}, 1, base::TimeSpan::FromHours(5));
    const auto chest = PlayerActions::CollectChest(0);
    Host->CloseConnection();
    // Unlike forging, this request passes the closed connection on to its caller as an error.
    EXPECT_EQ(GetErrorName(chest), "BX.Network.CommandRequestException");
}

TEST_F(HostRequestsTest, AChestOfThePreviousDayDoesNotChangeTodaysChests) {
    // Replaces all chests with a single one that holds 70 silver.
    const auto sendChests = [&](ChestState state) {
        Host->SendToClient<CmdGenerateVidezevudOfferingsAnswerDesc>(
            [=](auto& chests) { chests.AllChests = {{.Silver = 70, .Level = 0, .State = state}}; });
    };
    const int32_t silver = Village().Silver();
    for (const bool isNewDay : {false, true}) {
        sendChests(ChestState::Closed);
        const auto chest = PlayerActions::CollectChest(0);
        // The answer is delivered here, but the client continues with it when the task is awaited
        // below. The chests sent in between are the ones that it finds then.
        Host->SendToClient<CmdCollectVidezevudOfferingsAnswerDesc>(
            [](auto& answer) { answer.CollectedChest.Silver = 70; });
        // These chests arrive before the client handles the answer. Those of a new day are still locked.
        sendChests(isNewDay ? ChestState::Locked : ChestState::Closed);
        EXPECT_EQ(GetErrorName(chest), "");
        // On the same day, the collected chest is opened. On a new day, the chest at index 0 is a
        // different one and must stay locked.
        EXPECT_EQ(Village().Videzevud().AllChests()[0].State, isNewDay ? ChestState::Locked : ChestState::Opened);
    }
    // Both rounds pay, even if the day has changed: 2 * 70 = 140.
    EXPECT_EQ(Village().Silver(), silver + 140);
}

TEST_F(HostRequestsTest, TheOldStatisticsStayUntilTheNewOnesArrive) {
    // A negative place closes the connection instead of sending an answer.
    const auto updateStatistics = [&](int32_t place) {
        const auto answer = PlayerActions::UpdatePlayerStatistic(70001, Cancellation.Token());
        if (place < 0)
            Host->CloseConnection();
        else
            Host->SendToClient<CmdUpdatePlayerStatisticAnswerDesc>(
                [&](auto& message) { message.GlobalPlayerLeaderboardPosition.CurPosition = place; });
        return GetErrorName(answer);
    };
    EXPECT_EQ(updateStatistics(5), "");
    // The failed update reports an error and leaves place 5 from the first answer untouched.
    EXPECT_NE(updateStatistics(-1), "");
    EXPECT_EQ(Session->LastPlayerStatisticAnswer->GlobalPlayerLeaderboardPosition.CurPosition, 5);
}

// ---- Actions that return no task

TEST_F(HostRequestsTest, InputIsUnblockedWhenNoAnswerCanCome) {
    const int32_t hero = Village().Arsenal().Characters().begin()->Key;
    Village().Arsenal().AddValor(hero, 3000);
    // Without attempts, ThrowDices might have nothing to send, so the hero gets enough for the
    // repeated calls below.
    Village().Arsenal().IncreaseCurrentCharactersThrowDicesAttempts(3);
    // Each of these blocks the input while it waits for the host. They run three times: in the
    // tutorial, with a host, and after the connection is closed.
    const std::function<void()> actions[] = {
        [&] { PlayerActions::ThrowDices(hero, ThrowMode::All); },
        [&] { PlayerActions::ConvertResource(ResourceConversionPair::SilverForGold, 100, "", nullptr); },
        [&] { PlayerActions::InviteFriend(70001); },
        [&] { PlayerActions::AddFriendFromClient(70001); },
        [&] { PlayerActions::InviteToBattleGroup(70001, "Bo"); },
    };
    std::vector<std::string> sentMessages;
    Session->EventCmdDescSended +=
        [&](const auto& message) { sentMessages.push_back(std::string(message->TypeInfo().Name())); };
    // From here on, messages are handled inside the client. EventCmdDescSended still reports them,
    // but the host receives none.
    Session->SetInvokeActionImplementation();
    for (const auto& action : actions) {
        action();
        EXPECT_TRUE(IsInputFree()) << "the tutorial handles the messages, and sends no answers";
    }
    EXPECT_THAT(sentMessages, ElementsAre("CmdThrowDiceDesc", "CmdConvertResourceDesc", "CmdInviteFriendDesc",
                                          "CmdAddFriendDesc", "CmdInviteInBattleGroupDesc"));
    EXPECT_THAT(Host->PopMessages(), IsEmpty());
    Session->SetSendToHostImplementation();
    // All five requests stay open together, so closing the connection once has to release every
    // block.
    for (const auto& action : actions) {
        action();
        EXPECT_FALSE(IsInputFree());
    }
    Host->CloseConnection();
    EXPECT_TRUE(IsInputFree());
    for (const auto& action : actions) action();
    EXPECT_TRUE(IsInputFree()) << "the host is disconnected";
}

// The client may remove its own blocks when the connection closes, but not one that other code has
// set.
TEST_F(HostRequestsTest, InputBlockedByOtherCodeStaysBlocked) {
    PlayerActions::InviteFriend(70001);
    // The answer ends the block of the invitation, so the one set below is the only one left.
    Host->SendToClient<CmdFriendOperationAnswerDesc>(
        [](auto& answer) { answer.OperationType = FriendOperationType::Invite; });
    UIManager::BlockUI();
    Host->CloseConnection();
    EXPECT_FALSE(IsInputFree());
    // Balances the BlockUI call above, so that the block doesn't outlast the test.
    UIManager::UnblockUI();
}

// DeInit must drop open requests along with their callbacks, and nothing may be sent after it.
TEST_F(HostRequestsTest, TheEndOfTheVillageUnblocksInput) {
    int32_t notificationCount = 0;
    PlayerActions::ConvertResource(ResourceConversionPair::SilverForGold, 100, "", [&] { ++notificationCount; });
    Session->DeInit();
    EXPECT_TRUE(IsInputFree());
    // Removes the exchange request, so that the next check sees just what is sent after DeInit.
    Host->PopMessages();
    Session->SendAction<CmdFindFriendsByBattleDesc>();
    EXPECT_THAT(Host->PopMessages(), IsEmpty());
    // Raises the answer's event directly, as if the answer came late. The callback refers to a
    // village that has ended, so it must not run.
    CmdConvertResourceAnswer::EventExecute.SafeInvoke();
    EXPECT_EQ(notificationCount, 0);
}

TEST_F(HostRequestsTest, ThePlayerLeavesTheOldGroupBeforeJoiningANewOne) {
    const int32_t me = Village().AccountID;
    std::vector<std::string> notifications;
    Session->EventLeaveBattleGroup += [&](int32_t group) { notifications.push_back("left " + base::ToText(group)); };
    Session->EventBattleGroupStateUpdated +=
        [&] { notifications.push_back("in " + base::ToText(Village().BattleGroupID)); };
    // Builds a group of two with the player as its admin, and joins it without leaving the old one
    // first.
    const auto join = [&](int32_t id) {
        BattleGroupDesc group;
        group.BattleGroupID = id;
        group.AdminPlayerID = me;
        for (const int32_t player : {me, 70001}) group.Players.Add(player, {.AccountID = player});
        Session->AcceptInviteInBattleGroup(group);
    };
    join(5);
    EXPECT_TRUE(PlayerActions::IsGroupAdmin());
    // Another player leaves, which must raise neither event for this player's own group.
    Session->LeaveBattleGroup(/*playerID*/ 70001);
    EXPECT_THAT(std::exchange(notifications, {}), ElementsAre("in 5"));
    // The player is still in group 5. BattleGroupID is already -1 when "left 5" is reported, so
    // listeners get the old group from the event's argument.
    join(6);
    EXPECT_THAT(notifications, ElementsAre("in -1", "left 5", "in 6")); // -1 is no group
}

// ---- The order of local changes and messages

TEST_F(HostRequestsTest, MessagesAreSentInTheRightOrder) {
    Arsenal& arsenal = Village().Arsenal();
    const auto hero = arsenal.DrakkarCharacters().begin()->Value;
    std::string order;
    Host->OnMessage = [&] { order += "sent "; };
    // Compares the complete text, so a missing, additional or misplaced step fails.
    const auto expect = [&](const char* expected, const std::function<void()>& action) {
        order.clear();
        action();
        EXPECT_EQ(order, expected);
    };
    // This comes before the handler is registered, or else it would add "paid " as well.
    Village().ChangeResourceCount(ResourceType::Silver, 10'000, ResourceChangeReason::Tutorial);
    Village().EventSilverChanged += [&](int32_t, int32_t, const auto&) { order += "paid "; };
    arsenal.EventCharacterRemoved += [&](auto&, float) { order += "removed "; };
    // Listeners are told while the hero is still in the arsenal. A "? " in the text would mean
    // that it was removed too early.
    Session->EventRemoveCharacter += [&](int32_t id) { order += arsenal.IsMyCharacter(id) ? "removing " : "? "; };
    arsenal.EventCharactersChanged += [&](auto&) { order += "moved "; };
    arsenal.EventCharacterResetProgress += [&](auto&, int32_t) { order += "reset "; };
    // A purchase is sent before it is paid for locally. The three actions below work the other way
    // round: they change the arsenal first and send last.
    expect("sent paid ",
           [&] { PlayerActions::BuyCharacter(StoreCharacterInfoUtils::CreateDefault(CharacterType::Swordsman)); });
    expect("moved sent ", [&] { PlayerActions::MoveCharacters({}, {hero->DBID}); });
    expect("reset sent ", [&] { PlayerActions::ResetCharacterProgress(hero->DBID); });
    // Removal comes last because the steps above need the same hero.
    expect("removing removed moved sent ", [&] { PlayerActions::RemoveCharacter(hero->DBID); });
}

}
