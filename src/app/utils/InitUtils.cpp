/*
 * Holds one set of component handles for the whole program. ValidateInit adds to it and
 * ValidateDeInit removes, so a handle that stays behind after its component was destroyed marks a
 * missed deinitialisation.
 */
#include "app/utils/InitUtils.h"

#include "base/Errors.h"

namespace BX::Core::Engine {

static InitUtils::Components& Inited() {
    // Never deleted, so the set can still be used while other static objects are destroyed at
    // exit.
    static auto& inited = *new InitUtils::Components;
    return inited;
}
const InitUtils::Components& InitUtils::InitedObjects() { return Inited(); }

void InitUtils::ValidateInit(engine::Component& component) {
    if (!Inited().insert(component).second)
        throw base::ArgumentException("\"" + component.Name() + "\" is already initialised.", "component");
}
void InitUtils::ValidateDeInit(engine::Component& component) { Inited().erase(component); }
bool InitUtils::IsInited(const engine::Handle<engine::Component>& component) { return Inited().contains(component); }

BXList<engine::Handle<engine::Component>> InitUtils::NotDeinitedObjects() {
    BXList<engine::Handle<engine::Component>> destroyed;
    for (const auto& component : Inited())
        if (!component) destroyed.Add(component);
    return destroyed;
}

}
