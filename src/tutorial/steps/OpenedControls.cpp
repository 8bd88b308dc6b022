/*
 * Opens controls through the input locker and later gives them back the state they had before.
 * That state is recorded at the first Open and kept until Restore. Callers that follow keys use
 * the overloads with a key, which remember the control behind it and pass it on.
 */
#include "tutorial/steps/OpenedControls.h"

#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Selectable.h"
#include "tutorial/steps/ITutorialManager.h"
#include "ui/locks/InputLocker.h"
#include "ui/locks/TutorialTargets.h"

// The first one found decides: a collider, then a 2D collider, and only without either the
// control's own switch.
static bool IsOpen(const OpenedControls::Control& control) {
    if (const auto collider = control.GetObject().Get<engine::Collider>()) return collider->IsOn();
    if (const auto collider = control.GetObject().Get<engine::Collider2D>()) return collider->IsOn();
    return control.IsOn();
}

/// The canvas group of a locked screen isn't interactable. Unlocked toggles and similar widgets must ignore it.
static void SetIgnoresParentGroups(const OpenedControls::Control& control, bool isFree) {
    engine::SceneObject& object = control.GetObject();
    if (object.Get<engine::Selectable>()) engine::CanvasGroup::Of(object).IgnoresParents = isFree;
}

void OpenedControls::Open(Control& control) {
    // Opening again must not record anew: a locked control would then be noted as open, and
    // Restore would leave it open.
    if (!m_previousStates.ContainsKey(control)) m_previousStates.Add(control, IsOpen(control));
    Tutorial()->InputLocker().SetColliderStateExternal(control, true);
    SetIgnoresParentGroups(control, true);
}

void OpenedControls::Restore(const engine::Handle<Control>& control) {
    const bool* const before = m_previousStates.Find(control);
    // A control that no longer exists gets nothing back, but its entry is still dropped below.
    if (before && control) {
        Tutorial()->InputLocker().SetColliderStateExternal(*control, *before);
        SetIgnoresParentGroups(*control, false);
    }
    m_previousStates.Remove(control);
}

/// Remembers the control, because list items can't be found any more when their keys are removed.
void OpenedControls::Open(const std::string& key, const TutorialKeyTracker::Component& component) {
    const auto target = engine::As<TutorialClickTarget>(component->GetThis(key));
    if (!target || !target->Control()) return;
    m_byKey.Set(key, target->Control());
    Open(*target->Control());
}

// Does nothing for a key that Open passed over because it had no click target or control.
void OpenedControls::Restore(const std::string& key) {
    const auto* const control = m_byKey.Find(key);
    if (!control) return;
    Restore(engine::Handle(*control));
    m_byKey.Remove(key);
}
