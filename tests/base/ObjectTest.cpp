/*
 * Checks how long reference-counted objects live. Strong references, even through an interface,
 * keep the whole object alive, weak ones notice its end, and access through an empty reference
 * throws. The square's destructor counts into an int of the test, which shows when and how often
 * it ran.
 */
#include "base/Object.h"

#include "base/Errors.h"

#include <gtest/gtest.h>

namespace base {
namespace {

struct IShape {
    virtual ~IShape() = default;
    virtual int Corners() const = 0;
};
struct Padding {
    virtual ~Padding() = default;
    int Bytes = 7;
};
// Padding comes first so that Object and IShape don't lie at the start of the square; a conversion
// that doesn't adjust the pointer would fail.
struct Square : Padding, Object, IShape {
    explicit Square(int& destroyed) : m_destroyed(destroyed) {}
    ~Square() override { ++m_destroyed; }
    int Corners() const override { return 4; }
    int& m_destroyed;
};

TEST(Object, LivesAsLongAsAnyRefToItOrItsInterfaces) {
    int destroyed = 0;
    Ref<IShape> shape;
    Weak<IShape> weak;
    {
        auto square = Make<Square>(destroyed);
        shape = square;
        weak = square;
    }
    EXPECT_EQ(destroyed, 0);
    EXPECT_EQ(weak.Lock()->Corners(), 4);
    EXPECT_EQ(As<Square>(shape)->Bytes, 7);
    shape = nullptr;
    EXPECT_EQ(destroyed, 1);
    EXPECT_FALSE(weak.Lock());
    EXPECT_THROW(weak->Corners(), NullReferenceException);
    EXPECT_THROW(shape->Corners(), NullReferenceException);
    EXPECT_THROW(Ptr<IShape>()->Corners(), NullReferenceException);
}

struct Pooled : Object {
    // Reviving instead of deleting lets the test keep the object on the stack.
    void OnUnreferenced() const noexcept override { Revive(); }
};

TEST(Object, APooledObjectCanBeReused) {
    Pooled pooled;
    Weak<Pooled> oldReference(&pooled);
    pooled.Release();
    // A weak reference from before the release stays dead, although a new one to the same object
    // can be locked.
    EXPECT_FALSE(oldReference.IsAlive());
    EXPECT_TRUE(Weak<Pooled>(&pooled).Lock());
}

TEST(Object, IsLockedOrGoneWhenThreadsRace) {
    for (int round = 0; round < 200; ++round) {
        int destroyed = 0;
        auto square = Make<Square>(destroyed);
        Weak<Square> weak(square);
        // Whichever thread drops the last reference destroys the square, so the count may be read
        // only after join().
        std::thread other([&weak] {
            while (auto locked = weak.Lock()) EXPECT_EQ(locked->Corners(), 4);
        });
        square = nullptr;
        other.join();
        EXPECT_EQ(destroyed, 1);
    }
}

}
}
