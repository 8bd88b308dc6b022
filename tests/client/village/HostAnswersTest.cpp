/*
 * Delivers messages of the village host to a client and checks what they change: resources,
 * buildings, items, heroes, friends and profile data. Where the player acts first, a test calls
 * PlayerActions, sends the answer through Host->SendToClient, and compares the state before and
 * after. The fixture writes resource changes and analytics events into two lists, and the Pop
 * functions empty them, so a check sees what has happened since the previous one. The last test
 * goes through the command registry instead, and looks for host messages that have no handler.
 */
#include "app/profile/Profile.h"
#include "client/village/LeagueControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "client/village/VillageSessionTest.h"
#include "client/village/actions/AccountActions.h"
#include "client/village/actions/BuildingActions.h"
#include "client/village/actions/CraftActions.h"
#include "client/village/actions/FriendActions.h"
#include "client/village/actions/HeroActions.h"
#include "client/village/actions/RewardActions.h"
#include "client/village/actions/TradeActions.h"
#include "core/utils/RSAKey.h"
#include "game/data/web/ZRCryptoUtils.h"
#include "protocol/core/MultiplayerCommands.h"
#include "protocol/metagame/BuildingCommands.h"
#include "protocol/metagame/CardCommands.h"
#include "protocol/metagame/CharacterCommands.h"
#include "protocol/metagame/FriendCommands.h"
#include "protocol/metagame/ItemCommands.h"
#include "protocol/metagame/ProductionCommands.h"
#include "protocol/metagame/Registration.h"
#include "protocol/metagame/RewardCommands.h"
#include "protocol/metagame/SeasonCommands.h"
#include "protocol/metagame/StatisticCommands.h"
#include "protocol/metagame/TaskCommands.h"
#include "protocol/metagame/TraderCommands.h"
#include "protocol/metagame/VillageActionCommands.h"
#include "services/analytics/IAnalytics.h"
#include "village/buildings/Smithy.h"
#include "village/heroes/Arsenal.h"
#include "village/items/InventoryEquip.h"
#include "village/items/InventoryJunk.h"

using namespace ZR_MultiplayerCore;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

/// Checks how the client reacts to the messages of the village host.
struct HostAnswersTest : VillageSessionTest, IAnalytics {
    // The base class is constructed first, so Village() can be used here. From now on the fixture
    // is the analytics service, and each reported change of silver or gold becomes a text such as
    // "-5 gold: BuildingUpgradeFinish".
    HostAnswersTest() {
        BX::Core::SingletonManual<IAnalytics>::SetInstance(this);
        Village().EventSilverChanged += [this](int32_t, int32_t delta, const ResourceChangedDetailedInfo& info) {
            Changes.push_back(base::Format("{0} silver: {1}", delta, info.Reason));
        };
        Village().EventGoldChanged += [this](int32_t, int32_t delta, const ResourceChangedDetailedInfo& info) {
            Changes.push_back(base::Format("{0} gold: {1}", delta, info.Reason));
        };
    }
    // This body runs before the members and the base class are destroyed, so the singleton doesn't
    // keep a pointer to a dead fixture.
    ~HostAnswersTest() override { BX::Core::SingletonManual<IAnalytics>::SetInstance(nullptr); }
    // The parameters are dropped, so a test can't tell two events with the same name apart.
    void LogEvent(const std::string& name, const EventParams&) override { Events.push_back(name); }
    void SetUserId(int32_t) override {}
    void SetSignupMethod(const std::string&) override {}

    /// Returns the changes since the last call.
    std::vector<std::string> PopChanges() { return std::exchange(Changes, {}); }
    std::vector<std::string> PopEvents() { return std::exchange(Events, {}); }
    // Entries stay in the order of arrival, which the ElementsAre checks rely on.
    std::vector<std::string> Changes, Events;
};

