#include "servers/lobby/Teams.h"

#include "core/utils/RandomUtils.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/bots/BotGenerator.h"
#include "game/battle/session/TrophiesCalculator.h"
#include "protocol/battle/BattleLoadout.h"
#include "village/buildings/VillageController.h"
#include "village/session/GameTime.h"

namespace GameServers {

using ZR_Core::IsBotAccount;
using ZR_Core::QueueClient;
using ZR_Core::TrophiesCalculator;
using ZR_Core::Managers::BalanceManager;
using ZR_MultiplayerCore::QueueTeams;

/// Returns -1 for players without a group.
static int32_t GroupOf(const Realm& realm, int32_t account) {
    const auto group = realm.Groups->FindByMember(account);
    return group ? group->Desc.BattleGroupID : -1;
}

static QueueClient ClientFor(const Realm& realm, int32_t account) {
    const int32_t group = GroupOf(realm, account);
    return realm.Villages->Modify(account, [group](HostVillage& village) {
        const ZR_Core::PlayerDesc& player = village.PlayerDesc;
        ZR_Core::PlayerDesc card; // other players don't see the rest
        card.AccountID = village.AccountID;
        card.Name = player.Name;
        card.Avatar = player.Avatar;
        card.AvatarUrl = player.AvatarUrl;
        card.CurrentRingType = player.CurrentRingType;
        card.BattlePoints = player.BattlePoints;
        card.LeagueDesc.Trophies = village.LeagueController().Trophies();
        card.BattleGroupID = group;
        card.BattlePassDesc.IsPremium = village.Season->BattlePass->IsPremium();
        return QueueClient(card, MakeBattleLoadout(village)->Metascore);
    });
}

/// Returns a player with the average fame, trophies and metascore. Bots are chosen or created to match this player.
static QueueClient AveragePlayer(const QueueTeams& players) {
    int64_t count = 0, battlePoints = 0, trophies = 0, metascore = 0;
    for (const auto& team : players)
        for (const QueueClient& player : team) {
            count++;
            battlePoints += player.PlayerDesc->BattlePoints;
            trophies += player.PlayerDesc->LeagueDesc.Trophies;
            metascore += player.Metascore;
        }
    ZR_Core::PlayerDesc average;
    average.BattlePoints = int32_t(battlePoints / count);
    average.LeagueDesc.Trophies = int32_t(trophies / count);
    return QueueClient(average, int32_t(metascore / count));
}

/// Creates a bot for a team: the chosen one or, if none was chosen, one of the region's bots who are online, aren't in
/// these teams and have a similar number of trophies. If there is none, creates one that players don't know yet.
static QueueClient NewBot(const Realm& realm, const QueueTeams& teams, const QueueClient& average,
                          std::optional<int32_t> chosen) {
    constexpr size_t MaxCandidates = 6;
    const int32_t trophies = average.PlayerDesc->LeagueDesc.Trophies;
    const auto isInTeam = [&](int32_t account) {
        const auto isSame = [=](const QueueClient& client) { return client.PlayerDesc->AccountID == account; };
        return teams.Exists([&](const auto& team) { return team.Exists(isSame); });
    };
    std::vector<PlayerCard> candidates = realm.Players->Bots();
    std::erase_if(candidates, [&](const PlayerCard& candidate) {
        return chosen ? candidate.AccountId != *chosen : !candidate.IsOnline || isInTeam(candidate.AccountId);
    });
    std::ranges::sort(candidates, {},
                      [&](const PlayerCard& candidate) { return std::abs(candidate.Trophies - trophies); });
    if (candidates.size() > MaxCandidates) candidates.resize(MaxCandidates);

    ZR_Core::BotClientGenerator generator;
    const base::Ref<QueueClient> bot = generator.CreateBotQueueClient(0); // bots have no connection
    int32_t& account = bot->PlayerDesc->AccountID;
    while (realm.Players->Find(account) || isInTeam(account)) account = generator.NextAccountID();
    bot->PlayerDesc->BattlePoints = average.PlayerDesc->BattlePoints;
    // The function also suits trophies: it changes a number by up to 5%.
    bot->PlayerDesc->LeagueDesc.Trophies = ZR_Core::BotClientGenerator::GenerateRandomMetascoreForBot(trophies);
    if (!candidates.empty()) {
        const PlayerCard candidate = BX::Core::RandomUtils::GetRandomElement(candidates);
        account = candidate.AccountId;
        bot->PlayerDesc->Name = candidate.Name;
        bot->PlayerDesc->Avatar = candidate.AvatarType;
        bot->PlayerDesc->BattlePoints = candidate.BattlePoints;
        bot->PlayerDesc->LeagueDesc.Trophies = candidate.Trophies;
        bot->PlayerDesc->BattleGroupID = GroupOf(realm, account);
    }
    bot->Metascore = ZR_Core::BotClientGenerator::GenerateRandomMetascoreForBot(average.Metascore);
    return *bot;
}

QueueTeams MakeTeams(const Realm& realm, const Matchup& matchup) {
    QueueTeams teams;
    for (const auto& side : matchup.Teams) {
        auto& team = teams.Add({});
        for (const int32_t account : side) {
            if (!IsBotAccount(account)) team.Add(ClientFor(realm, account));
        }
    }
    const QueueClient average = AveragePlayer(teams);
    for (int32_t side = 0; side < 2; ++side) // bots that players have brought along
        for (const int32_t account : matchup.Teams[side])
            if (IsBotAccount(account)) teams[side].Add(NewBot(realm, teams, average, account));
    for (auto& team : teams)
        while (team.Count() < SlotsPerSide(matchup.Arena, matchup.Rules)) team.Add(NewBot(realm, teams, average, {}));
    return teams;
}

// ---- The setup for the battle host

/// Returns the trophies of all players on a side.
static BXList<float> TrophiesOf(const BattleSetup& setup, TeamType side) {
    BXList<float> trophies;
    for (const auto& player : setup.Players)
        if (player.SessionInfo->TeamUID == side) trophies.Add(float(player.GameplayInfo->PlayerTrophies));
    return trophies;
}

/// Sets how many trophies each player can win or lose. The battle's host calculates this again, with the same result.
static void SetStakes(const BattleSetup& setup) {
    const auto averageBot = base::Make<ZR_Core::AccountGameplayInfo>();
    averageBot->PlayerTrophies = setup.MeanTrophies();
    std::vector<TrophiesCalculator::Contender> contenders;
    for (const auto& player : setup.Players)
        contenders.push_back({player.SessionInfo->TeamUID, *player.GameplayInfo, false});
    for (const BattleSetup::Bot& bot : setup.Bots) contenders.push_back({bot.Team, *averageBot, true});
    TrophiesCalculator::SetStakes(setup.BattleMode, contenders);
}

BattleSetup MakeBattleSetup(const Realm& realm, const Matchup& matchup, const QueueTeams& teams) {
    BattleSetup setup;
    setup.ArenaType = matchup.Arena;
    setup.BattleMode = matchup.Mode;
    setup.Mods = matchup.Rules;
    setup.FatalityEnabled = CommonAccountExtra.FatalityEnabled;
    // The players' weakest league, which has the highest number. If all players are newcomers, it stays 0.
    setup.Level = 0;
    setup.SeasonNumber = 0;
    for (int32_t side = 0; side < 2; ++side)
        for (const QueueClient& client : teams[side]) {
            const TeamType team = side == 0 ? TeamType::Team1 : TeamType::Team2;
            if (client.IsBot) {
                const ZR_Core::PlayerDesc& bot = *client.PlayerDesc;
                setup.Bots.Add({team, bot.Name, bot.Avatar, bot.AccountID,
                                BalanceManager::Instance().GetPlayerLevelByPoints(bot.BattlePoints)});
                continue;
            }
            const int32_t account = client.PlayerDesc->AccountID;
            BattleSetup::Player player;
            realm.Villages->Modify(account, [&](HostVillage& village) {
                // The battle host sets the number of slots.
                player.SessionInfo =
                    base::Make<ZR_Core::SessionInfoPlayer>(/*isBot*/ false, account, team, /*maxSlots*/ 1);
                player.SessionInfo->SetName(village.PlayerName());
                player.SessionInfo->IsBattlePassPremium = village.Season->BattlePass->IsPremium();
                player.GameplayInfo = MakeBattleLoadout(village);
                player.GameplayInfo->PlayerName = village.PlayerName();
                player.GameplayInfo->BattleGroupID = GroupOf(realm, account);
                BeginRaid(village); // the heroes who stay ashore raid another village during the battle
                setup.VictoriesToday.Add(account, village.ServerData.VictoriesOn(GameTime()));
                setup.Level = std::max(setup.Level, village.LeagueController().LeagueNumber());
                setup.SeasonNumber = std::max(setup.SeasonNumber, village.Season->SeasonNumber());
            });
            setup.Players.Add(std::move(player));
        }
    SetStakes(setup);
    return setup;
}

int32_t FirstTeamWinChance(const BattleSetup& setup) {
    const auto first = TrophiesOf(setup, TeamType::Team1), second = TrophiesOf(setup, TeamType::Team2);
    return first.empty() || second.empty() ? 50 : TrophiesCalculator::CalcWinChance(first, second);
}

}
