#include "app/profile/Profile.h"
#include "client/clans/ClanController.h"
#include "client/clans/ClanExceptions.h"
#include "client/clans/ClanMemberController.h"
#include "client/clans/ClanUtils.h"
#include "client/village/VillageSessionTest.h"
#include "standin/program/Servers.h"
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
struct ClansTest : OnDevice, BoardTest {
    struct Player {
        explicit Player(const StandIn::Servers& servers, const std::string& name) {
            const auto account = servers.Accounts->Register({.Name = name, .Password = "longship"}).Info;
            Id = account.ID;
            Token = account.Token;
        }
        /// Only one player at a time can send requests.
        ClanController* operator->() {
            Profile::Instance().AuthenticationSettings.PlayerToken = Token;
            return Clans.Get();
        }
        int32_t Id = 0;
        std::string Token;
        const base::Ref<ClanController> Clans = base::Make<ClanController>();
    };
    ClansTest() {
        const auto settings = base::Make<ServerSettings>();
        settings->ApiGatewayUrl = Servers.Url();
        Profile::Instance().AuthenticationSettings.ServerSettings = settings;
    }
    template <class T> T Get(const Task<T>& task) {
        Await(task);
        return task.GetResult();
    }
    /// Returns the name of the task's error, or an empty text.
    std::string EndOf(const Task<>& task) {
        try {
            Await(task);
            return "";
        } catch (const base::Exception& error) {
            return base::TypeName(typeid(error));
        }
    }
    CreateClanRequest Wolves{.Name = "Wolves", .InvitePolicy = ClanInvitePolicyDto::Open, .CountryCode = "gb"};

    const StandIn::Servers Servers{{.Content = "content", .Accounts = {.HashIterations = 1}}};
    Player Ann{Servers, "Ann"}, Bob{Servers, "Bob"};
    const base::CancellationToken Patient;
};

TEST_F(ClansTest, AClanIsFoundedJoinedLedAndLeft) {
    int32_t told = 0;
    Ann->EventOnClanRefresh += [&] { ++told; };
    Await(Ann->LoadConfiguration(Patient));
    EXPECT_EQ(Ann->ConfigurationData.MemberRanks.Count(), 5);
    EXPECT_EQ(Get(Ann->GetCurrentClan(Patient)), std::nullopt);
    EXPECT_EQ(EndOf(Ann->CreateClan(Wolves, Patient)), "");
    EXPECT_EQ(told, 2);
    const int32_t clan = Ann->ClanID();
    EXPECT_TRUE(Ann->ChatChannelId());

    const auto found = Get(Bob->GetClans({{"searchedName", "Wol"}}, Patient));
    ASSERT_EQ(found.Count(), 1);
    EXPECT_EQ(found[0].Id, clan);
    EXPECT_EQ(EndOf(Bob->JoinClan({.ClanId = clan}, Patient)), "");
    EXPECT_EQ(Bob->ChatChannelId(), Ann->ChatChannelId());
    EXPECT_EQ(Get(Bob->GetCurrentClanMember(Patient)).Rank, ClanRankType::Member);
    EXPECT_EQ(Get(Bob->GetClanMembers(clan, Patient)).Count(), 2);
    EXPECT_EQ(Get(Bob->GetClanDetailedMembers(clan, Patient)).Count(), 2);
    EXPECT_EQ(Get(Bob->GetClanStartInfo(clan, Patient)).Clan.Name, "Wolves");
    EXPECT_EQ(Get(Bob->GetCurrentClanStartInfo(Patient)).Members.Count(), 2);

    EXPECT_EQ(EndOf(Ann->ChangeClan({.Name = "Ravens & crows"}, Patient)), "");
    EXPECT_EQ(Get(Bob->GetClan(clan, Patient)).Name, "Ravens & crows");
    EXPECT_EQ(Get(Bob->GetClanDetailed(clan, Patient)).MembersCount, 2);
    EXPECT_EQ(EndOf(Ann->ChangeClanMemberRank(Bob.Id, {ClanRankType::CoLeader}, Patient)), "");
    EXPECT_EQ(EndOf(Ann->TransferClanLeader({Bob.Id}, Patient)), "");
    EXPECT_EQ(Get(Bob->GetCurrentClanMember(Patient)).Rank, ClanRankType::Leader);
    EXPECT_EQ(Get(Bob->GetBank(Patient)).Balance, 0);
    EXPECT_EQ(EndOf(Bob->LeaveFromClan(Patient)), "ZR_Client.Clans.ClanNotEmptyException");
    EXPECT_EQ(EndOf(Bob->RemovePlayerFromClan(Ann.Id, Patient)), "ZR_Client.Clans.NotHaveRequiredRolesException");
    EXPECT_EQ(EndOf(Ann->LeaveFromClan(Patient)), "");
    EXPECT_FALSE(Ann->InClan());
    EXPECT_FALSE(Ann->ChatChannelId());
}