// The client books what the host's answer says, with a reason that depends on the operation and
// the building.
TEST_F(HostAnswersTest, RefundsAndCostsAreApplied) {
    // CanceledSuccessfully keeps its default here, so the 300 must be ignored.
    Host->SendToClient<CmdCancelUpgradeAnswerDesc>([](auto& answer) { answer.ReturnedResourceCount = 300; });
    EXPECT_THAT(PopChanges(), IsEmpty()) << "the operation wasn't cancelled";
    Host->SendToClient<CmdCancelUpgradeAnswerDesc>([](auto& answer) {
        answer.CanceledSuccessfully = true;
        answer.ReturnedResourceCount = 300;
    });
    // ResourceCount is a cost, but it is sent as a positive number: 5 premium becomes the change
    // "-5 gold".
    Host->SendToClient<CmdInstantFinishUpgradeAnswerDesc>([](auto& answer) {
        answer.FinishedInstantly = true;
        answer.ResourceType = ResourceType::Premium;
        answer.ResourceCount = 5;
    });
    // Both buildings share one message, and BuildingType selects the reason: the same cost of 2 is
    // booked as SmithyProcessFinish or ShrineProcessFinish.
    for (const auto building : {VillageBuildingType::Smithy, VillageBuildingType::Shrine})
        Host->SendToClient<CmdFinishProductionProcessInstantlyAnswerDesc>([&](auto& answer) {
            answer.BuildingType = building;
            answer.FinishedInstantly = true;
            answer.ResourceType = ResourceType::Premium;
            answer.ResourceCount = 2;
        });
    // ElementsAre checks the order and the count too, so a cost that is booked twice fails here.
    EXPECT_THAT(PopChanges(), ElementsAre("300 silver: BuildingUpgradeCancel", "-5 gold: BuildingUpgradeFinish",
                                          "-2 gold: SmithyProcessFinish", "-2 gold: ShrineProcessFinish"));
    // The event has the same name for both buildings.
    EXPECT_THAT(PopEvents(), ElementsAre("smithy_process_finished_instantly", "smithy_process_finished_instantly"));
}

