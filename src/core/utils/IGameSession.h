#pragma once

namespace BX::Core {

/// A player's session in the village, as the village's modules see it.
struct IGameSession {
    virtual ~IGameSession() = default;
};

}
