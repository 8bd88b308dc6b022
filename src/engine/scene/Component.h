#pragma once

#include "engine/scene/CallList.h"
#include "engine/scene/Handle.h"
#include "engine/scene/Object.h"

namespace engine {

class AnyRoutine;
class RoutineHandle;
class SceneObject;

/// The callbacks that a component class overrides.
struct Callback {
    enum : uint32_t {
        Created = 1,
        Enabled = 2,
        Started = 4,
        Frame = 8,
        Fixed = 16,
        Late = 32,
        Disabled = 64,
        Destroyed = 128,
        Pause = 256,
        Focus = 512,
        Quit = 1024,
    };
    uint32_t Overridden; // a set of the values above

    CallList::Call OnFrame, OnFixed, OnLate; // null if not overridden
};

/// Adds behaviour to a scene object. A component class describes itself, so that it can be added by name, templates can
/// set its fields, and its operations can be called by name:
///
///     class Door : public engine::Component {
///         float _openingTime = 1.5f;                              // set by designers; this is the default
///         engine::Handle<engine::SceneObject> _leaf;
///         void OnStarted() override;
///         void Open();
///         RECORD(Door)
///     };
///     DESCRIBE(Door, Base<engine::Component>, _openingTime, _leaf, OPERATION(Open))      // in the source
///
/// Only callbacks that a class overrides cost time. An exception that leaves a callback is reported as unhandled, and
/// the next callback runs. A constructor may only initialise fields: the scene object isn't available before OnCreated.
class Component : public Object {
public:
    using CallbackFamily = Component; // selects the Callbacks below, for all derived classes

    // These names are chosen so that operations of game classes don't hide them.

    /// The scene object that this component belongs to. Throws NullReferenceException in a constructor.
    SceneObject& GetObject() const;
    /// The name of the scene object.
    const std::string& Name() const override;

    /// Enables or disables the component itself. Callbacks run inside the call.
    void SetOn(bool isEnabled);
    bool IsOn() const noexcept { return m_isEnabled; }
    /// True if the component is enabled, and its object and all parents are active.
    bool IsActiveAndEnabled() const noexcept;

    /// Runs the routine to its first wait, then one step per frame. It is stopped when the component is destroyed or
    /// the object is deactivated, but not when only the component is disabled. An error ends the routine.
    RoutineHandle StartRoutine(AnyRoutine routine);
    void StopAllRoutines();

    /// Called for a component of a generated template, to fill in sample data that can't be derived from the field
    /// types, such as a list with one entry per type, the text of a label, or the collider of a touch target.
    virtual void FillSample() {}
    RECORD(Component)

protected:
    Component() = default;

    /// Called once, when the object is first active; for a new object, inside the call that creates it. Fields, parent
    /// and position are already set.
    virtual void OnCreated() {}
    /// Called after OnCreated, inside the call that enables the component or activates its object or a parent.
    virtual void OnEnabled() {}
    /// Called once, before the first OnFrame, OnFixed or OnLate. All other objects of the scene have been created by
    /// then.
    virtual void OnStarted() {}
    virtual void OnFrame() {}
    /// Called for each fixed step of 0.02 s of game time: several times in a long frame, and not at all in a short one.
    virtual void OnFixed() {}
    /// Called after OnFrame of all components, and after the routines and animations have been updated.
    virtual void OnLate() {}
    /// Called inside the call that disables or destroys the component.
    virtual void OnDisabled() {}
    /// Called once, if OnCreated has been called. Handles to the object are still valid.
    virtual void OnDestroyed() {}

    // Application events, for all components whose OnCreated has run, enabled or not.
    virtual void OnPause(bool isPaused) {}
    virtual void OnFocus(bool hasFocus) {}
    /// Called after the last frame, while all components still exist.
    virtual void OnQuit() {}

    /// Called before OnEnabled and OnDisabled. Engine components implement these as final, which leaves all other
    /// callbacks to the game classes that derive from them.
    virtual void OnEngineEnabled() {}
    virtual void OnEngineDisabled() {}

    /// Components with lower numbers run first in each phase of a frame; among equal numbers, the older component does.
    /// An error in OnStarted, OnFrame, OnFixed or OnLate ends the game if the number is negative. Must always return
    /// the same value.
    virtual int32_t Order() const { return 0; }

private:
    friend class CallList;
    friend class SceneObject;
    friend class World;
    friend struct base::RecordAccess;
    bool Has(uint32_t callbacks) const noexcept { return m_callbacks->Overridden & callbacks; }
    /// True if its object and all parents are active.
    bool IsObjectActive() const noexcept;

    SceneObject* m_object = nullptr;
    const Callback* m_callbacks = nullptr; // the callbacks of its class
    bool m_isEnabled = true;
    bool m_isCreated = false; // from OnCreated to OnDestroyed
    bool m_isRunning = false; // from OnEnabled to OnDisabled
    bool m_isStarted = false;
    bool m_isDying = false;
    bool m_hasRoutines = false;
};

}

template <> struct base::RecordAccess::Callbacks<engine::Component> {
    template <class T> static consteval const engine::Callback* Of() { return &Table<T>; }

private:
    template <class T> static consteval uint32_t Overridden() {
        using engine::Callback;
        return Bit(&T::OnCreated, Callback::Created) | Bit(&T::OnEnabled, Callback::Enabled) |
               Bit(&T::OnStarted, Callback::Started) | Bit(&T::OnFrame, Callback::Frame) |
               Bit(&T::OnFixed, Callback::Fixed) | Bit(&T::OnLate, Callback::Late) |
               Bit(&T::OnDisabled, Callback::Disabled) | Bit(&T::OnDestroyed, Callback::Destroyed) |
               Bit(&T::OnPause, Callback::Pause) | Bit(&T::OnFocus, Callback::Focus) | Bit(&T::OnQuit, Callback::Quit);
    }
    /// If the class doesn't override the function, the pointer's type still refers to Component.
    template <class C, class... A> static consteval uint32_t Bit(void (C::*)(A...), uint32_t bit) {
        return std::same_as<C, engine::Component> ? 0 : bit;
    }
    /// Runs OnFrame of the current component and of those behind it, as long as they have the same class. The qualified
    /// name makes it a direct call instead of a virtual one.
    template <class T> static void CallFrames(engine::CallList& list) {
        do static_cast<T&>(list.Current()).T::OnFrame();
        while (list.MoveNext(&CallFrames<T>));
    }
    template <class T> static void CallFixed(engine::CallList& list) { static_cast<T&>(list.Current()).T::OnFixed(); }
    template <class T> static void CallLate(engine::CallList& list) { static_cast<T&>(list.Current()).T::OnLate(); }

    template <class T>
    static constexpr engine::Callback Table{Overridden<T>(),
                                            Overridden<T>() & engine::Callback::Frame ? &CallFrames<T> : nullptr,
                                            Overridden<T>() & engine::Callback::Fixed ? &CallFixed<T> : nullptr,
                                            Overridden<T>() & engine::Callback::Late ? &CallLate<T> : nullptr};
};
