#pragma once

#include "base/Enum.h"

namespace ZR_MultiplayerCore {

/// The ways to log in; Zelmora is a website with games. An account stores the ones that its player has used
/// successfully.
FLAGS(AuthorizeType, int32_t, PlayerID = 1, PlayerEmail = 2, Facebook = 4, Vkontakte = 8, GameCenter = 16, Zelmora = 32,
      Apple = 64, Token = 128)

}
