#include "devtools/profiler/BXProfiler.h"

#include "base/ManualClock.h"
#include "engine/Headless.h"
#include "game/data/util/ZRProfiler.h"

namespace BX::Core::Engine {
namespace {

using ZR_Core::ProfilerSample;
using ZR_Core::ZRProfiler;

struct BXProfilerTest : engine::Headless {
    BXProfilerTest() { BXProfiler::IsBuiltIn = true; }
    ~BXProfilerTest() override {
        BXProfiler::FreeInstance();
        BXProfiler::IsBuiltIn = false;
    }
    base::ManualClock Clock;
};

TEST_F(BXProfilerTest, OuterSamplesIncludeTheTimeOfInnerOnes) {
    BXProfiler::IsBuiltIn = false;
    EXPECT_THROW(BXProfiler::InitInstance(), base::Exception) << "builds for players don't measure";
    BXProfiler::FreeInstance(); // removes the object whose initialisation has failed
    BXProfiler::IsBuiltIn = true;
    BXProfiler& profiler = BXProfiler::Instance();
    App->Step(0.02);
    ZRProfiler::BeginSample(ProfilerSample::MainManagerTick);
    Clock.Advance(std::chrono::milliseconds(5));
    ZRProfiler::BeginSample("inner");
    Clock.Advance(std::chrono::milliseconds(2));
    ZRProfiler::EndSample();
    ZRProfiler::EndSample();
    ZRProfiler::EndSample(); // without a matching begin
    // Number is only the number of samples, and is skipped.
    profiler.GetStaticSamplesToShow() = {ProfilerSample::Number, ProfilerSample::MainManagerTick};
    profiler.ShowAllDynamicSamples = true;
    // Time per frame, count per frame, total count, average time, longest time. Times are in milliseconds.
    EXPECT_EQ(profiler.GetDump(), "MainManagerTick: 7.00; 1.0; 1; 7.00; 7\ninner: 2.00; 1.0; 1; 2.00; 2\n");
    profiler.Reset();
    EXPECT_THAT(profiler.GetDumpAll(), testing::HasSubstr("MainManagerTick: "))
        << "all samples are listed, even without measurements";
}

}
}
