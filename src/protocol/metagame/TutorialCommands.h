#pragma once

#include "game/data/records/Tutorial.h"
#include "protocol/core/CommandBases.h"

// The progress of the tutorial on the client and the village host.

namespace ZR_MultiplayerCore {

struct CmdPlayTutorialPackageDesc : CmdDesc {
    int32_t PackageID = -1;
    WIRE_RECORD(CmdPlayTutorialPackageDesc)
};

// Both messages refer to the host's current screen.

struct CmdFinishTutorialScreenDesc : CmdJsonRequestDesc<CmdResponseDesc> {
    RECORD(CmdFinishTutorialScreenDesc)
};
struct CmdFinishTutorialScreenTrainingBattleDesc : CmdJsonRequestDesc<CmdResponseDesc> {
    ZR_Core::TutorialBattleData TutorialBattleData;
    RECORD(CmdFinishTutorialScreenTrainingBattleDesc)
};

}
