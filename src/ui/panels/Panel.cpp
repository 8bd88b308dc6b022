/*
 * Collects the widgets of a panel, updates them and takes the panel through its states. Show and
 * Hide set a state that StateTick completes once no widget is in progress; ShowAsync and HideAsync
 * first wait for the waiters, and then call the same methods from a routine, with m_isAsync
 * choosing the state. Widgets are registered by AddBehaviour and leave through Remove, often by
 * way of m_shouldRemove, because they can request changes while the panel is going through them. A
 * widget that fails is reported and loses its updates, but stays registered.
 */
#include "ui/panels/Panel.h"

#include "base/Describe.h"
#include "base/Unhandled.h"
#include "engine/ui/Canvas.h"
#include "logging/AotLog.h"
#include "ui/panels/FirstError.h"

namespace BX::Core::Engine::UILegacy {

using engine::Inactive;
using engine::NextFrame;
using engine::Routine;

DESCRIBE(PanelDummy, Base<engine::Component>)
DESCRIBE(Panel, Base<UIBehaviour>, _collectInactiveChildrens)

Routine<> CallbackWaiter::Wait() {
    while (!m_isDone) co_await NextFrame();
}

void CallbackWaiter::StopWait() {
    m_subscriptions.Clear();
    // This ends Wait at its next step, and OnEvent returns early from now on.
    m_isDone = true;
}

void CallbackWaiter::OnEvent() {
    // The flag is set before the callback runs, so an event raised again from within the callback
    // has no effect.
    if (std::exchange(m_isDone, true)) return;
    m_subscriptions.Clear();
    m_onCallback.SafeInvoke();
}

// ---- Lifecycle

void Panel::Init(engine::Handle<engine::Camera> camera) {
    Prepare(std::move(camera));
    OnInit();
}

void Panel::Prepare(engine::Handle<engine::Camera> camera) {
    UIBehaviour::Prepare();
    m_camera = camera;
    for (const auto& canvas : GetObject().GetAllInChildren<engine::Canvas>(Inactive::Included)) canvas->Camera = camera;
    m_state = PanelState::Hide;
    // A panel can be initialised again after CleanUp, so failures and widgets of its previous use
    // must not carry over.
    m_hasTickFailed = m_isReported = false;
    m_components.Clear();
    m_componentSet.clear();
    m_ticking.Clear();
    m_shouldRemove.Clear();
    CollectAndAddBehaviours();
    // This has to follow the collection, which by default skips inactive objects and would find
    // nothing below a deactivated panel.
    GetObject().SetActive(false);
}

Routine<> Panel::InitAsync(engine::Handle<engine::Camera> camera) {
    Init(camera);
    co_return;
}

Routine<> Panel::DeInitAsync() {
    DeInit();
    co_return;
}

void Panel::CleanUp() {
    // Tasks that use the old token are cancelled before their widgets go away. The new source
    // serves a later Init.
    m_cancellation.Cancel();
    m_cancellation = {};
    FirstError errors;
    while (!m_components.empty()) { // widgets can add others while they are deinitialised
        // A widget that is pending removal is in both lists and so occurs twice here. The second
        // Remove finds it missing from m_componentSet and returns.
        auto removed = std::exchange(m_shouldRemove, {});
        removed.AddRange(std::exchange(m_components, {}));
        for (const auto& component : removed) errors.Try([&] { Remove(component); });
    }
    UIBehaviour::CleanUp();
    errors.Throw();
}

void Panel::Tick() {
    StateTick();
    // Widgets whose removal is due don't get another Tick. The second call handles those that were
    // removed or came to rest during TickWidgets.
    RemovePending();
    TickWidgets();
    RemovePending();
    // After a failure only OnTick is skipped. Widgets and states go on, so the panel can still be
    // hidden.
    if (m_hasTickFailed) return;
    try {
        OnTick();
    } catch (...) {
        m_hasTickFailed = true;
        Report(*this);
    }
}

/// Widgets can add and remove others during their Tick.
void Panel::TickWidgets() {
    bool isAnyDestroyed = false;
    // Uses an index and reads the count anew each time, since a Tick can change the list. If the
    // last of 3 widgets adds one, it gets index 3 and is updated in this frame too.
    for (int32_t i = 0; i < m_ticking.Count(); ++i) {
        UIBehaviourBase* const widget = m_ticking[i].Get();
        isAnyDestroyed |= !widget;
        if (!widget) continue;
        try {
            widget->Tick();
        } catch (...) {
            StopTicking(*widget);
        }
    }
    if (isAnyDestroyed) m_ticking.RemoveAll([](const auto& widget) { return !widget; });
}

// The asynchronous states are left alone, because RunTransition finishes them. Finishing them here
// as well would raise the finish events twice.
void Panel::StateTick() {
    switch (m_state) {
    case PanelState::Showing:
        if (!HasProgress()) ShowFinish();
        break;
    case PanelState::Hiding:
        if (!HasProgress()) HideFinish();
        break;
    default: break;
    }
}

// ---- Showing and hiding

void Panel::Show() {
    // Reading the flag also resets it, so a later direct call to Show is completed by StateTick
    // again.
    m_state = std::exchange(m_isAsync, false) ? PanelState::ShowingAsync : PanelState::Showing;
    GetObject().SetActive(true);
    EventAppearStart.SafeInvoke();
}

void Panel::ShowFinish() {
    m_state = PanelState::Show;
    EventAppearFinish.SafeInvoke();
}

void Panel::Hide() {
    // The source is replaced and the state set before the cancellation, so code that reacts to it
    // already sees a hiding panel and a fresh token.
    auto ended = std::exchange(m_cancellation, {});
    m_state = std::exchange(m_isAsync, false) ? PanelState::HidingAsync : PanelState::Hiding;
    ended.Cancel();
    EventHideStart.SafeInvoke();
}

void Panel::HideFinish() {
    m_state = PanelState::Hide;
    EventHideFinish.SafeInvoke();
    // The object stays active until the handlers of EventHideFinish have run.
    GetObject().SetActive(false);
}

Routine<> Panel::ShowAsync() {
    // Set before the wait, so the panel already counts as showing although Show hasn't been called
    // yet.
    m_state = PanelState::ShowingAsync;
    Waiters.Clear(); // left over from a routine that was stopped
    CreateShowAsyncWaiters();
    co_await RunTransition(&Panel::Show, &Panel::ShowFinish);
}

Routine<> Panel::HideAsync() {
    Aldermoor::Logging::AotLog::Information("Start HideAsync Panel = {0}", base::TypeName(typeid(*this)));
    m_state = PanelState::HidingAsync;
    Waiters.Clear();
    CreateHideAsyncWaiters();
    co_await RunTransition(&Panel::Hide, &Panel::HideFinish);
}

// The pointers refer to virtual methods, so the overrides of a derived panel are called.
Routine<> Panel::RunTransition(void (Panel::*start)(), void (Panel::*finish)()) {
    co_await WaitForWaiters();
    // Set only after the wait. Otherwise, a direct Show or Hide in the meantime would take the
    // flag and be left in a state that StateTick doesn't complete.
    m_isAsync = true;
    (this->*start)();
    while (HasProgress()) co_await NextFrame();
    (this->*finish)();
}

void Panel::ForceState(bool isShown) {
    // The flag can be left over if an override of Show or Hide has thrown before it reached the
    // base method.
    m_isAsync = false;
    Waiters.Clear();
    m_state = isShown ? PanelState::Show : PanelState::Hide;
    GetObject().SetActive(isShown);
}

Routine<> Panel::WaitForWaiters() {
    std::vector<Routine<>> waits;
    // The routines have the same indices as their waiters, so both lists must be shortened
    // together. If the first of two is done, the second moves to index 0 and is stepped next, as
    // `i` stays the same.
    for (const auto& waiter : Waiters) waits.push_back(waiter->Wait());
    while (!Waiters.empty()) {
        for (size_t i = 0; i < Waiters.size();) {
            waits[i].Step();
            if (!Waiters[i]->IsDone()) {
                ++i;
                continue;
            }
            Waiters.RemoveAt(i);
            waits.erase(waits.begin() + i);
        }
        co_await NextFrame();
    }
}

// ---- Widgets

/// Searches from the end, since the latest item is usually removed first.
static void RemoveLast(BXList<engine::Handle<UIBehaviourBase>>& list, const engine::Handle<UIBehaviourBase>& item) {
    // The decrement is part of the condition: a list of 3 is searched at 2, 1 and 0, and an empty
    // one not at all.
    for (int32_t i = list.Count(); i-- > 0;)
        if (list[i] == item) return list.RemoveAt(i);
}

/// Stops updating a widget that has failed. The panel no longer waits for it.
void Panel::StopTicking(UIBehaviourBase& widget) {
    Report(widget);
    RemoveLast(m_ticking, widget);
    FirstError ignored;
    // This runs inside the handler of the widget's failure, so a second exception must not leave
    // the panel's Tick.
    ignored.Try([&] { widget.SetInProggres(false); });
}

void Panel::Report(const engine::Component& failed) {
    if (!std::exchange(m_isReported, true))
        Aldermoor::Logging::AotLog::Warning("{Widget} has failed and is no longer updated.",
                                            base::TypeName(typeid(failed)));
    // Must be called from a catch block, since std::current_exception is null elsewhere. The log
    // gets one warning per Init, but each exception is passed on.
    base::Unhandled::Report(base::UnhandledKind::Screen, std::current_exception());
}

// Destroyed widgets are skipped, so they can't hold up a transition.
bool Panel::HasProgress() const {
    return m_components.Exists([](const auto& component) { return component && component->InProggres(); });
}

/// Owners come first, since the panel must not add the widgets that belong to them.
void Panel::CollectAndAddBehaviours() {
    BXList<engine::Handle<UIBehaviourBase>> owned;
    for (const auto& owner : GetObject().GetAllInChildren<UIBehaviourOwner>()) {
        const auto behaviour = engine::As<UIBehaviourBase>(owner);
        // The owner is added, and thereby initialised if necessary, before it is asked for its own
        // widgets.
        AddBehaviour(*behaviour);
        owned.Add(behaviour);
        owned.AddRange(owner->OwnBehaviours());
    }
    const Inactive inactive = _collectInactiveChildrens ? Inactive::Included : Inactive::Skipped;
    for (const auto& behaviour : GetObject().GetAllInChildren<UIBehaviourBase>(inactive))
        if (!owned.Contains(behaviour)) AddBehaviour(*behaviour);
}

void Panel::AddBehaviour(UIBehaviourBase& behaviour) {
    // Adding a widget twice has no effect. It is registered before its Init, so a nested call for
    // the same widget ends here, and handlers of EventAddComponent receive it after Init.
    if (!m_componentSet.insert(behaviour).second) return;
    m_components.Add(behaviour);
    if (behaviour.HasTick()) m_ticking.Add(behaviour);
    if (!behaviour.IsInited()) behaviour.Init(*this);
    EventAddComponent.SafeInvoke(*this, behaviour);
}

void Panel::AddBehaviours(const engine::SceneObject& root) {
    for (const auto& behaviour : root.GetAllInChildren<UIBehaviourBase>(Inactive::Included)) AddBehaviour(*behaviour);
}

void Panel::RemoveBehaviour(UIBehaviourBase& behaviour) {
    if (IsBehaviourRegistred(behaviour) && !m_shouldRemove.Contains(behaviour)) m_shouldRemove.Add(behaviour);
}

void Panel::RemovePending() {
    // Goes through a copy, because Remove shortens m_shouldRemove.
    for (const auto& behaviour : BXList(m_shouldRemove))
        if (!behaviour || !behaviour->InProggres()) Remove(behaviour);
}

/// The widget is removed from all lists even if a handler fails.
void Panel::Remove(const engine::Handle<UIBehaviourBase>& handle) {
    const auto behaviour = handle; // a copy, since `handle` can refer to an element of one of the lists
    m_shouldRemove.Remove(behaviour);
    RemoveLast(m_ticking, behaviour);
    RemoveLast(m_components, behaviour);
    if (!m_componentSet.erase(behaviour) || !behaviour) return;
    EventRemoveComponent.SafeInvoke(*this, *behaviour);
    // Checked again, since a handler can have destroyed or deinitialised the widget.
    if (behaviour && behaviour->IsInited()) behaviour->DeInit();
}

void Panel::RemoveBehaviourImmediate(UIBehaviourBase& behaviour) {
    if (m_componentSet.insert(behaviour).second) m_components.Add(behaviour); // otherwise, Remove would ignore it
    Remove(behaviour);
}

void Panel::TryRemoveBehaviourImmediate(UIBehaviourBase& behaviour) {
    if (IsBehaviourRegistred(behaviour)) RemoveBehaviourImmediate(behaviour);
}

void Panel::RemoveBehavioursImmediate(const engine::SceneObject& root) {
    for (const auto& behaviour : root.GetAllInChildren<UIBehaviourBase>(Inactive::Included))
        if (behaviour) RemoveBehaviourImmediate(*behaviour);
}

void Panel::TryRemoveBehavioursImmediate(const engine::SceneObject& root) {
    for (const auto& behaviour : root.GetAllInChildren<UIBehaviourBase>(Inactive::Included))
        if (behaviour) TryRemoveBehaviourImmediate(*behaviour);
}

void Panel::StartBehaviourCollection(const Handler<Panel&, UIBehaviourBase&>& add,
                                     const Handler<Panel&, UIBehaviourBase&>& remove) {
    EventAddComponent += add;
    EventRemoveComponent += remove;
    // A copy, since the handler can add or remove widgets.
    for (const auto& component : BXList(m_components)) add.SafeInvoke(*this, *component);
}

void Panel::StopBehaviourCollection(const Handler<Panel&, UIBehaviourBase&>& add,
                                    const Handler<Panel&, UIBehaviourBase&>& remove) {
    for (const auto& component : BXList(m_components)) remove.SafeInvoke(*this, *component);
    EventAddComponent -= add;
    EventRemoveComponent -= remove;
}

}
