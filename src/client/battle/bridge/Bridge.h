#pragma once

namespace Vevozu::Engine {

/// Gives the logic of battles what it needs of the engine. Once for each main manager.
struct Bridge {
    static void Init();
    static void DeInit();
};

}
