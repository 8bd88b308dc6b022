#pragma once

#include "app/singletons/SingletonSceneObject.h"
#include "base/Clock.h"
#include "core/collections/BXDictionary.h"
#include "core/events/Event.h"
#include "engine/devgui/DevGui.h"
#include "game/data/util/ProfilerSample.h"

namespace BX::Core::Engine {

class DebugSubMenu;

/// How long the parts of a frame take, as a table over the right half of the screen. Parts are marked with ZRProfiler,
/// and may lie within each other. Builds for players don't measure: USE_BX_PROFILER is off.
class BXProfiler final : public SingletonSceneObject<BXProfiler>, public engine::IDeveloperTool {
public:
    using Sample = ZR_Core::ProfilerSample;
#ifdef USE_BX_PROFILER
    static inline bool IsBuiltIn = true;
#else
    static inline bool IsBuiltIn = false;
#endif

    void BeginSample(Sample sample) { Begin(m_staticSamples[size_t(sample)]); }
    /// One with a name of its own, which is made at its first use.
    void BeginSample(const std::string& name);
    /// Ends the one that began last.
    void EndSample();

    /// The table of the chosen samples, and that of all.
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
    /// All its runs since the last reset.
    struct SampleEntry {
        explicit SampleEntry(std::string name);
        void Start();
        void End();
        void Reset() { TotalTime = {}, MaxTime = m_previousTime = 0, SamplesCount = 0; }

        std::string Name, ShortName;
        base::TimeSpan TotalTime;
        int64_t MaxTime = 0; // of the longest run, in whole milliseconds
        int32_t SamplesCount = 0;

    private:
        base::TimeSpan m_start;     // of the present run
        int64_t m_previousTime = 0; // all but the present run, in whole milliseconds
    };

    void Init() override;
    void DeInit() override;
    void OnFrame() override;
    void Begin(SampleEntry& entry);
    void Append(const SampleEntry& entry);
    static void DumpToFile(const std::string& text);
    static std::string GenerateShortName(std::string_view name);

    // Set by designers: the columns of the table.
    bool m_useShortName = false;
    bool m_logTimePerFrame = true, m_logSamplesCountPerFrame = true, m_logSamplesCount = true,
         m_logTimePerSample = true;

    bool m_visible = true;
    BXList<Sample> m_staticSamplesToShow;
    BXList<std::string> m_dynamicSamplesToShow;

    std::vector<SampleEntry> m_staticSamples; // by their numbers
    std::map<std::string, SampleEntry> m_dynamicSamples;
    std::vector<SampleEntry*> m_stack; // that run, the innermost last
    int32_t m_frameCount = 0;          // since the last reset
    std::string m_sb;                  // takes each table
    std::string m_text;                // the one that is shown
    double m_timeToUpdate = 0;
    Subscriptions m_subscriptions;
};

}
