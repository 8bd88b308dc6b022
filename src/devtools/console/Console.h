#pragma once

#include "app/singletons/SingletonSceneObject.h"
#include "base/Clock.h"
#include "base/File.h"
#include "core/utils/ITickable.h"
#include "engine/devgui/DevGui.h"
#include "logging/EngineLog.h"

#include <mutex>

namespace BX::Core::Engine {

/// From its creation on, shows the engine's log on the left part of the screen and writes it to a file.
class Console final : public SingletonSceneObject<Console>, public ITickable, public engine::IDeveloperTool {
public:
    static constexpr size_t MaxCharsInTextArea = 16382;                ///< per text block
    static constexpr const char* LogAutoFilename = "console_auto_log"; ///< written all the time
    static constexpr const char* LogFilename = "console_log";          ///< written when the user taps "Dump to file"

    /// The log text on the screen.
    const BXList<std::string>& Blocks() const noexcept { return m_logs; }
    void Tick() override;
    void OnGui(engine::DevGui& gui) override;
    RECORD(Console)

private:
    void Init() override;
    void DeInit() override;
    void OnLog(const std::string& message, const std::string& stackTrace, engine::LogType type);
    std::string MakePrefix();
    void WriteToFile(const std::string& entry);
    void DumpToFile() const;
    void Clear();
    void LoadAutoLog();

    // What the prefix of each message contains; set by designers.
    bool m_showFrameNumber = false, m_showTime = false, m_showDeltaTime = false;

    bool m_visible = true;
    BXList<std::string> m_logs;
    Vector2f m_scrollPos;
    Subscriptions m_subscriptions;

    // Any thread can log, so the lock guards these members.
    std::mutex m_lock;
    bool m_autoWriteFile = true;
    BXList<std::string> m_logsToAdd; // since the last tick
    std::optional<base::File> m_fileWriter;
    base::DateTime m_lastItemTime = base::Clock::Device().Now();
};

}
