/*
 * Describes the type and sound of an emote by name.
 */
#include "client/hud/emotes/BattleSmiley.h"

#include "base/Describe.h"

DESCRIBE(BattleSmiley, Base<UIBehaviourBase>, m_type, m_sound)
