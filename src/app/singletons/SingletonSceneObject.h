#pragma once

#include "app/singletons/SceneSlot.h"

// A service that is a component: it gets the engine's callbacks, and designers set its fields. It is created at first
// use from its template, which is "templates/scripts/" and the class name, or the path that the class defines:
//
//     class TextManager : public SingletonSceneObject<TextManager> {
//         void Init() override;
//         RECORD(TextManager)
//     };
//     TextManager::Instance().Translate("hello");
//
// Services are children of an object at the root of the scene. They survive scene changes unless their class sets
// DontDestoyOnLoad to false. Main thread only.

namespace BX::Core::Engine {

/// The part of SingletonSceneObject that doesn't depend on the class of the service.
class SceneSingleton : public engine::Component {
protected:
    /// Called after the new object became the instance and was registered for ticks. Overrides must call the base
    /// first.
    virtual void Init();
    /// Called before the object is freed, but not when the application quits. Overrides must call the base last.
    virtual void DeInit();

    /// Logs with the layer "Singleton." and the class name.
    void Log(std::string_view message) const;

    static void MakeInstance(SceneSlot& slot);
    static void Adopt(SceneSlot& slot, SceneSingleton& instance);
    static void Free(SceneSlot& slot);

    /// Logs an error if a scene contains another object of this class.
    void OnStarted() override;
    void OnDestroyed() override;

private:
    virtual SceneSlot& OwnSlot() const = 0;
    bool IsInstance() const;
};

template <class T> class SingletonSceneObject : public SceneSingleton {
public:
    static T& Instance() {
        if (!ClassSlot().Instance) MakeInstance(ClassSlot());
        return static_cast<T&>(*ClassSlot().Instance);
    }
    /// Returns null if there is no instance.
    static T* TryInstance() { return ClassSlot().Instance ? &static_cast<T&>(*ClassSlot().Instance) : nullptr; }
    static void InitInstance() { Instance(); }
    /// Uses an existing component as the instance. Throws if there is one already.
    static void SetInstance(T& instance) {
        if (ClassSlot().Instance) throw base::Exception("bx_instance is already inited! " + ClassSlot().ClassName);
        Adopt(ClassSlot(), instance);
    }
    /// Destroys the object; the next use creates a new one.
    static void FreeInstance() { Free(ClassSlot()); }
    /// Returns the instance, or the template if there is none: for reading fields that designers set.
    static const T& GetCommponentOnly() {
        const SceneSlot& slot = ClassSlot();
        return slot.Instance ? Instance() : static_cast<const T&>(slot.ServiceIn(*slot.LoadTemplate()));
    }

private:
    static SceneSlot& ClassSlot() {
        static SceneSlot slot = SceneSlot::Of<T>();
        return slot;
    }
    SceneSlot& OwnSlot() const final { return ClassSlot(); }
};

}
