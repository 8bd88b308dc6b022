/*
 * Packs facts about a battle into a named event and passes it to whichever object is registered as
 * the IHostLog. The three battle methods pick their fields from the battle's data and call
 * SendLogEventToHost, which builds the event through MakeEvent. Enum values are written as text,
 * so a reader of the log needs no table of numbers. Nothing is stored between calls, so the
 * methods need no particular order.
 */
#include "client/battle/session/HostLog.h"

#include "logging/AotLog.h"

using base::Json;

// Flattens the pairs into one list in which names and values alternate. For example, {"bots", 9}
// and {"players", 1} become "bots", 9, "players", 1. A reader depends on that order, so always add
// a name together with its value. Repeated names are not merged.
ZR_Core::LogEventData HostLog::MakeEvent(std::string eventName, const Data& data) {
    ZR_Core::LogEventData event{.EventName = std::move(eventName)};
    for (const auto& [name, value] : data) {
        event.EventData.Add(name);
        event.EventData.Add(value);
    }
    return event;
}

void HostLog::SendLogEventToHost(std::string eventName, const Data& data) {
    auto event = MakeEvent(std::move(eventName), data);
    // The host is looked up again for every event, so it may register or disappear between two
    // events. The event is moved only in this branch, which leaves it whole for the log below.
    if (const auto host = BX::Core::SingletonManual<IHostLog>::Instance())
        host->SendLogEventToHost(std::move(event));
    else
        Aldermoor::Logging::AotLog::Information("Event for the host: {Event}", event);
}

// `totalPlayers` includes the local player: 10 gives 9 bots and 1 player. It must be at least 1,
// or the number of bots becomes negative.
void HostLog::LogSelfHostedBattleStarted(ArenaType arenaType, const Team& team, int32_t totalPlayers,
                                         const BXList<int32_t>& composition) {
    SendLogEventToHost("modern_combat_started", {{"map_id", base::EnumText(arenaType)},
                                                 {"team", base::EnumText(team.TeamUID)},
                                                 {"bots", totalPlayers - 1},
                                                 {"players", 1},
                                                 {"composition", Json::Array(composition.begin(), composition.end())}});
}

// Keeps one entry per element in the order of the list, so a character that occurs twice is listed
// twice. An empty list gives an empty array.
static Json ListOf(const BXList<StatisticsCharacter>& characters) {
    Json::Array list;
    for (const StatisticsCharacter& character : characters)
        list.push_back(Json::Object{{"CharacterType", base::EnumText(character.CharacterType)},
                                    {"Level", character.Level},
                                    {"Value", character.Value}});
    return list;
}

// Here "deaths" is a list with the type, level and value of each character, whereas the results
// event has just their count under the same name.
void HostLog::LogSelfHostedCombatDetails(const PlayerResult& player, int32_t battlePoints) {
    const auto& analytics = player.AnalyticsData;
    SendLogEventToHost("modern_combat_details", {{"spawned", ListOf(analytics.SpawnedCharacters)},
                                                 {"kills", analytics.Kills},
                                                 {"deaths", ListOf(analytics.DeadCharacters)},
                                                 {"switches", analytics.CharacterSwitches},
                                                 {"shocked", analytics.ShockStates},
                                                 {"blocked", analytics.SuccessBlock},
                                                 {"gold", player.Result.ReceivedGold},
                                                 {"silver", player.Result.ReceivedSilver},
                                                 {"battle_points", battlePoints},
                                                 {"trophies", player.Result.ReceivedTrophies}});
}

// Both differences are the player's side minus the enemy's, so a negative number means that the
// enemy was ahead: 300 against 450 gives -150. "rating_change" is the same number that the details
// event calls "trophies".
void HostLog::LogSelfHostedCombatResults(const ZR_Core::BattleResultDesc& battle, const PlayerResult& player,
                                         int32_t battlePoints) {
    const auto& analytics = player.AnalyticsData;
    const auto& result = player.Result;
    SendLogEventToHost("modern_combat_results",
                       {{"team", base::EnumText(analytics.Team)},
                        {"end_reason", base::EnumText(battle.EndReason)},
                        {"team1_win", battle.Team1Win},
                        {"team2_win", battle.Team2Win},
                        {"battle_points", battlePoints},
                        {"rating_change", result.ReceivedTrophies},
                        {"gold_received", result.ReceivedGold},
                        {"silver_received", result.ReceivedSilver},
                        {"pillages", analytics.TotalRobbedBuildings},
                        {"materials", result.ReceivedMaterials},
                        {"runes", result.ReceivedRunes},
                        {"team_rating", analytics.PlayerTeamTrophies},
                        {"enemy_rating", analytics.EnemyTeamTrophies},
                        {"valor_difference", analytics.PlayerTeamValor - analytics.EnemyTeamValor},
                        {"score_difference", analytics.PlayerScore - analytics.EnemyScore},
                        {"score", analytics.PlayerScore},
                        {"drakkars", analytics.AlliedBurnedDrakkars},
                        {"kills", analytics.Kills},
                        {"deaths", analytics.DeadCharacters.Count()},
                        {"team_power", analytics.PlayerTeamMetascore},
                        {"enemy_power", analytics.EnemyTeamMetascore},
                        {"allied_bots", analytics.AlliedBots},
                        {"enemy_bots", analytics.EnemyBots}});
}
