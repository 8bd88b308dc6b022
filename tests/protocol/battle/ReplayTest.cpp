#include "base/Errors.h"
#include "game/data/kinds/Arenas.h"
#include "protocol/battle/ReplayRecorder.h"

#include <gtest/gtest.h>

namespace ZR_Core {
namespace {

TEST(Replay, IsReadCompletelyOrNotAtAll) {
    ReplayData replay;
    replay.ArenaType = ArenaType::Nemeton;
    for (uint8_t i = 0; i < 100; i++) replay.CmdDescs.Add({i * 0.5f, {0, 0, i, 1, 2, 3, 4}});
    replay.StartGameCmdIndex = 7;
    // Two damaged messages, which must stay as they are. The second is a CmdConnectAnswerDesc (10107): if it weren't
    // damaged, reading would remove the player's key from it.
    replay.CmdDescs.Add({50, {1, 2}});
    replay.CmdDescs.Add({51, {0, 0, 10107 & 0xFF, 10107 >> 8, 0, 0, 1}});
    const base::Bytes file = ReplayUtils::SerializeReplay(replay);
    EXPECT_TRUE(base::AreEqual(ReplayUtils::DeserializeReplay(file), replay));

    EXPECT_THROW(ReplayUtils::DeserializeReplay(base::ByteView(file).first(file.size() / 2)), std::exception);
    replay.StartGameCmdIndex = 102; // beyond the last command
    EXPECT_THROW(ReplayUtils::DeserializeReplay(ReplayUtils::SerializeReplay(replay)), base::FormatException);
}

}
}
