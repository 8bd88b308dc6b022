/*
 * Drives a widget's control from the selection states that a gamepad processor sets, and supplies
 * the screen geometry used to choose the next item. SetSelectionState is the entry point: it
 * stores the state, scrolls to a newly selected item, passes hovering, presses and clicks to the
 * control, and raises EventSelectionStateChanged last. Pressed and Activate set m_state back to
 * Selected, while m_isHeld remembers a gamepad press until the item is activated or becomes idle.
 */
#include "ui/navigation/SelectableItem.h"

#include "base/Describe.h"
#include "core/utils/Singleton.h"
#include "engine/ui/Rectangle.h"
#include "ui/lists/UIScrollList.h"
#include "ui/manager/UIManager.h"
#include "ui/manager/UIServices.h"
#include "ui/measures/UIRendererBoundsHelper.h"
#include "ui/navigation/GamepadHelp.h"
#include "ui/panels/Panel.h"
#include "ui/scrollviews/ScrollRectExtensions.h"
#include "ui/touch/Control.h"

namespace ZR_Client::UI::Common {

DESCRIBE(SelectableBehaviour, Base<UIBehaviourBase>, m_boundsRootObject)
DESCRIBE(SelectableItem, Base<SelectableBehaviour>, m_activateOnSelectControl, m_useCameraVillage, m_isCareful)
DESCRIBE(ScrollSelectableItem, Base<SelectableItem>)

// ---- SelectableBehaviour

void SelectableBehaviour::OnInit() { m_isActive = IsActiveAndEnabled(); }

void SelectableBehaviour::SetIsActive(bool isActive) {
    // The new value is stored before the event is raised, so a listener that asks
    // IsAvailableForSelect gets the new answer.
    if (std::exchange(m_isActive, isActive) != isActive) EventAvailableForSelectChanged.SafeInvoke(*this);
    OnSetActive();
}

engine::Bounds SelectableBehaviour::GetBounds() const {
    return BX::Core::Engine::UILegacy::UIRendererBoundsHelper::GetBounds(
        m_boundsRootObject ? *m_boundsRootObject : GetObject(), /*includeInactive*/ true, /*includeColliders*/ true);
}

engine::Handle<engine::Camera> SelectableBehaviour::GetCamera() const { return Panel()->Camera(); }

Vector3f SelectableBehaviour::GetPosition() const { return GetCamera()->WorldToScreen(GetBounds().Center); }
engine::Rect SelectableBehaviour::GetRect() const {
    return BX::Core::Engine::UILegacy::UIRendererBoundsHelper::OnScreen(GetBounds(), *GetCamera());
}

// The comparisons are strict, so rectangles that merely share an edge don't overlap: 0 to 10 and
// 10 to 20 on one axis give false.
static bool Overlap(const engine::Rect& one, const engine::Rect& other) {
    return one.Min.X < other.Max.X && other.Min.X < one.Max.X && one.Min.Y < other.Max.Y && other.Min.Y < one.Max.Y;
}

/// Starts with the item's rectangle, and extends it by one parent after another until it would overlap `other`.
engine::Rect SelectableBehaviour::GetPartOutside(const engine::Rect& other) const {
    engine::Rect part = GetRect();
    // Example on the Y axis, with overlapping X ranges: the item spans 0 to 10, its list 0 to 40,
    // the screen 0 to 100, and `other` 50 to 60. The list is accepted, the screen would overlap,
    // so 0 to 40 is returned.
    for (auto above = GetObject().Parent(); above; above = above->Parent()) {
        const auto rectangle = above->Get<engine::Rectangle>();
        if (!rectangle) return part;
        const auto corners = rectangle->WorldCorners();
        const Vector3f low = GetCamera()->WorldToScreen(corners[0]), high = GetCamera()->WorldToScreen(corners[2]);
        const engine::Rect larger{{std::min(part.Min.X, low.X), std::min(part.Min.Y, low.Y)},
                                  {std::max(part.Max.X, high.X), std::max(part.Max.Y, high.Y)}};
        if (Overlap(larger, other)) return part;
        part = larger;
    }
    return part;
}

// ---- SelectableItem

engine::Handle<engine::Camera> SelectableItem::GetCamera() const {
    return m_useCameraVillage ? BX::Core::SingletonManual<IVillageCamera>::Instance()->GetMainCamera()
                              : SelectableBehaviour::GetCamera();
}

/// Shows the hint for the button A. Widgets with more hints have their own settings, which are applied after this.
static void ShowHelp(bool isShown) {
    // Without a UIManager or a help widget, the hint is skipped and the selection itself goes on.
    const auto help = UIManager::Inited() ? UIManager::Instance().GamepadHelp() : nullptr;
    if (!help) return;
    GamepadHelpSetting choose;
    choose.SetItem("choose");
    help->ShowHelp(isShown ? BXList<GamepadHelpSetting>{choose} : BXList<GamepadHelpSetting>());
}

void SelectableItem::SetSelectionState(SelectionState state) {
    const SelectionState previousState = std::exchange(m_state, state);
    switch (state) {
    case SelectionState::Idle:
        // Idle is also sent to items that are idle already, for example when a panel is
        // deactivated. Without this check, they would clear the hint that another item has shown.
        if (previousState != SelectionState::Idle && Control()) ShowHelp(false);
        ShowIdle();
        break;
    case SelectionState::Selected:
        // Selecting an item again doesn't repeat the scrolling or the effect, but ShowChosen still
        // runs and clicks m_activateOnSelectControl again.
        if (previousState == SelectionState::Idle) {
            ScrollIntoView();
            EventPlayTransitEffect.SafeInvoke(*this);
            if (Control()) ShowHelp(true);
        }
        ShowChosen();
        break;
    case SelectionState::Pressed: Pressed(); break;
    case SelectionState::Activated: Activate(); break;
    }
    EventSelectionStateChanged.SafeInvoke(*this, m_state);
}

void SelectableItem::ScrollIntoView() const {
    ScrollRectExtensions::ScrollIntoView(GetObject());
    const auto item = GetObject().GetInParents<UIScrollListItem>(engine::Inactive::Included);
    if (const auto list = item ? engine::As<UIScrollList>(item->Owner()) : nullptr) list->ScrollIntoView(*item);
}

void SelectableItem::ShowChosen() {
    if (Control()) Control()->HoverIn();
    if (!m_activateOnSelectControl) return;
    m_activateOnSelectControl->Down();
    m_activateOnSelectControl->ClickAndRelease();
}

/// If a finger is pressing the control, it stays pressed: that press may be what has ended the use of the gamepad.
void SelectableItem::ShowIdle() {
    // A gamepad press that wasn't completed ends with Release here, instead of the ClickAndRelease
    // in Activate.
    const bool isHeld = std::exchange(m_isHeld, false);
    const auto control = Control();
    if (!control || (control->Pressed() && !isHeld)) return;
    if (control->Pressed()) control->Release();
    if (control->Focused()) control->FocusLost();
    control->HoverOut();
}

void SelectableItem::Pressed() {
    m_state = SelectionState::Selected;
    m_isHeld = true;
    if (Control()) Control()->Down();
}

void SelectableItem::Activate() {
    m_state = SelectionState::Selected;
    // Cleared before the click, because the click can hide the panel and make the item idle.
    // ShowIdle would then still take the press for one held by the gamepad.
    m_isHeld = false;
    const auto control = Control();
    if (!control) return;
    if (!control->Focused()) control->FocusGain();
    control->ClickAndRelease();
}

}
