/*
 * Drives several slots, each with a current and a waiting subpanel. ShowSubPanel stores the
 * request and starts hiding the current subpanel; a later Tick sees that it is hidden and lets
 * SetNextPanel move the waiting one into its place. Input stays blocked as long as some slot has a
 * waiting subpanel. The container finishes its own showing or hiding only when the current
 * subpanels have done the same. FirstError lets the remaining steps run after a failure and
 * reports it at the end.
 */
#include "ui/screens/SubpanelContainer.h"

#include "base/Describe.h"
#include "ui/panels/FirstError.h"

using engine::Handle;

DESCRIBE(Subpanel, Base<ZRPanel>)
DESCRIBE(SubpanelContainer, Base<ZRPanel>)

// ---- Lifecycle

void SubpanelContainer::CollectAndAddBehaviours() {
    m_allSubpanels.Clear();
    BXList<Handle<UIBehaviourBase>> widgets;
    Collect(GetObject(), widgets);
    for (const auto& widget : widgets) AddBehaviour(*widget);
    // Runs after the container's own widgets have been added, so subpanels are initialised last.
    for (const auto& subpanel : m_allSubpanels) {
        InitSubpanel(*subpanel);
        EventPanelLoadInternal.SafeInvoke(*this, nullptr, *subpanel);
    }
}

/// Skips the contents of subpanels and of other containers. All objects are activated briefly, so that their components
/// are created before they are initialised.
void SubpanelContainer::Collect(const engine::SceneObject& parent, BXList<Handle<UIBehaviourBase>>& widgets) {
    for (int32_t i = 0; i < parent.ChildCount(); ++i) {
        engine::SceneObject& child = parent.Child(i);
        // The old state is restored only after the whole branch has been visited, so that nested
        // objects are created below active parents.
        const bool isActive = child.IsActive();
        child.SetActive(true);
        if (child.Get<SubpanelContainer>()) {
            // collects its own widgets
        } else if (const auto subpanel = child.Get<Subpanel>()) {
            m_allSubpanels.Add(subpanel);
        } else {
            // Children come first, so the widgets of an object follow those of its descendants in
            // the list.
            Collect(child, widgets);
            widgets.AddRange(child.GetAll<UIBehaviourBase>());
        }
        child.SetActive(isActive);
    }
}

void SubpanelContainer::AddSubpanel(Subpanel& subpanel) {
    // Doesn't call InitSubpanel, so the caller must have initialised the subpanel. CleanUp will
    // pass it to DeInitSubpanel like the others.
    m_allSubpanels.Add(subpanel);
    EventPanelLoadInternal.SafeInvoke(*this, nullptr, subpanel);
}

void SubpanelContainer::InitSubpanel(Subpanel& subpanel) {
    // The parent is set before InitSync and cleared after DeInit, so the subpanel can reach its
    // container during both.
    subpanel.Parent = *this;
    subpanel.InitSync(Camera());
}

void SubpanelContainer::DeInitSubpanel(Subpanel& subpanel) {
    subpanel.DeInit();
    subpanel.Parent = nullptr;
}

void SubpanelContainer::CleanUp() {
    FirstError errors;
    // Iterates over a copy, so the loop is unaffected if hiding a subpanel changes the slots.
    for (const auto& subpanel : CurrentSubpanels())
        if (IsVisible(subpanel->State())) errors.Try([&] { subpanel->Hide(); });
    ClearHolders();
    // Empties the member first. Handlers of the unload event therefore see no subpanels in
    // AllSubpanels, and a second call finds nothing to release.
    for (const auto& subpanel : std::exchange(m_allSubpanels, {})) {
        if (!subpanel) continue;
        errors.Try([&] { EventPanelUnloadInternal.SafeInvoke(*this, nullptr, *subpanel); });
        errors.Try([&] { DeInitSubpanel(*subpanel); });
    }
    errors.Try([&] { ZRPanel::CleanUp(); });
    errors.Throw();
}

// ---- Slots

SubpanelContainer::HolderState& SubpanelContainer::GetHolderState(engine::SceneObject& holder) {
    // Slots are created on first use. The returned reference points into m_holders, so it must not
    // be used after another slot may have been added or the list cleared.
    if (HolderState* state = m_holders.Find([&](const HolderState& each) { return each.Holder == Handle(holder); }))
        return *state;
    m_holders.Add({holder, {}, {}});
    return m_holders.Last();
}

Handle<Subpanel> SubpanelContainer::CurrentSubpanel(const engine::SceneObject& holder) const {
    const HolderState* state = m_holders.Find([&](const HolderState& each) { return each.Holder.Get() == &holder; });
    return state ? state->Current : nullptr;
}

BXList<Handle<Subpanel>> SubpanelContainer::CurrentSubpanels() const {
    BXList<Handle<Subpanel>> subpanels;
    for (const HolderState& state : m_holders)
        if (state.Current) subpanels.Add(state.Current);
    return subpanels;
}

// A subpanel counts until Tick removes it from its slot, even if it is already hidden. StateTick
// relies on this to end the hiding of the container.
bool SubpanelContainer::IsActive() const {
    return m_holders.Exists([](const HolderState& state) { return bool(state.Current); });
}
bool SubpanelContainer::IsNextSubpanelExists() const {
    return m_holders.Exists([](const HolderState& state) { return bool(state.Next); });
}

BXList<Handle<Panel>> SubpanelContainer::ShownPanels() const {
    BXList<Handle<Panel>> panels;
    for (const auto& subpanel : CurrentSubpanels())
        if (IsVisible(subpanel->State())) panels.Add(subpanel);
    return panels;
}

