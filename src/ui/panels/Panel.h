#pragma once

#include "base/Cancellation.h"
#include "engine/audio/AudioSource.h"
#include "engine/render/Camera.h"
#include "engine/routine/Routine.h"
#include "engine/scene/SceneObject.h"
#include "ui/panels/UIBehaviour.h"

#include <unordered_set>

namespace BX::Core::Engine::UILegacy {

/// Showing and Hiding are completed by the panel's Tick, ShowingAsync and HidingAsync by a routine.
ENUM(PanelState, int32_t, Show, Showing, Hide, Hiding, ShowingAsync, HidingAsync)

/// False while ShowAsync is running, even if the panel has started to appear. IsAppeared includes this state.
inline bool IsVisible(PanelState state) { return state == PanelState::Show || state == PanelState::Showing; }
inline bool IsShow(PanelState state) { return state == PanelState::Show; }
inline bool IsHide(PanelState state) { return state == PanelState::Hide; }
inline bool IsShowing(PanelState state) { return state == PanelState::Showing || state == PanelState::ShowingAsync; }
inline bool IsHiding(PanelState state) { return state == PanelState::Hiding || state == PanelState::HidingAsync; }
inline bool IsAppeared(PanelState state) { return IsShow(state) || IsShowing(state); }

/// ShowAsync and HideAsync wait for this before they show or hide the panel.
struct IWaiter : base::Object {
    virtual engine::Routine<> Wait() = 0;
    virtual void StopWait() {}
    virtual bool IsDone() const = 0;
};

/// Is done as soon as the event is raised.
class CallbackWaiter final : public IWaiter {
public:
    CallbackWaiter(ActionNative<>& event, Handler<> onCallback) : m_onCallback(std::move(onCallback)) {
        m_subscriptions.Add(event, Method<&CallbackWaiter::OnEvent>(this));
    }
    engine::Routine<> Wait() override;
    /// Completes immediately, without calling the callback.
    void StopWait() override;
    bool IsDone() const override { return m_isDone; }

private:
    void OnEvent();

    const Handler<> m_onCallback;
    bool m_isDone = false;
    Subscriptions m_subscriptions;
};

/// Marks containers of panels, and the root of the village's buildings. No code reads this mark.
struct IPanelDummy {
    virtual ~IPanelDummy() = default;
};
class PanelDummy final : public engine::Component, public IPanelDummy {
    RECORD(PanelDummy)
};

/// A screen, pop-up or board: one object with everything that belongs to it. Its widgets are those below it in the
/// template, and those that are added at runtime. A container loads, shows, updates and hides it.
///
/// Tasks that must end with the screen use the panel's Token, which is cancelled when the panel starts to hide.
class Panel : public UIBehaviour {
public:
    ZRAction<> EventAppearStart, EventAppearFinish, EventHideStart, EventHideFinish;
    ZRAction<Panel&, UIBehaviourBase&> EventAddComponent, EventRemoveComponent;

    // ---- Lifecycle

    /// Initialises the widgets, and then the panel itself with OnInit. Afterwards the panel is hidden.
    void Init(engine::Handle<engine::Camera> camera);
    virtual void InitSync(engine::Handle<engine::Camera> camera) { Init(camera); }
    virtual engine::Routine<> InitAsync(engine::Handle<engine::Camera> camera);
    virtual void DeInitSync() { DeInit(); }
    virtual engine::Routine<> DeInitAsync();
    /// Called every frame while a container shows the panel. Updates the widgets, and then calls OnTick. A widget that
    /// throws is no longer updated, and the player can continue without it.
    virtual void Tick();

    PanelState State() const noexcept { return m_state; }
    const engine::Handle<engine::Camera>& Camera() const noexcept { return m_camera; }
    base::CancellationToken Token() const { return m_cancellation.Token(); }

    // ---- Showing and hiding. The latest call wins, even if an earlier one hasn't finished.