TEST_F(ClansTest, InvitationsAndRequestsFindTheirAnswer) {
    Wolves.InvitePolicy = ClanInvitePolicyDto::UseJoinRequests;
    Await(Ann->CreateClan(Wolves, Patient));
    EXPECT_THAT(Get(Bob->GetClanInvites(Patient)), IsEmpty());
    EXPECT_FALSE(Get(Ann->AlreadyInvited(Bob.Id, Patient)));
    EXPECT_EQ(EndOf(Ann->SendInvite({Bob.Id}, Patient)), "");
    EXPECT_TRUE(Get(Ann->AlreadyInvited(Bob.Id, Patient)));
    EXPECT_FALSE(Ann->HasActiveOutcomingInvite(Bob.Id)) << "nobody has asked";
    Await(Ann->GetCurrentClanInvites(Patient));
    EXPECT_TRUE(Ann->HasActiveOutcomingInvite(Bob.Id));
    const auto invites = Get(Bob->GetClanInvites(Patient));
    ASSERT_EQ(invites.Count(), 1);
    EXPECT_EQ(invites[0].InviterName, "Ann");
    EXPECT_EQ(EndOf(Bob->RemoveInvite(invites[0].Id, Patient)), "");
    EXPECT_EQ(EndOf(Bob->RemoveInvite(invites[0].Id, Patient)), "ZR_Client.Clans.InviteNotFoundException");
    EXPECT_FALSE(Get(Ann->AlreadyInvited(Bob.Id, Patient)));
    EXPECT_FALSE(Ann->HasActiveOutcomingInvite(Bob.Id)) << "he can be invited again";

    const int32_t clan = Ann->ClanID();
    EXPECT_EQ(EndOf(Bob->JoinClan({.ClanId = clan}, Patient)), "");
    EXPECT_FALSE(Bob->InClan()) << "the clan hasn't answered";
}

/// The operation, its error, and the board that the player sees.
TEST_F(ClansTest, RefusalsSayWhy) {
    using enum UIMessageBoardType;
    Await(Ann->CreateClan(Wolves, Patient));
    const struct {
        std::function<Task<>()> Do;
        std::string Failure;
        UIMessageBoardType Board;
    } cases[] = {
        {[&] { return Ann->CreateClan(Wolves, Patient); }, "AlreadyInClan", AlreadyInClan},
        {[&] { return Ann->JoinClan({.ClanId = Ann->ClanID()}, Patient); }, "ClanResponse", AlreadyInClan},
        {[&] { return Bob->LeaveFromClan(Patient); }, "NotInClan", NotInClan},
        {[&] { return Bob->GetBank(Patient); }, "NotInClan", NotInClan},
        {[&] { return Bob->GetClan(987, Patient); }, "ClanNotFound", ClanNotFound},
        {[&] { return Ann->ChangeClanMemberRank(Bob.Id, {ClanRankType::Elder}, Patient); }, "MemberNotFound",
         MemberNotFound},
        {[&] { return Ann->TransferClanLeader({Bob.Id}, Patient); }, "MemberNotFound", MemberNotFound},
        {[&] {
             return Ann->DistributeGold({.Transfers = {{Bob.Id, 1}}}, Patient);
         },
         "MemberNotFound", MemberNotFound},
        {[&] {
             Wolves.Name = "W";
             return Bob->CreateClan(Wolves, Patient);
         },
         "ClanValidation", InvalidSymbolsError},
    };
    for (const auto& [deed, failure, board] : cases) {
        EXPECT_EQ(EndOf(deed()), "ZR_Client.Clans." + failure + "Exception");
        EXPECT_FALSE(Get(ClanUtils::HandleClanRequest(deed(), nullptr)));
        Wait();
        EXPECT_EQ(Shown(), board);
        Hide();
    }
}

