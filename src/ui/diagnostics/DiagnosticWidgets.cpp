/*
 * Supplies the texts for the ping, the frame rate and a stopwatch. The ping widget writes to its
 * text field itself, while the other two raise events and offer the text through operations. The
 * ping source and the timer switches are singletons that may be absent.
 */
#include "ui/diagnostics/DiagnosticWidgets.h"

#include "base/Describe.h"
#include "core/utils/Singleton.h"
#include "engine/routine/Time.h"

using BX::Core::SingletonManual;

// UIDynamicTextBehaviour can show the results of these operations.
DESCRIBE(DebugInfoBehaviour, Base<UIBehaviourBase>, m_text, m_pingUpdateDelta)
DESCRIBE(FPSCountBehaviour, Base<UIBehaviourBase>, OPERATION(GetFPS), OPERATION(GetLongFPS), EventFPSChanged,
         EventFPSLongChanged)
DESCRIBE(TimerTest, Base<UIBehaviourBase>, OPERATION(GetTime), EventTimeChanged)

void DebugInfoBehaviour::Tick() {
    m_currentTime += engine::Time::RealFrameTime();
    if (m_currentTime < m_pingUpdateDelta) return;
    // Keeps the excess: with an interval of 1 second, an update at 1.02 seconds leaves 0.02 for
    // the next one.
    m_currentTime -= m_pingUpdateDelta;
    m_text->SetText(GetPing());
}

std::string DebugInfoBehaviour::GetPing() {
    const auto source = SingletonManual<IPingSource>::Instance();
    const auto ping = source ? source->CurrentPing() : std::nullopt;
    return ping ? "Ping: " + std::to_string(*ping) + "\n" : "";
}

void FPSCountBehaviour::OnInit() {
    m_subscriptions.Add(m_fpsCounter.EventFPSChanged, [this] { EventFPSChanged.SafeInvoke(); });
    m_subscriptions.Add(m_fpsCounterLong.EventFPSChanged, [this] { EventFPSLongChanged.SafeInvoke(); });
}

void FPSCountBehaviour::Tick() {
    m_fpsCounter.Tick();
    m_fpsCounterLong.Tick();
}

std::string FPSCountBehaviour::GetFPS() const { return "FPS: " + base::ToText(m_fpsCounter.FPS, "F1"); }
std::string FPSCountBehaviour::GetLongFPS() const { return "FPS(3): " + base::ToText(m_fpsCounterLong.FPS, "F1"); }

void TimerTest::OnInit() {
    if (const auto switches = SingletonManual<ITimerSwitches>::Instance()) {
        m_subscriptions.Add(switches->EventTimerEnable, Method<&TimerTest::OnTimerEnable>(this));
        m_subscriptions.Add(switches->EventTimerReset, Method<&TimerTest::OnTimerReset>(this));
    }
    // While the object is inactive, Tick returns early, so no time is added.
    GetObject().SetActive(false);
}

void TimerTest::Tick() {
    if (!GetObject().IsActive()) return;
    const auto switches = SingletonManual<ITimerSwitches>::Instance();
    // Without switches the time simply runs. During a pause it stands still, but the event is
    // still raised.
    if (!switches || !switches->TimerPause()) m_time += engine::Time::RealFrameTime();
    EventTimeChanged.SafeInvoke();
}

std::string TimerTest::GetTime() const {
    // Fractions are cut off, so 125.9 seconds give "02:05". Minutes aren't wrapped into hours:
    // 3600 seconds give "60:00".
    const auto seconds = static_cast<int32_t>(m_time);
    return base::Format("{0:D2}:{1:D2}", seconds / 60, seconds % 60);
}
