/*
 * Drives the clan controllers against a clan service inside the test and checks their models, the
 * player's gold and the boards shown. Both players use the same service, and the caller set on it
 * decides whose request it is, so Bob's actions go through RunAsBob, which switches back to Ann.
 * Await finishes a request that the test itself has started. Requests that controllers start on
 * their own after a message from the host are covered by NotifyClanUpdate, which steps until the
 * answers and their consequences have been handled.
 */
#include "client/clans/ClanController.h"
#include "client/clans/ClanExceptions.h"
#include "client/clans/ClanUtils.h"
#include "client/clans/OtherClans.h"
#include "client/clans/TestClanService.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageSessionTest.h"
#include "protocol/metagame/ClanCommands.h"

using namespace ZR_Client::Clans;
using namespace ZR::MetagameService::Clans;
using testing::ElementsAre;

namespace {

/// Ann, who is in her village, and Bob, who only uses the clan service.
struct ClanControllersTest : VillageSessionTest {
    void SetGold(int32_t gold) {
        // The village takes a difference, not a total: going from 700 to 499 passes -201.
        Village().ChangeResourceCount(ResourceType::Premium, gold - Village().Gold(), ResourceChangeReason::Tutorial);
    }
    /// Creates a clan as the current caller of the service.
    void CreateClan(const std::string& name, ClanInvitePolicyDto policy) {
        ClanCreateController clan;
        Await(clan.Refresh(NoCancellation));
        clan.Model().Name = name;
        clan.Model().InvitePolicy = policy;
        Await(clan.CreateClan());
    }
    /// Acts as another player, with a separate ClanController.
    template <class F> void RunAsBob(F action) {
        Service.SetCaller(Bob);
        // The action has to be finished before the caller changes back, or its later requests
        // would count as Ann's. Bob's own controller keeps his clan apart from PlayerClans(),
        // which belongs to Ann.
        Await(action(*BobClanController));
        Service.SetCaller(Ann);
    }
    void NotifyClanUpdate(ClanUpdateKind kind) {
        Host->SendToClient<ZR_MultiplayerCore::CmdUpdateClanDesc>([&](auto& message) { message.UpdateKind = kind; });
        // The number of rounds is fixed, so a chain of requests has to fit into it. Loading a clan
        // and then its chat takes far fewer.
        for (int i = 0; i < 20; ++i) StepUntilAnswered(); // an answer can lead to another request
    }
    /// Waits until the service has answered all requests.
    void StepUntilAnswered() {
        // The configuration itself isn't needed. This request is sent last, so its answer marks
        // the point at which the earlier ones have been answered too. RunPendingWork then lets the
        // code that waited for them continue.
        Await(PlayerClans().LoadConfiguration(NoCancellation));
        RunPendingWork();
    }

