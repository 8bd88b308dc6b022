#include "game/battle/session/TargetController.h"

#include "game/characters/TargetTerrain.h"
#include "game/characters/respawn/CharacterRespawnData.h"

#include <gtest/gtest.h>

TEST(TargetController, AssignsOnlyUidsThatFitIntoMessages) {
    TargetController targets;
    TargetTerrain longLived({}), latest({});
    ZR_Core::CharacterRespawnData anyUid; // requests the next free UID
    targets.Register(longLived, anyUid);
    targets.LastTargetUid = TargetController::MaxTargetUid; // despite its name, the next UID to assign
    EXPECT_EQ(targets.ReserveTargetUID(), TargetController::MaxTargetUid);
    targets.Register(latest, anyUid);
    EXPECT_EQ(longLived.UID(), 1u);
    EXPECT_EQ(latest.UID(), 2u); // assignment starts again with the first free UID
}
