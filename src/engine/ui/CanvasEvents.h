#pragma once

#include "core/utils/Singleton.h"
#include "engine/ui/PointerEvents.h"

namespace engine {

class Canvas;
class ScrollView;

/// Sends touch, mouse and key events to the components on canvases. The application updates it in each frame.
class CanvasEvents {
public:
    CanvasEvents() = default;
    CanvasEvents(const CanvasEvents&) = delete;
    static CanvasEvents& Current() { return *BX::Core::SingletonManual<CanvasEvents>::Instance(); }

    void Step(float seconds);
    /// Updates inertia and similar effects, after everything else has moved.
    void UpdateInertia(float seconds);

    /// The object that gets the keyboard input.
    Handle<SceneObject> Selected() const noexcept { return m_selected; }
    void Select(Handle<SceneObject> object);
    bool IsOverElement(int32_t pointer = PointerEvent::MousePointer) const;

    /// Sends the event to all components of the object that handle it. Returns false if there are none. Can also be
    /// used to send events from code.
    template <class Handler>
    static bool Send(SceneObject& to, void (Handler::*operation)(PointerEvent&), PointerEvent& event) {
        return Notify(to, operation, event);
    }
    /// Sends the event to all parents, the nearest first.
    template <class Handler>
    static void SendToParents(SceneObject& object, void (Handler::*operation)(PointerEvent&), PointerEvent& event) {
        for (Handle<SceneObject> above = object.Parent(); above; above = above->Parent())
            Send(*above, operation, event);
    }
    /// Returns the first object with a `Handler`: `from` itself or the nearest of its parents. Null if there is none.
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
    static bool Notify(const SceneObject& target, void (Handler::*operation)(A...),
                       std::type_identity_t<A>... arguments) {
        const auto handlers = HandlersOn<Handler>(target);
        for (const Handle<Handler>& handler : handlers)
            if (handler) RunSafely([&] { (*handler.*operation)(arguments...); });
        return !handlers.empty();
    }

    struct Pointer : PointerEvent {
        std::vector<Handle<SceneObject>> Entered; // the hit object and its parents
        bool IsCancelled = false;
        bool IsRemoved = false;
    };
    static void RunSafely(const std::function<void()>& callback);

    Pointer& FindOrAddPointer(int32_t id);
    void UpdatePointer(int32_t id, Vector2f position, bool isDown, bool isUp, float wheel);
    void RemoveMouse();
    void FindHit(Pointer& pointer);
    static void Hover(Pointer& pointer, Handle<SceneObject> over);
    void Press(Pointer& pointer);
    static void Drag(Pointer& pointer);
    static void Release(Pointer& pointer);
    void MoveSelected(float seconds);

    /// A canvas that a pointer may hit.
    struct Candidate {
        std::tuple<float, int32_t, int32_t, float, int32_t> Rank; // the highest is on top
        const engine::Canvas* Canvas;
        Handle<engine::Camera> Camera;
    };
    std::vector<Candidate> m_candidates; // only for FindHit; a member so that its memory is reused

    std::vector<std::unique_ptr<Pointer>> m_pointers; // unique_ptr, since callbacks may add pointers
    BXList<Handle<ScrollView>> m_scrollViews;         // only the enabled ones
    Handle<SceneObject> m_selected;
    // While the player holds an arrow key or stick, IMove events are repeated.
    Vector2i m_direction;
    float m_secondsToRepeat = 0;
    BX::Core::Registered<CanvasEvents> m_registered{*this};
};

}
