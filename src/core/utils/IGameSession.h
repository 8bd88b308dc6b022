#pragma once

namespace BX::Core {

/// A player's session in the village, as it is passed to the session's modules. They have to cast it to use it.
struct IGameSession {
    virtual ~IGameSession() = default;
};

}
