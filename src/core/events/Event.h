#pragma once

#include "core/collections/BXList.h"
#include "core/events/Handler.h"

#include <span>

// An event is a member of the class that raises it. It costs a null pointer until somebody subscribes.
//
//     ActionNative<int32_t> EventLevelChanged;                       // in Village
//
//     village.EventLevelChanged += Method<&Panel::OnLevel>(this);    // in whoever wants to know
//     village.EventLevelChanged -= Method<&Panel::OnLevel>(this);
//     m_subscriptions.Add(village.EventLevelChanged, [this](int32_t level) { ... });   // ends with the panel
//
//     EventLevelChanged.SafeInvoke(level);                           // in Village again
//
// A class that lists an event in its DESCRIBE lets it be found by its name: core/events/FoundEvent.h.
//
// Handlers run on the raising thread, in the order in which they subscribed and as often as they did. The error of one
// ends the raise and reaches the raiser. Who subscribes or unsubscribes during a raise changes the next one. Any thread
// may raise, subscribe and unsubscribe at any time; but no object may end while another thread calls its handler: where
// that could happen, as with the log, the handler is a KeptMethod.

namespace BX::Core {

/// Which of several equal handlers goes when one unsubscribes.
enum class Removal : uint8_t { Last, First };

}

namespace base {

/// What a class tells of an event that it describes.
struct EventKind {
    const std::type_info& Signature; ///< of void(int32_t), for example
    BX::Core::Removal Order;
};

}

namespace BX::Core {

/// The handlers of one event. Subscriptions refer to them too.
class Subscribers : public base::Object {
public:
    struct List : base::Object {
        BXList<AnyHandler> Handlers;
    };
    /// What a raise walks: it stays as it is, whatever happens to the event. A single handler is a copy, so that it may
    /// unsubscribe when it is called, as many do, without a new list.
    class Snapshot {
    public:
        const AnyHandler* begin() const noexcept { return m_list ? m_list->Handlers.begin() : &m_single; }
        const AnyHandler* end() const noexcept { return m_list ? m_list->Handlers.end() : &m_single + bool(m_single); }

    private:
        friend class Subscribers;
        base::Ref<const List> m_list;
        AnyHandler m_single;
    };
    bool IsEmpty() const noexcept;
    Snapshot Share() const noexcept;

    void Add(std::span<const AnyHandler> handlers);
    /// Removes one place where `handlers` stand in this order, if there is any.
    void Remove(std::span<const AnyHandler> handlers, Removal order);
    void Clear();

private:
    base::Ref<List> Unshare();

    mutable base::SpinLock m_lock;
    mutable bool m_isShared = false;
    base::Ref<List> m_list = base::Make<List>();
};

/// The part of an event that doesn't depend on its signature.
class AnyEvent {
public:
    /// True when somebody has subscribed.
    explicit operator bool() const noexcept;
    /// The same for equal handlers in equal order. Throws NullReferenceException when nobody has subscribed.
    size_t GetHashCode() const;

protected:
    constexpr AnyEvent() noexcept = default;
    /// Who subscribed to an event did not subscribe to its copy.
    AnyEvent(const AnyEvent&) noexcept {}
    AnyEvent(AnyEvent&& other) noexcept { Swap(other); }
    ~AnyEvent();

    void Add(const AnyHandler& handler);
    void Add(const AnyEvent& other);
    void Remove(const AnyHandler& handler, Removal order);
    void Remove(const AnyEvent& other, Removal order);
    void Clear();
    bool HasEqualHandlers(std::span<const AnyHandler> handlers) const;
    bool HasEqualHandlers(const AnyEvent& other) const { return HasEqualHandlers(other.ShareAll()); }
    /// Also when there are none.
    Subscribers::Snapshot ShareAll() const;
    void Swap(AnyEvent& other) noexcept { m_subscribers = other.m_subscribers.exchange(m_subscribers); }
    /// Null until somebody subscribes.
    Subscribers* Find() const noexcept { return m_subscribers.load(std::memory_order_acquire); }

private:
    friend class FoundEvent;
    Subscribers& FindOrMake();

    std::atomic<Subscribers*> m_subscribers = nullptr;
};

template <Removal R, class... A> class Event : public AnyEvent {
public:
    static constexpr base::EventKind Kind{typeid(void(A...)), R};

    constexpr Event() noexcept = default;
    Event(const Event&) noexcept = default;
    Event(Event&&) noexcept = default;
    Event& operator=(const Event&) noexcept { return *this; }
    Event& operator=(Event&& other) noexcept {
        Swap(other);
        return *this;
    }
    Event& operator=(std::nullptr_t) { return Clear(), *this; }

    Event& operator+=(const Handler<A...>& handler) { return Add(handler), *this; }
    Event& operator-=(const Handler<A...>& handler) { return Remove(handler, R), *this; }
    /// All handlers that `other` has now.
    Event& operator+=(const Event& other) { return Add(other), *this; }
    Event& operator-=(const Event& other) { return Remove(other, R), *this; }

    /// True for equal handlers in equal order.
    bool operator==(const Event& other) const { return HasEqualHandlers(other); }
    /// True for this handler alone; no handler equals an event without any.
    bool operator==(const Handler<A...>& handler) const {
        const AnyHandler* any = &handler;
        return HasEqualHandlers(std::span(any, handler ? 1 : 0));
    }

    /// The handlers in their order. Throws NullReferenceException when nobody has subscribed.
    BXList<Handler<A...>> GetInvocationList() const {
        if (!*this) base::ThrowNullReference();
        BXList<Handler<A...>> handlers;
        for (const Subscribers::Snapshot all = ShareAll(); const AnyHandler& handler : all)
            handlers.Add(Handler<A...>(handler));
        return handlers;
    }

    void SafeInvoke(Passed<A>... args) const {
        if (const Subscribers* subscribers = Find()) Raise(*subscribers, args...);
    }
    /// The same, but throws NullReferenceException when nobody has subscribed.
    void Invoke(Passed<A>... args) const {
        if (!*this) base::ThrowNullReference();
        SafeInvoke(args...);
    }

private:
    friend class Subscriptions;
    /// The arguments are copies, since a handler may change or end what the raiser passed.
    [[gnu::noinline]] static void Raise(const Subscribers& subscribers, A... args) {
        for (const Subscribers::Snapshot all = subscribers.Share(); const AnyHandler& handler : all)
            if (!handler.HasGone()) handler.Call<A...>(args...);
    }
};

/// The usual event.
template <class... A> using ActionNative = Event<Removal::Last, A...>;
/// The event of panels, controls and characters. It differs in which of several equal handlers goes first.
template <class... A> using ZRAction = Event<Removal::First, A...>;

/// Subscriptions that end with the object whose member this is. Their handlers are not called again once it has gone,
/// even by a raise that is under way.
class Subscriptions {
public:
    Subscriptions() = default;
    Subscriptions(const Subscriptions&) = delete;
    ~Subscriptions() { Clear(); }

    template <Removal R, class... A> void Add(Event<R, A...>& event, std::type_identity_t<Handler<A...>> handler) {
        handler.EndWith(m_life);
        event += handler;
        Keep({base::Weak(event.Find()), handler, R});
    }
    /// Ends them all. A raise that is under way still calls them.
    void Clear();

private:
    struct Entry {
        base::Weak<Subscribers> To;
        AnyHandler What;
        Removal Order;
    };
    void Keep(Entry entry);

    BXList<Entry> m_entries;
    base::Object m_life;
};

}

using BX::Core::ActionNative;
using BX::Core::Subscriptions;
using BX::Core::ZRAction;
