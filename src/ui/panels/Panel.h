#pragma once

#include "base/Cancellation.h"
#include "engine/audio/AudioSource.h"
#include "engine/render/Camera.h"
#include "engine/routine/Routine.h"
#include "engine/scene/SceneObject.h"
#include "ui/panels/UIBehaviour.h"

#include <unordered_set>

namespace BX::Core::Engine::UILegacy {

/// The frames of the panel's owner end Showing and Hiding, a routine ends the other two.
ENUM(PanelState, int32_t, Show, Showing, Hide, Hiding, ShowingAsync, HidingAsync)

inline bool IsVisible(PanelState state) { return state == PanelState::Show || state == PanelState::Showing; }
inline bool IsShow(PanelState state) { return state == PanelState::Show; }
inline bool IsHide(PanelState state) { return state == PanelState::Hide; }
inline bool IsShowing(PanelState state) { return state == PanelState::Showing || state == PanelState::ShowingAsync; }
inline bool IsHiding(PanelState state) { return state == PanelState::Hiding || state == PanelState::HidingAsync; }
inline bool IsAppeared(PanelState state) { return IsShow(state) || IsShowing(state); }

/// Holds up the routine that shows or hides a panel, until it is done.
struct IWaiter : base::Object {
    virtual engine::Routine<> Wait() = 0;
    virtual void StopWait() {}
    virtual bool IsDone() const = 0;
};

/// Is done with the next raise of an event.
class CallbackWaiter final : public IWaiter {
public:
    CallbackWaiter(ActionNative<>& event, Handler<> onCallback) : m_onCallback(std::move(onCallback)) {
        m_subscriptions.Add(event, Method<&CallbackWaiter::OnEvent>(this));
    }
    engine::Routine<> Wait() override;
    /// Done at once, without the callback.
    void StopWait() override;
    bool IsDone() const override { return m_isDone; }

private:
    void OnEvent();

    const Handler<> m_onCallback;
    bool m_isDone = false;
    Subscriptions m_subscriptions;
};

/// The root of something like a screen.
struct IPanelDummy {
    virtual ~IPanelDummy() = default;
};
class PanelDummy final : public engine::Component, public IPanelDummy {
    RECORD(PanelDummy)
};

/// A screen, pop-up or board: one object with all that belongs to it. Its widgets are those that its template has
/// below it, and those that somebody adds. A container loads, shows, ticks and hides it.
///
/// What runs for the screen and must end with it takes the panel's Token, which is cancelled when it begins to hide.
class Panel : public UIBehaviour {
public:
    ZRAction<> EventAppearStart, EventAppearFinish, EventHideStart, EventHideFinish;
    ZRAction<Panel&, UIBehaviourBase&> EventAddComponent, EventRemoveComponent;

    // ---- Life

    /// Starts the widgets, and then the panel itself with OnInit. It is hidden then.
    void Init(engine::Handle<engine::Camera> camera);
    virtual void InitSync(engine::Handle<engine::Camera> camera) { Init(camera); }
    virtual engine::Routine<> InitAsync(engine::Handle<engine::Camera> camera);
    virtual void DeInitSync() { DeInit(); }
    virtual engine::Routine<> DeInitAsync();
    /// In each frame while a container shows it. Comes to the widgets, and then to OnTick. Whoever fails there has no
    /// more frames, and the player goes on without him.
    virtual void Tick();

    PanelState State() const noexcept { return m_state; }
    const engine::Handle<engine::Camera>& Camera() const noexcept { return m_camera; }
    base::CancellationToken Token() const { return m_cancellation.Token(); }

    // ---- Showing and hiding. The last call counts, whatever goes on.

    virtual void Show();
    virtual void ShowFinish();
    virtual void Hide();
    virtual void HideFinish();
    /// The same as a routine, which first waits for the waiters.
    virtual engine::Routine<> ShowAsync();
    virtual engine::Routine<> HideAsync();
    /// After a failure: all shown or all hidden, without waiting and without a word to anybody.
    virtual void Settle(bool isShown);

    // ---- Widgets

    const BXList<engine::Handle<UIBehaviourBase>>& Components() const noexcept { return m_components; }
    /// Starts it too, unless somebody has.
    virtual void AddBehaviour(UIBehaviourBase& behaviour);
    /// All of an object, switched on or not.
    void AddBehaviours(const engine::SceneObject& root);
    /// As soon as it isn't in progress.
    virtual void RemoveBehaviour(UIBehaviourBase& behaviour);
    virtual void RemoveBehaviourImmediate(UIBehaviourBase& behaviour);
    void TryRemoveBehaviourImmediate(UIBehaviourBase& behaviour);
    void RemoveBehavioursImmediate(const engine::SceneObject& root);
    void TryRemoveBehavioursImmediate(const engine::SceneObject& root);
    bool IsBehaviourRegistred(const UIBehaviourBase& behaviour) const {
        return m_known.contains(const_cast<UIBehaviourBase&>(behaviour));
    }
    /// Tells of each widget exactly once that it is there, and once that it has gone.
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
    /// Before OnInit. For bases of many panels, which call that of their own base.
    virtual void Prepare(engine::Handle<engine::Camera> camera);
    void CleanUp() override;
    virtual void CollectAndAddBehaviours();
    virtual void StateTick();
    // They fill Waiters.
    virtual void CreateShowAsyncWaiters() {}
    virtual void CreateHideAsyncWaiters() {}

    /// Whether any widget is in progress.
    bool HasProgress() const;

    BXList<base::Ref<IWaiter>> Waiters; ///< of the routine that runs
    bool _collectInactiveChildrens = false;

private:
    engine::Routine<> Change(void (Panel::*start)(), void (Panel::*finish)());
    engine::Routine<> WaitForWaiters();
    void TickWidgets();
    void GiveUp(UIBehaviourBase& widget);
    void Report(const engine::Component& failed);
    void RemovePending();
    void Remove(const engine::Handle<UIBehaviourBase>& behaviour);

    BXList<engine::Handle<UIBehaviourBase>> m_components;
    std::unordered_set<engine::Handle<UIBehaviourBase>> m_known; // the same, to be found at once: lists can be long
    BXList<engine::Handle<UIBehaviourBase>> m_ticking;           // those of them that have a Tick
    BXList<engine::Handle<UIBehaviourBase>> m_shouldRemove;
    PanelState m_state = PanelState::Hide;
    engine::Handle<engine::Camera> m_camera;
    base::CancellationSource m_cancellation;
    bool m_isAsync = false;    // Show or Hide is called by a routine
    bool m_hasGivenUp = false; // its OnTick has failed
    bool m_isReported = false; // something of it has failed
};

}

using BX::Core::Engine::UILegacy::CallbackWaiter;
using BX::Core::Engine::UILegacy::IPanelDummy;
using BX::Core::Engine::UILegacy::IWaiter;
using BX::Core::Engine::UILegacy::Panel;
using BX::Core::Engine::UILegacy::PanelState;
