#pragma once

#include "app/singletons/SceneSlot.h"

// A service that is a component: it has the calls of a frame, and designers set its fields. It is made at the first use
// from its template, "templates/scripts/" and its class name, or the path that the class names:
//
//     class TextManager : public SingletonSceneObject<TextManager> {
//         void Init() override;
//         RECORD(TextManager)
//     };
//     TextManager::Instance().Translate("hello");
//
// All services stand under one object at the root of the scene, which survives the loading of scenes. Main thread only.

namespace BX::Core::Engine {

/// The part that doesn't depend on the class.
class SceneSingleton : public engine::Component {
protected:
    /// Called on the new object, when it is the instance and ticks already. Overrides begin and end with the base's.
    virtual void Init();
    /// Called when it is freed, but not when the application quits.
    virtual void DeInit();

    /// Under the layer "Singleton." and the name of the class.
    void Log(std::string_view message) const;

    static void MakeInstance(SceneSlot& slot);
    static void Adopt(SceneSlot& slot, SceneSingleton& instance);
    static void Free(SceneSlot& slot);

    /// Logs an error when somebody has put a second one into a scene.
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
    /// Null when there is none now.
    static T* TryInstance() { return ClassSlot().Instance ? &static_cast<T&>(*ClassSlot().Instance) : nullptr; }
    static void InitInstance() { Instance(); }
    /// Takes a component that somebody else has made. Throws when there is an instance.
    static void SetInstance(T& instance) {
        if (ClassSlot().Instance) throw base::Exception("bx_instance is already inited! " + ClassSlot().ClassName);
        Adopt(ClassSlot(), instance);
    }
    /// Ends the object; the next use makes a new one.
    static void FreeInstance() { Free(ClassSlot()); }
    /// The instance, or the template as long as there is none: for reading the fields of designers.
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
