/*
 * Steps a headless app to check how many particles a system holds after extreme settings and after
 * a paused start.
 */
#include "engine/render/ParticleSystem.h"

#include "engine/Headless.h"
#include "engine/routine/Time.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

struct ParticleSystemTest : Headless {};

/// Files may come from untrusted sources.
TEST_F(ParticleSystemTest, AcceptsAnyValues) {
    auto& sparks = Scene::Create("sparks").Add<ParticleSystem>();
    sparks.Burst = sparks.MaxCount = 2'000'000'000;
    // Far more particles per step than an integer can count, so the number must be limited before
    // it is converted.
    sparks.Rate = 1e30f;
    sparks.Duration = 0;
    App->Step(0.1);
    App->Step(0.1);
    EXPECT_GT(sparks.Particles().size(), 0u);
    EXPECT_LE(sparks.Particles().size(), 10'000u);
}

TEST_F(ParticleSystemTest, EmitsOneBurstEvenIfItStartsWhileTheGameIsPaused) {
    for (const float delay : {0.0f, 0.1f}) {
        Time::SetScale(0);
        auto& sparks = Scene::Create("sparks").Add<ParticleSystem>();
        sparks.Rate = 0;
        sparks.Burst = 3;
        sparks.StartDelay = delay;
        for (int i = 0; i < 3; ++i) App->Step(0.1);
        Time::SetScale(1);
        // These 0.3 seconds exceed the longer delay.
        for (int i = 0; i < 3; ++i) App->Step(0.1);
        EXPECT_EQ(sparks.Particles().size(), 3u) << delay;
    }
}

}
}
