/*
 * Lists the fields that make up the description of VIPStatusIcon.
 */
#include "screens/shared/players/VIPStatusIcon.h"

#include "base/Describe.h"

DESCRIBE(VIPStatusIcon, m_status, m_icons)
