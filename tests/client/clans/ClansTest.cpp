/*
 * Runs the client's clan controllers against servers that the fixture owns, then checks the
 * client's clan helpers on their own. The ClansTest cases give two players a controller each,
 * while the profile holds a single server address and a single token, so the token is switched
 * whenever a player is used. They wait for a request's task to end before they look at its result,
 * its error or the board that it raised. The plain TEST cases need no servers: they pass values to
 * name validation, member permissions, models and emblem GUIDs.
 */
#include "app/profile/Profile.h"
#include "client/clans/ClanController.h"
#include "client/clans/ClanExceptions.h"
#include "client/clans/ClanMemberController.h"
#include "client/clans/ClanUtils.h"
#include "client/village/VillageSessionTest.h"
#include "servers/program/Servers.h"
#include "ui/boards/ClanEmblems.h"

using namespace ZR_Client::Clans;
using namespace ZR::MetagameService::Clans;
using Duskel::Async::Task;
using testing::ElementsAre;
using testing::IsEmpty;
using ZR_Client::NotifyPropertyChanged;
using ZR_Client::Controllers::ClanController;

namespace {

/// Players who use a real clan service.
struct ClansTest : DeviceStorage, BoardTest {
    // Each player has their own controller, so what Ann's client has loaded is unknown to Bob's.
    struct Player {
        explicit Player(const GameServers::Servers& servers, const std::string& name) {
            // The account is registered directly with the servers, not by a request, so the token
            // exists before the client sends anything.
            const auto account = servers.Accounts->Register({.Name = name, .Password = "longship"}).Info;
            Id = account.ID;
            Token = account.Token;
        }
        /// Only one player at a time can send requests.
        ClanController* operator->() {
            // Each call through `Ann->` or `Bob->` passes here before the controller's method
            // runs. Await one player's task before using the other, or the token could change
            // under a request that is still on its way.
            Profile::Instance().AuthenticationSettings.PlayerToken = Token;
            return Clans.Get();
        }
        int32_t Id = 0;
        std::string Token;
        const base::Ref<ClanController> Clans = base::Make<ClanController>();
    };
    ClansTest() {
        // Members are built before this body runs. So Servers already has its address, but the
        // controllers of Ann and Bob are created before the profile gets these settings.
        const auto settings = base::Make<ServerSettings>();
        settings->ApiGatewayUrl = Servers.Url();
        Profile::Instance().AuthenticationSettings.ServerSettings = settings;
    }
    // An error of the task comes out as an exception, which the end of EachFailureHasItsBoard
    // relies on.
    template <class T> T Get(const Task<T>& task) {
        Await(task);
        return task.GetResult();
    }
    /// Returns the name of the task's error, or an empty text.
    std::string GetErrorName(const Task<>& task) {
        try {
            Await(task);
            return "";
        } catch (const base::Exception& error) {
            // The error is caught by reference, so typeid gives the class that was thrown, not
            // base::Exception. Errors of other families pass through and fail the test.
            return base::TypeName(typeid(error));
        }
    }
    // Not const, because tests change the policy or the name before they send it. Each test has a
    // new fixture, so the changes don't reach other tests.
    CreateClanRequest WolvesRequest{.Name = "Wolves", .InvitePolicy = ClanInvitePolicyDto::Open, .CountryCode = "gb"};

