/*
 * Registers the fields of the tutorial messages; the two about finished screens are JSON requests.
 */
#include "protocol/metagame/TutorialCommands.h"

#include "base/DescribeWire.h"

namespace ZR_MultiplayerCore {

DESCRIBE_WIRE(CmdPlayTutorialPackageDesc, Base<CmdDesc>, PackageID)
DESCRIBE(CmdFinishTutorialScreenDesc, Base<CmdJsonRequestDesc<>>)
DESCRIBE(CmdFinishTutorialScreenTrainingBattleDesc, Base<CmdJsonRequestDesc<>>, TutorialBattleData)

}
