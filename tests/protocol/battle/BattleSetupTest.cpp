/*
 * A battle setup and a battle report are each written to a temporary folder and read back, and the
 * values are compared. The folder is the sole link between writer and reader, so whatever the
 * other side needs has to survive the round trip. Setup, report and replay share it without
 * getting in each other's way.
 */
#include "protocol/battle/BattleSetup.h"

#include "TempFolder.h"
#include "base/File.h"
#include "game/data/kinds/Arenas.h"
#include "game/data/kinds/PlayerLooks.h"

#include <gtest/gtest.h>

TEST(BattleSetup, IsSentToABattleHostWhichReturnsAReport) {
    const TempFolder folder;
    BattleSetup setup;
    setup.BattleID = 7;
    setup.Mods = ZR_Core::BattleModsArenaDesc{.ArenaType = ArenaType::Nemeton};
    BattleSetup::Player ann;
    ann.SessionInfo = base::Make<ZR_Core::SessionInfoPlayer>(false, 20001, TeamType::Team2, 3);
    ann.SessionInfo->SetName("Ann");
    ann.GameplayInfo->SecretKey = "let me in";
    ann.GameplayInfo->PlayerName = "Ann";
    ann.ExitSecretKey = "let me out";
    setup.Players.Add(ann);
    setup.Bots.Add({TeamType::Team1, "Bjorn", AvatarType::Default3});
    setup.VictoriesToday.Add(20001, 2);
    setup.Write(folder.Path);

    const auto read = BattleSetup::Read(folder.Path);
    EXPECT_EQ(read.BattleID, 7);
    EXPECT_EQ(read.Mods->ArenaType, ArenaType::Nemeton);
    const auto& player = read.Players[0];
    EXPECT_EQ(player.SessionInfo->AccountID, 20001);
    EXPECT_EQ(player.SessionInfo->TeamUID, TeamType::Team2);
    EXPECT_EQ(player.SessionInfo->Name(), "Ann");
    EXPECT_EQ(player.SessionInfo->AIs().Count(), 2); // the companions: the player has the first of the 3 slots
    EXPECT_EQ(player.GameplayInfo->SecretKey, "let me in");
    EXPECT_EQ(player.ExitSecretKey, "let me out");
    EXPECT_EQ(read.Bots[0].Name, "Bjorn");
    EXPECT_EQ(read.VictoriesToday[20001], 2);

    // The folder already contains the setup, but that must not be taken for a report. A missing
    // report gives an empty result, not an error.
    EXPECT_FALSE(BattleReport::Read(folder.Path));
    BattleReport report;
    report.BattleID = 7;
    report.Actions.Add({20001, base::Make<ZR_Core::VillageActionBattleEndData>()});
    report.Write(folder.Path);
    const auto storedReport = BattleReport::Read(folder.Path);
    ASSERT_TRUE(storedReport);
    EXPECT_EQ(storedReport->Actions[0].AccountID, 20001);
    // The action is stored through a general reference, so this checks that its concrete type is
    // restored as well.
    EXPECT_EQ(storedReport->Actions[0].Type(), ZR_Core::VillageActionType::BattleEnd);

    const base::Bytes replay = {1, 2, 3};
    BattleReport::WriteReplay(folder.Path, replay);
    // The replay is a file of its own with exactly the given bytes, with no header or encoding
    // around them.
    EXPECT_EQ(base::ReadFile(folder.Path + "/replay"), replay);
}