TEST_F(ClansTest, EachFailureHasItsBoard) {
    using enum UIMessageBoardType;
    const auto fail = [](std::exception_ptr error) { return Duskel::Async::FaultedValTask<>(error); };
    const auto shown = [&](const std::string& reason) {
        EXPECT_FALSE(Get(ClanUtils::HandleClanRequest(fail(std::make_exception_ptr(ClanResponseException(reason))),
                                                      Note("closed"))));
        Wait();
        const auto board = Shown();
        Tap(0);
        Wait();
        return board;
    };
    EXPECT_EQ(shown("\"ClanIsFull\""), ClanIsFull);
    EXPECT_EQ(shown("5"), ClanIsFull);
    EXPECT_EQ(shown("clanisfull"), UIMessageBoardType::ClanException);
    EXPECT_EQ(shown("JoinRequestUnanswered"), ClanNeedWait);
    const ClanValidationException taken(R"({"Errors": ["Another clan has the name."]})");
    EXPECT_FALSE(Get(ClanUtils::HandleClanRequest(fail(std::make_exception_ptr(taken)), Note("closed"))));
    Wait();
    Tap(0);
    Wait();
    EXPECT_THAT(engine::Diary::Take(), ElementsAre("closed", "closed", "closed", "closed", "closed"));
    EXPECT_FALSE(Get(ClanUtils::HandleClanRequest(
        fail(std::make_exception_ptr(ClanResponseException("PlayerIsNotInClan"))), nullptr)));
    Wait();
    EXPECT_FALSE(Boards().CurrentMessage()) << "all is as the player wants it";
    EXPECT_TRUE(Get(ClanUtils::HandleClanRequest({}, nullptr)));
    for (const auto& unknown : {std::make_exception_ptr(InvalidClanOperationException()),
                                std::make_exception_ptr(ZR_Client::ResponseCodeException({.Code = 422}))})
        EXPECT_ANY_THROW(Get(ClanUtils::HandleClanRequest(fail(unknown), nullptr)));
}

// ---- Without a service

TEST(ClanNames, HaveRules) {
    using enum ClanError;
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

/// The player's rank, and what they may do with members of each rank: promote, demote, expel, or make them leader.
TEST(ClanMembers, MayBeLedByWhoStandsAboveThem) {
    using enum ClanRankType;
    const std::pair<std::optional<ClanRankType>, std::vector<std::string>> cases[] = {
        {Leader, {"+x", "+-", "+-", "-L", ""}},
        {CoLeader, {"+x", "+-", "-", "", ""}},
        {Elder, {"", "", "", "", ""}},
        {std::nullopt, {"", "", "", "", ""}},
    };
    ClanConfigurationData configuration;
    for (const ClanRankType rank : {CoLeader, Leader})
        configuration.MemberRanks.Add(
            {.Rank = rank, .Roles = {ClanMemberRole::ChangeMemberRank, ClanMemberRole::ExpelMember}});
    for (const auto& [own, deeds] : cases)
        for (const ClanRankType rank : {Member, Recruiter, Elder, CoLeader, Leader}) {
            std::optional<ClanMemberDto> player;
            if (own) player = {.AccountId = 1, .Rank = *own};
            DetailedClanMemberDto member;
            member.AccountId = 2;
            member.Rank = rank;
            const auto row = ClanFactory::CreateClanMemberController(player, configuration, member, 3);
            const ClanMemberModel& model = row->Model();
            EXPECT_EQ(std::string(model.CanIncreaseMemberRank ? "+" : "") + (model.CanDecreaseMemberRank ? "-" : "") +
                          (model.CanRemovePlayerFromClan ? "x" : "") + (model.CanTransferClanLeader ? "L" : ""),
                      deeds[int(rank)])
                << (own ? base::EnumText(*own) : "nobody") << " and " << base::EnumText(rank);
            EXPECT_EQ(model.PositionInClan, 3);
            member.AccountId = 1;
            const auto himself = ClanFactory::CreateClanMemberController(player, configuration, member, 1);
            EXPECT_EQ(himself->Model().IsLocalPlayer, own.has_value());
            EXPECT_FALSE(himself->Model().CanIncreaseMemberRank || himself->Model().CanRemovePlayerFromClan);
        }
}

TEST(ClanModels, TellWhatIsNew) {
    CurrentClanModel clan;
    std::vector<std::string> told;
    clan.PropertyChanged += [&](NotifyPropertyChanged& model, std::string_view name) {
        EXPECT_EQ(&model, &clan);
        told.emplace_back(name);
    };
    for (int i = 0; i < 2; ++i) {
        clan.Name = "Wolves";
        clan.TreasuryLogsData = {};
        clan.CanEditName = true;
    }
    EXPECT_THAT(told, ElementsAre("Name", "TreasuryLogsData", "TreasuryLogsData"));
    EXPECT_EQ(*ClanCreateModel().InvitePolicy, ClanInvitePolicyDto::Open);
}

TEST(ClanEmblems, AreThreeNumbersInAGuid) {
    const base::Guid guid = GuidConverter::IndexesToGuid({3, 1, 2});
    EXPECT_EQ(guid.ToString(), "00010003-0002-0000-0000-000000000000");
    EXPECT_EQ(GuidConverter::GuidToIndexes(guid), (GuidConverter::Indexes{3, 1, 2}));
}

}
