#pragma once

#include "core/collections/BXList.h"
#include "engine/scene/Component.h"

/// A hint about the controls, shown until the player has used them for a moment.
class ControlHint : public engine::Component {
public:
    RECORD(ControlHint)

protected:
    virtual bool AreControlsUsed() const;

private:
    void OnFrame() override;

    BXList<std::string> _inputs; // any of them counts
    float _seconds = 0.7f;
    float m_usedTime = 0;
};

/// For aiming: only counts once it has led to an attack, since the hero doesn't run to enemies who are out of reach.
class AimHint final : public ControlHint {
public:
    RECORD(AimHint)

private:
    bool AreControlsUsed() const override;
};
