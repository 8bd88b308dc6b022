#pragma once

#include "app/launch/MainManagerBase.h"
#include "game/data/util/EngineServices.h"

namespace Vevozu::Engine {

/// Gives the logic of battles what it needs of the engine.
class Bridge final : public IBridge {
public:
    void Init() override;
    void DeInit() override;

private:
    std::optional<BX::Core::Registered<ZR_Core::IEngineBridge>> m_registered; // stays as long as the bridge
};

}
