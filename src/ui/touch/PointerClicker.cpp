#include "ui/touch/PointerClicker.h"

#include "base/Describe.h"

DESCRIBE(PointerClicker, Base<engine::Component>)
