/*
 * Checks that received values are tidied up or refused: SetName replaces line breaks and cuts long
 * names, and a hit without finite damage does not get through PunchInfoSyncData.
 */
#include "base/BinaryReader.h"
#include "base/BinaryWriter.h"
#include "game/battle/combat/PunchInfo.h"
#include "game/battle/session/SessionInfo.h"

#include <gtest/gtest.h>

// Data from battle hosts and replays may contain any values.

namespace ZR_Core {
namespace {

TEST(SessionInfoPlayer, HasANameOfOneShortLine) {
    SessionInfoPlayer player;
    player.SetName("a\nYou won!\nb");
    EXPECT_EQ(player.Name(), "a You won! b");
    player.SetName(std::string(300, 'W'));
    EXPECT_EQ(player.Name(), std::string(16, 'W'));
}

TEST(PunchInfo, IsRejectedIfItsDamageIsNotFinite) {
    for (const float damage : {std::numeric_limits<float>::quiet_NaN(), std::numeric_limits<float>::infinity()}) {
        SyncData::PunchInfoSyncData hit;
        hit.DamageDone = damage;
        base::BinaryWriter writer;
        // Writing is expected to work, so the bad value really reaches ReadFrom, which has to
        // refuse it.
        hit.WriteTo(writer);
        base::BinaryReader reader(writer.Written());
        EXPECT_THROW(hit.ReadFrom(reader), base::FormatException);
    }
}

}
}
