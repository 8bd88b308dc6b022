/*
 * Reports the exception being handled; the atomic exchange lets only the first caller through,
 * whatever the thread.
 */
#include "logging/FirstFailure.h"

#include "logging/AotLog.h"

namespace BX::Core {

void FirstFailure::Report() noexcept {
    if (m_wasReported.exchange(true)) return;
    Aldermoor::Logging::AotLog::Error(std::current_exception(),
                                      "Can't write a log. Further errors of this log aren't reported.");
}

}
