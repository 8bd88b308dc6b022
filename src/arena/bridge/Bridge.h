#pragma once

#include "app/launch/MainManagerBase.h"
#include "game/data/util/EngineServices.h"

namespace Vevozu::Engine {

/// Connects the logic of battles to the engine.
class Bridge final : public IBridge {
public:
    void Init() override;
    void DeInit() override;

private:
    std::optional<BX::Core::Registered<ZR_Core::IEngineBridge>> m_registered; // registered as long as the bridge exists
};

}
