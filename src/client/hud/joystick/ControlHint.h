#pragma once

#include "core/collections/BXList.h"
#include "engine/scene/Component.h"

/// Tells how to steer, until the player has done it for a moment.
class ControlHint final : public engine::Component {
public:
    RECORD(ControlHint)

private:
    void OnFrame() override;

    BXList<std::string> _inputs; // any of them
    float _seconds = 0.7f;
    float m_done = 0;
};
