/*
 * Follows a list through StartCollecting and StopCollecting while handlers change that list. One
 * log records additions as letters and removals as a minus and a letter, so order and duplicates
 * show up in a single string.
 */
#include "core/events/Collecting.h"

#include <gtest/gtest.h>

namespace BX::Core {
namespace {

TEST(Collecting, ReportsEachObjectOnceWhateverHandlersDo) {
    struct Thing : base::Object {
        explicit Thing(char name) : Name(name) {}
        const char Name;
    };
    BXList<base::Ref<Thing>> things;
    ActionNative<Thing&> added, removed;
    // The item is in the list before the event is raised, so a handler finds it there.
    const auto addThing = [&](char name) {
        things.Add(base::Make<Thing>(name));
        added.SafeInvoke(*things[things.Count() - 1]);
    };
    for (const char name : {'a', 'b', 'c'}) addThing(name);

    std::string log;
    const Handler<Thing&> add = [&](Thing& thing) {
        log += thing.Name;
        if (thing.Name == 'a') things.RemoveAt(0); // while StartCollecting goes through the list
        // The new item is logged after c, so it is reported at its place in the list and not at
        // the moment it was added, and only once.
        if (thing.Name == 'b') addThing('d');
    };
    const Handler<Thing&> remove = [&](Thing& thing) { (log += '-') += thing.Name; };
    StartCollecting(things, added, removed, add, remove);
    EXPECT_EQ(log, "abcd");
    addThing('e');
    removed.SafeInvoke(*things[0]); // b, which stays in the list and is reported again below
    EXPECT_EQ(log, "abcde-b");

    log.clear();
    StopCollecting(things, added, removed, add, remove);
    addThing('f');
    // Stopping reports each remaining item as removed. The later f adds nothing, because the
    // handlers are no longer subscribed.
    EXPECT_EQ(log, "-b-c-d-e");
}

}
}