    TestClanService Service;
    const base::CancellationToken NoCancellation;
    const int32_t Bob = Service.AddPlayer("Bob"), Ann = Service.AddPlayer("Ann");
    const base::Ref<ZR_Client::Controllers::ClanController> BobClanController =
        base::Make<ZR_Client::Controllers::ClanController>();
};

TEST_F(ClanControllersTest, FoundingAndRenamingOnlyCostGoldIfTheySucceed) {
    Await(PlayerSession().LoadClanAsync(NoCancellation));
    SetGold(1200);
    CreateClan("Wolves", ClanInvitePolicyDto::Open);
    // Founding costs 500: 1200 - 500 = 700.
    EXPECT_EQ(Village().Gold(), 700);
    CurrentClanController clan;
    Await(clan.Refresh(NoCancellation));
    CurrentClanModel& model = clan.Model();
    EXPECT_TRUE(model.ClanExist && model.CanDestroyClan && model.CanEditName && model.CanDistribute);
    EXPECT_FALSE(model.CanLeaveClan) << "the player is the leader";
    EXPECT_FALSE(model.CountryCode->empty());

    // Each row has one reason to be refused. In the third it is the gold: 499 is one less than the
    // price of a new name, and the same name is accepted further down with 700. The last row keeps
    // the current name, so only its message can be at fault.
    const struct {
        const char* Name;
        const char* Message;
        int32_t Gold;
        UIMessageBoardType Board;
    } refusals[] = {
        {"Ra", "", 700, UIMessageBoardType::WrongClanName},
        {" Ravens", "", 700, UIMessageBoardType::WrongClanNameWhiteSpaceAtTheBeginning},
        {"Ravens", "", 499, UIMessageBoardType::NotEnoughGold},
        {"Wolves", "100 €", 700, UIMessageBoardType::WrongClanMessage},
    };
    const std::string greeting = *model.WelcomeMessage;
    for (const auto& [name, message, gold, board] : refusals) {
        SetGold(gold);
        model.Name = name;
        model.WelcomeMessage = message;
        Await(clan.ChangeClan());
        WaitForBoard();
        EXPECT_EQ(GetShownType(), board) << name;
        // A refusal puts both fields back to what the clan really has, even if only one was wrong,
        // so every row starts from the same model.
        EXPECT_EQ(*model.Name, "Wolves");
        EXPECT_EQ(*model.WelcomeMessage, greeting);
        // Without this, the next WaitForBoard could be satisfied by the board of this row.
        Hide();
    }
    // The name is valid and Ann can pay for it, but Bob's clan already has it. Unlike the refusals
    // above, this ends in an exception instead of a board.
    RunAsBob([](auto& clans) { return clans.CreateClan({.Name = "Crows", .CountryCode = "gb"}, {}); });
    SetGold(700);
    model.Name = "Crows";
    EXPECT_THROW(Await(clan.ChangeClan()), ClanValidationException);
    model.WelcomeMessage = "Howl!";
    Await(clan.ChangeClan());
    Await(clan.Refresh(NoCancellation));
    EXPECT_EQ(*model.Name + *model.WelcomeMessage, "WolvesHowl!") << "the name that is already taken isn't sent again";
    // Neither the failed renaming nor the new message costs anything.
    EXPECT_EQ(Village().Gold(), 700);

    model.Name = "Ravens";
    Await(clan.ChangeClan());
    // The new name costs 500: 700 - 500 = 200.
    EXPECT_EQ(Village().Gold(), 200);
    EXPECT_EQ(*model.NameAtServer, "Ravens");

    // The bot raises the number of members to 2, but the leader can still delete the clan, because
    // bots don't count as players here.
    Service.AddBot(model.PlayerClanData->ClanId);
    Await(clan.Refresh(NoCancellation));
    EXPECT_EQ(model.Members->Count(), 2);
    EXPECT_TRUE(model.CanDestroyClan);
    Await(clan.LeaveFromClan(NoCancellation)); // deletes the clan, since its leader is the only player
    EXPECT_FALSE(*model.ClanExist);
    SetGold(700);
    // The controller still holds the model of the deleted clan, so a change has to fail before any
    // gold is taken.
    model.Name = "Crows";
    EXPECT_THROW(Await(clan.ChangeClan()), NotInClanException);
    EXPECT_EQ(*model.Name, "") << "the name of the previous clan isn't shown any more";
    EXPECT_EQ(Village().Gold(), 700);
    // Refreshing without a clan is no error; it just reports that there is none.
    Await(clan.Refresh(NoCancellation));
    EXPECT_FALSE(*model.ClanExist);
}

TEST_F(ClanControllersTest, APlayerFindsAClanAndJoinsIt) {
    Await(PlayerSession().LoadClanAsync(NoCancellation));
    RunAsBob([](auto& clans) {
        return clans.CreateClan({.Name = "Wolves & co", .InvitePolicy = ClanInvitePolicyDto::Open, .CountryCode = "gb"},
                                {});
    });
    ClanSearchController search;
    // Differs from the real name in its case, lacks the end, and contains a space and an
    // ampersand, which must reach the service unharmed.
    search.Model().Name = "wolves &";
    search.Model().OnlyAvailable = true;
    Await(search.SearchClan(NoCancellation));
    ASSERT_EQ(search.Model().Clans->Count(), 1);
    const int32_t clanID = (*search.Model().Clans)[0].Id;

    SomeClanController clan;
    // This call sets which clan the controller shows. The later Refresh without an ID loads the
    // same one again.
    Await(clan.Refresh(clanID, NoCancellation));
    // An open clan is joined directly, so no request to join is offered.
    EXPECT_TRUE(clan.Model().CanJoinClan);
    EXPECT_FALSE(clan.Model().CanSendRequest);
    EXPECT_EQ(*clan.Model().MemberCount, 1);
    Await(clan.JoinClan(NoCancellation));
    Await(clan.Refresh(NoCancellation));
    EXPECT_FALSE(clan.Model().CanJoinClan);
    EXPECT_EQ(*clan.Model().MemberCount, 2);
    // The clan was joined through another controller, and the player's own clan state has to know
    // about it too.
    EXPECT_EQ(PlayerClans().ClanID(), clanID);

    int32_t notificationCount = 0;
    search.Model().PropertyChanged += [&](auto&...) { ++notificationCount; };
    // The search found a single clan, so this ID isn't in the list, and listeners must not be told
    // of a change.
    search.DeleteClan(clanID + 1);
    EXPECT_EQ(notificationCount, 0);
    search.DeleteClan(clanID);
    EXPECT_EQ(notificationCount, 1);
    EXPECT_TRUE(search.Model().Clans->empty());
}

/// Players who are admitted to a clan or expelled see it without reopening a screen.
TEST_F(ClanControllersTest, ChangesByOthersAreShownImmediately) {
    Await(PlayerSession().LoadClanAsync(NoCancellation));
    RunAsBob([](auto& clans) {
        return clans.CreateClan({.Name = "Wolves", .InvitePolicy = ClanInvitePolicyDto::Open, .CountryCode = "gb"}, {});
    });
    CurrentClanController clan;
    Await(clan.Refresh(NoCancellation));
    EXPECT_FALSE(*clan.Model().ClanExist);
    // From here on the model is never refreshed by the test, so whatever changes in it comes from
    // the host's messages.
    clan.SubscribeUpdates();
    RunAsBob([&](auto& clans) { return clans.SendInvite({Ann}, {}); });
    const auto invites = PlayerClans().GetClanInvites(NoCancellation);
    Await(invites);
    // Ann accepts the invitation on another device.
    const auto otherDevice = base::Make<ZR_Client::Controllers::ClanController>();
    // The service's caller is Ann again, so she becomes a member there. PlayerClans() isn't
    // involved and learns of it only from the update below.
    Await(otherDevice->JoinClan({.ClanId = BobClanController->ClanID(), .InviteId = invites.GetResult()[0].Id},
                                NoCancellation));
    EXPECT_FALSE(PlayerClans().InClan());

    std::vector<bool> hasChat;
    PlayerClans().EventOnClanRefresh += [&] { hasChat.push_back(PlayerClans().ChatChannelId().has_value()); };
    NotifyClanUpdate(ClanUpdateKind::Members);
    EXPECT_TRUE(PlayerClans().InClan());
    EXPECT_THAT(hasChat, ElementsAre(false, true)) << "the chat is loaded after the clan";
    EXPECT_TRUE(*clan.Model().ClanExist);
    EXPECT_EQ(*clan.Model().MemberCount, 2);

    RunAsBob([&](auto& clans) { return clans.RemovePlayerFromClan(Ann, {}); });
    NotifyClanUpdate(ClanUpdateKind::Bank);
    EXPECT_FALSE(*clan.Model().ClanExist) << "the refused request for the bank shows that the player was expelled";
    // PlayerClans() ignores updates of the bank, so it still contains the clan.
    Service.RecordRequests(0, base::HttpResponse{.Code = 500}); // the first request fails while two updates arrive
    // Both messages are sent before any pending work runs, so the second arrives while the request
    // caused by the first is still open. It must not be dropped as already handled: that request
    // fails, and only another one can find out that Ann was expelled.
    for (const auto kind : {ClanUpdateKind::Members, ClanUpdateKind::Clan})
        Host->SendToClient<ZR_MultiplayerCore::CmdUpdateClanDesc>([&](auto& message) { message.UpdateKind = kind; });
    RunPendingWork();
    NotifyClanUpdate(ClanUpdateKind::Bank); // only to wait until all requests have been answered
    // Makes sure that the prepared failure hit the loading of the clan and not some other request.
    EXPECT_EQ(Service.RecordedRequests()[0], "GET /metagame/clans/current");
    EXPECT_FALSE(PlayerClans().InClan()) << "the second update has to load the clan again";
}

TEST_F(ClanControllersTest, UnexpectedErrorsShowABoard) {
    // The task has already failed when it is passed on, so the service plays no part in this test.
    const auto makeFailedTask = [](auto error) {
        return Duskel::Async::FaultedValTask<>(std::make_exception_ptr(error));
    };
    const auto getBoard = [&](const Duskel::Async::Task<>& request) {
        const auto result = ClanUtils::TryClanRequest(request, nullptr);
        Await(result);
        // A failed request is reported as false and not thrown, and this includes a cancelled one.
        EXPECT_FALSE(result.GetResult());
        WaitForBoard();
        const auto board = GetShownType();
        // Leaves no board behind that the next call could mistake for its own.
        if (board) Hide();
        return board;
    };
    // An unreadable answer, a refused operation and an unexpected status all lead to the same
    // board.
    EXPECT_EQ(getBoard(makeFailedTask(base::FormatException("not JSON"))), UIMessageBoardType::ClanException);
    EXPECT_EQ(getBoard(makeFailedTask(InvalidClanOperationException())), UIMessageBoardType::ClanException);
    EXPECT_EQ(getBoard(makeFailedTask(ZR_Client::ResponseCodeException({.Code = 422}))),
              UIMessageBoardType::ClanException);
    EXPECT_FALSE(getBoard(makeFailedTask(base::OperationCanceledException()))) << "cancelled requests show no board";
}

}
