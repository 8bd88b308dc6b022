/*
 * Registers the fields of the messages about tasks: taking a reward, swapping a daily task, and
 * the host's own updates. The two based on CmdJsonDesc use DESCRIBE, the rest DESCRIBE_WIRE.
 */
#include "protocol/metagame/TaskCommands.h"

#include "base/DescribeWire.h"

namespace ZR_MultiplayerCore {

DESCRIBE_WIRE(CmdTakeTaskRewardDesc, Base<CmdDesc>, TaskID)
DESCRIBE_WIRE(CmdChangeDailyTaskDesc, Base<CmdDesc>, TaskID)
DESCRIBE_WIRE(CmdChangeDailyTaskAnswerDesc, Base<CmdDesc>, TaskIDForDelete, TaskProgressForAdd)

DESCRIBE(CmdCreateTaskDesc, Base<CmdJsonDesc>, TaskProgress)
DESCRIBE_WIRE(CmdUpdateProgressTaskDesc, Base<CmdDesc>, ID, CurrentScore, Failed)
DESCRIBE(CmdUpdateDailyTasksDesc, Base<CmdJsonDesc>, JsonObject, TasksForDelete, TasksForAdd, UpdateChangeCounter)

}
