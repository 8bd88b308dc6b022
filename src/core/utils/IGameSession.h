#pragma once

namespace BX::Core {

/// A player's session in the village, as its modules know it.
struct IGameSession {
    virtual ~IGameSession() = default;
};

}
