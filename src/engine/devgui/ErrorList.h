#pragma once

#include "base/Object.h"
#include "core/events/Event.h"
#include "logging/EngineLog.h"

#include <deque>
#include <mutex>

namespace engine {

class DevGui;

/// The engine's own console: shows the latest errors from the log at the bottom of the screen, while it is enabled with
/// Debug::SetDeveloperConsoleVisible.
class ErrorList final : public base::Object {
public:
    static base::Ref<ErrorList> Open();
    void Close();
    void Draw(DevGui& gui) const;

private:
    void OnLog(const std::string& message, const std::string& stackTrace, LogType type);

    BX::Core::Subscriptions m_subscriptions;
    mutable std::mutex m_mutex;
    std::deque<std::string> m_errors;
};

}
