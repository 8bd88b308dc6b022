#pragma once

#include "app/singletons/SingletonSceneObject.h"
#include "base/Clock.h"
#include "core/collections/BXDictionary.h"
#include "core/events/Event.h"
#include "engine/devgui/DevGui.h"
#include "game/data/util/ProfilerSample.h"

namespace BX::Core::Engine {

class DebugSubMenu;

/// Measures how long the parts of a frame take, and shows a table on the right half of the screen. The parts are marked
/// with ZRProfiler and can be nested. Only builds that define USE_BX_PROFILER measure; by default, none does.
class BXProfiler final : public SingletonSceneObject<BXProfiler>, public engine::IDeveloperTool {
public:
    using Sample = ZR_Core::ProfilerSample;
#ifdef USE_BX_PROFILER
    static inline bool IsBuiltIn = true;
#else
    static inline bool IsBuiltIn = false;
#endif

    void BeginSample(Sample sample) { Begin(m_staticSamples[size_t(sample)]); }
    /// Begins a sample with a custom name, which is registered on first use.
    void BeginSample(const std::string& name);
    /// Ends the innermost sample.
    void EndSample();

    /// A table of the selected samples, or of all samples.
    const std::string& GetDump();
    const std::string& GetDumpAll();
    void Dump() { DumpToFile(GetDump()); }
    void DumpAll() { DumpToFile(GetDumpAll()); }
    void Reset();

    bool IsVisible() const noexcept { return m_visible; }
    void SetVisible(bool isVisible) noexcept { m_visible = isVisible; }
    bool ShowAllStaticSamples = false, ShowAllDynamicSamples = false;
    BXList<Sample>& GetStaticSamplesToShow() noexcept { return m_staticSamplesToShow; }
    BXList<std::string>& GetDynamicSamplesToShow() noexcept { return m_dynamicSamplesToShow; }

    void BuildDebugMenu(DebugSubMenu& parent);
    void OnGui(engine::DevGui& gui) override;
    RECORD(BXProfiler)

private:
    /// Totals of all runs since the last reset.
    struct SampleEntry {
        explicit SampleEntry(std::string name);
        void Start();
        void End();
        void Reset() { TotalTime = {}, MaxTime = m_previousTime = 0, SamplesCount = 0; }

        std::string Name, ShortName;
        base::TimeSpan TotalTime;
        int64_t MaxTime = 0; // the longest run, in whole milliseconds
        int32_t SamplesCount = 0;

    private:
        base::TimeSpan m_start;     // of the current run
        int64_t m_previousTime = 0; // of all previous runs, in whole milliseconds
    };

    void Init() override;
    void DeInit() override;
    void OnFrame() override;
    void Begin(SampleEntry& entry);
    void Append(const SampleEntry& entry);
    static void DumpToFile(const std::string& text);
    static std::string GenerateShortName(std::string_view name);

    // The columns of the table, set by designers.
    bool m_useShortName = false;
    bool m_logTimePerFrame = true, m_logSamplesCountPerFrame = true, m_logSamplesCount = true,
         m_logTimePerSample = true;

    bool m_visible = true;
    BXList<Sample> m_staticSamplesToShow;
    BXList<std::string> m_dynamicSamplesToShow;

    std::vector<SampleEntry> m_staticSamples; // indexed by sample number
    std::map<std::string, SampleEntry> m_dynamicSamples;
    std::vector<SampleEntry*> m_stack; // running samples, the innermost last
    int32_t m_frameCount = 0;          // since the last reset
    std::string m_sb;                  // buffer for building tables
    std::string m_text;                // the table on the screen
    double m_timeToUpdate = 0;
    Subscriptions m_subscriptions;
};

}
