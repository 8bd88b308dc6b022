/*
 * Tests events, handlers and the objects that manage subscriptions. Typed tests run the shared
 * rules for both event families: handlers write letters to a log, and the resulting string shows
 * who was called and in which order. They concentrate on changes in the middle of a raise, when
 * handlers, owners or the event itself disappear. The remaining tests cover differences between
 * the families, comparison, access by name, callbacks that replace themselves, and views whose
 * errors must not reach the raiser.
 */
#include "base/Describe.h"
#include "base/Errors.h"
#include "core/events/EventReference.h"
#include "core/events/ViewSubscriptions.h"
#include "core/utils/ReflectionUtils.h"

#include <gtest/gtest.h>

namespace BX::Core {
namespace {

/// Records the events that it receives.
struct Listener : base::Object {
    explicit Listener(std::string& log, char name = 'a') : m_log(log), m_name(name) {}
    // OnRaise and OnOther log the same letter, so a test can tell them apart only by which
    // subscription is removed.
    void OnRaise() { m_log += m_name; }
    void OnOther() { m_log += m_name; }
    void OnText(const std::string& text) { m_log += text; }

    std::string& m_log;
    char m_name;
};

// Global because a static function has no object through which it could reach a log.
std::string g_log;
void OnStatic() { g_log += 's'; }

template <class E> class EventFamily : public testing::Test {
protected:
    // Clears the log first, so the result holds the letters of this raise alone.
    std::string Raise() {
        m_log.clear();
        m_event.SafeInvoke();
        return m_log;
    }
    // No copy of the handler is kept, so a test can't unsubscribe it individually.
    void Add(char name) {
        m_event += [this, name] { m_log += name; };
    }

    E m_event;
    std::string m_log;
    Listener m_a{m_log, 'a'}, m_b{m_log, 'b'};
};
using Families = testing::Types<ActionNative<>, ZRAction<>>;
// Each typed test below runs twice, once per family. The base class depends on the type, so
// members need "this->".
TYPED_TEST_SUITE(EventFamily, Families);

TYPED_TEST(EventFamily, CallsHandlersInOrderAndAsOftenAsTheySubscribed) {
    EXPECT_EQ(this->Raise(), "");
    this->m_event += Method<&Listener::OnRaise>(&this->m_b);
    this->m_event += Method<&Listener::OnRaise>(&this->m_a);
    this->m_event += Method<&Listener::OnRaise>(&this->m_a);
    EXPECT_EQ(this->Raise(), "baa");
    // Same object but another method, so nothing is removed. The next line removes one of the two
    // equal subscriptions.
    this->m_event -= Method<&Listener::OnOther>(&this->m_a);
    this->m_event -= Method<&Listener::OnRaise>(&this->m_a);
    EXPECT_EQ(this->Raise(), "ba");
    this->m_event -= Method<&Listener::OnRaise>(&this->m_a);
    EXPECT_TRUE(this->m_event);
    this->m_event -= Method<&Listener::OnRaise>(&this->m_b);
    // Removing the last handler makes the event empty again. Invoke then throws, whereas
    // SafeInvoke does nothing, as the first line of this test shows.
    EXPECT_FALSE(this->m_event);
    EXPECT_THROW(this->m_event.Invoke(), base::NullReferenceException);
}

TYPED_TEST(EventFamily, ChangesDuringARaiseApplyToTheNext) {
    // Kept in a variable, because unsubscribing needs a handler equal to the subscribed one.
    const Handler<> second = [this] { this->m_log += '2'; };
    // The first raise still calls the removed handler and not yet the new one: "12". The second
    // calls the '3' added before and adds another for a third raise: "13".
    this->m_event += [this, second] {
        this->m_log += '1';
        this->m_event -= second;
        this->Add('3');
    };
    this->m_event += second;
    EXPECT_EQ(this->Raise(), "12");
    EXPECT_EQ(this->Raise(), "13");
}

TYPED_TEST(EventFamily, AHandlerCanUnsubscribeWhileItIsCalled) {
    // Holds the test's own copy of the handler, which the handler destroys while it runs.
    auto only = std::make_unique<Handler<>>();
    *only = [this, &only, text = std::string("a text that is too long for the string's own buffer")] {
        this->m_event -= *only;
        only.reset();
        this->Add('2');
        // The captured text is read after the handler has been unsubscribed and its other copy
        // deleted, so the raise must keep the running one alive.
        this->m_log += text;
    };
    this->m_event += *only;
    EXPECT_EQ(this->Raise(), "a text that is too long for the string's own buffer");
    EXPECT_EQ(this->Raise(), "2");
}

TYPED_TEST(EventFamily, ARaiseInsideARaiseCallsEachHandlerOnceMore) {
    this->m_event += [this] {
        this->m_log += '1';
        // Only the very first call finds one character in the log. The inner raise then adds "12",
        // and the outer one goes on with its own '2'.
        if (this->m_log.size() == 1) this->m_event.SafeInvoke();
    };
    this->Add('2');
    EXPECT_EQ(this->Raise(), "1122");
}

TYPED_TEST(EventFamily, AnErrorEndsTheRaiseAndReachesTheRaiser) {
    bool fails = true;
    this->Add('1');
    this->m_event += [&] {
        // The exception skips '3' but leaves the subscriptions intact, so the next raise gives
        // "13".
        if (fails) throw base::TimeoutException();
    };
    this->Add('3');
    EXPECT_THROW(this->m_event.SafeInvoke(), base::TimeoutException);
    EXPECT_EQ(this->m_log, "1");
    fails = false;
    EXPECT_EQ(this->Raise(), "13");
}

TYPED_TEST(EventFamily, SkipsDestroyedObjects) {
    auto destroyed = base::Make<Listener>(this->m_log, 'x');
    // Destroys the target of the next handler after the raise has begun; that handler must be
    // skipped, not called on a dead object.
    this->m_event += [&destroyed] { destroyed = nullptr; };
    this->m_event += Method<&Listener::OnRaise>(destroyed);
    this->m_event += Method<&Listener::OnRaise>(&this->m_a);
    EXPECT_EQ(this->Raise(), "a");
}

TYPED_TEST(EventFamily, SubscriptionsEndWithTheirOwnerEvenDuringARaise) {
    auto owner = std::make_unique<Subscriptions>();
    // Unlike an explicit -= during a raise, the end of the owner takes effect at once: 'x' is not
    // logged in this same raise.
    this->m_event += [&owner] { owner.reset(); };
    owner->Add(this->m_event, [this] { this->m_log += 'x'; });
    {
        // This event dies before the owner, whose later cleanup must not touch it.
        TypeParam shortLivedEvent;
        owner->Add(shortLivedEvent, [] {});
    }
    this->Add('2');
    EXPECT_EQ(this->Raise(), "2");
}

TYPED_TEST(EventFamily, SubscriptionsForgetDestroyedEvents) {
    Subscriptions subscriptions;
    // Each handler holds a copy, so the use count tells how many handlers are still alive.
    const auto captured = std::make_shared<int>();
    for (int i = 0; i < 1000; ++i) {
        TypeParam shortLivedEvent;
        subscriptions.Add(shortLivedEvent, [captured] {});
    }
    // The test's own pointer counts as one. The limit tolerates a few leftovers but not a list
    // that grows with each of the 1000 events.
    EXPECT_LT(captured.use_count(), 10);
}

TYPED_TEST(EventFamily, CanBeDestroyedDuringItsRaise) {
    // The first handler deletes the event. The second must still run, with its captured text
    // intact.
    auto event = std::make_unique<TypeParam>();
    *event += [&event] { event.reset(); };
    *event += [this, text = std::string("still called, though the event has gone")] { this->m_log = text; };
    event->SafeInvoke();
    EXPECT_EQ(this->m_log, "still called, though the event has gone");
}

TYPED_TEST(EventFamily, ThreadsCanSubscribeAndRaiseConcurrently) {
    // Atomic, because handlers run on several threads at once.
    std::atomic<int> calls = 0;
    this->m_event += [&calls] { ++calls; };
    std::vector<std::thread> threads;
    for (int i = 0; i < 3; ++i)
        threads.emplace_back([this, &calls] {
            // Each thread has a handler of its own and removes just that one.
            const Handler<> mine = [&calls, text = std::string("captured by value")] { calls += !text.empty(); };
            for (int round = 0; round < 300; ++round) {
                this->m_event += mine;
                this->m_event.SafeInvoke();
                this->m_event -= mine;
            }
        });
    for (std::thread& thread : threads) thread.join();
    // A thread raises while its own handler and the permanent one are subscribed, so 3 threads
    // with 300 rounds make at least 1800 calls. Handlers of other threads can add more.
    EXPECT_GE(calls, 3 * 300 * 2);
    calls = 0;
    this->m_event.SafeInvoke();
    // Each += was matched by a -=, so the permanent handler alone is left.
    EXPECT_EQ(calls, 1);
}

TEST(Event, TheFamiliesDifferInWhichEqualHandlerIsRemovedFirst) {
    std::string log;
    Listener a(log, 'a'), b(log, 'b');
    // Subscribes a, b, a and removes one a. ActionNative drops the last one and leaves "ab";
    // ZRAction drops the first and leaves "ba".
    const auto getCallOrder = [&](auto event) {
        event += Method<&Listener::OnRaise>(&a);
        event += Method<&Listener::OnRaise>(&b);
        event += Method<&Listener::OnRaise>(&a);
        event -= Method<&Listener::OnRaise>(&a);
        event.SafeInvoke();
        // Hands over the log and empties it for the next family.
        return std::exchange(log, "");
    };
    EXPECT_EQ(getCallOrder(ActionNative<>()), "ab");
    EXPECT_EQ(getCallOrder(ZRAction<>()), "ba");
}

TEST(Event, AddsAndRemovesAllHandlersOfAnotherEvent) {
    std::string log;
    Listener a(log, 'a'), b(log, 'b');
    ActionNative<> both, all;
    both += Method<&Listener::OnRaise>(&a);
    both += Method<&Listener::OnRaise>(&b);
    all += Method<&Listener::OnRaise>(&b);
    // The list is now b, a, b and then gets a final a. Subtracting "both" takes out a, b as one
    // adjacent run, which leaves b, a.
    all += both;
    all += Method<&Listener::OnRaise>(&a);
    all -= both;
    all -= both; // does nothing, because the remaining handlers are in the other order
    all.SafeInvoke();
    EXPECT_EQ(log, "ba");
}

TEST(Event, HandlersReceiveTheOriginalArgumentsEvenIfOneChangesThem) {
    std::string log, text = "first";
    ActionNative<std::string> event;
    Listener listener(log);
    // Changes the variable that the raiser passed in; the next handler must still receive "first".
    event += [&](const std::string&) { text = "changed"; };
    event += Method<&Listener::OnText>(&listener);
    event.SafeInvoke(text);
    EXPECT_EQ(log, "first");
}

TEST(Event, ListsItsHandlers) {
    std::string log;
    Listener a(log, 'a');
    const base::Ref b = base::Make<Listener>(log, 'b');
    ActionNative<> event, other;
    EXPECT_EQ(event, other);
    // An event without handlers equals null, and asking it for its handlers or its hash code
    // throws.
    EXPECT_EQ(event, nullptr);
    EXPECT_THROW(event.GetInvocationList(), base::NullReferenceException);
    EXPECT_THROW(event.GetHashCode(), base::NullReferenceException);
    event += Method<&Listener::OnRaise>(&a);
    // An event with a single handler equals that handler.
    EXPECT_EQ(event, Method<&Listener::OnRaise>(&a));
    event += OwningMethod<&Listener::OnRaise>(b);
    event += [&] { log += 'c'; };
    // Adds the three handlers in order, and the copied lambda compares equal to its original.
    other += event;
    EXPECT_EQ(event, other);
    EXPECT_EQ(event.GetHashCode(), other.GetHashCode());
    // Removing and adding a moves it to the end: b, c, a against a, b, c.
    other -= Method<&Listener::OnRaise>(&a);
    other += Method<&Listener::OnRaise>(&a);
    EXPECT_NE(event, other) << "the handlers are in a different order";

    const auto handlers = event.GetInvocationList();
    ASSERT_EQ(handlers.size(), 3u);
    EXPECT_EQ(handlers[0].Target(), &a);
    EXPECT_EQ(handlers[1].Target(), b);
    // A lambda isn't bound to an object, so it has no target.
    EXPECT_FALSE(handlers[2].Target());
    for (const Handler<>& handler : handlers) handler();
    EXPECT_EQ(log, "abc");
}

struct Forge : base::Object {
    void OnHeat(int32_t degrees) { Last = degrees; }
    int32_t Last = 0;
    ActionNative<int32_t> EventHeat;
    RECORD(Forge)
};
// Combines two bases, so that a lookup by name must also find what Forge declares.
struct GreatForge : Listener, Forge {
    using Listener::Listener;
    ZRAction<> EventFire;
    RECORD(GreatForge)
};
// Names the members that can be looked up. GreatForge lists Forge as its base, which makes
// EventHeat and OnHeat reachable through it.
DESCRIBE(Forge, Last, EventHeat, OPERATION(OnHeat))
DESCRIBE(GreatForge, Base<Forge>, EventFire)

TEST(Event, EventsAndOperationsAreFoundByName) {
    std::string log;
    GreatForge forge(log, 'f');
    const auto find = [&](const char* name) { return EventReference::Find(forge.AsRecord(), name); };
    // The cast selects the Listener part of an object that has two bases.
    find("EventFire") += Method<&Listener::OnRaise>(static_cast<Listener*>(&forge));
    find("EventHeat") += Handler<int32_t>([&](int32_t degrees) { log += std::to_string(degrees); });
    forge.EventFire.SafeInvoke();
    forge.EventHeat.SafeInvoke(900);
    EXPECT_EQ(log, "f900");
    find("EventFire") -= Method<&Listener::OnRaise>(static_cast<Listener*>(&forge));
    EXPECT_FALSE(forge.EventFire);
    // The event passes an int32_t, and a handler without parameters doesn't fit. The mismatch
    // shows up at run time, since the lookup by name hides the type.
    EXPECT_THROW(find("EventHeat") += Method<&Listener::OnRaise>(static_cast<Listener*>(&forge)),
                 base::InvalidCastException);
    // An unknown name gives an empty reference; the error comes only when something is subscribed
    // to it.
    EXPECT_FALSE(find("EventCold"));
    EXPECT_THROW(find("EventCold") += Handler<>([] {}), base::NullReferenceException);

    const std::any arguments[] = {700};
    ReflectionUtils::Call(forge.AsRecord(), "OnHeat", arguments);
    EXPECT_EQ(forge.Last, 700);
    // Caught by hand to examine the message; ADD_FAILURE covers the case that nothing is thrown.
    try {
        ReflectionUtils::Call(forge.AsRecord(), "OnCold");
        ADD_FAILURE();
    } catch (const base::MissingMemberException& error) {
        EXPECT_TRUE(error.Message().starts_with("Method 'OnCold' is missed in '")) << error.Message();
    }
}

TEST(Handler, IsACallbackThatCanReplaceItselfAndCanBeNull) {
    int calls = 0;
    Handler<int> callback;
    // SafeInvoke ignores an empty handler, while a direct call throws.
    callback.SafeInvoke(1);
    EXPECT_THROW(callback(1), base::NullReferenceException);
    callback = [&, big = std::string(100, 'x')](int value) {
        // Empties the variable that holds the running lambda. The captured string is used
        // afterwards, so it must outlive the assignment: 2 * 100 gives 200.
        callback = nullptr;
        calls += value * static_cast<int>(big.size());
    };
    callback(2);
    EXPECT_EQ(calls, 200);
    EXPECT_FALSE(callback);

    // Static functions can be handlers, too.
    g_log.clear();
    ActionNative<> event;
    event += Method<&OnStatic>();
    event.SafeInvoke();
    event -= Method<&OnStatic>();
    event.SafeInvoke();
    EXPECT_EQ(g_log, "s");
}

/// A view whose handler throws.
struct FailingView : base::Object {
    // Subscribes the same work in two ways, as a method and as a lambda, so one raise calls
    // OnRaise twice.
    explicit FailingView(ActionNative<int32_t>& event) {
        m_subscriptions.Add(event, Method<&FailingView::OnRaise>(this));
        m_subscriptions.Add(event, [this](int32_t value) { OnRaise(value); });
    }
    void OnRaise(int32_t value) {
        // Added before the throw, so the sum shows how many calls took place.
        Sum += value;
        throw base::Exception("broken");
    }
    int32_t Sum = 0;

private:
    ViewSubscriptions m_subscriptions;
};

TEST(ViewSubscriptions, KeepErrorsFromTheRaiser) {
    int reports = 0;
    // Counts the errors that are reported here instead of reaching the raiser.
    const auto errors = base::Unhandled::Subscribe([&](auto, const auto&) { ++reports; });
    ActionNative<int32_t> event;
    {
        const auto view = base::Make<FailingView>(event);
        for (int i = 0; i < 2; ++i) event += ViewMethod<&FailingView::OnRaise>(view.Get());
        // A newly made ViewMethod equals the ones added before, so it can be used to unsubscribe
        // one of them.
        event -= ViewMethod<&FailingView::OnRaise>(view.Get());
        // In a plain event the first exception would end the raise. Here all three handlers run,
        // and each reports its own error.
        event.SafeInvoke(5);
        EXPECT_EQ(view->Sum, 15); // 3 handlers: two from the constructor, and one of the two above
        EXPECT_EQ(reports, 3);
    }
    // The view is gone, so even the handler that was subscribed outside its own subscriptions
    // isn't called.
    event.SafeInvoke(5);
    EXPECT_EQ(reports, 3) << "the subscriber has been destroyed";
}

}
}
