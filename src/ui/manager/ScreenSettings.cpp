/*
 * Describes the fields of the screen settings; the current variant's index is left out.
 */
#include "ui/manager/ScreenSettings.h"

#include "base/Describe.h"
#include "ui/screens/PanelType.h"

DESCRIBE(ExperimentalUIConfig::Item, PanelType, Variants)
DESCRIBE(ExperimentalUIConfig, Base<engine::Asset>, _items)
DESCRIBE(NewsAnnouncerSettings, Base<engine::Asset>, _showMessageBoard)
