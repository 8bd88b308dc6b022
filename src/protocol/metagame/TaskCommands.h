#pragma once

#include "game/data/records/Tasks.h"
#include "protocol/core/CmdEventHandler.h"
#include "protocol/core/CommandBases.h"

// The player's tasks, which the village host gives him.

namespace ZR_MultiplayerCore {

/// Client and host take it each for himself.
struct CmdTakeTaskRewardDesc : CmdDesc {
    int32_t TaskID = -1;
    WIRE_RECORD(CmdTakeTaskRewardDesc)
};

/// Another daily task in place of this one.
struct CmdChangeDailyTaskDesc : CmdDesc {
    int32_t TaskID = -1;
    WIRE_RECORD(CmdChangeDailyTaskDesc)
};
struct CmdChangeDailyTaskAnswerDesc : CmdDesc {
    int32_t TaskIDForDelete = -1;
    ZR_Core::TaskProgressDesc TaskProgressForAdd;
    WIRE_RECORD(CmdChangeDailyTaskAnswerDesc)
};

// ---- From the host, unasked

struct CmdCreateTaskDesc : CmdJsonDesc {
    ZR_Core::TaskProgressDesc TaskProgress;
    RECORD(CmdCreateTaskDesc)
};
struct CmdUpdateProgressTaskDesc : CmdDesc {
    int32_t ID = 0;
    int64_t CurrentScore = 0;
    bool Failed = false;
    WIRE_RECORD(CmdUpdateProgressTaskDesc)
};
/// A new day.
struct CmdUpdateDailyTasksDesc : CmdJsonDesc {
    BXList<int32_t> TasksForDelete;
    BXList<ZR_Core::TaskProgressDesc> TasksForAdd;
    bool UpdateChangeCounter = false; ///< the player may change his tasks as often as before
    RECORD(CmdUpdateDailyTasksDesc)
};

}
