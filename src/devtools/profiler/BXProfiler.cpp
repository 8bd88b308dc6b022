/*
 * Sums up how long named parts of a frame take and shows the totals as a text table. The
 * ZRProfiler events subscribed in Init drive it: a begin pushes the part's entry onto m_stack and
 * starts its clock, an end stops and pops the innermost entry, so both must come in nested pairs.
 * GetDump and GetDumpAll build their text in the shared buffer m_sb. While the table is visible,
 * OnFrame copies GetDump's text to m_text about once a second, and OnGui draws that copy.
 */
#include "devtools/profiler/BXProfiler.h"

#include "base/Describe.h"
#include "base/File.h"
#include "base/Format.h"
#include "base/Text.h"
#include "devtools/menus/DebugMenu.h"
#include "engine/device/Folders.h"
#include "engine/routine/Time.h"
#include "game/data/util/ZRProfiler.h"
#include "logging/Debug.h"
#include "logging/FileUtils.h"
#include "logging/Logger.h"

namespace BX::Core::Engine {

DESCRIBE(BXProfiler, Base<engine::Component>, m_useShortName, m_logTimePerFrame, m_logSamplesCountPerFrame,
         m_logSamplesCount, m_logTimePerSample)

using engine::DevGui;
using ZR_Core::ZRProfiler;

void BXProfiler::Init() {
    if (!IsBuiltIn) throw base::Exception("Profiler disabled but something trying to access it!");
    SingletonSceneObject::Init();
    // BeginSample and GetDump use a sample's value as its index in m_staticSamples. This holds
    // only while the values count up from 0 without gaps and Number, which gets no entry, comes
    // last.
    for (const Sample sample : base::EnumValues<Sample>())
        if (sample != Sample::Number) m_staticSamples.emplace_back(base::EnumText(sample));
    m_stack.reserve(m_staticSamples.size());
    m_subscriptions.Add(ZRProfiler::EventBeginSample, [this](Sample sample) { BeginSample(sample); });
    m_subscriptions.Add(ZRProfiler::EventBeginDynamicSample, [this](const std::string& name) { BeginSample(name); });
    m_subscriptions.Add(ZRProfiler::EventEndSample, [this] { EndSample(); });
    ZRProfiler::StaticGetDumpAll = [this] { return GetDumpAll(); };
    DevGui::Current().Add(*this);
}
void BXProfiler::DeInit() {
    m_subscriptions.Clear();
    ZRProfiler::StaticGetDumpAll = nullptr;
    SingletonSceneObject::DeInit();
}

// ---- Samples

BXProfiler::SampleEntry::SampleEntry(std::string name) : Name(std::move(name)), ShortName(GenerateShortName(Name)) {}
void BXProfiler::SampleEntry::Start() {
    m_start = base::Clock::Device().Elapsed();
    SamplesCount++;
}
void BXProfiler::SampleEntry::End() {
    TotalTime += base::Clock::Device().Elapsed() - m_start;
    // The length of a run is the difference of two truncated totals, so it can be off by almost a
    // millisecond: a 0.5 ms run that takes the total from 10.6 to 11.1 ms counts as 11 - 10 = 1.
    const auto time = int64_t(TotalTime.TotalMilliseconds());
    MaxTime = std::max(MaxTime, time - std::exchange(m_previousTime, time));
}

/// "mmlt" for "MainManagerLateTick".
std::string BXProfiler::GenerateShortName(std::string_view name) {
    std::string text;
    // Keeps each character that upper-casing leaves unchanged, so digits stay as well as capitals:
    // "Load2D" becomes "l2d".
    while (!name.empty())
        if (const char32_t character = base::PopCharacter(name); base::ToUpper(character) == character)
            base::AppendCharacter(text, base::ToLower(character));
    return text;
}

// The entry is built only if the name is new. m_stack can hold a pointer to it because a std::map
// doesn't move its elements when others are added.
void BXProfiler::BeginSample(const std::string& name) { Begin(m_dynamicSamples.try_emplace(name, name).first->second); }
void BXProfiler::Begin(SampleEntry& entry) {
    // After the warning, push_back grows the stack and the sample is measured as usual.
    if (m_stack.size() == m_stack.capacity())
        Debug::LogWarning("Profile stack overflow detected, consider to increase default size or don't use dynamic "
                          "samples.");
    m_stack.push_back(&entry);
    entry.Start();
}
void BXProfiler::EndSample() {
    if (m_stack.empty()) return Debug::LogWarning("Attempt to finish profile sample when stack size is 0");
    m_stack.back()->End();
    m_stack.pop_back();
}

void BXProfiler::Reset() {
    for (SampleEntry& entry : m_staticSamples) entry.Reset();
    for (auto& [name, entry] : m_dynamicSamples) entry.Reset();
    // Zeroing m_timeToUpdate lets OnFrame rebuild a visible table in the next frame instead of
    // waiting out the second.
    m_timeToUpdate = m_frameCount = 0;
}

// ---- Tables

void BXProfiler::Append(const SampleEntry& entry) {
    const double milliseconds = entry.TotalTime.TotalMilliseconds();
    // Averages over all frames since the last reset. For 120 ms in 240 samples over 60 frames, the
    // columns show 2 ms and 4 samples per frame, 240 samples, and 0.5 ms per sample.
    const double perFrame = 1.0 / m_frameCount;
    const auto add = [&](bool isWanted, const std::string& figure) {
        if (isWanted) m_sb += figure + "; ";
    };
    m_sb += (m_useShortName ? entry.ShortName : entry.Name) + ": ";
    add(m_logTimePerFrame, base::ToText(milliseconds * perFrame, "f2"));
    add(m_logSamplesCountPerFrame, base::ToText(entry.SamplesCount * perFrame, "f1"));
    add(m_logSamplesCount, base::ToText(entry.SamplesCount));
    add(m_logTimePerSample, base::ToText(milliseconds / entry.SamplesCount, "f2"));
    m_sb += base::ToText(entry.MaxTime);
    if (!m_useShortName) m_sb += "\n"; // with short names, all samples are on one line
}

const std::string& BXProfiler::GetDump() {
    // The result refers to m_sb, so the next call of GetDump or GetDumpAll overwrites it.
    m_sb.clear();
    if (ShowAllStaticSamples)
        for (const SampleEntry& entry : m_staticSamples) Append(entry);
    else
        for (const Sample sample : m_staticSamplesToShow)
            if (sample != Sample::Number) Append(m_staticSamples[size_t(sample)]);
    if (ShowAllDynamicSamples)
        for (const auto& [name, entry] : m_dynamicSamples) Append(entry);
    else
        for (const std::string& name : m_dynamicSamplesToShow)
            if (const auto found = m_dynamicSamples.find(name); found != m_dynamicSamples.end()) Append(found->second);
    return m_sb;
}
const std::string& BXProfiler::GetDumpAll() {
    m_sb.clear();
    for (const SampleEntry& entry : m_staticSamples) Append(entry);
    for (const auto& [name, entry] : m_dynamicSamples) Append(entry);
    return m_sb;
}

void BXProfiler::DumpToFile(const std::string& text) {
    Logger::LogWarning("BXProfiler", text);
    const std::string name = "profiler_dump_" + base::Clock::Device().UtcNow().ToString("yyyy-MM-dd HH.mm.ss");
    base::WriteFile(Core::Utils::FileUtils::CreateFilePath(engine::Folders::PersistentData, name, ".txt"),
                    base::AsBytes(text));
}

// ---- On the screen

void BXProfiler::OnFrame() {
    // Counts hidden frames too, since samples are measured whether or not the table is visible.
    // Counting first means that a table built below has at least one frame to divide by.
    m_frameCount++;
    if (!m_visible || engine::Time::SinceStart() <= m_timeToUpdate) return;
    m_text = GetDump();
    m_timeToUpdate = engine::Time::SinceStart() + 1;
}

void BXProfiler::OnGui(DevGui& gui) {
    if (!m_visible) return;
    if (gui.ButtonAt(OnGUIUtils::ConvertToScreenRect({0.8f, 0.15f, 0.2f, 0.1f}), "Dump")) Dump();
    if (gui.ButtonAt(OnGUIUtils::ConvertToScreenRect({0.8f, 0.25f, 0.2f, 0.1f}), "Reset")) Reset();
    const auto area = gui.Area(OnGUIUtils::ConvertToScreenRect({0.5f, 0, 0.5f, 1}));
    gui.Label(m_text);
}

void BXProfiler::BuildDebugMenu(DebugSubMenu& parent) {
    DebugSubMenu& menu = parent.AddMenu("Profiler...");
    menu.AddSwitch("Visible ", m_visible);
    menu.AddSwitch("Show All Static Samples ", ShowAllStaticSamples);
    menu.AddSwitch("Show All Dynamic Samples ", ShowAllDynamicSamples);
    // The label is a function, so it can follow the list's current length. The list is captured by
    // reference, so the menu entry must not be used after the profiler is gone.
    const auto addClear = [&](const char* name, auto& list) {
        menu.Add([=, &list] { return name + base::ToText(list.Count()); }, [&list] { list.Clear(); });
    };
    addClear("Clear Static Samples To Show ", m_staticSamplesToShow);
    addClear("Clear Dynamic Samples To Show ", m_dynamicSamplesToShow);
    menu.Add("Reset", [this] { Reset(); });
    menu.Add("Dump", [this] { Dump(); });
    menu.Add("Dump All", [this] { DumpAll(); });
    DebugSubMenu& samples = menu.AddMenu("StaticSamples...");
    // A click removes the sample from the list or, if it wasn't there, puts it first, so the
    // latest choice leads the chosen static samples.
    for (const Sample sample : base::EnumValues<Sample>())
        samples.Add([=, this] { return base::Format("{0} {1}", sample, m_staticSamplesToShow.Contains(sample)); },
                    [=, this] {
                        if (!m_staticSamplesToShow.Remove(sample)) m_staticSamplesToShow.Insert(0, sample);
                    });
}

}
