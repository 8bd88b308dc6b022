#pragma once

#include "core/collections/BXDictionary.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Collider2D.h"
#include "engine/ui/CanvasGroup.h"
#include "ui/panels/IPanelContainer.h"
#include "ui/touch/Control.h"

/// A widget that the tutorial locks in another way, as it does the buildings of the village.
struct ILockedElsewhere {
    virtual ~ILockedElsewhere() = default;
};

/// On what a player can always do, such as to close the game or to look at another hero.
struct NeverLocked final : engine::Component {
    RECORD(NeverLocked)
};

/// While the tutorial leads the player he presses only what it has opened, with fingers, keys and gamepads: the
/// colliders of all other widgets are switched off, on screens that open meanwhile too. Message boards stay as they
/// are. The tutorial makes it, and ticks it in each frame.
///
///     locker.LockInput();
///     locker.SetColliderStateExternal(*target->Control(), true);
class InputLocker : public base::Object {
public:
    using Control = BX::Core::Engine::UILegacy::Control;

    ~InputLocker() override { UnlockInput(); }

    /// The player has pressed, or wanted to go back, where nothing is open to him. Nor was it a moment ago: what he was
    /// led to may go, or move, while his finger is on its way.
    ActionNative<> EventRefused;

    bool IsLocked() const noexcept { return m_isLocked; }
    void LockInput();
    void UnlockInput();
    void Tick();

    // Whether the player may use something while all else is locked.
    void SetColliderStateExternal(Control& control, bool enabled);
    void SetColliderStateExternal(engine::Collider& collider, bool enabled);
    void SetColliderStateExternal(engine::Collider2D& collider, bool enabled);

private:
    template <class T> struct Colliders {
        using Collider = engine::Handle<T>;

        BXDictionary<Collider, bool> States; // before they were switched off
        BXList<Collider> NeedUpdate;         // were off already, and have until the next tick to set themselves up
        BXList<Collider> Forced;             // were opened

        void Lock(const engine::SceneObject& object);
        void Unlock(const engine::SceneObject& object);
        void Tick();
        void Force(const Collider& collider, bool enabled);
        void AddOpen(std::vector<engine::SceneObject*>& open) const;
        void SetLight(float light) const;
    };
    struct CanvasGroupState {
        bool WasInteractable;
        int32_t Panels = 0; // that lie in it
    };

    void OnPanelContainerRegistered(PanelContainerRegistrator::Container container);
    void OnPanelContainerDeregistered(PanelContainerRegistrator::Container container);
    void OnPanelShow(IPanelContainer& container, Panel& panel);
    void OnPanelHide(IPanelContainer& container, Panel& panel);
    void OnBehaviourRegistered(Panel& panel, UIBehaviourBase& behaviour);
    void OnBehaviourDeregistered(Panel& panel, UIBehaviourBase& behaviour);
    void LockCanvases(const Panel& panel);
    void UnlockCanvases(const Panel& panel);
    void SeeWhatIsOpen();
    void ShadeAllBut(const std::vector<engine::SceneObject*>& open);
    void SeePresses();

    bool m_isLocked = false;
    bool m_isPressed = false, m_hasReached = false; // something that is open
    bool m_isRefusable = false;                     // the press that lasts
    std::vector<Vector3f> m_openPlaces;             // where he can press
    float m_light = 1;                              // of what is closed
    double m_changedAt = -1;                        // that, or he has pressed there; in seconds of the game
    Subscriptions m_reached;
    BXList<engine::Handle<Panel>> m_panels; // that are locked
    Colliders<engine::Collider> m_colliders;
    Colliders<engine::Collider2D> m_colliders2D;
    Colliders<Control> m_controls; // without a collider: only keys and gamepads press them
    BXDictionary<engine::Handle<engine::CanvasGroup>, CanvasGroupState> m_canvasGroupStates;
};