/// By the host's clock, the work was complete when the player cancelled it.
TEST_F(HostAnswersTest, WorkThatIsCancelledTooLateIsComplete) {
    Village().ChangeResourceCount(ResourceType::Silver, 1'000'000, ResourceChangeReason::Tutorial);
    Smithy& smithy = Village().Smithy();
    const int32_t level = smithy.Level();
    smithy.StartUpgrade();
    // The request alone must not change the level; the host's answer decides.
    PlayerActions::CancelBuildingUpgrade(smithy);
    EXPECT_EQ(smithy.Level(), level);
    // The answer has default fields, so CanceledSuccessfully isn't set. The client takes this as a
    // finished upgrade and raises the level by 1.
    Host->SendToClient<CmdCancelUpgradeAnswerDesc>();
    EXPECT_EQ(smithy.Level(), level + 1);

    InventoryEquip& items = *Village().InventoryEquip;
    RecipeDesc recipe = *smithy.Recipes()[0];
    recipe.Materials[0].Quality = MaterialQuality::Trash;
    // The item shares the recipe's BalanceID, and it lies in the inventory before the smithy
    // starts to reforge it.
    EquipmentItemDesc item;
    item.DBID = 900'001;
    item.BalanceID = recipe.ID;
    items.AddUnequippedItemToInventory(item, /*usesReservedSlot*/ false);
    // Asking the smithy for the required materials keeps the test independent of what the recipe
    // needs.
    Village().InventoryJunk->AddMaterials(smithy.GetTotalRequiredMaterials(recipe, 0, &item));
    smithy.StartReforgingProcess(recipe, item, Environment->UtcNow(), 0);
    PlayerActions::CancelProductionProcess(0);
    EXPECT_TRUE(items.HasItem(900'001));
    // The finished item arrives before the answer to the cancellation. In the end, the inventory
    // must hold the new item 900'002 instead of the old 900'001, not both.
    Host->SendToClient<CmdPlayerEquipmentItemCreatedInSmithyDesc>([&](auto& created) {
        // The same number that CancelProductionProcess got above.
        created.ProcessID = 0;
        created.Item->BalanceID = recipe.ID;
        created.Item->DBID = 900'002;
    });
    Host->SendToClient<CmdSmithingProcessCancelledDesc>();
    EXPECT_FALSE(items.HasItem(900'001));
    EXPECT_TRUE(items.HasItem(900'002));
    EXPECT_THAT(Host->Failures, IsEmpty());
}

// The first answer ends the wait of both requests, although it reports a single exchange: both
// callbacks run, and the input is free again.
TEST_F(HostAnswersTest, TheFirstExchangeCallsAllPendingCallbacks) {
    int32_t notificationCount = 0;
    PlayerActions::ConvertResource(ResourceConversionPair::SilverForGold, 100, "forge", [&] { ++notificationCount; });
    PlayerActions::ConvertResource(ResourceConversionPair::SilverForGold, 200, "forge", [&] { ++notificationCount; });
    EXPECT_FALSE(IsInputFree());
    // The second request went out although the first had blocked the input: ConvertResource
    // doesn't check the block itself.
    EXPECT_EQ(Host->PopMessages().size(), 2u);
    const auto sendSilver = [&] {
        Host->SendToClient<CmdConvertResourceDesc>([](auto& answer) {
            answer.ResourceConversionPair = ResourceConversionPair::SilverForGold;
            answer.TargetResourceAmount = 100;
        });
    };
    sendSilver();
    EXPECT_EQ(notificationCount, 2);
    EXPECT_TRUE(IsInputFree());
    // One exchange touches both silver and gold, which makes two entries.
    EXPECT_EQ(PopChanges().size(), 2u);
    // No callback is left for the second answer, so the count stays at 2. A callback that stayed
    // registered would run again here.
    sendSilver();
    EXPECT_EQ(notificationCount, 2);
}

TEST_F(HostAnswersTest, ScreensNoticeEachDieThatIsThrownAgain) {
    const auto hero = Village().Arsenal().Characters().begin()->Value;
    Village().Arsenal().AddValor(hero->DBID, 3000);
    // Three attempts for the three throws below. Each uses up one, so none is left at the end.
    hero->CurThrowDicesAttemptsCount = 3;
    std::vector<int32_t> shownValues;
    Village().Arsenal().EventHealthDiceValueChanged +=
        [&](CharacterDesc& changed) { shownValues.push_back(changed.CurrentHealthDiceValue); };
    // Requests a throw and answers it as the host would. The input must be blocked exactly between
    // the two.
    const auto throwDice = [&](ThrowMode mode) {
        PlayerActions::ThrowDices(hero->DBID, mode);
        EXPECT_FALSE(IsInputFree());
        Host->SendToClient<CmdThrowDiceAnswerDesc>([&](auto& message) {
            message.CharacterDBID = hero->DBID;
            message.Mode = mode;
            // Set for each throw, even the first, so this flag alone can't tell the client whether
            // to log a paid rethrow.
            message.PaidRethrow = true;
            // All dice show 4 in each answer. A repeated throw therefore doesn't change the value,
            // which is the hard case for a screen that waits for a change.
            message.HealthDice = message.DamageDice = message.Ability1Dice = message.Ability2Dice = 4;
        });
        EXPECT_TRUE(IsInputFree());
    };
    throwDice(ThrowMode::All);
    EXPECT_THAT(std::exchange(shownValues, {}), ElementsAre(4));
    EXPECT_THAT(PopEvents(), IsEmpty()) << "the first throw isn't logged as a paid rethrow";
    // The health die isn't part of a damage throw, so its event must stay silent, even though the
    // answer contains a value for it.
    throwDice(ThrowMode::Damage);
    EXPECT_THAT(std::exchange(shownValues, {}), IsEmpty());
    throwDice(ThrowMode::Health);
    EXPECT_THAT(shownValues, ElementsAre(0, 4)); // 0 first, so that screens notice the throw
    EXPECT_EQ(hero->CurThrowDicesAttemptsCount, 0);
    // Three throws without the first one make 2 paid rethrows.
    EXPECT_EQ(Village().Arsenal().TotalPaidThrowDicesAttempts, 2);
}

// The answers don't repeat the password, so the client has to remember it for each request. The
// test leaves three requests open at once and then answers them in the order in which they were
// made.
TEST_F(HostAnswersTest, EachAnswerConfirmsThePasswordOfItsRequest) {
    // The public key for passwords is set up before the first request. A freshly generated one
    // will do, since nothing in this test is decrypted.
    ZR_Core::ZRCryptoUtils::Init(
        {.PasswordPublicKey = BX::Core::RSAKey::Generate().ToXmlString(BX::Core::RSAKey::Part::Public)});
    auto& account = Profile::Instance().AuthenticationSettings;
    PlayerActions::ChangePassword("old", "first", "first");
    PlayerActions::LinkMail("a@b.c", "second");
    PlayerActions::ChangePassword("first", "third", "third");
    // TextMessage::None means that the host has accepted the password.
    const auto answer = [&](TextMessage result) {
        Host->SendToClient<CmdChangePasswordAnswerDesc>([&](auto& message) { message.Answer = result; });
    };
    answer(TextMessage::None);
    EXPECT_EQ(account.PlayerPassword, "first");
    // This answers the second request, so it confirms "second" and stores the address as well.
    Host->SendToClient<CmdLinkMailAnswerDesc>([](auto& message) { message.Mail = "a@b.c"; });
    EXPECT_EQ(account.PlayerPassword, "second");
    EXPECT_EQ(account.PlayerEmail, "a@b.c");
    answer(TextMessage::WrongPlayerName);
    EXPECT_EQ(account.PlayerPassword, "second") << "the new password was refused";
}

// A name changes when an answer accepts it, not when the player asks for it.
TEST_F(HostAnswersTest, NamesChangeWhenTheHostAgrees) {
    PlayerActions::ChangeName("Bo");
    // NewName is filled in despite the refusal. Answer takes precedence, so neither the name nor
    // the gold may change.
    Host->SendToClient<CmdChangeNameAnswerDesc>([](auto& answer) {
        answer.NewName = "Bo";
        answer.Answer = TextMessage::WrongPlayerName;
    });
    EXPECT_NE(Session->PlayerName(), "Bo");
    // Answer keeps its default, which means success. The cost comes from the host: 10 is booked as
    // "-10 gold".
    Host->SendToClient<CmdChangeNameAnswerDesc>([](auto& answer) {
        answer.NewName = "Bo";
        answer.Cost = 10;
    });
    EXPECT_EQ(Session->PlayerName(), "Bo");
    EXPECT_THAT(PopChanges(), ElementsAre("-10 gold: ChangeName"));

    const auto hero = Village().Arsenal().Characters().begin()->Value;
    // No request precedes this answer. CharacterDBID is enough to find the hero.
    Host->SendToClient<CmdRenameCharacterAnswerDesc>([&](auto& answer) {
        answer.CharacterDBID = hero->DBID;
        answer.NewCharacterName = "Ivar";
    });
    EXPECT_EQ(hero->Name, "Ivar");
}

// Repeated messages must not notify twice. Below, friends are added or removed seven times if the
// repeats are counted, but four notifications are expected.
TEST_F(HostAnswersTest, FriendsAreAddedAndRemovedOnce) {
    std::vector<std::string> notifications;
    Session->EventAddFriend += [&](int32_t id) { notifications.push_back("+" + base::ToText(id)); };
    Session->EventRemoveFriend += [&](int32_t id) { notifications.push_back("-" + base::ToText(id)); };
    // OperationResult keeps its default, which the client treats as success.
    const auto answer = [&](FriendOperationType type, int32_t id) {
        Host->SendToClient<CmdFriendOperationAnswerDesc>([&](auto& message) {
            message.OperationType = type;
            message.FriendId = id;
        });
    };
    PlayerActions::InviteFriend(70001);
    EXPECT_FALSE(IsInputFree());
    answer(FriendOperationType::Invite, 70001);
    EXPECT_TRUE(IsInputFree());
    EXPECT_FALSE(PlayerActions::CanAddFriend(70001)) << "this player has already been invited";
    for (int i = 0; i < 2; ++i)
        Host->SendToClient<CmdAddFriendSpecificAccountDesc>([](auto& message) { message.FriendAccountID = 70001; });

    // This is the opposite direction: 70002 asks the player.
    for (int i = 0; i < 2; ++i)
        Host->SendToClient<CmdInviteFriendSpecificAccountDesc>(
            [](auto& message) { message.FriendshipInitiatorAccountID = 70002; });
    // Drops the messages sent so far, so that the next check sees just what InviteFriend sends.
    Host->PopMessages();
    // Inviting someone who has already asked accepts the request: CmdAddFriendDesc is sent, and no
    // invitation.
    PlayerActions::InviteFriend(70002);
    EXPECT_THAT(Host->PopMessages(), ElementsAre(R"(CmdAddFriendDesc {"AccountID":70002})"))
        << "this player has already sent a request";
    for (int i = 0; i < 2; ++i) answer(FriendOperationType::Add, 70002);
    EXPECT_TRUE(IsInputFree());
    // 70002 is a friend by now, so there is nothing to send.
    PlayerActions::AddFriendFromClient(70002);
    EXPECT_THAT(Host->PopMessages(), IsEmpty());

    for (int i = 0; i < 2; ++i)
        Host->SendToClient<CmdRemoveFriendSpecificAccountDesc>(
            [](auto& message) { message.FriendshipRemoveIniciatorAccountID = 70001; });
    // The notification comes without an answer from the host.
    PlayerActions::RemoveFriendFromClient(70002, "Bo");
    EXPECT_THAT(notifications, ElementsAre("+70001", "+70002", "-70001", "-70002"));
}

TEST_F(HostAnswersTest, ARefusedFriendRequestShowsTheReason) {
    using enum UIMessageBoardType;
    // The result alone doesn't determine the board: GeneralError leads to a different one for Add
    // and for Invite. The two limits differ in whose friend list is full.
    const struct {
        FriendOperationType Operation;
        FriendOperationResult Result;
        UIMessageBoardType Board;
    } cases[] = {
        {FriendOperationType::Add, FriendOperationResult::GeneralError, FailedToAddFriendGeneralError},
        {FriendOperationType::Invite, FriendOperationResult::GeneralError, FailedToInviteFriendGeneralError},
        {FriendOperationType::Invite, FriendOperationResult::TooManyFriends, FailedToAddFriendLimit},
        {FriendOperationType::Add, FriendOperationResult::TargetPlayerHasTooManyFriends, FailedToAddTargetFriendLimit},
    };
    for (const auto& [operation, result, board] : cases) {
        Host->SendToClient<CmdFriendOperationAnswerDesc>([&](auto& answer) {
            answer.OperationType = operation;
            answer.OperationResult = result;
            answer.FriendId = 70001;
        });
        // Each board is hidden again before the next answer, or else GetShownType could still see
        // the previous one.
        WaitForBoard();
        EXPECT_EQ(GetShownType(), board);
        Hide();
    }
    // A refused invitation leaves no trace, so the player can be invited again. After an accepted
    // one, CanAddFriend returns false.
    EXPECT_TRUE(PlayerActions::CanAddFriend(70001));
}

/// The client stores each battle that has ended until the player has seen its results.
TEST_F(HostAnswersTest, ABattleIsKeptForItsResults) {
    auto& settings = Profile::Instance().MiscSettings;
    // Ends a battle in two steps: the action arrives first, but its result is stored after the
    // season answer has come. The day makes the stored times distinguishable.
    const auto endBattle = [&](int32_t day, bool isWon) {
        Host->SendToClient<CmdProcessVillageActionDesc>([&](auto& message) {
            VillageActionDesc action;
            // SetType has to come first, because the cast below relies on Data having the type
            // that belongs to BattleEnd.
            action.SetType(VillageActionType::BattleEnd);
            auto& reward = static_cast<VillageActionBattleEndData&>(*action.Data).BattleRewardDesc;
            reward.When = base::DateTime(2025, 2, day);
            reward.IsWon = isWon;
            message.Actions.Add(action);
        });
        const size_t resultCount = Session->BattleResults.size();
        // Lets the client process the action up to the point where it waits for the season.
        RunPendingWork();
        EXPECT_EQ(Session->BattleResults.size(), resultCount) << "the client asks for the changed season first";
        Host->SendToClient<CmdGetSeasonAnswerDesc>();
        RunPendingWork();
    };
    endBattle(1, true);
    EXPECT_EQ(settings.LastUtcBattleTimes.Count(), 1);
    endBattle(2, true);
    EXPECT_EQ(settings.WinsInRowCount, 2);
    // A defeat sets the row of two wins back to 0, but its time and its result are stored like
    // those of a victory.
    endBattle(3, false);
    EXPECT_EQ(settings.WinsInRowCount, 0);
    // Only the last two times are kept.
    EXPECT_THAT(settings.LastUtcBattleTimes, ElementsAre(base::DateTime(2025, 2, 2), base::DateTime(2025, 2, 3)));
    EXPECT_EQ(Session->BattleResults.size(), 3u);

    // A reference, so that the test can change the count in the session itself.
    int32_t& speedUps = Session->PlayerDesc.AdsDesc.InterBattleSpeedUsCount;
    // The exchange returns the count that the battles have restored, and sets it to 0. A second
    // refill by ClaimBattleReward would then be visible.
    EXPECT_GT(std::exchange(speedUps, 0), 0);
    PlayerActions::ClaimBattleReward(Session->BattleResults.front());
    EXPECT_EQ(speedUps, 0) << "speed-ups are restored when the battle ends, and not again with the reward";
}

TEST_F(HostAnswersTest, AnInvitationFromADeletedAccountIsRemoved) {
    // The invitation has to be in the list before the player accepts it.
    Session->AddInviteFriendToMe(70001, "Bo");
    PlayerActions::AddFriendFromClient(70001);
    // The answer says no more than GeneralError. This must be enough to remove the invitation, or
    // the player would keep seeing one that can't be accepted.
    Host->SendToClient<CmdFriendOperationAnswerDesc>([](auto& answer) {
        answer.OperationType = FriendOperationType::Add;
        answer.OperationResult = FriendOperationResult::GeneralError;
        answer.FriendId = 70001;
    });
    EXPECT_FALSE(Session->Invites.Invites.ContainsKey(70001));
}

TEST_F(HostAnswersTest, OutdatedAnswersAndErrorsOfScreensDoNotEndTheConnection) {
    // The village has no hero with this ID. The handlers have to ignore such an answer instead of
    // failing.
    Host->SendToClient<CmdThrowDiceAnswerDesc>([](auto& answer) { answer.CharacterDBID = 987654; });
    Host->SendToClient<CmdRenameCharacterAnswerDesc>([](auto& answer) { answer.CharacterDBID = 987654; });
    // Throws while the next answer is being handled, as a broken screen would. The exception must
    // not reach the connection.
    Session->EventChangeNameAnswer += [](auto, auto&) { throw base::Exception("This screen is broken."); };
    Host->SendToClient<CmdChangeNameAnswerDesc>([](auto& answer) { answer.Answer = TextMessage::WrongPlayerName; });
    Host->SendToClient<CmdUpdateProgressTaskDesc>([](auto& message) { message.ID = 987654; });
    Host->SendToClient<CmdIncreaseLevelAnswerDesc>();
    // A valid message after the bad ones shows that the client still handles what it receives.
    Host->SendToClient<CmdVillageStatisticChangedDesc>([](auto& message) {
        message.Type = VillageStatisticsActionType::TotalFests;
        message.Value = 9;
    });
    EXPECT_EQ(Village().PlayerVillageStatisticDesc.TotalFests, 9);
    EXPECT_THAT(Host->Failures, IsEmpty());
}

// The next test skips these names. A host message that is meant to have no handler must be listed
// here, or the test reports it.
const std::set<std::string_view> UnhandledMessages = {
    // Sent between servers, or by players.
    "CmdDestroyGlyphDesc", "CmdGetSettingsDesc", "CmdPlayerConnectedDesc", "CmdRetranslateDataDesc",
    "CmdSendPushNotificationDesc",
    // Never requested.
    "CmdGetLeaderboardLeagueAnswerDesc", "CmdGetBattleResultAnswerDesc"};

/// A message without a handler would end the connection. Answers to requests are handled by the code that sent the
/// request.
TEST_F(HostAnswersTest, EachMessageHasAHandler) {
    std::vector<std::string> unknown;
    for (const CommandInfo& command : MultiplayerCommands::All()) {
        // A command can allow several senders, so the value is masked before it is compared.
        if ((command.AllowedSources & NetworkNodeType::Host) != NetworkNodeType::Host) continue;
        // The result is null for a command without a registered message type. Nothing can be
        // created for it, so it is skipped.
        const auto* type = BX::Network::NetMessageModule::MayGetNetMessageTypeInfo(command.TypeId);
        if (!type || UnhandledMessages.contains(command.Name)) continue;
        const auto message = BX::Network::NetMessageModule::RentNetMessage(*type);
        if (message->AsRequestOrAnswer()) continue;
        const auto result = BX::Network::CmdHandlerContainer::ProgramHandlers()->Handle(message);
        // The message has default fields, and a handler may fail on them. That still proves that a
        // handler exists, so a failure isn't reported.
        if (!result.IsHandled() && !result.IsFailed()) unknown.push_back(command.Name);
    }
    EXPECT_THAT(unknown, IsEmpty());
}

}
