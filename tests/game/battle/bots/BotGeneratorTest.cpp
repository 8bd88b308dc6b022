#include "game/battle/bots/BotGenerator.h"

#include <thread>

#include <gtest/gtest.h>

namespace ZR_Core {
namespace {

/// They would be those of players else.
TEST(GeneratedIds, NeverLeaveTheirRange) {
    GeneratedIds ids;
    std::atomic<int> strays = 0;
    std::vector<std::jthread> threads;
    for (int i = 0; i < 4; i++)
        threads.emplace_back([&] {
            for (int n = 0; n < 20'000; n++) {
                const int32_t id = ids.Next();
                if (id <= GeneratedIds::Start || id > GeneratedIds::End) strays++;
            }
        });
    threads.clear();
    EXPECT_EQ(strays, 0);
    EXPECT_THROW(GeneratedIds::ValidatePlayerId(9999), base::Exception);
    EXPECT_NO_THROW(GeneratedIds::ValidatePlayerId(10000));
}

}
}
