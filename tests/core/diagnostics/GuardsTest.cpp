/*
 * Compares the exact messages of failed guards, then the way AssertionException joins its texts,
 * and finally an assertion that logs instead of throwing. The guard cases sit in a table of
 * actions and expected texts, and MessageOf turns each action into a string, with "passed" for a
 * guard that lets the value through.
 */
#include "core/diagnostics/Guards.h"

#include "logging/RecordingSink.h"

#include <gtest/gtest.h>

namespace BX::Core {
namespace {

// Catches just AssertionException, so another error from a guard fails the test instead of passing
// for a message.
std::string MessageOf(const std::function<void()>& guard) {
    try {
        guard();
    } catch (const AssertionException& error) {
        return error.Message();
    }
    return "passed";
}

// Has no ToString of its own, so messages show its type name alone, while a Wolf adds "grey".
struct Animal : base::Object {};
struct Wolf : Animal {
    std::string ToString() const { return "grey"; }
};
// Not a dictionary: ContainsKey is enough for ShouldContainKey to accept it.
struct Kennel {
    bool ContainsKey(int key) const { return key == 1; }
};

// A value is shown as its optional name in quotes, then its type and content in parentheses. A
// reason loses its trailing dots and line breaks before one dot is added, so "nobody has
// fewer...\r\n" ends in "fewer.". Limits are tested at equality: 5 passes "greater or equal" 5 but
// fails "greater". A null reference fails CastWithGuard, just as an object of the wrong type does.
TEST(Guards, DescribeTheFailedCondition) {
    const base::Ref<Animal> animal = base::Make<Animal>();
    // Null, yet its static type still supplies the type name in the message.
    const base::Ref<Wolf> noWolf;
    const std::string empty;
    // Some guards capture the variables above by reference, so these must be declared before the
    // table and outlive it.
    const struct {
        std::function<void()> Guard;
        std::string Message;
    } cases[] = {
        {[] { Int32Guard::ShouldBeGreaterOrEqual(-3, 0, "trophies", {}, "nobody has fewer...\r\n"); },
         R"(The value "trophies" (int : -3) should be greater or equal (int : 0) because nobody has fewer.)"},
        {[] { Int32Guard::ShouldBeGreaterOrEqual(5, 5); }, "passed"},
        {[] { Int32Guard::ShouldBeGreater(5, 5); }, "The value (int : 5) should be greater than (int : 5)."},
        {[] { Int32Guard::ShouldNotBeNegative(0); }, "passed"},
        {[] { Int32Guard::ShouldNotBeNegative(-1); }, "The value (int : -1) should not be negative."},
        {[] { BooleanGuard::ShouldBeTrue(false, "ready"); }, R"(The value "ready" (bool : False) should be true.)"},
        {[] { BooleanGuard::ShouldBeFalse(true); }, "The value (bool : True) should be false."},
        {[] { ComparableGuard::ShouldBeGreater(1.5f, 1.5f, "a", "b"); },
         R"(The value "a" (float : 1.5) should be greater "b" (float : 1.5).)"},
        {[] { Guard::ShouldEqual(1, 2); }, "The value (int : 1) should equal (int : 2)."},
        {[&] { ReferenceTypeGuard::ShouldBeNull(noWolf); }, "passed"},
        {[&] { ReferenceTypeGuard::ShouldNotBeNull(noWolf, "wolf"); },
         "The value \"wolf\" (" + base::TypeName<Wolf>() + " : null) should not be null."},
        {[&] { ReferenceTypeGuard::ShouldBeNull(animal); },
         "The value (" + base::TypeName<Animal>() + ") should be null."},
        {[&] { ReferenceTypeGuard::ShouldBeNull(base::Make<Wolf>()); },
         "The value (" + base::TypeName<Wolf>() + " : grey) should be null."},
        {[] { StringGuard::ShouldNotBeNullOrEmpty({}, "name"); },
         R"(The value "name" (string : null) should not be null.)"},
        {[&] { StringGuard::ShouldNotBeNullOrEmpty(empty); }, "The value (string : ) should not be empty."},
        {[&] { ObjectGuard::CastWithGuard<Animal>(base::Make<Wolf>()); }, "passed"},
        {[&] { ObjectGuard::CastWithGuard<Wolf>(animal, "a"); },
         "The value \"a\" (" + base::TypeName<Animal>() + ") should be of type (type : " + base::TypeName<Wolf>() +
             ")."},
        {[&] { ObjectGuard::CastWithGuard<Wolf>(base::Ref<Animal>()); },
         "The value (null) should be of type (type : " + base::TypeName<Wolf>() + ")."},
        {[] { ReadOnlyDictionaryGuard::ShouldContainKey(Kennel(), 1); }, "passed"},
        {[] { ReadOnlyDictionaryGuard::ShouldContainKey(Kennel(), 2, "kennel", "number"); },
         "The value \"kennel\" (" + base::TypeName<Kennel>() + R"() should contain key "number" (int : 2).)"},
        {[] { MemberGuard::Verify(false, {}, "be set"); }, "The member  should be set."},
        {[] { MemberGuard::Verify(false, "Name"); }, R"(The member "Name" should match the unspecified assertion .)"},
    };
    // Whole strings are compared, so spaces and punctuation count.
    for (const auto& [guard, message] : cases) EXPECT_EQ(MessageOf(guard), message);
}

TEST(AssertionException, JoinsItsTexts) {
    // An empty condition gets a default text.
    EXPECT_EQ(AssertionException({}).Message(), "The unspecified assertion should be true.");
    // Dots and line breaks are trimmed from the end until nothing is left, and then the closing
    // dot is added.
    EXPECT_EQ(AssertionException("..\r\n.").Message(), ".");
    // "It holds." loses its dot so that the reason can continue the sentence.
    EXPECT_EQ(AssertionException("It holds.", "so", "More..").Message(), "It holds because so. More.");
    // This first text has line breaks, so the reason and the further text start on new lines, and
    // "\r\n" comes out as "\n".
    EXPECT_EQ(AssertionException("First\nsecond\r\n", "so", "More").Message(), "First\nsecond\n because so.\nMore.");
}

TEST(Assert, LogsAndContinues) {
    Aldermoor::Logging::RecordedLog log;
    // Despite its name, this call returns normally: the failure ends up in the log as a single
    // error.
    Assert::Throw("Unknown data type");
    ASSERT_EQ(log.Events().size(), 1u);
    EXPECT_EQ(log.Events()[0].Level, Aldermoor::Logging::LogEventLevel::Error);
}

}
}
