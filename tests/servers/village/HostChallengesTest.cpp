#include "game/balance/BalanceManager.h"
#include "protocol/metagame/ChallengeCommands.h"
#include "protocol/metagame/ContainerCommands.h"
#include "servers/village/HostClient.h"
#include "village/cards/CardsControllerBase.h"
#include "village/challenges/ChallengeController.h"
#include "village/session/GameTime.h"

#include <random>

#include <gmock/gmock.h>

namespace GameServers::test {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAreArray;
using ZR_Core::Managers::BalanceManager;

struct HostChallengesTest : testing::Test, TestServers {
    /// Moves the end of all running challenges into the past.
    void EndChallenges() const { Servers->Realm->Challenges->ShiftEndTimes(-24h * 60); }
};

TEST_F(HostChallengesTest, RewardPlayersWhoWereAwayAtTheEnd) {
    const auto player = AddPlayer("Ann");
    const int32_t ann = player.Info.ID;
    ChallengeService& challenges = *Servers->Realm->Challenges;
    challenges.Tick();
    EndChallenges(); // the next ones have IDs that differ from their types
    for (const auto& challenge : challenges.Of(ann).Challenges) challenges.Join(ann, challenge.ChallengeDesc.ID);
    ZR_Core::VillageActionBattleEndData battle;
    battle.BattleRewardDesc.BattleStatistics.Kills = 1'000;
    battle.BattleRewardDesc.BattleReward.Valor = battle.BattleRewardDesc.BattleReward.Silver = 100'000;
    battle.DeltaStatistics.Set(StatisticsActionType::TotalRobbedBuildings, 1'000);
    const auto results = challenges.AddBattle(ann, battle);
    EndChallenges();

    const int32_t before = GetVillage(player).VillageDesc.Gold;
    ServerConnection connection(*this, player);
    TestVillage copy(*connection.Village, base::Make<CardsControllerBase>());
    const BareClient client(*this, connection, copy);
    connection.Sync();
    const auto& unclaimed = connection.Village->ChallengesInitDesc.ChallengesToTakeReward;
    ASSERT_FALSE(results.empty());
    EXPECT_EQ(unclaimed.Count(), results.Count());
    for (const auto& challenge : unclaimed) {
        EXPECT_TRUE(BalanceManager::Instance().Challenges.ContainsKey(challenge.ChallengeID));
        EXPECT_NE(challenge.ChallengeID, challenge.Result.ChallengeID);
    }
    const int32_t now = GetVillage(player).VillageDesc.Gold;
    EXPECT_GT(now, before);
    EXPECT_EQ(copy.Save().VillageDesc.Gold, now);
    const ServerConnection again(*this, player);
    EXPECT_THAT(again.Village->ChallengesInitDesc.ChallengesToTakeReward, IsEmpty());
    EXPECT_EQ(again.Village->VillageDesc.Gold, now);
}

/// An average player, who joins all challenges and fights four battles a day.
TEST_F(HostChallengesTest, AYearHasChallengesOfEachTypeAndSomeVictories) {
    const int32_t ann = AddPlayer("Ann").Info.ID;
    ChallengeService& challenges = *Servers->Realm->Challenges;
    std::map<int32_t, std::set<ChallengeStatus>> seen; // by type
    std::map<int32_t, int> won, paid;
    int ended = 0, victories = 0;
    challenges.EventChanged += [&](const ChallengeDesc& challenge, bool) {
        seen[challenge.BalanceID].insert(challenge.Status);
        if (challenge.Status == ChallengeStatus::Active) challenges.Join(ann, challenge.ID);
        if (challenge.Status != ChallengeStatus::Closed) return;
        const auto rows = challenges.Leaderboard(challenge.ID, ann);
        const auto* ownRow = rows.Find([&](const auto& row) { return row.AccountID == ann; });
        if (!ownRow) return;
        EXPECT_GT(rows.Count(), 5);
        ++ended;
        victories += !ownRow->ChampionReward.empty();
        paid[challenge.BalanceID] += !ownRow->GetReward().empty();
    };
    std::mt19937 random(5);
    const auto upTo = [&](uint32_t maximum) { return int32_t(random() % (maximum + 1)); };
    for (int hour = 0; hour < 366 * 24; hour += 6, AdvanceTime(6h)) {
        challenges.Tick();
        ZR_Core::VillageActionBattleEndData battle;
        const int32_t kills = battle.BattleRewardDesc.BattleStatistics.Kills = upTo(5), houses = upTo(3) * upTo(1);
        battle.DeltaStatistics.Set(StatisticsActionType::TotalRobbedBuildings, houses);
        battle.BattleRewardDesc.BattleReward.Valor = kills * 100 + upTo(1) * 60;
        battle.BattleRewardDesc.BattleReward.Silver = upTo(360);
        challenges.AddBattle(ann, battle);
    }
    const auto champions = challenges.LastChampions();
    for (const auto& [id, kind] : BalanceManager::Instance().Challenges) {
        if (kind->IsDisabled) continue;
        EXPECT_EQ(seen[id].size(), 4u) << id << " must be announced, run, end and be removed";
        EXPECT_GT(paid[id], 0) << id;
        const auto isOfKind = [id](const auto& champion) { return champion.ChallengeBalanceID == id; };
        if (kind->RegularityType() == ChallengeRegularityType::Regular)
            EXPECT_TRUE(champions.Exists(isOfKind)) << id << " has no champion";
    }
    EXPECT_GT(victories, ended / 20);
    EXPECT_LT(victories, ended / 2);
    EXPECT_GT(challenges.SeasonRank(ChallengeSeasonType::Spring, GameTime().Year(), ann), 0);
}

/// The clock is corrected, and the new time is accepted a day later.
TEST_F(HostChallengesTest, ContinueForPlayersWhoHavePaidWhenTheClockWasAhead) {
    const int32_t ann = AddPlayer("Ann").Info.ID;
    Realm& realm = *Servers->Realm;
    AdvanceTime(100 * 24h);
    realm.Tick();
    JoinActiveChallenges(ann);
    m_clockVillage.World->Clock.ShiftDate(-99 * 24h);
    realm.Tick();
    const base::DateTime wrong = GameTime();
    AdvanceTime(24h);
    realm.Tick();
    EXPECT_LT(GameTime(), wrong);
    int32_t joined = 0;
    for (const auto& [challenge, result] : realm.Challenges->Of(ann).Challenges) {
        EXPECT_LE(challenge.StartDate, GameTime() + 24h * 30);
        joined += result && challenge.Status == ChallengeStatus::Active;
    }
    EXPECT_GT(joined, 0);
}

/// The clock was ahead for one login, which has ended the challenges. The entry fee mustn't be charged again.
TEST_F(HostChallengesTest, ContinueWhenTheyHadEndedTooEarly) {
    const auto player = AddPlayer("Ann");
    const int32_t ann = player.Info.ID;
    ChallengeService& challenges = *Servers->Realm->Challenges;
    challenges.Tick();
    JoinActiveChallenges(ann);
    ZR_Core::VillageActionBattleEndData battle;
    battle.BattleRewardDesc.BattleStatistics.Kills = 1'000;
    battle.BattleRewardDesc.BattleReward.Valor = 100'000;
    const auto results = challenges.AddBattle(ann, battle);
    const auto scores = [&] {
        std::map<int32_t, int32_t> all;
        for (const auto& [challenge, result] : challenges.Of(ann).Challenges)
            if (result && challenge.Status == ChallengeStatus::Active) all[challenge.ID] = result->TotalScore;
        return all;
    };
    AdvanceTime(28h); // the short ones have ended
    challenges.Tick();
    const auto before = scores();
    EXPECT_GT(before.size(), 1u);
    const auto tokens = [&, year = GameTime().Year()] {
        int32_t all = 0;
        for (const auto season : base::EnumValues<ChallengeSeasonType>())
            for (const auto& row : challenges.SeasonLeaderboard(season, year))
                if (row.AccountID == ann) all += row.TotalScore;
        return all;
    };
    const int32_t won = tokens();
    const auto ended = results.FindAll([&](const auto& result) { return !before.contains(result.ChallengeID); });
    ASSERT_FALSE(ended.empty());
    EXPECT_EQ(won, ended.Count() * (1 + 10)) << "one token is for everybody, ten are for the first place";

    m_clockVillage.World->Clock.ShiftDate(60 * 24h);
    ServerConnection(*this, Servers->Accounts->Renew(ann));
    Servers->Realm->Tick();
    EXPECT_NE(scores(), before);
    SetClockBack(60 * 24h);
    AdvanceTime(25h);
    Servers->Realm->Tick();
    EXPECT_EQ(scores(), before);
    EXPECT_EQ(tokens(), won);
    const int32_t gold = GetVillage(player).VillageDesc.Gold;
    EndChallenges();
    EXPECT_EQ(ServerConnection(*this, Servers->Accounts->Renew(ann)).Village->VillageDesc.Gold, gold);
}

TEST_F(HostChallengesTest, PayTheHigherRewardWhenTheyHadEndedTooEarly) {
    const auto player = AddPlayer("Ann");
    const int32_t ann = player.Info.ID;
    ChallengeService& challenges = *Servers->Realm->Challenges;
    challenges.Tick();
    JoinActiveChallenges(ann);
    const auto fight = [&](int32_t kills) {
        ZR_Core::VillageActionBattleEndData battle;
        battle.BattleRewardDesc.BattleStatistics.Kills = kills;
        return challenges.AddBattle(ann, battle);
    };
    const auto first = fight(10);
    ASSERT_FALSE(first.empty());
    m_clockVillage.World->Clock.ShiftDate(60 * 24h);
    ServerConnection(*this, Servers->Accounts->Renew(ann)); // she gets the equivalent
    Servers->Realm->Tick();
    SetClockBack(60 * 24h);
    AdvanceTime(25h);
    Servers->Realm->Tick();
    const auto next = fight(1000);
    ASSERT_FALSE(next.empty()) << "it goes on";
    EXPECT_NE(next[0].GuaranteedReward, first[0].GuaranteedReward);
    EXPECT_FALSE(next[0].GuaranteedRewardTaken);
    EXPECT_TRUE(fight(1)[0].GuaranteedReward == next[0].GuaranteedReward);
}

TEST_F(HostChallengesTest, ThePlayerWinsBeforeBotsWithAsManyPointsAndDeletedAccounts) {
    const int32_t ann = AddPlayer("Ann").Info.ID, gone = AddPlayer("Bob").Info.ID;
    ChallengeService& challenges = *Servers->Realm->Challenges;
    const auto find = [&] {
        challenges.Tick();
        for (const auto& [challenge, result] : challenges.Of(ann).Challenges)
            if (challenge.Status == ChallengeStatus::Active &&
                challenge.RegularChallengeType() == RegularChallengeType::Efficiency)
                return challenge.ID;
        return 0;
    };
    for (int32_t hour = 0; !find() && hour < 30 * 24; ++hour) AdvanceTime(1h);
    const int32_t challenge = find();
    ASSERT_GT(challenge, 0);
    while (challenges.Leaderboard(challenge, ann).empty()) AdvanceTime(1h);
    const int32_t best = challenges.Leaderboard(challenge, ann)[0].CurrentScore;
    for (const auto& [account, kills] : {std::pair(ann, best), {gone, best + 1}}) {
        challenges.Join(account, challenge);
        ZR_Core::VillageActionBattleEndData battle;
        battle.BattleRewardDesc.BattleStatistics.Kills = kills;
        challenges.AddBattle(account, battle);
    }
    Servers->Accounts->Delete(gone);
    EXPECT_EQ(challenges.Leaderboard(challenge, ann)[0].AccountID, ann);
}

/// Clients show the results that have improved since the village was loaded.
TEST_F(HostChallengesTest, PlayersReceiveTheirNewResultsAfterABattle) {
    const auto ann = AddPlayer("Ann");
    ChallengeService& challenges = *Servers->Realm->Challenges;
    challenges.Tick();
    for (const auto& challenge : challenges.Of(ann.Info.ID).Challenges)
        challenges.Join(ann.Info.ID, challenge.ChallengeDesc.ID);
    const auto battle = base::Make<ZR_Core::VillageActionBattleEndData>();
    battle->BattleRewardDesc.BattleReward.Valor = battle->BattleRewardDesc.BattleReward.Silver = 1'000;
    Servers->Realm->Villages->ApplyAction({ann.Info.ID, battle});
    const auto totalScore = std::make_shared<int32_t>(0);
    ServerConnection connection(*this, ann, [&](ServerConnection& entered) {
        entered.HandleMessages<BX::Challenges::Core::CmdUpdateChallengesResultsDesc>([=](auto& message) {
            for (const auto& result : message.ChallengesResultsDescs) *totalScore += result.TotalScore;
        });
    });
    connection.Sync();
    EXPECT_GT(*totalScore, 0);
    for (const auto& [challenge, result] : connection.Village->ChallengesInitDesc.Challenges)
        if (result) EXPECT_EQ(result->TotalScore, 0) << challenge.ID;
}

TEST_F(HostChallengesTest, PlayersWithoutPointsHaveNoRank) {
    const int32_t ann = AddPlayer("Ann").Info.ID;
    ChallengeService& challenges = *Servers->Realm->Challenges;
    challenges.Tick();
    const int32_t challenge = challenges.Of(ann).Challenges[0].ChallengeDesc.ID;
    challenges.Join(ann, challenge);
    const auto rows = challenges.Leaderboard(challenge, ann);
    ASSERT_EQ(rows.Count(), 1) << "bots have none either";
    EXPECT_EQ(rows[0].Place, 0);
}

/// Players are notified once a minute, and when they arrive.
TEST_F(HostChallengesTest, ReportWhoHasTakenTheLead) {
    using namespace ZR::MetagameService;
    const auto ann = AddPlayer("Ann"), bo = AddPlayer("Bob"), cay = AddPlayer("Cay");
    Realm& realm = *Servers->Realm;
    realm.Friends->Invite(ann.Info.ID, cay.Info.ID);
    realm.Friends->Accept(cay.Info.ID, ann.Info.ID);
    realm.Challenges->Tick();
    for (const auto& player : {ann, bo, cay}) JoinActiveChallenges(player.Info.ID);

    std::set<std::string> received;
    const auto listen = [&](ServerConnection& connection, const std::string& name) {
        connection.HandleMessages<ZR_MultiplayerCore::CmdReceiveContainerDesc>([&received, name](auto& message) {
            if (const auto* lost = dynamic_cast<const ChallengeLeadershipLossContainer*>(message.Container.Get()))
                received.insert(name + " has lost to " + lost->LeadPlayer.Name);
            if (const auto* leads = dynamic_cast<const ChallengeFriendLeadContainer*>(message.Container.Get()))
                received.insert(name + "'s friend leads: " + leads->Friend.Name);
        });
    };
    const auto win = [&](const Accounts::Login& player, int32_t multiple) {
        ZR_Core::VillageActionBattleEndData battle;
        battle.BattleRewardDesc.BattleStatistics.Kills = multiple;
        battle.BattleRewardDesc.BattleReward.Valor = battle.BattleRewardDesc.BattleReward.Silver = 100 * multiple;
        battle.DeltaStatistics.Set(StatisticsActionType::TotalRobbedBuildings, multiple);
        realm.Challenges->AddBattle(player.Info.ID, battle);
    };
    ServerConnection caysConnection(*this, cay);
    listen(caysConnection, "Cay");
    std::optional<ServerConnection> annsConnection;
    const auto connectAnn = [&] {
        annsConnection.emplace(*this, ann, [&](ServerConnection& entered) { listen(entered, "Ann"); });
    };
    const auto look = [&] {
        AdvanceTime(61s);
        for (int i = 0; i < 3; ++i) realm.Tick(); // on a slow machine, each one updates a single village
        annsConnection->Sync();
        caysConnection.Sync();
        return std::exchange(received, {});
    };
    connectAnn();
    look();
    win(ann, 10'000);
    EXPECT_THAT(look(), ElementsAre("Cay's friend leads: Ann"));
    win(bo, 20'000);
    EXPECT_THAT(look(), ElementsAre("Ann has lost to Bob"));
    win(ann, 30'000);
    EXPECT_THAT(look(), ElementsAre("Cay's friend leads: Ann"));
    annsConnection.reset();
    win(bo, 40'000);
    connectAnn();
    EXPECT_THAT(look(), ElementsAre("Ann has lost to Bob"));
}

TEST_F(HostChallengesTest, AreTheSameForOnlinePlayers) {
    const auto ann = AddPlayer("Ann");
    ServerConnection connection(*this, ann);
    TestVillage copy(*connection.Village, base::Make<CardsControllerBase>());
    const BareClient client(*this, connection, copy);
    const auto getChallengeIds = [&] { return copy.ChallengeController->Challenges().Keys(); };
    for (int i = 0; i < 3; ++i) {
        { const Store::StoreTransaction transaction(*Servers->Store); } // the host loads the villages again
        EndChallenges();
        connection.Sync();
        EXPECT_FALSE(getChallengeIds().empty());
        EXPECT_THAT(getChallengeIds(),
                    UnorderedElementsAreArray(Servers->Realm->Villages->Modify(ann.Info.ID, [](HostVillage& village) {
                        return village.ChallengeController->Challenges().Keys();
                    })));
    }
    EXPECT_TRUE(connection.IsOpen()) << *connection.DisconnectReason;
}

}
}
