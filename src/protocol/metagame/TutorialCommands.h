#pragma once

#include "game/data/records/Tutorial.h"
#include "protocol/core/CommandBases.h"

// Sent to the village host when the player starts a tutorial lesson or finishes one of its screens.

namespace ZR_MultiplayerCore {

struct CmdPlayTutorialPackageDesc : CmdDesc {
    int32_t PackageID = -1;
    WIRE_RECORD(CmdPlayTutorialPackageDesc)
};

// These messages don't name the finished screen: it is the one that the host has stored as the current screen.

struct CmdFinishTutorialScreenDesc : CmdJsonRequestDesc<CmdResponseDesc> {
    RECORD(CmdFinishTutorialScreenDesc)
};
struct CmdFinishTutorialScreenTrainingBattleDesc : CmdJsonRequestDesc<CmdResponseDesc> {
    ZR_Core::TutorialBattleData TutorialBattleData;
    RECORD(CmdFinishTutorialScreenTrainingBattleDesc)
};

}
