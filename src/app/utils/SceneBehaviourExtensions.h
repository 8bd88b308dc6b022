#pragma once

#include "engine/scene/Component.h"

struct SceneBehaviourExtensions {
    /// For logs: "/Village/Door (Door) (Door) ( HashCode = 5210)". Works for a destroyed component too.
    static std::string GetFullName(const engine::Handle<engine::Component>& component);
};
