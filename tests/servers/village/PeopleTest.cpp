/*
 * Checks how the region's bots treat a human player in ratings, friendships, battle groups, clans,
 * statistics and chat. Ann's connection sends commands, and its container handler collects the
 * chat messages that come back in ReceivedMessages. Other steps call the servers directly to
 * prepare a state or to read the outcome. The bots react when the realm ticks, not when a command
 * arrives, so a test has to let simulated time pass, mostly through HappensWithinAMinute, before
 * it expects a reaction. Tests that ask repeatedly clear the collected messages first, since an
 * old answer would satisfy the next condition.
 */
#include "protocol/metagame/BattleGroupCommands.h"
#include "protocol/metagame/ChatCommands.h"
#include "protocol/metagame/ClanCommands.h"
#include "protocol/metagame/ContainerCommands.h"
#include "protocol/metagame/FriendCommands.h"
#include "protocol/metagame/RatingCommands.h"
#include "protocol/metagame/StatisticCommands.h"
#include "servers/village/HostClient.h"

#include <gmock/gmock.h>

namespace GameServers::test {
namespace {

using namespace ZR_MultiplayerCore;
using namespace std::chrono_literals;
using testing::HasSubstr;

/// Ann is a new player among the region's bots.
struct PeopleTest : testing::Test, TestServers {
    // The order of these members matters, because they are initialized from top to bottom: AnnId
    // reads Ann, and OwnConnection uses Ann to log in.
    const Accounts::Login Ann = AddPlayer("Ann");
    const int32_t AnnId = Ann.Info.ID;
    /// Makes the bots act whenever the realm ticks.
    const base::Ref<SocialBots> Bots = base::Make<SocialBots>(Servers->Realm, Servers->Content.SocialBots);
    ServerConnection OwnConnection{*this, Ann};
    BXList<ChatRecords::ChatMessageDto> ReceivedMessages;

