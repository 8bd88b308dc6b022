/*
 * Checks how the bots of a region behave towards a player: praise, friendship, battle groups,
 * clans, statistics and chat. Each test plays Ann, who acts through commands on MyLine or directly
 * on Servers. Bots react only as time passes, so a test states what it expects as a condition and
 * lets Within move the clock, the realm and the line until it holds. Chat that arrives on the way
 * gathers in Read, and tests that need a fresh message clear it first.
 */
#include "protocol/metagame/BattleGroupCommands.h"
#include "protocol/metagame/ChatCommands.h"
#include "protocol/metagame/ClanCommands.h"
#include "protocol/metagame/ContainerCommands.h"
#include "protocol/metagame/FriendCommands.h"
#include "protocol/metagame/RatingCommands.h"
#include "protocol/metagame/StatisticCommands.h"
#include "standin/village/HostClient.h"

#include <gmock/gmock.h>

namespace StandIn::test {
namespace {

using namespace ZR_MultiplayerCore;
using namespace std::chrono_literals;
using testing::HasSubstr;

/// Ann, alone among the region's bots.
struct PeopleTest : testing::Test, World {
    // Members are initialised from top to bottom, and the base World before them: Me and MyLine
    // both need the login, so Ann has to stay first.
    const Accounts::Login Ann = Join("Ann");
    const int32_t Me = Ann.Info.ID;
    const base::Ref<People> Neighbours = base::Make<People>(Servers->Realm, Servers->Content.People);
    Line MyLine{*this, Ann};
    // Chat from all channels in order of arrival, so a test has to check the channel or the sender
    // itself.
    BXList<ChatRecords::ChatMessageDto> Read;

