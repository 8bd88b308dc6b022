#pragma once

#include "core/collections/BXList.h"
#include "core/events/Handler.h"

#include <span>

// An event is a member of the class that raises it. Without subscribers it is as small as a pointer.
//
//     ActionNative<int32_t> EventLevelChanged;                       // in Village
//
//     village.EventLevelChanged += Method<&Panel::OnLevel>(this);    // in the subscriber
//     village.EventLevelChanged -= Method<&Panel::OnLevel>(this);
//     m_subscriptions.Add(village.EventLevelChanged, [this](int32_t level) { ... });   // ends with the panel
//
//     EventLevelChanged.SafeInvoke(level);                           // in Village again
//
// An event that is listed in the DESCRIBE of its class can be found by name: core/events/EventReference.h.
//
// Handlers run on the thread that raises the event, in the order of their subscriptions. A handler that was subscribed
// twice is called twice. An exception skips the remaining handlers and reaches the code that raised the event.
// Subscribing or unsubscribing during a raise takes effect at the next one. Any thread may raise, subscribe and
// unsubscribe at any time, but an object must not be destroyed while another thread calls its handler: where that could
// happen, as with the log, use OwningMethod.

namespace BX::Core {

/// Which of several equal handlers is removed by unsubscribing.
enum class Removal : uint8_t { Last, First };

}

namespace base {

/// The entry for an event in the description of its class.
struct EventTypeInfo {
    const std::type_info& Signature; ///< such as void(int32_t)
    BX::Core::Removal Order;
};

}

namespace BX::Core {

/// The handlers of one event, shared with the subscriptions to it.
class Subscribers : public base::Object {
public:
    struct List : base::Object {
        BXList<AnyHandler> Handlers;
    };
    /// The handlers that one raise calls, even if the event changes in the meantime. A snapshot shares the event's
    /// list, so the event needs a new list for its next change. A single handler is copied instead, since many handlers
    /// unsubscribe while they are called.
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
    /// Removes one occurrence of the sequence `handlers`, if there is any.
    void Remove(std::span<const AnyHandler> handlers, Removal removal);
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
    /// True if there are subscribers.
    explicit operator bool() const noexcept;
    /// Equal for equal handlers in the same order. Throws NullReferenceException if there are no subscribers.
    size_t GetHashCode() const;

protected:
    constexpr AnyEvent() noexcept = default;
    /// Copying an event doesn't copy its subscribers.
    AnyEvent(const AnyEvent&) noexcept {}
    AnyEvent(AnyEvent&& other) noexcept { Swap(other); }
    ~AnyEvent();

    void Add(const AnyHandler& handler);
    void Add(const AnyEvent& other);
    void Remove(const AnyHandler& handler, Removal removal);
    void Remove(const AnyEvent& other, Removal removal);
    void Clear();
    bool HasEqualHandlers(std::span<const AnyHandler> handlers) const;
    bool HasEqualHandlers(const AnyEvent& other) const { return HasEqualHandlers(other.ShareAll()); }
    /// Empty if there are no subscribers.
    Subscribers::Snapshot ShareAll() const;
    void Swap(AnyEvent& other) noexcept { m_subscribers = other.m_subscribers.exchange(m_subscribers); }
    /// Null before the first subscription.
    Subscribers* Find() const noexcept { return m_subscribers.load(std::memory_order_acquire); }

private:
    friend class EventReference;
    Subscribers& FindOrMake();

    std::atomic<Subscribers*> m_subscribers = nullptr;
};

template <Removal R, class... A> class Event : public AnyEvent {
public:
    static constexpr base::EventTypeInfo Kind{typeid(void(A...)), R};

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
    /// Subscribes all current handlers of `other`.
    Event& operator+=(const Event& other) { return Add(other), *this; }
    Event& operator-=(const Event& other) { return Remove(other, R), *this; }

    /// True if both have equal handlers in the same order.
    bool operator==(const Event& other) const { return HasEqualHandlers(other); }
    /// True if `handler` is the only subscriber. An empty handler equals an event without subscribers.
    bool operator==(const Handler<A...>& handler) const {
        const AnyHandler* any = &handler;
        return HasEqualHandlers(std::span(any, handler ? 1 : 0));
    }

    /// Returns the handlers in order. Throws NullReferenceException if there are no subscribers.
    BXList<Handler<A...>> GetInvocationList() const {
        if (!*this) base::ThrowNullReference();
        BXList<Handler<A...>> handlers;
        for (const Subscribers::Snapshot all = ShareAll(); const AnyHandler& handler : all)
            handlers.Add(Handler<A...>(handler));
        return handlers;
    }

    void SafeInvoke(ParameterType<A>... args) const {
        if (const Subscribers* subscribers = Find()) Raise(*subscribers, args...);
    }
    /// Like SafeInvoke, but throws NullReferenceException if there are no subscribers.
    void Invoke(ParameterType<A>... args) const {
        if (!*this) base::ThrowNullReference();
        SafeInvoke(args...);
    }

private:
    friend class Subscriptions;
    /// Takes the arguments by value, since a handler may change or destroy the originals.
    [[gnu::noinline]] static void Raise(const Subscribers& subscribers, A... args) {
        for (const Subscribers::Snapshot all = subscribers.Share(); const AnyHandler& handler : all)
            if (!handler.HasExpired()) handler.Call<A...>(args...);
    }
};

/// The default type of event.
template <class... A> using ActionNative = Event<Removal::Last, A...>;
/// The type of event of panels, controls and characters. It differs in which of several equal handlers is removed
/// first.
template <class... A> using ZRAction = Event<Removal::First, A...>;

/// Subscriptions that end with the object that has this member. After its destruction the handlers are not called any
/// more, even by a raise that is in progress.
class Subscriptions {
public:
    Subscriptions() = default;
    Subscriptions(const Subscriptions&) = delete;
    ~Subscriptions() { Clear(); }

    template <Removal R, class... A> void Add(Event<R, A...>& event, std::type_identity_t<Handler<A...>> handler) {
        handler.TieLifetimeTo(m_lifetime);
        event += handler;
        AddEntry({base::Weak(event.Find()), handler, R});
    }
    /// Ends all subscriptions. A raise that is in progress still calls the handlers.
    void Clear();

private:
    struct Entry {
        base::Weak<Subscribers> Source;
        AnyHandler Callback;
        Removal Order;
    };
    void AddEntry(Entry entry);

    BXList<Entry> m_entries;
    base::Object m_lifetime;
};

}

using BX::Core::ActionNative;
using BX::Core::Subscriptions;
using BX::Core::ZRAction;
