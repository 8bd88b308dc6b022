/*
 * Collects log messages from any thread and shows them on the screen. OnLog builds an entry under
 * m_lock, queues it in m_logsToAdd and appends it to the file. Tick then moves the queue into the
 * text blocks in m_logs, which OnGui draws, so a message appears on the screen with the next tick
 * at the earliest. LoadAutoLog replaces the blocks with the content of the file.
 */
#include "devtools/console/Console.h"

#include "base/Describe.h"
#include "base/Text.h"
#include "devtools/menus/DebugMenu.h"
#include "engine/device/Folders.h"
#include "engine/routine/MainThread.h"
#include "engine/routine/Time.h"
#include "logging/FileUtils.h"

namespace BX::Core::Engine {

DESCRIBE(Console, Base<engine::Component>, m_showFrameNumber, m_showTime, m_showDeltaTime)

using engine::DevGui;
using engine::LogType;

static std::string LogFilePath(const char* name) {
    return Core::Utils::FileUtils::CreateFilePath(engine::Folders::PersistentData, name, ".txt");
}

void Console::Init() {
    SingletonSceneObject::Init();
    m_logs.Add("EngineLog:\n");
    m_subscriptions.Add(engine::IEngineLog::EventMessageReceived, OwningMethod<&Console::OnLog>(base::Ref(this)));
    DevGui::Current().Add(*this);
}
void Console::DeInit() {
    m_subscriptions.Clear();
    SingletonSceneObject::DeInit();
}

// ---- Messages

void Console::OnLog(const std::string& message, const std::string& stackTrace, LogType type) {
    // Held until the entry is queued and written, so that the list and the file have the same
    // order. The mutex isn't recursive, so nothing that is called from here may log.
    const std::lock_guard lock(m_lock);
    std::string entry = "\n\n" + MakePrefix();
    if (type != LogType::Log) entry += base::EnumText(type) + ": ";
    entry += message;
    if (type != LogType::Log) entry += "\n" + stackTrace;
    m_logsToAdd.Add(entry);
    if (m_autoWriteFile) WriteToFile(entry);
}

// Needs m_lock, because it changes m_lastItemTime. With all three options, a prefix can be "120
// 05:07.250 0.0160 "; without any, it is empty.
std::string Console::MakePrefix() {
    std::string prefix;
    // The frame number is only read on the main thread. Messages from other threads show -1.
    if (m_showFrameNumber) prefix += base::ToText(engine::MainThread::IsCurrent() ? engine::Time::Frame() : -1) + " ";
    const base::DateTime now = base::Clock::Device().Now();
    if (m_showTime) prefix += now.ToString("mm:ss.fff") + " ";
    if (m_showDeltaTime) {
        prefix += base::ToText((now - m_lastItemTime).TotalSeconds(), "0.0000") + " ";
        m_lastItemTime = now;
    }
    return prefix;
}

/// Stops writing to the file after an error, such as a full disk: logging never fails.
void Console::WriteToFile(const std::string& entry) {
    try {
        // Opened by the first message, and again by the next one after LoadAutoLog has closed it.
        // Each opening adds a start line to the existing text.
        if (!m_fileWriter) {
            m_fileWriter.emplace(LogFilePath(LogAutoFilename), base::File::Access::Append);
            m_fileWriter->Write(base::AsBytes("\n\nStart log at " + base::Clock::Device().Now().ToString() + "\n"));
        }
        m_fileWriter->Write(base::AsBytes(entry));
    } catch (const base::IOException& error) {
        // The button in OnGui can turn writing on again.
        m_autoWriteFile = false;
        // Queued directly, because logging the error would lock m_lock a second time.
        m_logsToAdd.Add("\n\nThe console can't write its file. " + std::string(error.what()));
    }
}

void Console::Tick() {
    const std::lock_guard lock(m_lock);
    // An entry joins the last block while the sum stays below the limit: 16000 + 381 characters
    // fit, but 16000 + 382 start a new block. A longer entry gets a block of its own and isn't
    // split.
    for (std::string& entry : m_logsToAdd)
        if (!m_logs.empty() && m_logs[m_logs.size() - 1].size() + entry.size() < MaxCharsInTextArea)
            m_logs[m_logs.size() - 1] += entry;
        else
            m_logs.Add(std::move(entry));
    m_logsToAdd.Clear();
}

// ---- Display and controls

void Console::OnGui(DevGui& gui) {
    gui.Look.Depth = 100; // below the developer menu
    const auto area = gui.Area(OnGUIUtils::ConvertToScreenRect({0, 0, 0.65f, 1}));
    const Vector2f size{0, OnGUIUtils::ConvertToScreenRect({0, 0, 0, 0.05f}).Height};
    {
        const auto row = gui.Row();
        if (gui.Button(base::Format("Visible {0}", m_visible), size)) m_visible = !m_visible;
        // A hidden console still draws the first button, so that it can be shown again.
        if (!m_visible) return;
        // Returns at once, so that no member is used after the instance is freed.
        if (gui.Button("DeInit", size)) return FreeInstance();
        if (gui.Button(base::Format("AutoWriteFile {0}", m_autoWriteFile), size)) {
            // OnLog reads the flag on other threads.
            const std::lock_guard lock(m_lock);
            m_autoWriteFile = !m_autoWriteFile;
        }
        if (gui.Button("Dump to file", size)) DumpToFile();
        if (gui.Button("Clear", size)) Clear();
        if (gui.Button("Load AutoLog", size)) LoadAutoLog();
    }
    const auto view = gui.ScrollView(m_scrollPos, OnGUIUtils::ConvertToScreenRect({0, 0, 0.05f, 0}).Width);
    for (const std::string& block : m_logs) gui.Label(block);
}

// Saves the blocks only. Entries that still wait for the next tick are not included.
void Console::DumpToFile() const {
    std::string text;
    for (const std::string& block : m_logs) text += block;
    base::WriteFile(LogFilePath(LogFilename), base::AsBytes(text));
}

// Keeps the queued entries, which appear with the next tick. The next time difference counts from
// here.
void Console::Clear() {
    const std::lock_guard lock(m_lock);
    m_logs.Clear();
    m_lastItemTime = base::Clock::Device().Now();
}

void Console::LoadAutoLog() {
    Clear();
    m_logs.Add("Loaded aoutlog"); // an old text, which should say "autolog"
    try {
        {
            const std::lock_guard lock(m_lock);
            // Closed before the file is read. Clear has released the lock by now, so it can be
            // taken again.
            m_fileWriter.reset();
        }
        const std::string text = base::ReadTextFile(LogFilePath(LogAutoFilename));
        for (size_t begin = 0, end = 0; begin < text.size(); begin = end) {
            // A plain ASCII text of 40000 bytes gives blocks of 16382, 16382 and 7236 bytes.
            end = std::min(begin + MaxCharsInTextArea, text.size());
            while (end < text.size() && end > begin + 1 && (text[end] & 0xC0) == 0x80) --end; // keep characters whole
            m_logs.Add(text.substr(begin, end - begin));
        }
    } catch (const base::Exception& error) {
        m_logs.Add("console crash " + std::string(error.what()));
    }
}

}