    // Has to be declared before the players, whose constructors register accounts here. A single
    // hash iteration keeps registration short.
    const GameServers::Servers Servers{{.Content = "content", .Accounts = {.HashIterations = 1}}};
    Player Ann{Servers, "Ann"}, Bob{Servers, "Bob"};
    const base::CancellationToken NoCancellation;
};

// The steps build on each other: Ann's changes need her to lead the clan, and the refusals for Bob
// need him to lead it while Ann is still a member.
TEST_F(ClansTest, AClanIsFoundedJoinedLedAndLeft) {
    int32_t notificationCount = 0;
    // Added before the first request, so the count of 2 below also shows that LoadConfiguration
    // doesn't notify.
    Ann->EventOnClanRefresh += [&] { ++notificationCount; };
    Await(Ann->LoadConfiguration(NoCancellation));
    EXPECT_EQ(Ann->ConfigurationData.MemberRanks.Count(), 5);
    EXPECT_EQ(Get(Ann->GetCurrentClan(NoCancellation)), std::nullopt);
    EXPECT_EQ(GetErrorName(Ann->CreateClan(WolvesRequest, NoCancellation)), "");
    EXPECT_EQ(notificationCount, 2); // from GetCurrentClan and CreateClan
    const int32_t clan = Ann->ClanID();
    EXPECT_TRUE(Ann->ChatChannelId());

    // Part of the name is enough to find the clan.
    const auto foundClans = Get(Bob->GetClans({{"searchedName", "Wol"}}, NoCancellation));
    ASSERT_EQ(foundClans.Count(), 1);
    EXPECT_EQ(foundClans[0].Id, clan);
    // The clan is open, so Bob is a member at once. In the next test, the same call only leaves a
    // request.
    EXPECT_EQ(GetErrorName(Bob->JoinClan({.ClanId = clan}, NoCancellation)), "");
    EXPECT_EQ(Bob->ChatChannelId(), Ann->ChatChannelId());
    EXPECT_EQ(Get(Bob->GetCurrentClanMember(NoCancellation)).Rank, ClanRankType::Member);
    EXPECT_EQ(Get(Bob->GetClanMembers(clan, NoCancellation)).Count(), 2);
    EXPECT_EQ(Get(Bob->GetClanDetailedMembers(clan, NoCancellation)).Count(), 2);
    EXPECT_EQ(Get(Bob->GetClanStartInfo(clan, NoCancellation)).Clan.Name, "Wolves");
    EXPECT_EQ(Get(Bob->GetCurrentClanStartInfo(NoCancellation)).Members.Count(), 2);

    // The space and the ampersand have to survive the way to the service and back, since Bob reads
    // the name with his own request.
    EXPECT_EQ(GetErrorName(Ann->ChangeClan({.Name = "Ravens & crows"}, NoCancellation)), "");
    EXPECT_EQ(Get(Bob->GetClan(clan, NoCancellation)).Name, "Ravens & crows");
    EXPECT_EQ(Get(Bob->GetClanDetailed(clan, NoCancellation)).MembersCount, 2);
    // Bob becomes a co-leader first, the rank for which the member list offers the leadership (see
    // the table in ClanMembers).
    EXPECT_EQ(GetErrorName(Ann->ChangeClanMemberRank(Bob.Id, {ClanRankType::CoLeader}, NoCancellation)), "");
    EXPECT_EQ(GetErrorName(Ann->TransferClanLeader({Bob.Id}, NoCancellation)), "");
    EXPECT_EQ(Get(Bob->GetCurrentClanMember(NoCancellation)).Rank, ClanRankType::Leader);
    EXPECT_EQ(Get(Bob->GetBank(NoCancellation)).Balance, 0);
    // A leader can't leave while others are in the clan. Ann can leave below, because she no
    // longer leads it.
    EXPECT_EQ(GetErrorName(Bob->LeaveFromClan(NoCancellation)), "ZR_Client.Clans.ClanNotEmptyException");
    EXPECT_EQ(GetErrorName(Bob->RemovePlayerFromClan(Ann.Id, NoCancellation)),
              "ZR_Client.Clans.NotHaveRequiredRolesException");
    EXPECT_EQ(GetErrorName(Ann->LeaveFromClan(NoCancellation)), "");
    // The test doesn't load the clan again, so leaving has to clear the clan and the chat channel
    // in Ann's controller.
    EXPECT_FALSE(Ann->InClan());
    EXPECT_FALSE(Ann->ChatChannelId());
}

TEST_F(ClansTest, InvitationsAndRequestsNeedAnAnswer) {
    // With this policy, joining takes an answer from the clan.
    WolvesRequest.InvitePolicy = ClanInvitePolicyDto::UseJoinRequests;
    Await(Ann->CreateClan(WolvesRequest, NoCancellation));
    EXPECT_THAT(Get(Bob->GetClanInvites(NoCancellation)), IsEmpty());
    EXPECT_FALSE(Get(Ann->AlreadyInvited(Bob.Id, NoCancellation)));
    EXPECT_EQ(GetErrorName(Ann->SendInvite({Bob.Id}, NoCancellation)), "");
    // AlreadyInvited finds the new invitation at once, while HasActiveOutcomingInvite depends on
    // what the controller has loaded. That's why the two differ until GetCurrentClanInvites has
    // run.
    EXPECT_TRUE(Get(Ann->AlreadyInvited(Bob.Id, NoCancellation)));
    EXPECT_FALSE(Ann->HasActiveOutcomingInvite(Bob.Id)) << "the client hasn't loaded the clan's invitations yet";
    Await(Ann->GetCurrentClanInvites(NoCancellation));
    EXPECT_TRUE(Ann->HasActiveOutcomingInvite(Bob.Id));
    const auto invites = Get(Bob->GetClanInvites(NoCancellation));
    ASSERT_EQ(invites.Count(), 1);
    EXPECT_EQ(invites[0].InviterName, "Ann");
    EXPECT_EQ(GetErrorName(Bob->RemoveInvite(invites[0].Id, NoCancellation)), "");
    // The first call used up the invitation, so the same ID is now unknown.
    EXPECT_EQ(GetErrorName(Bob->RemoveInvite(invites[0].Id, NoCancellation)),
              "ZR_Client.Clans.InviteNotFoundException");
    EXPECT_FALSE(Get(Ann->AlreadyInvited(Bob.Id, NoCancellation)));
    // The test hasn't called GetCurrentClanInvites since Bob's refusal, so Ann's controller must
    // have stopped counting the invitation by itself.
    EXPECT_FALSE(Ann->HasActiveOutcomingInvite(Bob.Id)) << "Bob can be invited again";

    const int32_t clan = Ann->ClanID();
    EXPECT_EQ(GetErrorName(Bob->JoinClan({.ClanId = clan}, NoCancellation)), "");
    EXPECT_FALSE(Bob->InClan()) << "the clan hasn't answered";
}

TEST_F(ClansTest, RefusalsHaveAReason) {
    using enum UIMessageBoardType;
    Await(Ann->CreateClan(WolvesRequest, NoCancellation));
    // The actions are functions because each one runs twice, and because `Ann->` and `Bob->` must
    // set the token at the time of the call. An action has to fail the same way both times.
    const struct {
        std::function<Task<>()> Action;
        std::string Error;        ///< the class of the exception, without "Exception"
        UIMessageBoardType Board; ///< the board that the player sees
    } cases[] = {
        {[&] { return Ann->CreateClan(WolvesRequest, NoCancellation); }, "AlreadyInClan", AlreadyInClan},
        {[&] { return Ann->JoinClan({.ClanId = Ann->ClanID()}, NoCancellation); }, "ClanResponse", AlreadyInClan},
        {[&] { return Bob->LeaveFromClan(NoCancellation); }, "NotInClan", NotInClan},
        {[&] { return Bob->GetBank(NoCancellation); }, "NotInClan", NotInClan},
        {[&] { return Bob->GetClan(987, NoCancellation); }, "ClanNotFound", ClanNotFound},
        {[&] { return Ann->ChangeClanMemberRank(Bob.Id, {ClanRankType::Elder}, NoCancellation); }, "MemberNotFound",
         MemberNotFound},
        {[&] { return Ann->TransferClanLeader({Bob.Id}, NoCancellation); }, "MemberNotFound", MemberNotFound},
        {[&] {
             // The bank of a new clan is empty, as the first test shows, yet the refusal is about
             // the recipient and not about the gold.
             return Ann->DistributeGold({.Transfers = {{Bob.Id, 1}}}, NoCancellation);
         },
         "MemberNotFound", MemberNotFound},
        {[&] {
             // This changes the request that the first case also uses, so it has to come last. One
             // letter is below the minimum of three.
             WolvesRequest.Name = "W";
             return Bob->CreateClan(WolvesRequest, NoCancellation);
         },
         "ClanValidation", InvalidSymbolsError},
    };
    for (const auto& [action, error, board] : cases) {
        EXPECT_EQ(GetErrorName(action()), "ZR_Client.Clans." + error + "Exception");
        // The second run checks what the player sees: HandleClanRequest turns the error into a
        // board and returns false instead of throwing.
        EXPECT_FALSE(Get(ClanUtils::HandleClanRequest(action(), nullptr)));
        WaitForBoard();
        EXPECT_EQ(GetShownType(), board);
        // Otherwise the next case could find this board instead of its own.
        Hide();
    }
}

TEST_F(ClansTest, EachFailureHasItsBoard) {
    using enum UIMessageBoardType;
    // Makes a task that has already failed, so the reasons here don't depend on what a service
    // would answer.
    const auto fail = [](std::exception_ptr error) { return Duskel::Async::FaultedValTask<>(error); };
    const auto getBoard = [&](const std::string& reason) {
        EXPECT_FALSE(Get(ClanUtils::HandleClanRequest(fail(std::make_exception_ptr(ClanResponseException(reason))),
                                                      MakeLogger("closed"))));
        WaitForBoard();
        // Read before the tap, which closes the board and so logs "closed". The second wait lets
        // the closing finish before the next board.
        const auto board = GetShownType();
        Tap(0);
        WaitForBoard();
        return board;
    };
    // A reason is understood in quotes, as a number or as bare text, but its capitals matter.
    EXPECT_EQ(getBoard("\"ClanIsFull\""), ClanIsFull);
    EXPECT_EQ(getBoard("5"), ClanIsFull);                                 // the number of the same reason
    EXPECT_EQ(getBoard("clanisfull"), UIMessageBoardType::ClanException); // unknown, because of its small letters
    EXPECT_EQ(getBoard("JoinRequestUnanswered"), ClanNeedWait);
    const ClanValidationException nameTaken(R"({"Errors": ["Another clan already has this name."]})");
    EXPECT_FALSE(Get(ClanUtils::HandleClanRequest(fail(std::make_exception_ptr(nameTaken)), MakeLogger("closed"))));
    WaitForBoard();
    Tap(0);
    WaitForBoard();
    // Four lines come from getBoard and one from the taken name, so each callback ran exactly
    // once.
    EXPECT_THAT(engine::CallLog::PopLines(), ElementsAre("closed", "closed", "closed", "closed", "closed"));
    EXPECT_FALSE(Get(ClanUtils::HandleClanRequest(
        fail(std::make_exception_ptr(ClanResponseException("PlayerIsNotInClan"))), nullptr)));
    WaitForBoard();
    EXPECT_FALSE(Boards().CurrentMessage()) << "the only failure without a board";
    // An empty task counts as a request that succeeded.
    EXPECT_TRUE(Get(ClanUtils::HandleClanRequest({}, nullptr)));
    // Errors that HandleClanRequest doesn't know reach the caller instead of a board.
    for (const auto& unknown : {std::make_exception_ptr(InvalidClanOperationException()),
                                std::make_exception_ptr(ZR_Client::ResponseCodeException({.Code = 422}))})
        EXPECT_ANY_THROW(Get(ClanUtils::HandleClanRequest(fail(unknown), nullptr)));
}

// ---- Without a service

TEST(ClanNames, AreValidated) {
    using enum ClanError;
    // Names have 3 to 20 characters: 20 digits pass and 21 don't. "Ab€" is long enough, so it
    // fails because of the euro sign. Four spaces give the general error, not the one for a space
    // at the beginning.
    const std::pair<const char*, ClanError> cases[] = {
        {"Abc", None},
        {"Ab", WrongClanName},
        {"12345678901234567890", None},
        {"123456789012345678901", WrongClanName},
        {"Ab€", WrongClanName},
        {"    ", WrongClanName},
        {" Abc", WrongClanNameWhiteSpaceAtTheBeginning},
        {"Abc ", WrongClanNameWhiteSpaceAtTheEnd},
    };
    for (const auto& [name, error] : cases) EXPECT_EQ(ClanUtils::AppropriateClanName(name), error) << name;
}

/// Each case has the player's rank, and what they may do with members of each rank, from Member to Leader: promote (+),
/// demote (-), expel (x), or make them the leader (L).
TEST(ClanMembers, CanBeManagedByHigherRanks) {
    using enum ClanRankType;
    // The rank's number is the index into the row. For example, a co-leader's third text is "-":
    // they can demote an elder, but not promote them to co-leader.
    const std::pair<std::optional<ClanRankType>, std::vector<std::string>> cases[] = {
        {Leader, {"+x", "+-", "+-", "-L", ""}},
        {CoLeader, {"+x", "+-", "-", "", ""}},
        {Elder, {"", "", "", "", ""}},
        {std::nullopt, {"", "", "", "", ""}},
    };
    ClanConfigurationData configuration;
    // Only these two ranks get roles, which is why the elder's row is empty.
    for (const ClanRankType rank : {CoLeader, Leader})
        configuration.MemberRanks.Add(
            {.Rank = rank, .Roles = {ClanMemberRole::ChangeMemberRank, ClanMemberRole::ExpelMember}});
    for (const auto& [ownRank, actions] : cases)
        for (const ClanRankType rank : {Member, Recruiter, Elder, CoLeader, Leader}) {
            std::optional<ClanMemberDto> player;
            if (ownRank) player = {.AccountId = 1, .Rank = *ownRank};
            DetailedClanMemberDto member;
            // Neither the player's own account, which is 1, nor a bot.
            member.AccountId = 20'002;
            member.Rank = rank;
            const auto row = ClanFactory::CreateClanMemberController(player, configuration, member, 3);
            const ClanMemberModel& model = row->Model();
            // The signs are always joined in the order + - x L, so the table has to keep to it.
            EXPECT_EQ(std::string(model.CanIncreaseMemberRank ? "+" : "") + (model.CanDecreaseMemberRank ? "-" : "") +
                          (model.CanRemovePlayerFromClan ? "x" : "") + (model.CanTransferClanLeader ? "L" : ""),
                      actions[int(rank)])
                << (ownRank ? base::EnumText(*ownRank) : "not a member") << " and " << base::EnumText(rank);
            EXPECT_EQ(model.PositionInClan, 3);
            member.AccountId = 1001; // a bot
            EXPECT_FALSE(ClanFactory::CreateClanMemberController(player, configuration, member, 3)
                             ->Model()
                             .CanTransferClanLeader);
            member.AccountId = 1;
            const auto ownRow = ClanFactory::CreateClanMemberController(player, configuration, member, 1);
            // Without a player, account 1 is nobody's own row. With one, even a leader can't
            // promote or expel themselves.
            EXPECT_EQ(ownRow->Model().IsLocalPlayer, ownRank.has_value());
            EXPECT_FALSE(ownRow->Model().CanIncreaseMemberRank || ownRow->Model().CanRemovePlayerFromClan);
        }
}

TEST(ClanModels, ReportChangedProperties) {
    CurrentClanModel clan;
    std::vector<std::string> notifications;
    clan.PropertyChanged += [&](NotifyPropertyChanged& model, std::string_view name) {
        EXPECT_EQ(&model, &clan);
        notifications.emplace_back(name);
    };
    // The second pass sets the same values again: the equal name is silent, while the list
    // notifies once more.
    for (int i = 0; i < 2; ++i) {
        clan.Name = "Wolves";
        clan.TreasuryLogsData = {};
        clan.CanEditName = true; // a plain bool, which doesn't notify
    }
    EXPECT_THAT(notifications, ElementsAre("Name", "TreasuryLogsData", "TreasuryLogsData")); // lists aren't compared
    EXPECT_EQ(*ClanCreateModel().InvitePolicy, ClanInvitePolicyDto::Open);
}

TEST(ClanEmblems, AreThreeNumbersInAGuid) {
    // Three different numbers would reveal a swap: 3 is the lower half of 00010003, 1 is its upper
    // half, and 2 fills the next group.
    const base::Guid guid = GuidConverter::IndexesToGuid({3, 1, 2});
    // The text of a GUID starts with a 32-bit number. Its lower half is the first of the three.
    EXPECT_EQ(guid.ToString(), "00010003-0002-0000-0000-000000000000");
    EXPECT_EQ(GuidConverter::GuidToIndexes(guid), (GuidConverter::Indexes{3, 1, 2}));
}

}
