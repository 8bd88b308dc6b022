/*
 * Shows that a pool hands out returned objects last in, first out, and creates new ones when it
 * has none left.
 */
#include "core/collections/ObjectPool.h"

#include <gtest/gtest.h>

namespace BX::Core {
namespace {

TEST(ObjectPool, ReusesTheLastReturnedObjectAndClearsOnReturn) {
    int created = 0;
    ObjectPool<std::string> pool([&] { return std::make_unique<std::string>(std::to_string(++created)); },
                                 [](std::string& text) { text += " cleared"; });
    auto first = pool.Rent(), second = pool.Rent();
    EXPECT_EQ(*first + *second, "12");
    pool.Return(std::move(first));
    pool.Return(std::move(second));
    // The cleanup ran on return, and the second object went in last, so it comes out first.
    EXPECT_EQ(*pool.Rent(), "2 cleared");
    EXPECT_EQ(*pool.Rent(), "1 cleared");
    EXPECT_EQ(*pool.Rent(), "3");
}

}
}
