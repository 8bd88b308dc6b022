#pragma once

#include "core/collections/BXList.h"
#include "engine/scene/Component.h"

/// Tells how to steer, until the player has done it for a moment.
class ControlHint : public engine::Component {
public:
    RECORD(ControlHint)

protected:
    /// Whether he does it now.
    virtual bool IsDone() const;

private:
    void OnFrame() override;

    BXList<std::string> _inputs; // any of them
    float _seconds = 0.7f;
    float m_done = 0;
};

/// The same for aiming: a press that finds nobody has taught him nothing.
class AimHint final : public ControlHint {
public:
    RECORD(AimHint)

private:
    bool IsDone() const override;
};
