/*
 * Opens single widgets to input and later returns them to their earlier state. Unlock records that
 * state in m_previousStates, and Restore applies and forgets it. The overloads with a key remember
 * the control in m_byKey and then take the same path.
 */
#include "tutorial/steps/UnlockedControls.h"

#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Selectable.h"
#include "tutorial/steps/ITutorialManager.h"
#include "ui/locks/InputLocker.h"
#include "ui/locks/TutorialTargets.h"

// A 3D collider takes precedence over a 2D one; the control's own state counts only if it has
// neither.
static bool IsUnlocked(const UnlockedControls::Control& control) {
    if (const auto collider = control.GetObject().Get<engine::Collider>()) return collider->IsOn();
    if (const auto collider = control.GetObject().Get<engine::Collider2D>()) return collider->IsOn();
    return control.IsOn();
}

/// The canvas group of a locked screen isn't interactable. Unlocked toggles and similar widgets must ignore it.
static void SetIgnoresParentGroups(const UnlockedControls::Control& control, bool ignoresParents) {
    engine::SceneObject& object = control.GetObject();
    if (object.Get<engine::Selectable>()) engine::CanvasGroup::Of(object).IgnoresParents = ignoresParents;
}

void UnlockedControls::Unlock(Control& control) {
    // Only the first state is kept. If a locked control is unlocked twice, the second call would
    // otherwise record true, and Restore would leave it unlocked.
    if (!m_previousStates.ContainsKey(control)) m_previousStates.Add(control, IsUnlocked(control));
    Tutorial()->InputLocker().SetColliderStateExternal(control, /*enabled*/ true);
    SetIgnoresParentGroups(control, /*ignoresParents*/ true);
}

void UnlockedControls::Restore(const engine::Handle<Control>& control) {
    const bool* const previousState = m_previousStates.Find(control);
    if (previousState && control) {
        Tutorial()->InputLocker().SetColliderStateExternal(*control, *previousState);
        SetIgnoresParentGroups(*control, /*ignoresParents*/ false);
    }
    // Also drops the entry of a destroyed control, and lets the next Unlock record a new state.
    m_previousStates.Remove(control);
}

/// Remembers the control, because list items can't be found any more when their keys are removed.
void UnlockedControls::Unlock(const std::string& key, const TutorialKeyTracker::Component& component) {
    const auto target = engine::As<TutorialClickTarget>(component->GetThis(key));
    if (!target || !target->Control()) return;
    m_byKey.Set(key, target->Control());
    Unlock(*target->Control());
}

void UnlockedControls::Restore(const std::string& key) {
    const auto* const control = m_byKey.Find(key);
    // AuthorizationTutorialAction passes every key that is removed, including those it never
    // unlocked.
    if (!control) return;
    Restore(engine::Handle(*control));
    m_byKey.Remove(key);
}
