#include "client/clans/ClanController.h"
#include "client/clans/ClanExceptions.h"
#include "client/clans/ClanService.h"
#include "client/clans/ClanUtils.h"
#include "client/clans/OtherClans.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageSessionTest.h"
#include "protocol/metagame/ClanCommands.h"

using namespace ZR_Client::Clans;
using namespace ZR::MetagameService::Clans;
using testing::ElementsAre;

namespace {

/// A player in their village, and Bob, who is somewhere else.
struct ClanControllersTest : VillageSessionTest {
    void SetGold(int32_t gold) {
        Village().ChangeResourceCount(ResourceType::Premium, gold - Village().Gold(), ResourceChangeReason::Tutorial);
    }
    /// Founds a clan as the current caller of the service.
    void Found(const std::string& name, ClanInvitePolicyDto policy) {
        ClanCreateController clan;
        Await(clan.Refresh(Patient));
        clan.Model().Name = name;
        clan.Model().InvitePolicy = policy;
        Await(clan.CreateClan());
    }
    /// Acts as another player, with a separate ClanController.
    template <class F> void AsBob(F deed) {
        Service.AskAs(Bob);
        Await(deed(*BobsClans));
        Service.AskAs(Ann);
    }
    void TellOf(ClanUpdateKind kind) {
        Host->Say<ZR_MultiplayerCore::CmdUpdateClanDesc>([&](auto& message) { message.UpdateKind = kind; });
        for (int i = 0; i < 20; ++i) GoOnWithService();
    }
    /// Waits until the service has answered all requests.
    void GoOnWithService() {
        Await(PlayersClans().LoadConfiguration(Patient));
        GoOn();
    }

