#pragma once

#include "app/launch/MainManagerBase.h"

namespace Vevozu::Engine {

/// Gives the logic of battles what it needs of the engine.
struct Bridge final : IBridge {
    void Init() override;
    void DeInit() override;
};

}