    PeopleTest() {
        OwnConnection.IgnoreOtherMessages();
        // The handler is registered in the constructor's body, when ReceivedMessages exists. That
        // list is declared after OwnConnection, so it isn't constructed yet while the connection
        // is being set up. Containers that hold something other than a chat message make the cast
        // return null and are skipped.
        OwnConnection.HandleMessages<CmdReceiveContainerDesc>([this](auto& message) {
            if (const auto* chat =
                    dynamic_cast<const ZR::MetagameService::ChatMessageContainer*>(message.Container.Get()))
                ReceivedMessages.Add(chat->Message);
        });
    }
    /// Returns true as soon as the condition is true, or false after a minute.
    bool HappensWithinAMinute(const std::function<bool()>& condition) {
        // The condition is tested before any time passes, so a state left over from an earlier
        // step ends the wait at once. Each round moves the clock, lets the realm and its bots act
        // on the new time, and then syncs so that the resulting messages reach the handlers.
        for (int second = 0; second < 60 && !condition(); ++second) {
            AdvanceTime(1s);
            Servers->Realm->Tick();
            OwnConnection.Sync();
        }
        // The condition is evaluated again here, even if it has just ended the loop. It must
        // therefore give the same result when it is called twice in a row.
        return condition();
    }
    static bool MentionsAnn(const ChatRecords::ChatMessageDto& message) {
        // A message without text, for example one that only carries media, counts as empty and
        // mentions nobody.
        return message.Text.value_or("").find("Ann") != std::string::npos;
    }
    // Returns the first bot that is online, or 0 if there is none. Bots go offline as time passes,
    // so a result from before a long wait may be out of date. Passing an ID as excluded gives a
    // second, different bot.
    int32_t FindActiveBot(int32_t excluded = 0) const {
        for (const PlayerCard& bot : Servers->Players->Bots())
            if (bot.IsOnline && bot.AccountId != excluded) return bot.AccountId;
        return 0;
    }
};

TEST_F(PeopleTest, ArePraisedOnceForABattle) {
    const int32_t bot = FindActiveBot();
    const auto end = base::Make<ZR_Core::VillageActionBattleEndData>();
    // Both IDs must be 7, the number that the ratings below refer to.
    end->BattleID = end->ReplayInfoDesc.BattleId = 7;
    end->ReplayInfoDesc.Team1Accounts = {AnnId}; // battles are stored without their bots
    Servers->Realm->Villages->ApplyAction({AnnId, end});
    // The same like is sent twice for the same battle and receiver. The count of 1 below shows
    // that the repetition was ignored.
    for (int i = 0; i < 2; ++i)
        OwnConnection.Send<CmdRateAccountsDesc>([=](auto& request) {
            request.Descs.Add({.BattleID = 7, .ReceiverAccountID = bot, .Type = RateAccountType::Like});
        });
    const auto card = OwnConnection.SendAndWait<CmdGetPlayerStatisticInfoAnswerDesc, CmdGetPlayerStatisticInfoDesc>(
        [=](auto& request) { request.AccountID = bot; });
    // The text after << is evaluated only when the assertion fails, so the reason is read only if
    // no answer came.
    ASSERT_TRUE(card) << *OwnConnection.DisconnectReason;
    EXPECT_EQ(card->LikesCount, 1);
}

TEST_F(PeopleTest, KeepTheirRatingsAfterTheyHaveSeenThem) {
    Servers->Realm->Villages->Modify(AnnId, [](HostVillage& village) {
        // One rating has been seen and the other hasn't. A count of 2 shows that the host also
        // sends the one that was already viewed.
        for (const bool isViewed : {true, false}) village.ServerData.Ratings.Add({.BattleID = 7, .IsViewed = isViewed});
    });
    const auto ratings = OwnConnection.SendAndWait<CmdRateInfoDesc, CmdGetRateInfoDesc>([](auto&) {});
    ASSERT_TRUE(ratings) << *OwnConnection.DisconnectReason;
    EXPECT_EQ(ratings->Info.Count(), 2);
}

TEST_F(PeopleTest, BecomeFriendsAndJoinGroups) {
    // Excluding the first bot makes sure that these are two different ones: bot will become a
    // friend, and stranger won't.
    const int32_t bot = FindActiveBot(), stranger = FindActiveBot(bot);
    OwnConnection.Send<CmdInviteFriendDesc>([=](auto& request) { request.AccountID = bot; });
    OwnConnection.Sync();
    EXPECT_TRUE(HappensWithinAMinute([&] {
        return Servers->Friends->GetFriendships(AnnId).Friends.FriendIds.Contains(bot);
    })) << *OwnConnection.DisconnectReason;
    OwnConnection.Send<CmdRemoveFriendDesc>([=](auto& request) { request.AccountID = bot; });
    // The second removal refers to a friendship that is already gone. The connection has to
    // survive it, because the next invitation uses the same connection.
    OwnConnection.Send<CmdRemoveFriendDesc>([=](auto& request) { request.AccountID = bot; }); // clicked twice

    // The bot becomes a friend again.
    OwnConnection.Send<CmdInviteFriendDesc>([=](auto& request) { request.AccountID = bot; });
    // The host must have handled the removals before the wait begins. Otherwise, the first check
    // could still find the old friendship, and the test would pass without a new one.
    OwnConnection.Sync();
    EXPECT_TRUE(
        HappensWithinAMinute([&] { return Servers->Friends->GetFriendships(AnnId).Friends.FriendIds.Contains(bot); }));

    OwnConnection.Send<CmdCreateBattleGroupDesc>();
    std::vector<int32_t> members;
    // Collects the accounts that join, in order of arrival. Comparing the whole list at the end
    // also reveals a stranger who joined by mistake.
    OwnConnection.HandleMessages<CmdAcceptInviteInBattleGroupSpecificAccountDesc>(
        [&](auto& message) { members.push_back(message.InvitePlayerDesc.AccountID); });
    // Looks the group up anew on each call, so the conditions see its current state. Without a
    // group, it returns an empty one, which spares the callers a check.
    const auto group = [&] { return Servers->Realm->Groups->FindByMember(AnnId).value_or(BattleGroup()); };
    for (const int32_t invited : {bot, stranger}) {
        const auto answer =
            OwnConnection.SendRequest<CmdInviteInBattleGroupDesc>([=](auto& request) { request.AccountID = invited; });
        ASSERT_TRUE(answer) << *OwnConnection.DisconnectReason;
        EXPECT_EQ(answer->AnswerType, BattleGroupInviteAnswerType::Success);
        // An invitation leaves this list whether it is accepted or declined, so the same wait
        // works for the friend and for the stranger.
        EXPECT_TRUE(HappensWithinAMinute([&] { return group().Inviters.empty(); })) << "the bot answers the invitation";
        // Both bots have to explain themselves in the group's chat and address Ann by name,
        // including the one that declines.
        const auto isAnswer = [&](const auto& message) {
            return message.ChannelId == group().Desc.ChannelID && message.Sender.AccountId == invited &&
                   MentionsAnn(message);
        };
        EXPECT_TRUE(HappensWithinAMinute([&] { return ReceivedMessages.Exists(isAnswer); }));
    }
    EXPECT_THAT(members, testing::ElementsAre(bot)) << "bots who aren't friends decline";
    EXPECT_TRUE(group().Desc.Players[bot].ReadyForBattle);
    for (int i = 0; i < 2; ++i) { // the bot answers each time, since nobody else is in the group
        // Without this, the answer to the first question would also satisfy the wait for the
        // second.
        ReceivedMessages.Clear();
        OwnConnection.Send<CmdSendChannelChatMessageDesc>([&](auto& request) {
            request.ChannelID = group().Desc.ChannelID;
            request.Text = "Are you there?";
        });
        EXPECT_TRUE(HappensWithinAMinute([&] {
            return ReceivedMessages.Exists([&](const auto& message) { return message.Sender.AccountId == bot; });
        }));
    }

    const auto isGroupGone = [&] { return !Servers->Realm->Groups->FindByMember(AnnId); };
    // Steps of a minute keep this long wait to at most 60 ticks. No sync is needed, since the
    // condition reads the realm and not the received messages.
    for (int minutes = 0; minutes < 60 && !isGroupGone(); ++minutes) {
        AdvanceTime(1min);
        Servers->Realm->Tick();
    }
    EXPECT_TRUE(isGroupGone()) << "the bot goes offline after a while";
}

TEST_F(PeopleTest, AnswerThePlayerWhoInvitedThem) {
    const Accounts::Login ben = AddPlayer("Ben");
    // Ben needs a connection of his own, because the host takes the sender of an invitation from
    // the connection.
    ServerConnection benConnection{*this, ben};
    benConnection.IgnoreOtherMessages();
    OwnConnection.Send<CmdCreateBattleGroupDesc>();
    const auto invite = [](ServerConnection& connection, int32_t invited) {
        return connection.SendRequest<CmdInviteInBattleGroupDesc>([=](auto& request) { request.AccountID = invited; });
    };
    ASSERT_TRUE(invite(OwnConnection, ben.Info.ID));
    const ZR_Core::BattleGroupDesc group = Servers->Realm->Groups->FindByMember(AnnId)->Desc;
    // Ben joins through the server directly, without a message from his client. The test is about
    // what happens after he is a member.
    Servers->Realm->GroupActions->Join(ben.Info.ID, group.BattleGroupID);

    const int32_t bot = FindActiveBot();
    ASSERT_TRUE(invite(benConnection, bot));
    // Ann created the group, but Ben sent the invitation, so the bot must name Ben. Ann's
    // connection can observe this because she reads the same group chat.
    EXPECT_TRUE(HappensWithinAMinute([&] {
        return ReceivedMessages.Exists([&](const auto& message) {
            return message.Sender.AccountId == bot && message.Text.value_or("").find("Ben") != std::string::npos;
        });
    }));
}

TEST_F(PeopleTest, LetPlayersIntoTheirClansAndWelcomeThem) {
    constexpr int32_t WinterOars = 2; // only accepts members after a request
    Servers->Accounts->Change(AnnId, [](Account& account) { account.Player.LeagueDesc.Trophies = 2000; });
    // Join fails, but it leaves a request behind. Nothing else in this test asks for membership,
    // so Ann can become a member below only if somebody in the clan accepts that request.
    EXPECT_FALSE(Servers->Clans->Join(AnnId, {.ClanId = WinterOars}));
    EXPECT_TRUE(HappensWithinAMinute([&] { return Servers->Clans->FindByMember(AnnId).has_value(); }));
    const auto isWelcome = [](const auto& message) {
        // A clan's channel number is the first clan channel plus the clan's ID, so this clan uses
        // FirstClanChannel + 2.
        return message.ChannelId == Chats::FirstClanChannel + WinterOars && MentionsAnn(message);
    };
    EXPECT_TRUE(HappensWithinAMinute([&] { return ReceivedMessages.Exists(isWelcome); }));
    const auto isRequest = [](const auto& message) {
        return dynamic_cast<const ChatRecords::ClanJoinRequest*>(message.MediaContent.Get()) != nullptr;
    };
    EXPECT_TRUE(ReceivedMessages.Exists(isRequest)) << "new members must see earlier messages";
}

/// The lesson about clans leads new players to the first clan that the search finds.
TEST_F(PeopleTest, CreateAClanWhenNoneIsOpenToNewPlayers) {
    constexpr int32_t HearthAndAxe = 1;
    // Fills the clan with new players up to the maximum, so that the search can't offer it any
    // more. The loop relies on each Join succeeding, since it ends only when the count reaches the
    // limit.
    while (Servers->Clans->Get(HearthAndAxe).Members.Count() < Servers->Clans->Configuration.MembersMaxCount)
        Servers->Clans->Join(AddPlayer("Player").Info.ID, {.ClanId = HearthAndAxe});
    BXList<ClanRecords::DetailedClanDto> clans;
    // The search is repeated after each simulated second, and clans keeps the latest result. The
    // request carries Ann's token, because the filter depends on which player is asking.
    EXPECT_TRUE(HappensWithinAMinute([&] {
        base::HttpRequest search{.Method = "GET", .Url = "/metagame/clans/?availableForPlayerToJoin=True"};
        search.Headers.Add("Authorization", "Bearer " + Ann.Info.Token);
        clans = base::FromJson<BXList<ClanRecords::DetailedClanDto>>(std::string(Servers->Web.Answer(search).Text()));
        return !clans.empty();
    }));
    ASSERT_EQ(clans.Count(), 1);
    EXPECT_EQ(clans[0].Name, "Hearth and Axe 2");
    EXPECT_TRUE(Servers->Clans->Join(AnnId, {.ClanId = clans[0].Id}));
}

TEST_F(PeopleTest, JoinAClanThatInvitesThem) {
    int32_t bot = 0;
    // There is no break, so the last suitable bot is used. It must be online to react, and without
    // a clan to be able to accept.
    for (const PlayerCard& card : Servers->Players->Bots())
        if (card.IsOnline && !Servers->Clans->FindByMember(card.AccountId)) bot = card.AccountId;
    ASSERT_GT(bot, 0);
    Servers->Realm->Villages->Modify(AnnId, [](HostVillage& village) {
        village.VillageController->ChangeResourceCount(ResourceType::Premium, 10'000, ResourceChangeReason::Clan);
    });
    Servers->Clans->Create(AnnId, {.Name = "Riders", .CountryCode = "gb"});
    Servers->Clans->Invite(AnnId, bot);
    EXPECT_TRUE(HappensWithinAMinute([&] { return Servers->Clans->FindByMember(bot).has_value(); }));
    // The name is looked up once and stored in the lambda. A bot that welcomed itself would be the
    // sender of a text containing its own name.
    const auto isForItself = [&, name = Servers->Players->Find(bot)->Name](const auto& message) {
        return message.Sender.AccountId == bot && message.Text.value_or("").find(name) != std::string::npos;
    };
    // When the bot behaves, the condition stays false and the full minute passes. This gives a
    // wrong welcome time to appear.
    EXPECT_FALSE(HappensWithinAMinute([&] { return ReceivedMessages.Exists(isForItself); })) << "it welcomes itself";
}

/// The bot with the ID 1001 has the most trophies.
TEST_F(PeopleTest, HaveStatisticsThatMatchTheirRank) {
    const auto statistics =
        OwnConnection.SendRequest<CmdGetPlayerStatisticInfoDesc>([](auto& request) { request.AccountID = 1001; });
    ASSERT_TRUE(statistics) << *OwnConnection.DisconnectReason;
    EXPECT_EQ(statistics->VillageStatisticDesc.TotalBestGeneralRank, 1);
    EXPECT_GT(statistics->VillageStatisticDesc.GetStatisticsValue(VillageStatisticsActionType::TotalLevelSmithy), 5);
    EXPECT_EQ(statistics->Characters.Count(), Servers->Players->Find(1001)->CharactersCount);
    // Asks a second time to check that the heroes stay the same and aren't invented anew for each
    // request.
    const auto repeatedStatistics =
        OwnConnection.SendRequest<CmdGetPlayerStatisticInfoDesc>([](auto& request) { request.AccountID = 1001; });
    EXPECT_EQ(repeatedStatistics->Characters[0].Name, statistics->Characters[0].Name);
    const auto count = [&](StatisticsActionType action) { return statistics->StatisticDesc.GetStatisticValue(action); };
    EXPECT_GT(count(StatisticsActionType::TotalBattles), 100);
    EXPECT_GT(count(StatisticsActionType::TotalBattles), count(StatisticsActionType::TotalBattleWins));
    // With 50 kills, for example, the bot must have received more than 5,000 valor, since there
    // are other sources besides slain heroes.
    EXPECT_GT(count(StatisticsActionType::TotalValorReceived), 100 * count(StatisticsActionType::TotalKills))
        << "each slain hero brings 100 valor";
    // A difference of one is accepted: with 40 and 60 kills, totals from 99 to 101 pass.
    EXPECT_NEAR(count(StatisticsActionType::TotalKillsAll),
                count(StatisticsActionType::TotalKills) + count(StatisticsActionType::TotalKilledNPC), 1);
    // The favourite hero in the statistics has to be the first in the list, so the order of
    // Characters matters here.
    EXPECT_EQ(statistics->StatisticDesc.GetLikeCharacter(), statistics->Characters[0].Type);
    EXPECT_EQ(OwnConnection.Village->VillageStatistic.TotalBestGeneralRank, Servers->Realm->Rankings->RankOf(AnnId))
        << "a new player is ranked among them";
}

/// A bot's village starts with the heroes of a new player. They must be replaced even if their number is right.
TEST_F(PeopleTest, HaveOtherHeroesThanNewPlayers) {
    const VillageSessionDesc newVillage = ServerContent("content/server", /*teachesNewcomers*/ true).Village;
    const auto bots = Servers->Players->Bots();
    // Picks a bot that has as many heroes as a newcomer, so that comparing the numbers can't
    // reveal that the stored heroes are the wrong ones. The iterator points into the local list,
    // which must stay alive.
    const auto bot = std::ranges::find(bots, newVillage.Characters.Count(), &PlayerCard::CharactersCount);
    ASSERT_NE(bot, bots.end());
    Servers->StoredVillages->Save(bot->AccountId, newVillage);
    const auto getHeroes = [&] {
        return OwnConnection
            .SendRequest<CmdGetPlayerStatisticInfoDesc>([&](auto& request) { request.AccountID = bot->AccountId; })
            ->Characters;
    };
    const auto heroes = getHeroes();
    // A premium hero shows that the newcomer's heroes, which were saved above, have been replaced.
    EXPECT_TRUE(heroes.Exists([](const auto& hero) { return IsPremiumCharacter(hero.Type); }));
    EXPECT_EQ(getHeroes()[0].DBID, heroes[0].DBID) << "the heroes are created only once";
}

/// The bots greet Ann because she is a new player.
TEST_F(PeopleTest, GreetAnswerAndTalk) {
    // Two separate waits distinguish bots that are silent from bots that talk but don't greet Ann.
    EXPECT_TRUE(HappensWithinAMinute([&] { return !ReceivedMessages.empty(); })) << "the bots don't talk";
    EXPECT_TRUE(HappensWithinAMinute([&] { return ReceivedMessages.Exists(MentionsAnn); }));
    // The bot is chosen after the waits above, so that it is online when Ann addresses it.
    const PlayerCard friendly = *Servers->Players->Find(FindActiveBot());
    // There are two answers about clans. After those, the bot gives others, and finally repeats them.
    for (int i = 0; i < 12; ++i) {
        ReceivedMessages.Clear();
        OwnConnection.Send<CmdSendChannelChatMessageDesc>([&](auto& request) {
            request.ChannelID = Chats::Region;
            // The capitals check that the topic is recognized regardless of case, and the name
            // decides which bot has to answer.
            request.Text = "Where is a CLAN for me, " + friendly.Name + "?";
        });
        // Ann's own question comes back to her too and must not count. In rounds 0 and 1, the
        // answer has to name her; from round 2 on, any message from somebody else is enough.
        const auto isAnswer = [&](const auto& answer) {
            return answer.Sender.AccountId != AnnId && (MentionsAnn(answer) || i > 1);
        };
        ASSERT_TRUE(HappensWithinAMinute([&] { return ReceivedMessages.Exists(isAnswer); })) << i;
        // The later rounds only check that the conversation doesn't dry up, so the wording and the
        // sender are compared just for the first two.
        if (i > 1) continue;
        const auto& answer = *ReceivedMessages.Find(isAnswer);
        EXPECT_THAT(answer.Text.value_or(""), HasSubstr("clan"));
        EXPECT_EQ(answer.Sender.PlayerName, friendly.Name);
    }
}

}
}