    ClanService Service;
    const base::CancellationToken Patient;
    const int32_t Bob = Service.ComeAs("Bob"), Ann = Service.ComeAs("Ann");
    const base::Ref<ZR_Client::Controllers::ClanController> BobsClans =
        base::Make<ZR_Client::Controllers::ClanController>();
};

TEST_F(ClanControllersTest, FoundingAndRenamingArePaidWhenTheClanIsThere) {
    Await(PlayersSession().LoadClanAsync(Patient));
    SetGold(1200);
    Found("Wolves", ClanInvitePolicyDto::Open);
    EXPECT_EQ(Village().Gold(), 700);
    CurrentClanController clan;
    Await(clan.Refresh(Patient));
    CurrentClanModel& model = clan.Model();
    EXPECT_TRUE(model.ClanExist && model.CanDestroyClan && model.CanEditName && model.CanDistribute);
    EXPECT_FALSE(model.CanLeaveClan) << "he leads it";
    EXPECT_FALSE(model.CountryCode->empty());

    const struct {
        const char* Name;
        const char* Message;
        int32_t Gold;
        UIMessageBoardType Board;
    } refused[] = {
        {"Ra", "", 700, UIMessageBoardType::WrongClanName},
        {" Ravens", "", 700, UIMessageBoardType::WrongClanNameWhiteSpaceAtTheBeginning},
        {"Ravens", "", 499, UIMessageBoardType::NotEnoughGold},
        {"Wolves", "100 €", 700, UIMessageBoardType::WrongClanMessage},
    };
    const std::string greeting = *model.WelcomeMessage;
    for (const auto& [name, message, gold, board] : refused) {
        SetGold(gold);
        model.Name = name;
        model.WelcomeMessage = message;
        Await(clan.ChangeClan());
        Wait();
        EXPECT_EQ(Shown(), board) << name;
        EXPECT_EQ(*model.Name, "Wolves");
        EXPECT_EQ(*model.WelcomeMessage, greeting);
        Hide();
    }
    AsBob([](auto& clans) { return clans.CreateClan({.Name = "Crows", .CountryCode = "gb"}, {}); });
    SetGold(700);
    model.Name = "Crows";
    EXPECT_THROW(Await(clan.ChangeClan()), ClanValidationException);
    model.WelcomeMessage = "Howl!";
    Await(clan.ChangeClan());
    Await(clan.Refresh(Patient));
    EXPECT_EQ(*model.Name + *model.WelcomeMessage, "WolvesHowl!") << "the taken name isn't sent again";
    EXPECT_EQ(Village().Gold(), 700);

    model.Name = "Ravens";
    Await(clan.ChangeClan());
    EXPECT_EQ(Village().Gold(), 200);
    EXPECT_EQ(*model.NameAtServer, "Ravens");

    Await(clan.LeaveFromClan(Patient));
    EXPECT_FALSE(*model.ClanExist);
    SetGold(700);
    model.Name = "Crows";
    EXPECT_THROW(Await(clan.ChangeClan()), NotInClanException);
    EXPECT_EQ(Village().Gold(), 700);
    Await(clan.Refresh(Patient));
    EXPECT_FALSE(*model.ClanExist);
}

TEST_F(ClanControllersTest, APlayerFindsAClanAndJoinsIt) {
    Await(PlayersSession().LoadClanAsync(Patient));
    AsBob([](auto& clans) {
        return clans.CreateClan({.Name = "Wolves & co", .InvitePolicy = ClanInvitePolicyDto::Open, .CountryCode = "gb"},
                                {});
    });
    ClanSearchController search;
    search.Model().Name = "wolves &";
    search.Model().OnlyAvailable = true;
    Await(search.SearchClan(Patient));
    ASSERT_EQ(search.Model().Clans->Count(), 1);
    const int32_t found = (*search.Model().Clans)[0].Id;

    SomeClanController clan;
    Await(clan.Refresh(found, Patient));
    EXPECT_TRUE(clan.Model().CanJoinClan);
    EXPECT_FALSE(clan.Model().CanSendRequest);
    EXPECT_EQ(*clan.Model().MemberCount, 1);
    Await(clan.JoinClan(Patient));
    Await(clan.Refresh(Patient));
    EXPECT_FALSE(clan.Model().CanJoinClan);
    EXPECT_EQ(*clan.Model().MemberCount, 2);
    EXPECT_EQ(PlayersClans().ClanID(), found);

    int32_t told = 0;
    search.Model().PropertyChanged += [&](auto&...) { ++told; };
    search.DeleteClan(found + 1);
    EXPECT_EQ(told, 0);
    search.DeleteClan(found);
    EXPECT_EQ(told, 1);
    EXPECT_TRUE(search.Model().Clans->empty());
}

/// Players who are admitted, get gold or are expelled see it without reopening a screen.
TEST_F(ClanControllersTest, WhatOthersDoIsSeenAtOnce) {
    Await(PlayersSession().LoadClanAsync(Patient));
    AsBob([](auto& clans) {
        return clans.CreateClan({.Name = "Wolves", .InvitePolicy = ClanInvitePolicyDto::Open, .CountryCode = "gb"}, {});
    });
    CurrentClanController clan;
    Await(clan.Refresh(Patient));
    EXPECT_FALSE(*clan.Model().ClanExist);
    clan.SubscribeUpdates();
    AsBob([&](auto& clans) { return clans.SendInvite({Ann}, {}); });
    const auto invites = PlayersClans().GetClanInvites(Patient);
    Await(invites);
    // Another device of Ann's accepts.
    const auto other = base::Make<ZR_Client::Controllers::ClanController>();
    Await(other->JoinClan({.ClanId = BobsClans->ClanID(), .InviteId = invites.GetResult()[0].Id}, Patient));
    EXPECT_FALSE(PlayersClans().InClan());

    std::vector<bool> chats;
    PlayersClans().EventOnClanRefresh += [&] { chats.push_back(PlayersClans().ChatChannelId().has_value()); };
    TellOf(ClanUpdateKind::Members);
    EXPECT_TRUE(PlayersClans().InClan());
    EXPECT_THAT(chats, ElementsAre(false, true)) << "the chat comes after the clan";
    EXPECT_TRUE(*clan.Model().ClanExist);
    EXPECT_EQ(*clan.Model().MemberCount, 2);

    AsBob([&](auto& clans) { return clans.RemovePlayerFromClan(Ann, {}); });
    TellOf(ClanUpdateKind::Bank);
    EXPECT_FALSE(*clan.Model().ClanExist) << "who is in no clan has no bank";
    TellOf(ClanUpdateKind::Clan);
    EXPECT_FALSE(PlayersClans().InClan());
}

TEST_F(ClanControllersTest, WhatNobodyExpectsEndsInABoard) {
    const auto fail = [](auto error) { return Duskel::Async::FaultedValTask<>(std::make_exception_ptr(error)); };
    const auto shown = [&](const Duskel::Async::Task<>& request) {
        const auto end = ClanUtils::TryClanRequest(request, nullptr);
        Await(end);
        EXPECT_FALSE(end.GetResult());
        Wait();
        const auto board = Shown();
        if (board != UIMessageBoardType::ShareReplay) Hide();
        return board;
    };
    EXPECT_EQ(shown(fail(base::FormatException("not JSON"))), UIMessageBoardType::ClanException);
    EXPECT_EQ(shown(fail(InvalidClanOperationException())), UIMessageBoardType::ClanException);
    EXPECT_EQ(shown(fail(ZR_Client::ResponseCodeException({.Code = 422}))), UIMessageBoardType::ClanException);
    EXPECT_EQ(shown(fail(base::OperationCanceledException())), UIMessageBoardType::ShareReplay) << "none";
}

}
