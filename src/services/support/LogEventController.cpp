/*
 * Tells the support service about the first run and the accepted privacy policy, then asks which
 * logs it wants and starts them. Init does this only with the player's consent; the answer arrives
 * later in OnGetLogParameters, which passes its values to the memory log and the file log. The
 * profile remembers which of the two reports are confirmed. Tick drives the memory log, and DeInit
 * ends both logs.
 */
#include "services/support/LogEventController.h"

#include "app/profile/Profile.h"
#include "base/Describe.h"
#include "core/serialization/JsonSerializer.h"
#include "game/data/web/HttpUtils.h"
#include "logging/Debug.h"
#include "services/support/FileLogController.h"
#include "services/support/HTTPUtils.h"
#include "services/support/MemoryLogController.h"

namespace {
/// The logs that the service requests. Whatever isn't specified is disabled.
struct RequestedLogs : HTTP::Utils::ResponsePayload {
    // Negative on purpose: an answer without this field stops the memory log, whereas 0 would
    // leave it as it is.
    float MemoryLogInterval = -1;
    int32_t MemoryLogTime = 0;
    bool FileLogEnabled = false, FileLogWriteAsync = false;
    RECORD(RequestedLogs)
};
DESCRIBE(RequestedLogs, Base<HTTP::Utils::ResponsePayload>, MemoryLogInterval, MemoryLogTime, FileLogEnabled,
         FileLogWriteAsync)
}

// Defined here because the header only forward-declares the two controllers that the members refer
// to.
LogEventController::~LogEventController() = default;

void LogEventController::Init() {
    if (!Profile::Instance().AuthenticationSettings.IsPrivacyPolicyAccepted) return; // nothing may be sent
    SendFirstRun();
    SendAcceptPrivacyPolicy();
    FileLogController::CheckForOldLogs();
    HTTPUtils::GetLogParametersAsync([self = base::Weak(this)](const std::exception_ptr& error, const auto& answer) {
        const auto controller = self.Lock();
        // The answer may come after a restart. An old controller that something still keeps alive
        // is no longer the instance, and must not start logs.
        if (controller && controller == TryInstance()) controller->OnGetLogParameters(error, answer);
    });
}

void LogEventController::DeInit() {
    DeInitMemoryLog();
    DeInitFileLog();
}

void LogEventController::Tick() {
    if (m_memoryLogController) m_memoryLogController->Tick();
}

/// The first run and the acceptance below are sent at every start until the service has confirmed them.
void LogEventController::SendFirstRun() {
    if (!Profile::Instance().MiscSettings.IsNeedSendDeviceInfo) return;
    HTTPUtils::FirstRunAsync([](bool isSent) {
        // The profile may be gone by the time the answer arrives. The flag is cleared and saved
        // only after a confirmation, so a failed report is repeated at the next start.
        if (!isSent || !Profile::TryInstance()) return;
        Profile::Instance().MiscSettings.IsNeedSendDeviceInfo = false;
        Profile::Instance().SaveMiscSettings();
    });
}
void LogEventController::SendAcceptPrivacyPolicy() {
    if (Profile::Instance().MiscSettings.IsAcceptPrivacyPolicySent) return;
    HTTPUtils::SendAcceptPrivacyPolicyAsync([](const std::optional<base::Guid>& eventId) {
        if (!eventId || !Profile::TryInstance()) return;
        Profile::Instance().DeviceInfoSettings.PrivacyPolicyEventId = *eventId;
        Profile::Instance().MiscSettings.IsAcceptPrivacyPolicySent = true;
        // Two groups of settings have changed, so this saves more than the MiscSettings.
        Profile::Instance().Save();
    });
}

void LogEventController::OnGetLogParameters(const std::exception_ptr& error, const HTTP::Answer& answer) {
    // After an error, here or while parsing, the logs stay as they were.
    if (error) return Debug::LogError("Can't get parameters: " + base::ErrorText(error));
    RequestedLogs requestedLogs;
    try {
        requestedLogs = JsonSerializer::FromJson<RequestedLogs>(answer.m_json);
    } catch (...) {
        return Debug::LogError("Can't parse parameters from answer: " + base::ErrorText(std::current_exception()));
    }
    ProcessMemoryLogControllerParameters(requestedLogs.MemoryLogInterval, requestedLogs.MemoryLogTime);
    ProcessFileLogControllerParameters(requestedLogs.FileLogEnabled, requestedLogs.FileLogWriteAsync);
}

void LogEventController::ProcessMemoryLogControllerParameters(float interval, int32_t time) {
    if (interval < 0) return DeInitMemoryLog();
    if (interval == 0) return;
    // Init throws when it is called twice, so only a new controller gets it. An existing one just
    // receives the new interval and time.
    if (!m_memoryLogController) {
        m_memoryLogController = base::Make<MemoryLogController>();
        m_memoryLogController->Init();
    }
    m_memoryLogController->Start(interval, time);
}

void LogEventController::ProcessFileLogControllerParameters(bool isEnabled, bool writeAsync) {
    if (!isEnabled) return;
    // The write mode is only passed to Init, so a running file log is ended and replaced to apply
    // it.
    DeInitFileLog();
    m_fileLogController = base::Make<FileLogController>();
    m_fileLogController->Init(writeAsync);
}

void LogEventController::DeInitMemoryLog() {
    // The member is cleared before DeInit runs, so a repeated call finds null and does nothing.
    if (const auto previous = std::exchange(m_memoryLogController, nullptr)) previous->DeInit();
}
void LogEventController::DeInitFileLog() {
    if (const auto previous = std::exchange(m_fileLogController, nullptr)) previous->DeInit();
}
