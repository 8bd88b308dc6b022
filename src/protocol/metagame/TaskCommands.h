#pragma once

#include "game/data/records/Tasks.h"
#include "protocol/core/CmdEventHandler.h"
#include "protocol/core/CommandBases.h"

// The player's tasks, which are assigned by the village host.

namespace ZR_MultiplayerCore {

/// Both the client and the host apply the reward.
struct CmdTakeTaskRewardDesc : CmdDesc {
    int32_t TaskID = -1;
    WIRE_RECORD(CmdTakeTaskRewardDesc)
};

/// Replaces this daily task with another one.
struct CmdChangeDailyTaskDesc : CmdDesc {
    int32_t TaskID = -1;
    WIRE_RECORD(CmdChangeDailyTaskDesc)
};
struct CmdChangeDailyTaskAnswerDesc : CmdDesc {
    int32_t TaskIDForDelete = -1;
    ZR_Core::TaskProgressDesc TaskProgressForAdd;
    WIRE_RECORD(CmdChangeDailyTaskAnswerDesc)
};

// ---- Sent by the host without a request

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
/// Sent when daily tasks are added or replaced, for example on a new day.
struct CmdUpdateDailyTasksDesc : CmdJsonDesc {
    BXList<int32_t> TasksForDelete;
    BXList<ZR_Core::TaskProgressDesc> TasksForAdd;
    bool UpdateChangeCounter = false; ///< resets how often the player may change tasks
    RECORD(CmdUpdateDailyTasksDesc)
};

}