    PeopleTest() {
        MyLine.IgnoreTheRest();
        MyLine.On<CmdReceiveContainerDesc>([this](auto& message) {
            // Containers of other kinds make the cast give null and are passed over.
            if (const auto* chat =
                    dynamic_cast<const ZR::MetagameService::ChatMessageContainer*>(message.Container.Get()))
                Read.Add(chat->Message);
        });
    }
    /// Waits for at most a minute.
    bool Within(const std::function<bool()>& isSo) {
        // The condition is tested before the clock moves, so one that already holds costs no time.
        // The last look after the loop still counts what the 60th second brings. As isSo may be
        // called again after it was true, it must not change anything.
        for (int second = 0; second < 60 && !isSo(); ++second) {
            Pass(1s);
            Servers->Realm->Tick();
            MyLine.Sync();
        }
        return isSo();
    }
    static bool Names(const ChatRecords::ChatMessageDto& message) {
        // A message without text counts as empty. The search is for the bare letters, so a name
        // like "Annika" would match too.
        return message.Text.value_or("").find("Ann") != std::string::npos;
    }
    int32_t SomebodyAwake(int32_t other = 0) const {
        // Gives the first bot online that isn't `other`, or 0 if there is none.
        for (const PlayerCard& bot : Servers->Players->Bots())
            if (bot.IsOnline && bot.AccountId != other) return bot.AccountId;
        return 0;
    }
};

TEST_F(PeopleTest, ArePraisedOnceForABattle) {
    const int32_t bot = SomebodyAwake();
    const auto end = base::Make<ZR_Core::VillageActionBattleEndData>();
    // The likes below name battle 7 and this bot as receiver, so the booked battle carries the
    // same number and lists both players in a team.
    end->BattleID = end->ReplayInfoDesc.BattleId = 7;
    end->ReplayInfoDesc.Team1Accounts = {Me, bot};
    Servers->Realm->Villages->Book({Me, end});
    // The same like goes out twice, and the card must show 1 rather than 2.
    for (int i = 0; i < 2; ++i)
        MyLine.Send<CmdRateAccountsDesc>([=](auto& wish) {
            wish.Descs.Add({.BattleID = 7, .ReceiverAccountID = bot, .Type = RateAccountType::Like});
        });
    const auto card = MyLine.Await<CmdGetPlayerStatisticInfoAnswerDesc, CmdGetPlayerStatisticInfoDesc>(
        [=](auto& wish) { wish.AccountID = bot; });
    ASSERT_TRUE(card) << *MyLine.Goodbye;
    EXPECT_EQ(card->LikesCount, 1);
}

TEST_F(PeopleTest, KeepTheirHonourWhenTheyHaveSeenIt) {
    Servers->Realm->Villages->In(Me, [](HostVillage& village) {
        // The two ratings differ only in IsViewed. A count of 2 means that the one already seen is
        // neither left out nor merged with the other.
        for (const bool isViewed : {true, false}) village.Notes.Ratings.Add({.BattleID = 7, .IsViewed = isViewed});
    });
    const auto mine = MyLine.Await<CmdRateInfoDesc, CmdGetRateInfoDesc>([](auto&) {});
    ASSERT_TRUE(mine) << *MyLine.Goodbye;
    EXPECT_EQ(mine->Info.Count(), 2);
}

TEST_F(PeopleTest, BecomeFriendsAndComeIntoTheirGroups) {
    // Only the bot is made a friend. The stranger is chosen to differ from it, and later shows how
    // somebody without that bond reacts to the same invitation.
    const int32_t bot = SomebodyAwake(), stranger = SomebodyAwake(bot);
    MyLine.Send<CmdInviteFriendDesc>([=](auto& wish) { wish.AccountID = bot; });
    MyLine.Sync();
    EXPECT_TRUE(Within([&] { return Servers->Friends->Of(Me).Friends.FriendIds.Contains(bot); })) << *MyLine.Goodbye;
    MyLine.Send<CmdRemoveFriendDesc>([=](auto& wish) { wish.AccountID = bot; });
    MyLine.Send<CmdRemoveFriendDesc>([=](auto& wish) { wish.AccountID = bot; }); // clicked twice

    MyLine.Send<CmdInviteFriendDesc>([=](auto& wish) { wish.AccountID = bot; }); // it was a mistake
    // Within looks at once, so without this Sync it might take the old friendship, not yet
    // removed, for the new one.
    MyLine.Sync();
    EXPECT_TRUE(Within([&] { return Servers->Friends->Of(Me).Friends.FriendIds.Contains(bot); }));

    MyLine.Send<CmdCreateBattleGroupDesc>();
    std::vector<int32_t> members;
    MyLine.On<CmdAcceptInviteInBattleGroupSpecificAccountDesc>(
        [&](auto& message) { members.push_back(message.InvitePlayerDesc.AccountID); });
    // Looked up anew at each call, because the group changes while time passes. If there is none,
    // a default group stands in for it.
    const auto group = [&] { return Servers->Realm->Groups->FindOf(Me).value_or(BattleGroup()); };
    for (const int32_t invited : {bot, stranger}) {
        const auto answer = MyLine.Ask<CmdInviteInBattleGroupDesc>([=](auto& wish) { wish.AccountID = invited; });
        ASSERT_TRUE(answer) << *MyLine.Goodbye;
        EXPECT_EQ(answer->AnswerType, BattleGroupInviteAnswerType::Success);
        // Success only tells that the invitation went out. The decision comes later and takes the
        // invited player off Inviters, whether it is yes or no.
        EXPECT_TRUE(Within([&] { return group().Inviters.empty(); }));
        // All three conditions are needed: bots also talk in other channels, and others may speak
        // in this one.
        const auto saysSo = [&](const auto& message) {
            return message.ChannelId == group().Desc.ChannelID && message.Sender.AccountId == invited && Names(message);
        };
        EXPECT_TRUE(Within([&] { return Read.Exists(saysSo); }));
    }
    // Exactly one acceptance, though both invitations were answered with Success.
    EXPECT_THAT(members, testing::ElementsAre(bot)) << "a stranger has no time";
    EXPECT_TRUE(group().Desc.Players[bot].ReadyForBattle);
    for (int i = 0; i < 2; ++i) { // only the bot could answer
        // Without this, the second round would pass on the answer to the first.
        Read.Clear();
        MyLine.Send<CmdSendChannelChatMessageDesc>([&](auto& wish) {
            wish.ChannelID = group().Desc.ChannelID;
            wish.Text = "Are you there?";
        });
        EXPECT_TRUE(Within([&] { return Read.Exists([&](const auto& one) { return one.Sender.AccountId == bot; }); }));
    }

    const auto hasGone = [&] { return !Servers->Realm->Groups->FindOf(Me); };
    // Within ends after a minute, so this loop goes on by whole minutes for up to an hour. It
    // looks only at the host and needs no Sync.
    for (int minutes = 0; minutes < 60 && !hasGone(); ++minutes) {
        Pass(1min);
        Servers->Realm->Tick();
    }
    EXPECT_TRUE(hasGone()) << "he has to sleep";
}

TEST_F(PeopleTest, LetPlayersIntoTheirClansAndWelcomeThem) {
    constexpr int32_t WinterOars = 2; // only accepts members after a request
    Servers->Accounts->Change(Me, [](Account& account) { account.Player.LeagueDesc.Trophies = 2000; });
    // Join gives false because this clan wants a request first. Ann becomes a member only later,
    // while Within lets time pass.
    EXPECT_FALSE(Servers->Clans->Join(Me, {.ClanId = WinterOars}));
    EXPECT_TRUE(Within([&] { return Servers->Clans->FindOf(Me).has_value(); }));
    // A clan's channel is its ID added to FirstOfClans, here FirstOfClans + 2.
    const auto isWelcome = [](const auto& message) {
        return message.ChannelId == Chats::FirstOfClans + WinterOars && Names(message);
    };
    EXPECT_TRUE(Within([&] { return Read.Exists(isWelcome); }));
    const auto isRequest = [](const auto& message) {
        return dynamic_cast<const ChatRecords::ClanJoinRequest*>(message.MediaContent.Get()) != nullptr;
    };
    // Looks just once, as the request is older than the welcome that has already come. A message
    // without media gives null in the cast and doesn't match.
    EXPECT_TRUE(Read.Exists(isRequest)) << "she doesn't know what was said before she came";
}

TEST_F(PeopleTest, ComeIntoAClanThatInvitesThem) {
    int32_t bot = 0;
    // Goes through all bots and keeps the last one without a clan; 0 means that each has one.
    for (const PlayerCard& one : Servers->Players->Bots())
        if (!Servers->Clans->FindOf(one.AccountId)) bot = one.AccountId;
    ASSERT_GT(bot, 0);
    Servers->Realm->Villages->In(Me, [](HostVillage& village) {
        village.VillageController->ChangeResourceCount(ResourceType::Premium, 10'000, ResourceChangeReason::Clan);
    });
    Servers->Clans->Create(Me, {.Name = "Riders", .CountryCode = "gb"});
    // Names no clan: the invitation is for the one that Ann has just founded, so Create must come
    // first.
    Servers->Clans->Invite(Me, bot);
    EXPECT_TRUE(Within([&] { return Servers->Clans->FindOf(bot).has_value(); }));
}

TEST_F(PeopleTest, HaveFoughtForTheirPlace) {
    const auto first = MyLine.Ask<CmdGetPlayerStatisticInfoDesc>([](auto& wish) { wish.AccountID = 1001; });
    ASSERT_TRUE(first) << *MyLine.Goodbye;
    EXPECT_EQ(first->VillageStatisticDesc.TotalBestGeneralRank, 1);
    EXPECT_GT(first->VillageStatisticDesc.GetStatisticsValue(VillageStatisticsActionType::TotalLevelSmithy), 5);
    EXPECT_EQ(first->Characters.Count(), Servers->Players->Find(1001)->CharactersCount);
    // Asks the same again: the characters must not be made up anew for each question.
    const auto again = MyLine.Ask<CmdGetPlayerStatisticInfoDesc>([](auto& wish) { wish.AccountID = 1001; });
    EXPECT_EQ(again->Characters[0].Name, first->Characters[0].Name);
    const auto count = [&](StatisticsActionType deed) { return first->StatisticDesc.GetStatisticValue(deed); };
    EXPECT_GT(count(StatisticsActionType::TotalBattles), 100);
    // Strictly more battles than wins, so at least one wasn't won.
    EXPECT_GT(count(StatisticsActionType::TotalBattles), count(StatisticsActionType::TotalBattleWins));
}

/// Ann is a new player.
TEST_F(PeopleTest, GreetAnswerAndTalk) {
    EXPECT_TRUE(Within([&] { return !Read.empty(); })) << "nobody has said a word";
    EXPECT_TRUE(Within([&] { return Read.Exists(Names); }));
    const PlayerCard friendly = *Servers->Players->Find(SomebodyAwake());
    // Rounds 0 and 1 are strict: the answer must name Ann, come from the bot she addressed and
    // speak of clans. From round 2 on, any message from somebody else will do.
    for (int i = 0; i < 12; ++i) { // the bot answers again, even after it has used all of its texts
        Read.Clear();
        MyLine.Send<CmdSendChannelChatMessageDesc>([&](auto& wish) {
            wish.ChannelID = Chats::Region;
            // The capitals are on purpose: the answer has to be about clans all the same.
            wish.Text = "Where is a CLAN for me, " + friendly.Name + "?";
        });
        const auto isAnswer = [&](const auto& answer) {
            return answer.Sender.AccountId != Me && (Names(answer) || i > 1);
        };
        ASSERT_TRUE(Within([&] { return Read.Exists(isAnswer); })) << i;
        if (i > 1) continue;
        // Find gives the first match, so no other bot may have answered Ann by name before the one
        // she asked.
        const auto& answer = *Read.Find(isAnswer);
        EXPECT_THAT(answer.Text.value_or(""), testing::AnyOf(HasSubstr("clan"), HasSubstr("Hearth")));
        EXPECT_EQ(answer.Sender.PlayerName, friendly.Name);
    }
}

}
}
