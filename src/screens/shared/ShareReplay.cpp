/*
 * Registers ShareMessage on top of the base settings for reflection.
 */
#include "screens/shared/ShareReplay.h"

#include "base/Describe.h"

DESCRIBE(ShareReplayMessageBoardSettings, Base<ZRMessageBoardPanelSettings>, ShareMessage)
