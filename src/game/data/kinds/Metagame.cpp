#include "game/data/kinds/Arenas.h"
#include "game/data/kinds/PlayerLooks.h"

namespace ZR_Core::Enums {

FLAGS_NAMES(ArenaType)
ENUM_NAMES(AvatarType)
ENUM_NAMES(VIPRingType)
ENUM_NAMES(SmileyType)

// Metagame.h defines both constants as 1, because it doesn't know the names of the values.
static_assert(FirstArena == ArenaType::Lindisfarne && FirstAvatar == AvatarType::Default1);

}
