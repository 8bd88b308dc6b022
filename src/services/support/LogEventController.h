#pragma once

#include "app/singletons/SingletonTickable.h"
#include "game/data/web/Answer.h"

class FileLogController;
class MemoryLogController;

/// Tells the support service what it hasn't heard yet of this player, and gives it the logs that it asks for: what the
/// game logs now, at regular intervals, and the log files of earlier runs. Lives from the moment when servers can be
/// reached until the game ends or starts anew.
class LogEventController final : public BX::Core::Engine::SingletonTickable<LogEventController>,
                                 public BX::Core::ITickable {
public:
    ~LogEventController() override;
    void Init() override;
    void DeInit() override;
    void Tick() override;

    /// An interval below 0 ends the log in memory, and 0 leaves it as it is. In seconds; a time of 0 has no end.
    void ProcessMemoryLogControllerParameters(float interval, int32_t time);
    void ProcessFileLogControllerParameters(bool isEnabled, bool writeAsync);
    void DeInitMemoryLog();
    void DeInitFileLog();

private:
    static void SendFirstRun();
    static void SendAcceptPrivacyPolicy();
    void OnGetLogParameters(const std::exception_ptr& error, const HTTP::Answer& answer);

    base::Ref<FileLogController> m_fileLogController;
    base::Ref<MemoryLogController> m_memoryLogController;
};
