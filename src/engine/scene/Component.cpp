/*
 * Links a component to its scene object and that object's world: changes of the enabled flag and
 * requests to start or stop routines are passed on to the world, after checks of the component's
 * state.
 */
#include "engine/scene/Component.h"

#include "base/Describe.h"
#include "engine/scene/World.h"
#include "logging/Debug.h"

namespace engine {

DESCRIBE(Component, Base<engine::Object>, Named(m_isEnabled, "enabled"))

SceneObject& Component::GetObject() const {
    if (!m_object) base::ThrowNullReference();
    return *m_object;
}
const std::string& Component::Name() const { return GetObject().Name(); }

void Component::SetOn(bool isEnabled) {
    // Setting the same value again does nothing. Otherwise the flag has already changed when
    // Refresh is called.
    if (std::exchange(m_isEnabled, isEnabled) == isEnabled) return;
    if (m_object) m_object->MarkTreeChanged();
    if (m_object && m_object->m_world) m_object->m_world->Refresh({this});
}

bool Component::IsActiveAndEnabled() const noexcept {
    return m_isEnabled && m_object && m_object->IsActiveInHierarchy();
}

// Ignores m_isEnabled, so a disabled component can still start routines.
bool Component::IsObjectActive() const noexcept {
    return !m_isDying && m_object && !m_object->m_isDying && m_object->m_isActiveInHierarchy;
}

RoutineHandle Component::StartRoutine(AnyRoutine routine) {
    if (IsObjectActive()) return m_object->m_world->StartRoutine(*this, std::move(routine));
    // Name() would throw without an object, hence the check.
    Debug::LogError("A routine can't run on \"" + (m_object ? Name() : "") + "\", which is inactive.", this);
    return {};
}

void Component::StopAllRoutines() {
    if (m_object && m_object->m_world) m_object->m_world->StopRoutines(*this);
}

}
