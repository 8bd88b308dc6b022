#pragma once

#include "core/utils/Singleton.h"
#include "engine/ui/PointerEvents.h"

namespace engine {

class Canvas;
class ScrollView;

/// Tells the components of canvases what fingers, mouse and keys do. The application takes it through each frame.
class CanvasEvents {
public:
    CanvasEvents() = default;
    CanvasEvents(const CanvasEvents&) = delete;
    static CanvasEvents& Current() { return *BX::Core::SingletonManual<CanvasEvents>::Instance(); }

    void Step(float seconds);
    /// What goes on by itself, once all others have moved.
    void Settle(float seconds);

    /// The object that gets what is typed.
    Handle<SceneObject> Selected() const noexcept { return m_selected; }
    void Select(Handle<SceneObject> object);
    bool IsOverElement(int32_t pointer = PointerEvent::MousePointer) const;

    /// To all components of the object that want it. False when there is none. An event may be delivered by hand too.
    template <class Handler>
    static bool Send(SceneObject& to, void (Handler::*operation)(PointerEvent&), PointerEvent& event) {
        return Tell(to, operation, event);
    }
    /// To every object above, from the nearest on.
    template <class Handler>
    static void SendToParents(SceneObject& of, void (Handler::*operation)(PointerEvent&), PointerEvent& event) {
        for (Handle<SceneObject> above = of.Parent(); above; above = above->Parent()) Send(*above, operation, event);
    }
    /// The object itself or the nearest above it that has such a component.
    template <class Handler> static Handle<SceneObject> Find(Handle<SceneObject> from) {
        while (from && HandlersOn<Handler>(*from).empty()) from = from->Parent();
        return from;
    }

private:
    friend class ScrollView;
    template <class Handler> static BXList<Handle<Handler>> HandlersOn(const SceneObject& object) {
        auto handlers = object.GetAll<Handler>();
        handlers.RemoveAll([](const Handle<Handler>& handler) {
            return !dynamic_cast<const Component&>(*handler).IsActiveAndEnabled();
        });
        return handlers;
    }
    template <class Handler, class... A>
    static bool Tell(const SceneObject& whom, void (Handler::*operation)(A...), std::type_identity_t<A>... arguments) {
        const auto handlers = HandlersOn<Handler>(whom);
        for (const Handle<Handler>& handler : handlers)
            if (handler) RunSafely([&] { (*handler.*operation)(arguments...); });
        return !handlers.empty();
    }

    struct Pointer : PointerEvent {
        std::vector<Handle<SceneObject>> Entered; // from the hit object up
        bool IsCancelled = false;
        bool IsGone = false;
    };
    static void RunSafely(const std::function<void()>& callback);

    Pointer& PointerOf(int32_t id);
    void Point(int32_t id, Vector2f position, bool isDown, bool isUp, float wheel);
    void LoseMouse();
    void FindHit(Pointer& pointer);
    static void Hover(Pointer& pointer, Handle<SceneObject> over);
    void Press(Pointer& pointer);
    static void Drag(Pointer& pointer);
    static void Release(Pointer& pointer);
    void MoveSelected(float seconds);

    /// What a pointer may hit.
    struct Candidate {
        std::tuple<float, int32_t, int32_t, float, int32_t> Rank; // the highest lies topmost
        const engine::Canvas* Canvas;
        Handle<engine::Camera> Camera;
    };
    std::vector<Candidate> m_candidates; // of the last search; keeps its memory

    std::vector<std::unique_ptr<Pointer>> m_pointers; // callbacks may lead to others
    BXList<Handle<ScrollView>> m_scrollViews;         // that are switched on
    Handle<SceneObject> m_selected;
    Vector2i m_direction;
    float m_secondsToRepeat = 0;
    BX::Core::Registered<CanvasEvents> m_registered{*this};
};

}
