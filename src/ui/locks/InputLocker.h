#pragma once

#include "core/collections/BXDictionary.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Collider2D.h"
#include "engine/ui/CanvasGroup.h"
#include "ui/panels/IPanelContainer.h"
#include "ui/touch/Control.h"

/// A widget that the tutorial locks in a different way, such as the buildings of the village.
struct ICustomLock {
    virtual ~ICustomLock() = default;
};

/// Marks controls that are always available to the player, such as closing the game or looking at another hero.
struct NeverLocked final : engine::Component {
    RECORD(NeverLocked)
};

/// While the tutorial guides the player, they can only press what it has unlocked, with fingers, keys or gamepads: the
/// colliders of all other widgets are disabled, including those on screens that open in the meantime. Message boards
/// aren't affected. The tutorial creates the object and updates it every frame.
///
///     locker.LockInput();
///     locker.SetColliderStateExternal(*target->Control(), true);
class InputLocker : public base::Object {
public:
    using Control = BX::Core::Engine::UILegacy::Control;

    ~InputLocker() override { UnlockInput(); }

    /// Raised when the player has pressed anything but an unlocked widget, including the back key. Not raised if the
    /// unlocked widgets have just changed, since the target may have moved or gone while the finger was on its way.
    ActionNative<> EventRefused;

    bool IsLocked() const noexcept { return m_isLocked; }
    void LockInput();
    void UnlockInput();
    void Tick();

    // Sets whether the player can use this object while everything else is locked.
    void SetColliderStateExternal(Control& control, bool enabled);
    void SetColliderStateExternal(engine::Collider& collider, bool enabled);
    void SetColliderStateExternal(engine::Collider2D& collider, bool enabled);

private:
    template <class T> struct Colliders {
        using Collider = engine::Handle<T>;

        BXDictionary<Collider, bool> States; // the states before they were disabled
        BXList<Collider> Forced;             // unlocked by the tutorial
        /// Colliders that were already disabled. Their setup may still enable them, so the next tick locks them.
        BXList<Collider> NeedUpdate;

        void Lock(const engine::SceneObject& object);
        void Unlock(const engine::SceneObject& object);
        void Tick();
        void Force(const Collider& collider, bool enabled);
        void AddUnlocked(std::vector<engine::SceneObject*>& unlocked) const;
        void SetOpacity(float opacity) const;
    };
    struct CanvasGroupState {
        bool WasInteractable;
        int32_t Panels = 0; // the number of panels in the group
    };

    void OnPanelContainerRegistered(PanelContainerRegistrator::Container container);
    void OnPanelContainerDeregistered(PanelContainerRegistrator::Container container);
    void OnPanelShow(IPanelContainer& container, Panel& panel);
    void OnPanelHide(IPanelContainer& container, Panel& panel);
    void OnBehaviourRegistered(Panel& panel, UIBehaviourBase& behaviour);
    void OnBehaviourDeregistered(Panel& panel, UIBehaviourBase& behaviour);
    void LockCanvases(const Panel& panel);
    void UnlockCanvases(const Panel& panel);
    void UpdateUnlockedWidgets();
    void DimAllExcept(const std::vector<engine::SceneObject*>& unlocked);
    void UpdatePresses();

    bool m_isLocked = false;
    bool m_isPressed = false;
    bool m_hasPressedUnlocked = false;         // whether the current press has reached an unlocked widget
    bool m_canRefusePress = false;             // whether the current press can raise EventRefused
    std::vector<Vector3f> m_unlockedPositions; // of the unlocked widgets
    float m_lockedOpacity = 1;                 // of the locked widgets
    double m_lastChangeTime = -1;              // last change of the positions, or last allowed press; game time
    Subscriptions m_pressSubscriptions;
    BXList<engine::Handle<Panel>> m_panels; // the locked panels
    Colliders<engine::Collider> m_colliders;
    Colliders<engine::Collider2D> m_colliders2D;
    Colliders<Control> m_controls; // controls without a collider, which only keys and gamepads can press
    BXDictionary<engine::Handle<engine::CanvasGroup>, CanvasGroupState> m_canvasGroupStates;
};
