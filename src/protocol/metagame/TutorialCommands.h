#pragma once

#include "game/data/records/Tutorial.h"
#include "protocol/core/CommandBases.h"

// The tutorial goes on at the client and at the village host.

namespace ZR_MultiplayerCore {

struct CmdPlayTutorialPackageDesc : CmdDesc {
    int32_t PackageID = -1;
    WIRE_RECORD(CmdPlayTutorialPackageDesc)
};

// Both are about the present screen of the host.

struct CmdFinishTutorialScreenDesc : CmdJsonRequestDesc<CmdResponseDesc> {
    RECORD(CmdFinishTutorialScreenDesc)
};
struct CmdFinishTutorialScreenTrainingBattleDesc : CmdJsonRequestDesc<CmdResponseDesc> {
    ZR_Core::TutorialBattleData TutorialBattleData;
    RECORD(CmdFinishTutorialScreenTrainingBattleDesc)
};

}
