/*
 * Describes a component base class that has no described fields.
 */
#include "ui/panels/LoadableUIBehaviour.h"

#include "base/Describe.h"

DESCRIBE(LoadableUIBehaviour, Base<engine::Component>)
