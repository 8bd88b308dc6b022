#pragma once

#include "arena/HeroAccount.h"
#include "game/data/kinds/Arenas.h"
#include "game/data/kinds/PlayerLooks.h"
#include "protocol/battle/BattleSetup.h"

/// A battle of three against three, with players 20001, 20002 and so on. Player 20001 connects with the key "in 1". The
/// key "out 1" later allows this player to join another battle. The second, fifth and sixth player are in Team2; bots
/// fill all other places. Needs the balance.
inline BattleSetup MakeTestSetup(int32_t players, ArenaType arena = ArenaType::Breendalen) {
    BattleSetup setup{.BattleID = 7, .ArenaType = arena, .SeasonNumber = 12}; // by then, all heroes have been released
    int32_t freePlaces[] = {3, 3};
    for (int32_t i = 1; i <= players; i++) {
        const TeamType team = i == 2 || i > 4 ? TeamType::Team2 : TeamType::Team1;
        BattleSetup::Player player;
        player.SessionInfo = base::Make<ZR_Core::SessionInfoPlayer>(/*isBot*/ false, 20000 + i, team, /*maxSlots*/ 1);
        player.SessionInfo->SetName("Player " + std::to_string(i));
        player.GameplayInfo = MakeHeroAccount(/*IDs start after*/ 20000 + 100 * i, /*battles*/ 100);
        player.GameplayInfo->SecretKey = "in " + std::to_string(i);
        player.GameplayInfo->PlayerName = player.SessionInfo->Name();
        player.ExitSecretKey = "out " + std::to_string(i);
        setup.Players.Add(player);
        freePlaces[IsTeam1(team) ? 0 : 1]--;
    }
    for (const TeamType team : {TeamType::Team1, TeamType::Team2})
        for (int32_t i = 0; i < freePlaces[IsTeam1(team) ? 0 : 1]; i++)
            setup.Bots.Add({team, "Bot " + std::to_string(i), AvatarType::Default1});
    return setup;
}
