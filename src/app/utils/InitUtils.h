#pragma once

#include "core/collections/BXList.h"
#include "engine/scene/Component.h"

#include <unordered_set>

namespace BX::Core::Engine {

/// Knows the components that were initialised, so that those show which went without their DeInit.
struct InitUtils {
    using Components = std::unordered_set<engine::Handle<engine::Component>>;

    /// Throws ArgumentException for one that is initialised already.
    static void ValidateInit(engine::Component& component);
    static void ValidateDeInit(engine::Component& component);
    static bool IsInited(const engine::Handle<engine::Component>& component);

    static const Components& InitedObjects();
    /// Components that are destroyed, and were never ended.
    static BXList<engine::Handle<engine::Component>> NotDeinitedObjects();
};

}
