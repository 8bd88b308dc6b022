/*
 * Plays from the village through a finished battle's rewards, an upgrade and a training battle,
 * and compares what the commentator says with the expected lines. The lines arrive through the
 * function Commentator::Say, which adds them to a list. PopLines empties that list, so each check
 * sees only the lines since the previous one, in the order of the events.
 */
#include "client/commentary/Commentator.h"

#include "client/village/VillageUiTest.h"
#include "client/village/actions/BuildingActions.h"
#include "game/battle/session/SessionController.h"
#include "game/battle/world/Drakar.h"
#include "game/battle/world/Keys.h"
#include "game/characters/CharacterManager.h"
#include "village/TestBattle.h"
#include "village/buildings/VillageBuildingsController.h"

namespace {

using testing::ElementsAre;
using testing::MatchesRegex;

/// Records the commentary from the start of the game.
struct CommentaryListener {
    CommentaryListener() {
        // The function keeps a pointer to this listener, so the destructor has to remove it before
        // the listener is gone.
        Commentator::Say = [this](const std::string& line) { Lines.push_back(line); };
    }
    ~CommentaryListener() { Commentator::Say = nullptr; }
    std::vector<std::string> PopLines() { return std::exchange(Lines, {}); }
    std::vector<std::string> Lines;
};

// The listener is the first base, so it's ready before VillageUiTest starts the game and stays
// until that has shut down. Otherwise the opening line about the village would be missed.
struct CommentatorTest : CommentaryListener, VillageUiTest {
    /// Returns a hero of another player.
    CharacterHuman& GetHero(const Team& team) {
        base::Ptr<CharacterHuman> hero;
        // Heroes may appear only after a while, so the game runs until the team has one. IsBot
        // leaves out the player's own hero.
        RunUntil([&] {
            for (const auto& human : Battle().CharacterManager->Objects)
                if (human->TeamUID() == team.TeamUID && human->IsBot()) hero = human;
            return bool(hero);
        });
        return *hero;
    }
    static PunchInfo MakePunch(CharacterHuman& attacker) {
        PunchInfo punch;
        punch.m_valid = true;
        // Meant to be enough to defeat a hero with a single hit.
        punch.m_damageDone = 1e6f;
        punch.m_enemy = &attacker;
        punch.m_enemyDBID = attacker.DBID;
        punch.m_enemyAccountID = attacker.AccountID();
        return punch;
    }
};

TEST_F(CommentatorTest, ReportsOnTheVillageAndABattle) {
    EXPECT_THAT(PopLines(), ElementsAre("Player20001 is at home, with 5,000 silver and 200 gold."));
    TestBattle battle(/*isWon*/ true);
    // The values cover a thousands separator, a negative number and the singular "1 material".
    battle.Reward().BattleReward = {.Silver = 1234, .Trophies = -3, .Materials = {{.Count = 1}}};
    Servers->Realm->Villages->ApplyAction({PlayerSession().AccountID, battle.End});
    // The servers apply the reward, and the client hears of it later. The list was emptied above,
    // so any line is a new one.
    RunUntil([this] { return !Lines.empty(); });
    PlayerActions::BuildingStartUpgrade(Buildings().GetBuilding(VillageBuildingType::Arsenal));
    EXPECT_THAT(PopLines(), ElementsAre("The battle brings 1,234 silver, -3 trophies and 1 material.",
                                        "\"Arsenal\" rises to level 2 for 600 silver."));

    MainManager::Instance()->Workflow().LoadTutorialBattle(BattleMode::Training, ArenaType::Breendalen);
    RunUntil([] { return ClientProgram::IsBattleInState(BattleSessionState::Battle); });
    const Team &own = Session().GetPlayerTeam(), &enemies = Session().GetEnemyTeam();
    CharacterHuman &friendly = GetHero(own), &enemy = GetHero(enemies);
    const auto name = [](const CharacterHuman& hero) {
        return Session().GetSessionInfoPlayerByAccount(hero.AccountID())->Name();
    };
    // The enemy burns a ship of the player's team, hence "0 to 1" in the last line.
    Battle().DrakarManager->GetCharacterDrakar(friendly)->OnBreak(MakePunch(enemy), /*sync*/ false);
    InteractivObjectManagerExtensions::OpenAllGates(*Battle().InteractivObjectManager);
    PunchInfo blow = MakePunch(friendly);
    // The commentator has to find the attacker's name through the other fields of the punch.
    blow.m_enemyAccountID = -1; // strikes don't set the account
    enemy.TakeHit(blow);
    Session().SessionController->SetTeamWin(own.TeamUID, BattleEndReason::TimeLeftScore);
    // The time has a single digit for the minutes, so the pattern holds for the first ten minutes
    // of a battle. The lines are regular expressions, so their brackets and full stops are
    // escaped.
    const auto isBattleLine = [](const std::string& line) { return MatchesRegex("  [0-9]:[0-9][0-9]  " + line); };
    EXPECT_THAT(
        PopLines(),
        ElementsAre(MatchesRegex("A battle in Breendalen: Player20001, \\w+ and \\w+ against \\w+, \\w+ and \\w+\\."),
                    isBattleLine(name(enemy) + " \\(enemy\\) burns the ship of " + name(friendly) + "\\."),
                    isBattleLine("The gates are open\\."),
                    isBattleLine(name(friendly) + " defeats a hero of " + name(enemy) + " \\(enemy\\)\\."),
                    isBattleLine("Victory: valour [0-9]+ to [0-9]+, ships burned 0 to 1\\.")));
}

}
