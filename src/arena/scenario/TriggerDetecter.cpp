/*
 * Describes the trigger reporter as a component without fields of its own.
 */
#include "arena/scenario/TriggerDetecter.h"

#include "base/Describe.h"

DESCRIBE(TriggerDetecter, Base<engine::Component>)
