/*
 * Describes m_appId in addition to what engine::Component describes.
 */
#include "services/social/SteamManager.h"

#include "base/Describe.h"

DESCRIBE(SteamManager, Base<engine::Component>, m_appId)
