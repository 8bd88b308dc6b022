#pragma once

#include "engine/scene/CallList.h"
#include "engine/scene/Handle.h"
#include "engine/scene/Object.h"

namespace engine {

class AnyRoutine;
class RoutineHandle;
class SceneObject;

/// The callbacks of a class of components.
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
    uint32_t Overridden; // those that it has

    CallList::Call OnFrame, OnFixed, OnLate; // null when it doesn't have them
};

/// Makes a scene object do something. A class of components describes itself, and can then be added by its name, have
/// its fields set by templates, and have its operations called by name:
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
/// Only callbacks that a class overrides cost time. An error that leaves one is reported as unhandled, and the next
/// callback runs. A constructor sets fields and no more: the object is there from OnCreated on.
class Component : public Object {
public:
    using CallbackFamily = Component;

    // Named so that the operations of game classes don't hide them.

    /// The scene object that has this component. Throws NullReferenceException in a constructor.
    SceneObject& GetObject() const;
    /// The name of the scene object.
    const std::string& Name() const override;

    /// The component's own switch. Callbacks run inside the call.
    void SetOn(bool isEnabled);
    bool IsOn() const noexcept { return m_isEnabled; }
    /// Whether it is switched on, and its object and all above as well.
    bool IsActiveAndEnabled() const noexcept;

    /// Runs the routine to its first wait, then one step a frame. It ends with the component, and when the object is
    /// switched off; switching off the component alone doesn't end it. An error ends the routine.
    RoutineHandle StartRoutine(AnyRoutine routine);
    void StopAllRoutines();

    /// On a component of a generated template: for what its fields need and their types can't tell, such as a list with
    /// an entry for each kind, the text of a label, the collider of a touch target.
    virtual void FillSample() {}
    RECORD(Component)

protected:
    Component() = default;

    /// Once, when the object is first active: for a new object inside the call that makes it. Fields, parent and place
    /// are set by then.
    virtual void OnCreated() {}
    /// Inside the call that switches the component or an object above on, and after OnCreated.
    virtual void OnEnabled() {}
    /// Once, before the first OnFrame, OnFixed or OnLate. By then its whole scene has been created.
    virtual void OnStarted() {}
    virtual void OnFrame() {}
    /// With each fixed step of 0.02 s of game time: several times in a long frame, and not at all in some.
    virtual void OnFixed() {}
    /// After all others had their OnFrame and all routines and animations their step.
    virtual void OnLate() {}
    /// Inside the call that switches it off or destroys it.
    virtual void OnDisabled() {}
    /// Once, if OnCreated has run. Handles to the object still work.
    virtual void OnDestroyed() {}

    // What the application tells every component whose OnCreated has run, switched on or not.
    virtual void OnPause(bool isPaused) {}
    virtual void OnFocus(bool hasFocus) {}
    /// No frame follows, but every component is still there.
    virtual void OnQuit() {}

    /// The same as OnEnabled and OnDisabled, and before them, for components of the engine, which implement these as
    /// final: a game class that derives from one has all others for itself.
    virtual void OnEngineEnabled() {}
    virtual void OnEngineDisabled() {}

    /// Lower numbers run first in OnFrame and OnLate, and among equals the older component.
    /// It must stay the same.
    virtual int32_t Order() const { return 0; }

private:
    friend class CallList;
    friend class SceneObject;
    friend class World;
    friend struct base::RecordAccess;
    bool Has(uint32_t callbacks) const noexcept { return m_callbacks->Overridden & callbacks; }
    /// By the switches of its object and those above.
    bool IsWanted() const noexcept;

    SceneObject* m_object = nullptr;
    const Callback* m_callbacks = nullptr; // of its class
    bool m_isEnabled = true;
    bool m_isCreated = false; // between OnCreated and OnDestroyed
    bool m_isRunning = false; // between OnEnabled and OnDisabled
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
    /// The type of a member that was not overridden names Component.
    template <class C, class... A> static consteval uint32_t Bit(void (C::*)(A...), uint32_t bit) {
        return std::same_as<C, engine::Component> ? 0 : bit;
    }
    /// The qualified name calls the function of the class itself, without a look at the object's.
    template <class T> static void CallFrames(engine::CallList& list) {
        do static_cast<T&>(list.Current()).T::OnFrame();
        while (list.TakeNext(&CallFrames<T>));
    }
    template <class T> static void CallFixed(engine::CallList& list) { static_cast<T&>(list.Current()).T::OnFixed(); }
    template <class T> static void CallLate(engine::CallList& list) { static_cast<T&>(list.Current()).T::OnLate(); }

    template <class T>
    static constexpr engine::Callback Table{Overridden<T>(),
                                            Overridden<T>() & engine::Callback::Frame ? &CallFrames<T> : nullptr,
                                            Overridden<T>() & engine::Callback::Fixed ? &CallFixed<T> : nullptr,
                                            Overridden<T>() & engine::Callback::Late ? &CallLate<T> : nullptr};
};
