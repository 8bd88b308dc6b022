#include "ui/touch/Locks.h"

#include "engine/physics/Collider.h"
#include "engine/physics/Collider2D.h"
#include "engine/resources/Resources.h"
#include "engine/ui/Widget.h"
#include "ui/touch/Control.h"

using engine::SceneObject;

static bool ContainsWidget(const SceneObject& control, const SceneObject& widget) { return widget.IsPartOf(control); }

bool IsTouchable(const SceneObject& control) {
    bool hasColliders = false;
    for (const auto& component : control.Components()) {
        if (!dynamic_cast<const engine::Collider2D*>(component.Get()) &&
            !dynamic_cast<const engine::Collider*>(component.Get()))
            continue;
        if (component->IsOn()) return true;
        hasColliders = true;
    }
    return !hasColliders;
}

void SetTouchable(SceneObject& control, const SceneObject& widget, bool isTouchable) {
    if (!ContainsWidget(control, widget)) return control.SetActive(isTouchable);
    if (const auto touched = control.Get<BX::Core::Engine::UILegacy::Control>()) touched->SetOn(isTouchable);
}

void SetGrey(const SceneObject& widget, bool isGrey) {
    const auto grey = engine::Resources::Load<engine::Material>("materials/locked");
    for (const auto& part : widget.GetAllInChildren<engine::Widget>(engine::Inactive::Included))
        if (part->Material == (isGrey ? nullptr : grey)) part->Material = isGrey ? grey : nullptr;
}

void SetLocked(SceneObject& control, const SceneObject& widget, bool isLocked) {
    SetTouchable(control, widget, !isLocked);
    if (ContainsWidget(control, widget)) SetGrey(widget, isLocked);
}