BXList<IPanelContainer::LoadedPanel> SubpanelContainer::LoadedPanels() const {
    BXList<LoadedPanel> panels;
    for (const auto& subpanel : CurrentSubpanels()) panels.Add({nullptr, subpanel});
    return panels;
}

void SubpanelContainer::ClearHolders() {
    m_holders.Clear();
    m_block.reset();
}

// ---- Switching subpanels

void SubpanelContainer::ShowSubPanel(engine::SceneObject& holder, Subpanel& subpanel) {
    if (IsHiding(State())) return; // otherwise the new subpanel would never be hidden
    HolderState& state = GetHolderState(holder);
    // The first request wins until it has been shown; later ones for the same holder are dropped.
    // Requesting the current subpanel again hides it and then shows it anew.
    if (state.Next) return;
    state.Next = subpanel;
    if (!m_block) m_block.emplace();
    // A copy, because the calls below can run code that changes m_holders and leaves the reference
    // to the slot dangling.
    const auto current = state.Current;
    // An empty slot needs no waiting. The index follows from the position in the array: the third
    // slot gives 2.
    if (!current) return SetNextPanel(static_cast<int32_t>(&state - m_holders.data()));
    FirstError errors;
    // Without the forced state, a failed Hide could leave the slot waiting forever, with input
    // blocked.
    if (!errors.Try([&] { current->Hide(); })) current->ForceState(false);
    errors.Try([&] { EventPanelHideInternal.SafeInvoke(*this, *current); });
    errors.Throw();
}

/// Shows the waiting subpanel, if there is one. Whatever fails, others can be shown later.
void SubpanelContainer::SetNextPanel(int32_t index) {
    const auto holder = m_holders[index].Holder;
    // If nothing is waiting, this empties the slot, which is how a hidden subpanel leaves it.
    const auto next = m_holders[index].Current = std::exchange(m_holders[index].Next, nullptr);
    // With two slots waiting, the first switch keeps the block and the second one releases it.
    if (!IsNextSubpanelExists()) m_block.reset();
    if (!next) return;
    FirstError errors;
    if (!errors.Try([&] { next->Show(); })) next->ForceState(true);
    errors.Try([&] { EventPanelShowInternal.SafeInvoke(*this, *next); });
    errors.Try([&] { OnSetNextPanel(*holder, *next); });
    errors.Throw();
}

void SubpanelContainer::OnSetNextPanel(engine::SceneObject& holder, Subpanel& subpanel) {
    // The new subpanel is already current here, so it has to be skipped. Each other visible one is
    // paired with it, and both sides are told.
    for (const auto& other : CurrentSubpanels()) {
        if (other == Handle(subpanel) || !IsVisible(other->State())) continue;
        other->OtherSubpanelShown(subpanel);
        subpanel.OtherSubpanelShown(*other);
    }
}

/// Uses indices, since subpanels can request others during their Tick.
void SubpanelContainer::Tick() {
    FirstError errors;
    for (int32_t i = 0; i < m_holders.Count(); ++i)
        if (const auto subpanel = m_holders[i].Current) errors.Try([&] { subpanel->Tick(); });
    // A second pass, so that a subpanel whose hiding ended in the Tick above is replaced in the
    // same frame.
    for (int32_t i = 0; i < m_holders.Count(); ++i)
        if (const auto& current = m_holders[i].Current; !current || IsHide(current->State()))
            errors.Try([&] { SetNextPanel(i); });
    errors.Try([&] { ZRPanel::Tick(); });
    errors.Throw();
}

// ---- Showing and hiding the container

void SubpanelContainer::StateTick() {
    if (HasProgress()) return;
    if (State() == PanelState::Showing) {
        // Also true if there are no current subpanels, so an empty container finishes at once.
        if (!CurrentSubpanels().Exists([](const auto& subpanel) { return !IsShow(subpanel->State()); })) ShowFinish();
    } else if (State() == PanelState::Hiding && !IsActive()) {
        HideFinish();
    }
}

void SubpanelContainer::HideFinish() {
    ClearHolders();
    ZRPanel::HideFinish();
    EventOnActivityChanged.SafeInvoke();
}

void SubpanelContainer::ForceState(bool isShown) {
    // A forced hide can't wait for Tick to empty the slots, so they are dropped here, together
    // with waiting subpanels.
    if (!isShown) ClearHolders();
    ZRPanel::ForceState(isShown);
}

/// Is done when a subpanel has been hidden.
struct SubpanelWaiter final : IWaiter {
    explicit SubpanelWaiter(Handle<Subpanel> subpanel) : m_subpanel(std::move(subpanel)) {}
    // Finishes immediately; the actual waiting is done through IsDone.
    engine::Routine<> Wait() override { co_return; }
    // An empty handle counts as done, so a subpanel that no longer exists can't hold up the
    // container.
    bool IsDone() const override { return !m_subpanel || IsHide(m_subpanel->State()); }

private:
    const Handle<Subpanel> m_subpanel;
};

void SubpanelContainer::CreateHideAsyncWaiters() {
    ZRPanel::CreateHideAsyncWaiters();
    for (const auto& subpanel : CurrentSubpanels()) {
        if (IsVisible(subpanel->State())) subpanel->Hide();
        // Reads the state again after Hide: a subpanel that was hidden at once needs no waiter.
        if (IsHiding(subpanel->State())) Waiters.Add(base::Make<SubpanelWaiter>(subpanel));
    }
}