    virtual void Show();
    virtual void ShowFinish();
    virtual void Hide();
    virtual void HideFinish();
    /// Like Show and Hide, but as routines that first wait for all waiters.
    virtual engine::Routine<> ShowAsync();
    virtual engine::Routine<> HideAsync();
    /// Used after a failure: shows or hides the panel immediately, without waiting and without raising events.
    virtual void ForceState(bool isShown);

    // ---- Widgets

    const BXList<engine::Handle<UIBehaviourBase>>& Components() const noexcept { return m_components; }
    /// Also initialises the widget if necessary.
    virtual void AddBehaviour(UIBehaviourBase& behaviour);
    /// Adds all widgets of an object, including inactive ones.
    void AddBehaviours(const engine::SceneObject& root);
    /// Removes the widget as soon as it isn't in progress, for example when its animation has ended.
    virtual void RemoveBehaviour(UIBehaviourBase& behaviour);
    /// Also deinitialises a widget that hasn't been added. The functions with "Try" ignore such widgets.
    virtual void RemoveBehaviourImmediate(UIBehaviourBase& behaviour);
    void TryRemoveBehaviourImmediate(UIBehaviourBase& behaviour);
    void RemoveBehavioursImmediate(const engine::SceneObject& root);
    void TryRemoveBehavioursImmediate(const engine::SceneObject& root);
    bool IsBehaviourRegistred(const UIBehaviourBase& behaviour) const {
        return m_componentSet.contains(const_cast<UIBehaviourBase&>(behaviour));
    }
    /// Calls `add` once for each widget that exists or is added, and `remove` once when it is removed or the collection
    /// stops.
    void StartBehaviourCollection(const Handler<Panel&, UIBehaviourBase&>& add,
                                  const Handler<Panel&, UIBehaviourBase&>& remove);
    void StopBehaviourCollection(const Handler<Panel&, UIBehaviourBase&>& add,
                                 const Handler<Panel&, UIBehaviourBase&>& remove);

    virtual engine::Handle<engine::AudioSource> GetAudioSource(const engine::SceneObject& receiver) const {
        return receiver.Get<engine::AudioSource>();
    }
    RECORD(Panel)

protected:
    virtual void OnTick() {}
    /// Called before OnInit. For base classes of panels; overrides must call the base implementation.
    virtual void Prepare(engine::Handle<engine::Camera> camera);
    void CleanUp() override;
    virtual void CollectAndAddBehaviours();
    virtual void StateTick();
    // These add items to Waiters.
    virtual void CreateShowAsyncWaiters() {}
    virtual void CreateHideAsyncWaiters() {}

    /// True if any widget is in progress.
    bool HasProgress() const;

    BXList<base::Ref<IWaiter>> Waiters; ///< the waiters of the running routine
    bool _collectInactiveChildrens = false;

private:
    engine::Routine<> RunTransition(void (Panel::*start)(), void (Panel::*finish)());
    engine::Routine<> WaitForWaiters();
    void TickWidgets();
    void StopTicking(UIBehaviourBase& widget);
    void Report(const engine::Component& failed);
    void RemovePending();
    void Remove(const engine::Handle<UIBehaviourBase>& behaviour);

    BXList<engine::Handle<UIBehaviourBase>> m_components;
    // Contains the same widgets, for fast lookups.
    std::unordered_set<engine::Handle<UIBehaviourBase>> m_componentSet;
    BXList<engine::Handle<UIBehaviourBase>> m_ticking; // the widgets that override Tick
    BXList<engine::Handle<UIBehaviourBase>> m_shouldRemove;
    PanelState m_state = PanelState::Hide;
    engine::Handle<engine::Camera> m_camera;
    base::CancellationSource m_cancellation;
    bool m_isAsync = false;       // true while a routine calls Show or Hide
    bool m_hasTickFailed = false; // OnTick has thrown an exception
    bool m_isReported = false;    // a failure of this panel has been logged
};

}

using BX::Core::Engine::UILegacy::CallbackWaiter;
using BX::Core::Engine::UILegacy::IPanelDummy;
using BX::Core::Engine::UILegacy::IWaiter;
using BX::Core::Engine::UILegacy::Panel;
using BX::Core::Engine::UILegacy::PanelState;
