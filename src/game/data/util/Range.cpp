/*
 * Lists Min before Max, since SetMax checks against the stored lower end.
 */
#include "game/data/util/Range.h"

#include "base/Describe.h"

namespace ZR_Core {

DESCRIBE(Range, PROPERTY(Min), PROPERTY(Max))

}
