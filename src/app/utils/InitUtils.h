#pragma once

#include "core/collections/BXList.h"
#include "engine/scene/Component.h"

#include <unordered_set>

namespace BX::Core::Engine {

/// Keeps track of initialised components, to find those that were never deinitialised.
struct InitUtils {
    using Components = std::unordered_set<engine::Handle<engine::Component>>;

    /// Records that the component is initialised. Throws ArgumentException if it was already.
    static void ValidateInit(engine::Component& component);
    /// Records that the component is no longer initialised. Never throws.
    static void ValidateDeInit(engine::Component& component);
    static bool IsInited(const engine::Handle<engine::Component>& component);

    static const Components& InitedObjects();
    /// Returns components that were destroyed without being deinitialised.
    static BXList<engine::Handle<engine::Component>> NotDeinitedObjects();
};

}
