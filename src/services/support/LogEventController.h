#pragma once

#include "app/singletons/SingletonTickable.h"
#include "game/data/web/Answer.h"

class FileLogController;
class MemoryLogController;

/// Reports the first run and the accepted privacy policy to the support service, and sends it the logs that it
/// requests: the current log at regular intervals, and the log files of earlier runs. Exists from the moment the
/// servers can be reached until the game exits or restarts.
class LogEventController final : public BX::Core::Engine::SingletonTickable<LogEventController>,
                                 public BX::Core::ITickable {
public:
    ~LogEventController() override;
    void Init() override;
    void DeInit() override;
    void Tick() override;

    /// Sends the in-memory log every `interval` seconds, until `time` seconds have passed. A time of 0 means no limit.
    /// An interval below 0 stops this, and 0 changes nothing.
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
